/*
 * Finds the arena button to point at next; WeakestOpponent returns null while NextSeat still finds
 * a free slot, so the seats are filled before an attack.
 */
#include "missions/kinds/sea/ArenaGuide.h"

#include "missions/MissionBase.h"
#include "model/avatars/AvatarInst.h"
#include "ui/battle/arena/UIChallengeBoard.h"
#include "ui/battle/arena/UIPKBattleInfo.h"
#include "ui/social/ranks/UIRankTribeItem.h"

bool ArenaGuide::IsLedBy(const MissionBase& mission) {
  const MissionData& row = *mission.MyData();
  return mission.IsGuiding() && (row.IsNewbieAce() || row.IsDynamicTargetNewbie() || mission.FullMask);
}

Button* ArenaGuide::NextSeat(const UIChallengeBoard& board) {
  for (const Ref<UIPKWarriorSlot>& seat : board.WarriorSlots) {
    // A null entry is skipped and does not count as free.
    if (seat && !seat->MyInst) return seat->UIBtnBG.Get();
  }
  return nullptr;
}

Button* ArenaGuide::WeakestOpponent(const UIChallengeBoard& board) {
  const RowList<UIRankTribeItem>& rows = board.RankTribeItemList();
  if (rows.empty() || NextSeat(board)) return nullptr;
  // Needs a non-empty list, since the result is dereferenced. Ties go to the earlier row: 50, 30,
  // 30 gives the second.
  const auto weakest = std::min_element(rows.begin(), rows.end(),
                                        [](const auto& a, const auto& b) { return a->TotalPoint < b->TotalPoint; });
  return (*weakest)->UIBtnPK.Get();
}
