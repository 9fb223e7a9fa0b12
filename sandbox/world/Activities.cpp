#include "sandbox/world/Activities.h"

#include <algorithm>
#include <ranges>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Math.h"
#include "platform/base/Number.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/Tribes.h"

// --- the world boss ---

namespace {

struct BossRounds {
  RecordPtr<ActivityInst> Running;  // the current round or, between two rounds, the next one
  RecordPtr<ActivityInst> Last;     // the latest round that has ended
  FIELDS(BossRounds, Running, Last)
};

// Begins a round of the world boss now. Its table row says how long it lasts.
void StartWorldBoss(ActivityInst& activity) {
  activity.State = ActivityState::Started;
  activity.StartTimeOA = CommonManager::CurDateTimeOA();
  activity.SetRemainTime(static_cast<float>(activity.MyData()->TotalTime));
}

// Lets a new round of the world boss begin 20 hours after the end of the last one.
void DelayWorldBoss(ActivityInst& activity, const ActivityInst& last) {
  constexpr float Pause = 20 * 3600;
  activity.State = ActivityState::None;
  activity.EndOfWait = ToDate(last.FinishTimeOA).AddSeconds(Pause);
}

// Sets the boss's grade and hit points. The boss is the chief of a tribe of its own.
void PrepareBoss(ActivityInst& round) {
  TribeInst* tribe = round.TargetTribeInst();
  const AvatarInst* boss = tribe ? tribe->MasterAvatarInst() : nullptr;
  if (!boss) return;
  tribe->Grade = round.TargetGrade = tribe->MyData()->Grade;
  tribe->UpgradeAllAvatarInsts(tribe->Grade);
  round.TotalScore = CeilToInt(boss->CurHP());  // despite its name, the boss's hit points at the beginning
  round.TargetScore = round.TotalScore;         // the hit points that are left
}

// Starts a new fight against the world boss. Neighbours (computer-played tribes) with a high enough grade damage him
// immediately.
ActivityInst* CreateBossRound() {
  const auto* rows = DataBank().ActivityByType.Find(ActivityType::World);
  if (!rows || rows->empty()) return nullptr;
  ActivityInst& round = *ActivityInfo::GenerateActivityInst(/*tribe_inst_id=*/0, rows->front().ID, /*target_task_id=*/0,
                                                            /*start_timeoa=*/0, /*expire_timeoa=*/0);
  StartWorldBoss(round);  // sets the times of the round
  PrepareBoss(round);
  for (const TribeInst* neighbour : Neighbours()) {
    PlayerInst* player = round.CreateNewPlayer(neighbour->ID, /*set_current=*/false);
    if (!player) continue;
    const int hit_points_of_boss = round.TotalScore;
    const int damage_per_grade = hit_points_of_boss / 500;  // 0.2 % of the hit points for each grade of the neighbour
    player->Score = damage_per_grade * neighbour->Grade;
    DamageBoss(round, player->Score);
  }
  return &round;
}

// Ends a fight against the world boss or the boss of a hunt. A hunt becomes Achieved and not yet Finished, because its
// players still have to take their rewards.
void FinishBossRound(ActivityInst& activity, bool is_won) {
  activity.State = activity.MyType() == ActivityType::World ? ActivityState::Finished : ActivityState::Achieved;
  activity.PlayerWin = is_won;
  // The time for the fight is up at EndOfWait. The server may notice that later.
  activity.FinishTimeOA = std::min(CommonManager::CurDateTimeOA(), activity.EndOfWait.ToOA());
  for (PlayerInst* player : activity.PlayerInstList()) player->PlayerWin = is_won;
}

bool WasFoughtByPlayers(const ActivityInst& activity) {
  return std::ranges::any_of(activity.PlayerInstList(), [](const PlayerInst* player) {
    return player->Score > 0 && !IsComputerTribe(*player->MyTribeInst());
  });
}

// Sorts the players of an activity by their scores and gives them their ranks. Players who have not hit the world boss
// yet have no rank.
void UpdateRanks(ActivityInst& activity) {
  std::vector<PlayerInst*> players = activity.PlayerInstList();
  std::ranges::stable_sort(players, std::greater(), &PlayerInst::Score);
  int rank = 0;
  for (PlayerInst* player : players) {
    ++rank;
    const bool has_no_rank = activity.MyType() == ActivityType::World && player->Score == 0;
    player->Rank = has_no_rank ? 0 : rank;
    // Moves the player to the end of the activity's list. As this loop begins with the best player, the list is sorted
    // by score when the loop ends.
    activity.RemoveObjectRelations(*player, /*delete_db=*/false);
    activity.UpdateObjectRelations(*player);
  }
}

Persistent<BossRounds> boss_rounds("BossRounds");

// Begins or ends a round of the fight against the world boss if it is time for that.
const BossRounds& UpdateRounds() {
  BossRounds& rounds = *boss_rounds;
  if (!rounds.Running) {
    rounds.Running = CreateBossRound();
    if (!rounds.Running) return rounds;
    // The very first round ends immediately, so that LastWorldBoss has a round to return.
    if (!rounds.Last) FinishBossRound(*rounds.Running, /*is_won=*/false);
  }
  ActivityInst& round = *rounds.Running;
  // Before a round starts, its state is None.
  const bool is_pause_over = round.MyState() == ActivityState::None && round.RemainTime() <= 0;
  if (is_pause_over) StartWorldBoss(round);
  const bool is_time_up = round.MyState() == ActivityState::Started && round.RemainTime() <= 0;
  if (is_time_up) FinishBossRound(round, /*is_won=*/false);
  if (round.MyState() == ActivityState::Finished) {
    rounds = {.Running = CreateBossRound(), .Last = rounds.Running};
    // Without a pause, players could defeat the boss again and again, and get the reward each time.
    if (WasFoughtByPlayers(*rounds.Last)) DelayWorldBoss(*rounds.Running, *rounds.Last);
  }
  return rounds;
}

}  // namespace

