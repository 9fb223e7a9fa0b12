#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/tasks/CombatInst.h"
#include "platform/ui/Lists.h"

class UICombatTips;

// Reports of attacks by and on the player, the latest first.
class UICombatList : public UIGameBehavier {
 public:
  const RowList<UICombatTips>& CurCombatItemList() const { return m_cur_combat_item_list; }

 private:
  void Start() override;

  CombatType MyType = CombatType::PK;  // the kind of battles that are listed: PK or Island; None for both
  Ref<Grid> ItemRoot;
  Template<UICombatTips> PrefabCombatItem;
  Ref<Label> UILabelEmpty;

  RowList<UICombatTips> m_cur_combat_item_list;

  FIELDS(UICombatList, MyType, ItemRoot, PrefabCombatItem)
  OPTIONAL_FIELDS(UICombatList, UILabelEmpty)
};
