/*
 * Fills a tab with rows for the tribe's pirate battles by copying, filtering and reversing its
 * battle list, and sets up the panel with that one tab.
 */
#include "ui/social/messages/UIMessageList.h"

#include <algorithm>

#include "model/account/AccountInfo.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Texts.h"
#include "ui/battle/arena/CombatRows.h"

COMPONENT(UIMessageList)
COMPONENT(UIMessageBoard)

// Lists the tribe's battles against pirates, the latest first.
void UIMessageList::Start() {
  UITabContentBase::Start();
  const TribeInst* own = AccountInfo::MyTribe();
  // Without a tribe, neither the rows nor the tip for an empty list are touched.
  if (!own) return;
  // This vector is a local copy, so filtering and reversing it leave the tribe's own list
  // unchanged.
  std::vector<CombatInst*> combats = own->CombatInstList();
  std::erase_if(combats, [](const CombatInst* each) { return each->MyType() != CombatType::Pirate; });
  std::ranges::reverse(combats);  // the tribe's list begins with the oldest
  m_cur_combat_item_list.Rebuild(PrefabCombatItem, ItemRoot, combats,
                                 [](UIMessageCombatItem& row, CombatInst* combat) { row.Create(*combat); });
  // Tests the filtered list, so the tip also appears for a tribe that has fought, but never
  // against pirates.
  SetShown(EmptyListTip, combats.empty());
}

void UIMessageBoard::Start() {
  // Set before the base class's Start, which therefore already finds the tab in the list.
  FuncTabList = {{.ID = 1, .Name = Texts::Get("Social.PirateFights")}};
  ShowMask();
  UITabPanelBase::Start();
}
