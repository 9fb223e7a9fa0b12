/*
 * Builds a panel of avatar cards: Created finds the building for MyType and fills the list, and
 * Refresh swaps the refine button for a notice if there is no such building.
 */
#pragma once

#include "data/rows/AvatarRows.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class UIAvatarItem;

// Lists the warriors that the tribe has or could still recruit. If MyType is Boss, lists the tribe's bosses instead.
class UIWarriorUpMain : public UIBuilding {
 public:
  static inline Event<UIWarriorUpMain&> OnUIWarriorUpMainOpened;

  void Refresh() override;
  // Clears the list and builds it anew; a recruited avatar whose row lacks CanLord gets no card.
  void UpdateAvatarList();
  const RowList<UIAvatarItem>& WarriorItemList() const { return m_warrior_item_list; }

  // Must be set before Created runs, which picks the building and the avatars by it.
  AvatarType MyType = AvatarType::Warrior;

 private:
  void Created() override;
  void OnClickRefine();
  int BuildingID() const;
  // Returns null if no card could be added, so callers check before they fill it.
  UIAvatarItem* CreateAvatarItem(const Template<UIAvatarItem>& prefab, int proto_id);

  Template<UIAvatarItem> PrefabAvatarItem, PrefabAvatarItemLock;
  Ref<Grid> ItemRoot;
  Ref<Label> UILabelUnlocked, UILabelEmpty;
  Ref<Button> UIBtnRefine;

  RowList<UIAvatarItem> m_warrior_item_list;

  FIELDS(UIWarriorUpMain, MyType, PrefabAvatarItem, PrefabAvatarItemLock, ItemRoot)
  OPTIONAL_FIELDS(UIWarriorUpMain, UILabelUnlocked, UILabelEmpty, UIBtnRefine)
  OPERATIONS(UIWarriorUpMain, OnClickRefine)
};
