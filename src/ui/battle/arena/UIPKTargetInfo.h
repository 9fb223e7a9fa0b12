#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"

class TribeInst;
class UIAvatarItem;

// Compares the player's tribe with an opponent of the arena, and starts the battle between them.
class UIPKTargetInfo : public UIGameBehavier {
 public:
  static inline Event<UIPKTargetInfo&, bool /*opened*/> OnUIPKTargetInfoOpened;

  void Create(TribeInst* target_tribe);

  RecordPtr<TribeInst> TargetTribe;
  Ref<Button> UIBtnBattle, UIBtnFormation;

 private:
  void Start() override;
  void Destroyed() override;
  void ShowOwnSide();
  void ShowTargetLineUp();
  // Shows the warriors of the tribe's formation, and returns their total strength.
  int ShowLineUp(const TribeInst& tribe, RowList<UIAvatarItem>& cards, const Ref<Grid>& root);
  void OnClickBattle();
  void OnClickChangeTeam();

  Ref<Label> UILabelTitle, UILabelMyName, UILabelTargetName, UILabelMyGrade, UILabelTargetGrade, UILabelPoint,
      UILabelTargetPoint;
  Ref<Sprite> UISpriteMyIcon, UISpriteTargetIcon;
  Template<UIAvatarItem> PrefabWarriorItem;
  Ref<Grid> MyWarriorRoot, TargetWarriorRoot;

  RowList<UIAvatarItem> m_my_item_list, m_target_item_list;

  FIELDS(UIPKTargetInfo, UIBtnBattle, UIBtnFormation, UILabelTitle, UILabelMyName, UILabelTargetName, UILabelMyGrade,
         UILabelTargetGrade, UILabelPoint, UILabelTargetPoint, UISpriteMyIcon, UISpriteTargetIcon, PrefabWarriorItem,
         MyWarriorRoot, TargetWarriorRoot)
  OPERATIONS(UIPKTargetInfo, OnClickBattle, OnClickChangeTeam)
};
