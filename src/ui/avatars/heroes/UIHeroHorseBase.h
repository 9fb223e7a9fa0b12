#pragma once

#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class AvatarInst;
class UIAvatarItem;
class UIHeroHorseItem;

// Lists all horses, with the details of the selected one. It is a panel of its own, or a page in the panel of the chief
// (UIHero).
class UIHeroHorseBase : public UIBuilding {
 public:
  static inline Event<UIHeroHorseBase&> OnUIHeroHorseBaseOpened;
  static inline Event<UIHeroHorseBase&, UIHeroHorseItem&> OnUIHeroHorseBaseChanged;

  const RowList<UIHeroHorseItem>& MyItemList() const { return m_item_list; }

  RecordPtr<AvatarInst> MyInst;
  Ref<UIHeroHorseItem> CurInfo;
  int ChosenHorseID = 0;  // the horse to select when the list opens; 0 for the one that the chief rides

 private:
  void Created() override;
  void Start() override;
  void OnDragControlClick(SceneObject* clicked) override;

  void UpdateItemList();
  void OnItemClick(UIHeroHorseItem& item);

  Template<UIHeroHorseItem> PrefabUIItem;
  Ref<Grid> ItemRoot;
  Ref<UIAvatarItem> MyAvatarItem;

  RowList<UIHeroHorseItem> m_item_list;

  OPTIONAL_FIELDS(UIHeroHorseBase, PrefabUIItem, ItemRoot, MyAvatarItem, CurInfo)
};
