#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// The tribe's ranks, its battles against other tribes, and its popularity.

// Stores the tribe's new rank in a ranking, such as the one of the arena (PK).
void TribeInst::SetRankByType(TribeRankType rtype, int rank) {
  if (rtype != TribeRankType::PK) {
    m_rank_by_type[rtype] = rank;
    return;
  }
  CurRank = rank;
  if (NextUpdateLastRankTimeOA <= 0) {
    NextUpdateLastRankTimeOA = CommonManager::GetNextUpdateRankRewardTime().ToOA();
  }
  // LastRank follows CurRank until NextUpdateLastRankTime, which is set only once.
  const bool is_before_reward_hour = CommonManager::CurDateTime() < NextUpdateLastRankTime();
  if (is_before_reward_hour) LastRank = CurRank;
  const bool is_best_rank = HighestRank == 0 || CurRank < HighestRank;
  if (is_best_rank) HighestRank = CurRank;
  UpdateToDB();
}

int TribeInst::GetRankByType(TribeRankType rtype) const {
  if (rtype == TribeRankType::PK) return CurRank;
  const auto rank = m_rank_by_type.find(rtype);
  return rank == m_rank_by_type.end() ? 0 : rank->second;
}

bool TribeInst::CanGetRankReward() const {
  return LastRank > 0 && (LastGetRankRewardTimeOA <= 0 || !CommonManager::IsToday(LastGetRankRewardTime()));
}

// Claims today's reward for the arena rank. The player chooses one of several rewards by its index.
ProductStacks TribeInst::GetRankReward(int idx) {
  if (!CanGetRankReward()) return {};
  const ProductStacks rewards = DataBank().GetRewardsByRank(CurRank);
  if (idx < 0 || idx >= static_cast<int>(rewards.size())) return {};
  const ProductStacks reward{rewards[static_cast<std::size_t>(idx)]};
  AddStorage(reward, DiamondEventType::PKRankReward);
  LastGetRankRewardTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return reward;
}

// Marks the tribe as fighting against another one in the arena. Returns false if it is already in a battle.
bool TribeInst::TryStartPKBattle(int tribe_inst_id) {
  // In seconds. A battle that began longer ago is over, even if its end was never reported.
  constexpr float LongestBattle = 300;
  const bool is_free = tribe_inst_id > 0 && m_in_pk_tribe_inst_id == 0;
  if (!is_free && CommonManager::CompareDateTime(LastInPKTime()) < LongestBattle) return false;
  m_in_pk_tribe_inst_id = tribe_inst_id;
  m_last_in_pk_timeoa = CommonManager::CurDateTimeOA();
  return true;
}

bool TribeInst::FinishPKBattle(int tribe_inst_id) {
  if (tribe_inst_id <= 0 || tribe_inst_id != m_in_pk_tribe_inst_id) return false;
  m_in_pk_tribe_inst_id = 0;
  return true;
}

void TribeInst::StartUnderAttack(int att_tribe_inst_id) {
  UnderAttackByTribeInstID = att_tribe_inst_id;
  UnderAttackStartTimeOA = CommonManager::CurDateTimeOA();
}

void TribeInst::FinishUnderAttack() {
  UnderAttackByTribeInstID = 0;
  if (IsOnline) OnTribeInstFinishPK(*this);
}

namespace {

// Inserts a battle into a list that is sorted by the start of the battles.
void AddToCombatListSorted(std::vector<RecordPtr<CombatInst>>& combat_list, CombatInst& inst) {
  if (std::find(combat_list.begin(), combat_list.end(), &inst) != combat_list.end()) return;
  const auto last_earlier = std::find_if(combat_list.rbegin(), combat_list.rend(),
                                         [&](const auto& each) { return each->StartTime() < inst.StartTime(); });
  combat_list.insert(last_earlier.base(), &inst);  // directly behind the last battle that started earlier
}

}  // namespace

// Adds a battle in the arena, for an island or for a home to the tribe's lists.
void TribeInst::AddClientCombatInstList(CombatInst& a_inst) {
  if (a_inst.MyType() == CombatType::PK) AddToCombatListSorted(PKCombatInstList, a_inst);
  if (a_inst.MyType() != CombatType::Island) return;
  AddToCombatListSorted(IslandCombatInstList, a_inst);
  if (a_inst.StartTimeOA < LastLoginTimeOA) return;
  ++RemindDefenseCount;
  if (a_inst.AttackWin) ++RemindLostCombatCount;
}

const TribePopGradeGrowthData* TribeInst::GetPopGradeGrowthData(int grade) const {
  const auto& rows = DataBank().TribePopGrowthList;
  const auto row = std::ranges::find(rows, grade, &TribePopGradeGrowthData::Grade);
  return row == rows.end() ? nullptr : &*row;
}

// Adds friendship points, which raise the tribe's popularity grade.
bool TribeInst::AddFriendship(int nums) {
  const int old_grade = PopGrade;
  Friendship = AddSaturating(Friendship, nums);
  while (!DoPopGradeUp().empty()) continue;  // the points may be enough for several grades
  if (PopGrade > old_grade) OnTribeInstPopGradeUp(*this, old_grade, PopGrade);
  OnTribeInstAddFriendship(*this, nums);
  UpdateToDB();
  return true;
}

// Raises the popularity by one grade if there are enough points. Returns the rewards of that grade, which the player
// can then claim, or an empty list if nothing has changed.
ProductStacks TribeInst::DoPopGradeUp() {
  const TribePopGradeGrowthData* next = GetPopGradeGrowthData(AddSaturating(PopGrade, 1));
  if (!next || Friendship < next->Friendship) return {};
  ++PopGrade;
  OnTribeInstPopGradeUp(*this, PopGrade - 1, PopGrade);
  return next->Rewards();
}

bool TribeInst::CanGetPopGradeReward(int grade) const {
  return PopGrade >= grade && std::ranges::find(PopGradeRewardLogs, grade) == PopGradeRewardLogs.end();
}

// Claims the reward of a popularity grade, which is paid once.
ProductStacks TribeInst::GetPopGradeRewards(int grade) {
  const TribePopGradeGrowthData* row = CanGetPopGradeReward(grade) ? GetPopGradeGrowthData(grade) : nullptr;
  if (!row) return {};
  AddStorage(row->Rewards(), DiamondEventType::PKRankReward);
  PopGradeRewardLogs.push_back(grade);
  OnTribeInstGetPopGradeRewards(*this, grade);
  UpdateToDB();
  return row->Rewards();
}
