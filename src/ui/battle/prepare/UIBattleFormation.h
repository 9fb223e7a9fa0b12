#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "data/rows/AvatarRows.h"

class UIFormationSlot;

// An older panel for formations, with a tab for warriors and one for the boss. No button opens it; UIBattleGroup is
// used instead.
class UIBattleFormation : public UIGameBehavier {
 public:
  static inline Event<UIBattleFormation&, bool /*opened*/> OnUIBattleFormationOpened;

  void Create();

 private:
  void Start() override;
  void Destroyed() override;
  void ShowTabOf(AvatarType type);
  void OnSlotRemove(UIFormationSlot& slot);
  void OnClickTabWarrior() { ShowTabOf(AvatarType::Warrior); }
  void OnClickTabBoss() { ShowTabOf(AvatarType::Boss); }
  void OnClickAutoFormation() { MyAvatarType == AvatarType::Boss ? OnClickTabWarrior() : OnClickTabBoss(); }

  AvatarType MyAvatarType = AvatarType::Warrior;
  Ref<Button> UIBtnTabWarrior, UIBtnTabBoss;
  Ref<Label> UILabelPoint, UILabelFood, UILabelFoodRecover;
  std::vector<Ref<UIFormationSlot>> BossSlotList;

  FIELDS(UIBattleFormation, MyAvatarType, UIBtnTabWarrior, UIBtnTabBoss, UILabelPoint, UILabelFood, UILabelFoodRecover,
         BossSlotList)
  OPERATIONS(UIBattleFormation, OnClickTabWarrior, OnClickTabBoss, OnClickAutoFormation)
};
