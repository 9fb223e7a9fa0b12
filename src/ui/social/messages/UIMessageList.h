#pragma once

#include "platform/ui/Lists.h"
#include "ui/common/UITabPanelBase.h"

class UIMessageCombatItem;

// The fights with pirates, the latest first: among the tribe's battles for islands, or among its own.
class UIMessageList : public UITabContentBase {
 public:
  enum Source { IslandCombats, OwnCombats };  // the id of its tab

  const RowList<UIMessageCombatItem>& CurCombatItemList() const { return m_cur_combat_item_list; }

 private:
  void Start() override;

  Ref<Grid> ItemRoot;
  Ref<SceneObject> EmptyListTip;
  Template<UIMessageCombatItem> PrefabCombatItem;

  RowList<UIMessageCombatItem> m_cur_combat_item_list;

  FIELDS(UIMessageList, ItemRoot, PrefabCombatItem)
  OPTIONAL_FIELDS(UIMessageList, EmptyListTip)
};

// Has a tab for each of the two lists.
class UIMessageBoard : public UITabPanelBase {
  void Start() override;
};
