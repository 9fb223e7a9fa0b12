#include "sandbox/world/Battles.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

// Returns the rewards for a victory, as far as the server decides them when the battle begins.
ProductStacks RewardsOfVictory(const CombatInst& combat) {
  const CommonData& common = CommonManager::MyCommonData();
  switch (combat.MyType()) {
    case CombatType::Task: {
      const TaskData* row = DataBank().TaskDB.Find(combat.BindID);
      return row ? RewardsOfTask(*combat.MyTribeInst(), *row) : ProductStacks();
    }
    case CombatType::PK:
      return {{CommonManager::StarProductID, common.PKAttackWin}};
    case CombatType::Pirate: {
      const BoxInst* box = BoxInfo::GetInst(combat.BindID);  // pirates on a route are stored as a box
      const TribeData* pirates = box ? DataBank().GetTribeData(box->BindTargetID) : nullptr;
      return pirates ? pirates->GetBaseRewards(pirates->Grade, /*has_star=*/false, common.TaskGradeRewardRate)
                     : ProductStacks();
    }
    case CombatType::Island: {
      const IslandInst* island = IslandInfo::GetInst(combat.BindID);
      return island ? island->Rewards() : ProductStacks();
    }
    case CombatType::HelpMe: {
      const ShareInst* share = ShareInfo::GetInst(combat.BindID);
      return share ? RewardsForHelping(*share) : ProductStacks();
    }
    default:
      return {};
  }
}

// Marks the attacker and the defender as free for other battles.
void UnlockTribes(const CombatInst& combat) {
  TribeInst* target = combat.TargetTribeInst();
  if (!target) return;
  target->FinishPKBattle(combat.TribeInstID);
  target->FinishUnderAttack();
  combat.MyTribeInst()->FinishPKBattle(target->ID);
}

// Applies the result of a fight in the arena. If the attacker wins against a better rank, the two tribes exchange their
// ranks.
void SettleArena(CombatInst& combat, TribeInst& attacker, bool is_won) {
  TribeInst& target = *combat.TargetTribeInst();
  // After a defeat, the attacker has to wait before his next fight in the arena.
  if (!is_won) attacker.LastPKRankStartCDOA = CommonManager::CurDateTimeOA();
  const int old_rank = attacker.CurRank;  // the best rank is 1
  if (!is_won || old_rank < target.CurRank) return;
  combat.BindID = target.CurRank;  // the rank that the defender loses
  attacker.SetRankByType(TribeRankType::PK, target.CurRank);
  target.SetRankByType(TribeRankType::PK, old_rank);
}

void SettleIsland(const CombatInst& combat, TribeInst& attacker, bool is_won) {
  CountDefence(combat);
  if (!is_won) return attacker.SetIslandAttLoseCount(attacker.IslandAttLoseCount() + 1);
  attacker.SetIslandAttWinCount(attacker.IslandAttWinCount() + 1);
  if (IslandInst* island = IslandInfo::GetInst(combat.BindID)) island->SetTargetID(0, /*was_won_in_battle=*/true);
}

// Ends the player's fight against the boss of an activity. His hero counts as alive again.
void LeaveActivity(const CombatInst& combat, const TribeInst& attacker) {
  ActivityInst* activity = ActivityInfo::GetInst(combat.BindID);
  PlayerInst* player = activity ? activity->GetPlayerInstByTribeInstID(attacker.ID) : nullptr;
  if (!player) return;
  player->IsLive = true;
  player->LastLeaveTimeOA = CommonManager::CurDateTimeOA();
  LeaveHunts(attacker);
}

// Applies the result of a battle to what it was about, such as a level or an island.
void SettleBattle(CombatInst& combat, TribeInst& attacker, int stars) {
  const bool is_won = stars > 0;
  switch (combat.MyType()) {
    case CombatType::Task: {
      const TaskData* level = DataBank().TaskDB.Find(combat.BindID);
      const bool is_already_settled = level && level->Type == TaskType::Elite;  // by FinishCombat
      if (level && is_won && !is_already_settled) WinTask(attacker, *level, stars);
      break;
    }
    case CombatType::PK:
      return SettleArena(combat, attacker, is_won);
    case CombatType::Island:
      return SettleIsland(combat, attacker, is_won);
    case CombatType::Act:
      return LeaveActivity(combat, attacker);
    case CombatType::HelpMe: {
      ShareInst* call = ShareInfo::GetInst(combat.BindID);
      if (call && is_won) AnswerCall(attacker, *call);
      break;
    }
    default:
      break;
  }
}

