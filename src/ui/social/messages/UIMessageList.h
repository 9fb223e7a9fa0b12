#pragma once

#include "platform/ui/Lists.h"
#include "ui/common/UITabPanelBase.h"

class UIMessageCombatItem;

// Lists the tribe's battles against pirates, the latest first.
class UIMessageList : public UITabContentBase {
 public:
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

// The panel whose only tab is UIMessageList.
class UIMessageBoard : public UITabPanelBase {
  void Start() override;
};
