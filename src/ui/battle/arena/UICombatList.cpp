/*
 * Builds the panel of battle reports and the button whose badge counts the unread ones. Both read
 * the same two lists of the player's tribe, one for the arena and one for islands. The panel
 * copies the pointers once, when it starts, while the button follows events: reports that arrive,
 * are marked as read or are tapped.
 */
#include "ui/battle/arena/UICombatList.h"

#include <algorithm>

#include "app/openers/ArenaOpeners.h"
#include "app/panels/UIManager.h"
#include "model/account/AccountInfo.h"
#include "model/tasks/CombatReport.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BattleMessages.h"
#include "ui/battle/arena/CombatRows.h"
#include "ui/home/buttons/UIBtnCorner.h"
#include "ui/seamap/map/UITaskBoard.h"

COMPONENT(UICombatList)

UICombatList* UIManager::ShowCombatList() { return Show<UICombatList>(); }

void UIManager::CloseMessageList() {
  if (UICombatList* list = Find<UICombatList>()) list->CloseUI();
}

// Lists the reports of attacks, the latest first. MyType can limit the list to one kind of attack.
void UICombatList::Start() {
  ShowMask();
  UIGameBehavier::Start();
  Listen(UITaskBoard::OnTaskBoardClosed, [this] { CloseUI(); });
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  const auto& in_arena = tribe->PKCombatInstList;
  const auto& on_islands = tribe->IslandCombatInstList;
  std::vector<CombatInst*> combats;
  if (MyType != CombatType::Island) combats.assign(in_arena.begin(), in_arena.end());
  // Each test excludes only the other kind, so None passes both and the two lists are joined.
  if (MyType != CombatType::PK) combats.insert(combats.end(), on_islands.begin(), on_islands.end());
  // Reports with equal start times keep their order, arena before islands.
  std::ranges::stable_sort(combats, std::greater(), &CombatInst::StartTimeOA);
  m_cur_combat_item_list.Rebuild(PrefabCombatItem, ItemRoot, combats,
                                 [](UICombatTips& row, CombatInst* combat) { row.Create(*combat); });
  SetShown(UILabelEmpty, combats.empty());
}

// The button that opens the reports of past battles. Its badge shows how many of these reports are unread.
class UIBtnCombat : public UIBtnCorner {
  void Subscribe() override {
    Listen(UICombatTips::OnCombatChecked, [this] { UpdateTotalNums(); });
    Listen(BattleMessages::OnGetCombatInstData, [this] { UpdateTotalNums(); });
    Listen(UIMessageCombatItem::OnClickCombatItem, [this](const UIMessageCombatItem& row) {
      // The row still has its "unread" badge at this moment, so its number tells whether the tap
      // uses up an unread report: 3 becomes 2, and 0 stays 0.
      if (row.UINumsCount && row.UINumsCount->CurNums() > 0) m_nums = std::max(m_nums - 1, 0);
      if (UINumsIcon) UINumsIcon->UpdateNums(m_nums);
    });
  }
  // Counts both kinds, even if the panel lists only one.
  int Count() override {
    const auto news_of = [](const auto& combats) {
      return static_cast<int>(std::ranges::count_if(combats, [](const CombatInst* each) { return IsNews(*each); }));
    };
    return news_of(MyTribe()->IslandCombatInstList) + news_of(MyTribe()->PKCombatInstList);
  }
  void OnClickIcon() override { UIManager::ShowCombatList(); }
};
COMPONENT(UIBtnCombat)