bool HasAllStars(const CombatInst& combat, int stars) {
  const TaskData* row = combat.MyType() == CombatType::Task ? DataBank().TaskDB.Find(combat.BindID) : nullptr;
  constexpr int AllStarsAsBits = 0b111, AllStarsAsNumber = 3;  // levels of chapters have a bit for each star
  return stars == (row && row->IsChapterChild() ? AllStarsAsBits : AllStarsAsNumber);
}

// Whether the pirates can still be fought. They disappear when the time for the ship's voyage is over (see
// CheckPortEventState).
bool ArePiratesStillThere(const BoxInst* pirates) {
  const int id = pirates ? pirates->ID : 0;
  if (TaskInst* voyage = pirates ? pirates->MyTaskInst() : nullptr) voyage->CheckPortEventState();
  return BoxInfo::GetInst(id) != nullptr;
}

}  // namespace

void LeaveBattles(const TribeInst& attacker) {
  for (const CombatInst* each : attacker.CombatInstList()) {
    if (!each->IsFinished) UnlockTribes(*each);
  }
}

// Begins a battle if it is allowed. The subject is what the attacker fights for, such as a level or an island.
CombatInst* BeginBattle(CombatType type, TribeInst& attacker, int target_tribe_id, int subject_id,
                        CombatErrorEnum& error) {
  LeaveBattles(attacker);
  error = CombatErrorEnum::None;
  bool is_still_possible = true;  // if not, returns null and leaves `error` at None
  if (type == CombatType::HelpMe) is_still_possible = CanHelp(attacker, ShareInfo::GetInst(subject_id));
  if (type == CombatType::Pirate) is_still_possible = ArePiratesStillThere(BoxInfo::GetInst(subject_id));
  CombatInst* combat = nullptr;
  if (is_still_possible) combat = CombatInfo::GenerateCombatInst(type, attacker.ID, target_tribe_id, subject_id, error);
  if (!combat) {
    LeaveHunts(attacker);  // lets other players fight a boss that was reserved for this attacker
    return nullptr;
  }
  combat->SaveRewards(/*is_attacker=*/true, RewardsOfVictory(*combat));
  MarkAsUnseen(*combat);  // the defender has not seen the report of this battle yet
  return combat;
}

namespace {

// Ends a battle and returns the attacker's rewards. Some kinds of battles decide the rewards when they end, others when
// they begin.
ProductStacks FinishAndGetRewards(CombatInst& combat, float seconds, int stars) {
  const bool is_won = stars > 0;
  const ProductStacks rewards_at_beginning = combat.GetAttackRewards();
  const ShareInst* call_for_help = combat.MyType() == CombatType::HelpMe ? ShareInfo::GetInst(combat.BindID) : nullptr;
  const bool has_other_helped = call_for_help && call_for_help->MyState() == ShareState::Finished;
  TaskInst* task = nullptr;  // set by FinishCombat, but not needed here
  const ProductStacks rewards_at_end = combat.FinishCombat(seconds, is_won, stars, task);
  if (!is_won) return rewards_at_end;
  if (has_other_helped) return {};  // another tribe has answered the call for help first
  const bool may_lack_friendship_points = call_for_help != nullptr;
  const bool are_rewards_complete = !may_lack_friendship_points && !rewards_at_end.empty();
  return are_rewards_complete ? rewards_at_end : rewards_at_beginning;
}

}  // namespace

// Finishes a battle and gives the attacker his rewards. Without all stars, these contain no more souls than he has
// collected.
ProductStacks FinishBattle(CombatInst& combat, float seconds, int stars, int souls) {
  if (combat.IsFinished) return combat.GetAttackRewards();  // the client has sent the request twice
  TribeInst& attacker = *combat.MyTribeInst();
  ProductStacks rewards = FinishAndGetRewards(combat, seconds, stars);
  const bool gets_all_souls = HasAllStars(combat, stars);
  for (ProductStack& reward : rewards) {
    const bool is_souls = reward.ProtoID == CommonManager::ExpWaterProductID;  // souls are called ExpWater in the code
    if (is_souls && !gets_all_souls) reward.Count = std::clamp(souls, 0, reward.Count);
    // Each warrior in the formation gets as much experience as the tribe.
    if (reward.ProtoID == CommonManager::TribeExpProductID) attacker.DoAddExpToGroupAvatars(reward.Count);
  }
  std::erase_if(rewards, [](const ProductStack& reward) { return reward.Count == 0; });
  Grant(attacker, rewards);
  combat.SaveRewards(/*is_attacker=*/true, rewards);
  SettleBattle(combat, attacker, stars);
  UnlockTribes(combat);  // both tribes can take part in other battles again
  // Adds fights in the arena or for an island to the defender's reports, and ignores all other battles.
  if (TribeInst* target = combat.TargetTribeInst()) target->AddClientCombatInstList(combat);
  return rewards;
}