ActivityInst* RunningWorldBoss() { return UpdateRounds().Running; }
ActivityInst* LastWorldBoss() { return UpdateRounds().Last; }

// Updates the ranking of the players, and reduces the boss's hit points. If none are left, the players have won.
void DamageBoss(ActivityInst& activity, int damage) {
  UpdateRanks(activity);
  activity.TargetScore = AmountLeft(activity.TargetScore, std::max(damage, 0));
  activity.CurProgress = 1 - Fraction(activity.TargetScore, activity.TotalScore);
  if (activity.TargetScore == 0) FinishBossRound(activity, /*is_won=*/true);
}

// --- contests ---

void EnterContests(const TribeInst& tribe) {
  for (const auto& [id, row] : DataBank().ActivityDB) {
    if (row.MyType() != ActivityType::GradeRank && row.MyType() != ActivityType::PointRank) continue;
    ActivityInst& contest = *ActivityInfo::GenerateActivityInst(tribe.ID, id, 0, tribe.CreateTimeOA, 0);
    contest.State = ActivityState::Started;
    contest.SetRemainTime(static_cast<float>(row.TotalTime));
  }
}

// --- hunts ---

ActivityInst* BeginHunt(TribeInst& tribe) {
  ActivityInst* hunt = tribe.TryTriggerBossTask(/*force=*/true);
  if (!hunt) return nullptr;
  hunt->State = ActivityState::Started;
  hunt->SetRemainTime(static_cast<float>(hunt->MyData()->TotalTime));
  hunt->CreateNewPlayer(tribe.ID, /*set_current=*/false);
  return hunt;
}

ActivityInst* BeginHuntAfterLevel(TribeInst& tribe, const TaskData& won) {
  return won.Levels > 0 ? BeginHunt(tribe) : nullptr;
}

// Ends the tribe's fights against bosses of hunts, so that other players can fight these bosses.
void LeaveHunts(const TribeInst& tribe) {
  for (const PlayerInst* player : tribe.GetRelateObjList<PlayerInst>()) {
    ActivityInst* hunt = player->MyActivityInst();
    if (hunt && hunt->CurPlayerInstID == player->ID) hunt->CurPlayerInstID = 0;
  }
}

const PlayerInst* FindPlayerWithoutReward(const ActivityInst& activity, const TribeInst& tribe) {
  if (activity.State < ActivityState::Achieved) return nullptr;
  // After a victory over the world boss, FinishDataList begins with the tribe that made the last hit. All other items
  // are tribes that have taken their rewards.
  const bool begins_with_last_hit = activity.MyType() == ActivityType::World && activity.PlayerWin;
  const auto paid_tribes = activity.FinishDataList | std::views::drop(begins_with_last_hit ? 1 : 0);
  const bool is_paid = std::ranges::count(paid_tribes, tribe.ID, &ActivityInst::SyncData::TribeInstID) > 0;
  return is_paid ? nullptr : activity.GetPlayerInstByTribeInstID(tribe.ID);
}

// Whether a hunt can be removed. Never true while somebody is fighting.
bool IsHuntOver(const ActivityInst& hunt) {
  if (hunt.CurPlayerInstID != 0) return false;
  if (hunt.RemainTime() <= 0) return true;
  const auto waits_for_reward = [&hunt](const PlayerInst* player) {
    const TribeInst& tribe = *player->MyTribeInst();
    return !IsComputerTribe(tribe) && FindPlayerWithoutReward(hunt, tribe);
  };
  return hunt.State == ActivityState::Achieved && std::ranges::none_of(hunt.PlayerInstList(), waits_for_reward);
}