// Refunds the cost of a level or a hunt that the player has left before the battle began.
void RefundEntry(const CombatInst& combat) {
  TribeInst& tribe = *combat.MyTribeInst();
  const TaskData* task = combat.MyType() == CombatType::Task ? DataBank().TaskDB.Find(combat.BindID) : nullptr;
  if (task) tribe.AddPower(task->Power(), false);
  const ActivityInst* activity = combat.MyType() == CombatType::Act ? ActivityInfo::GetInst(combat.BindID) : nullptr;
  const bool is_hunt = activity && activity->MyType() == ActivityType::BossTask;
  if (is_hunt && tribe.BossTaskCountToday > 0) --tribe.BossTaskCountToday;
}

void MarkAsUnseen(CombatInst& combat) {
  constexpr double FarInFuture = 1000 * 3600;
  // Clients show a report as new while its LastCheckTimeOA is in the future.
  combat.LastCheckTimeOA = CommonManager::SecondsFromNow(FarInFuture);
}

// Counts a fight as a victory or defeat of the defender. Islands and villages share the same counters.
void CountDefence(const CombatInst& combat) {
  const bool is_for_island_or_village = combat.IsPVP();
  TribeInst* defender = is_for_island_or_village ? combat.TargetTribeInst() : nullptr;
  if (!defender) return;
  if (combat.AttackWin) return defender->SetIslandDefLoseCount(defender->IslandDefLoseCount() + 1);
  defender->SetIslandDefWinCount(defender->IslandDefWinCount() + 1);
}

std::vector<AvatarInst*> FightersOf(const TribeInst& tribe) {
  std::vector<AvatarInst*> fighters;
  for (const PositionInst* place : tribe.GetGroupPositions(tribe.CurFormationID, AvatarType::None)) {
    if (AvatarInst* avatar = place->MyAvatarInst()) fighters.push_back(avatar);
  }
  return fighters;
}

std::vector<AvatarInst*> DefendersOf(const TribeInst& tribe) {
  std::vector<AvatarInst*> defenders = FightersOf(tribe);
  for (const BuildingInst* pedestal : tribe.FindBuildingInstsByProtoID(CommonManager::BossIdolProtoID)) {
    if (AvatarInst* boss = AvatarInfo::GetInst(pedestal->BindFighterInstID)) defenders.push_back(boss);
  }
  return defenders;
}

std::vector<BuildingInst*> WatchtowersOf(const TribeInst& tribe) {
  std::vector<BuildingInst*> towers = tribe.FindBuildingInstsByType(BuildingType::Defense);
  std::erase_if(
      towers, [](const BuildingInst* each) { return each->MyState() == BuildingInstState::Locked || each->IsSite(); });
  return towers;
}

BuildingInst& BuildIslandHut(const TribeInst& village, int grade, int index) {
  constexpr int HutProtoID = 2101;
  return *BuildingInfo::PlaceBuildingInst(village.ID, HutProtoID, index + 1, grade, BuildingInstState::Idle,
                                          /*permanent=*/true);
}

// Creates the huts that defend an island. Each hut spawns one kind of warrior from the formation of the island's
// holder.
std::vector<BuildingInst*> BuildIslandHuts(const TribeInst& holder) {
  constexpr float FirstDelay = 3, DelayBetweenHuts = 8, SecondsBetweenWarriors = 12;
  constexpr int MaxLivingWarriors = 2;  // for each hut
  std::vector<BuildingInst*> huts;
  for (AvatarInst* fighter : FightersOf(holder)) {
    const int index = static_cast<int>(huts.size());
    if (index == MaxIslandHuts) break;
    if (fighter->Type != AvatarType::Warrior) continue;
    BuildingInst& hut = BuildIslandHut(holder, holder.GetHomeGrade(), index);
    hut.WarriorID = fighter->ProtoID;
    hut.WarriorDelayTime = FirstDelay + DelayBetweenHuts * static_cast<float>(index);
    hut.WarriorSpawnInterval = SecondsBetweenWarriors;
    hut.WarriorLiveCount = MaxLivingWarriors;
    fighter->SetCurBuilding(hut.ID);
    huts.push_back(&hut);
  }
  return huts;
}
