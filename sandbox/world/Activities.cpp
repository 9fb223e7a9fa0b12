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
#include "sandbox/world/Kept.h"
#include "sandbox/world/Tribes.h"

// --- the world boss ---

namespace {

struct BossRounds {
  RecordPtr<ActivityInst> Running, Last;
  FIELDS(BossRounds, Running, Last)
};

void RouseWorldBoss(ActivityInst& activity) {
  activity.State = ActivityState::Started;
  activity.StartTimeOA = CommonManager::CurDateTimeOA();
  activity.SetRemainTime(static_cast<float>(activity.MyData()->TotalTime));
}

void LetWorldBossRest(ActivityInst& activity, const ActivityInst& last) {
  constexpr float Rest = 20 * 3600;
  activity.State = ActivityState::None;
  activity.EndOfWait = ToDate(last.FinishTimeOA).AddSeconds(Rest);
}

// The neighbours have struck already.
ActivityInst* BeginBossRound() {
  const auto* rows = DataBank().ActivityByType.Find(ActivityType::World);
  if (!rows || rows->empty()) return nullptr;
  ActivityInst& activity = *ActivityInfo::GenerateActivityInst(0, rows->front().ID, 0, 0, 0);
  RouseWorldBoss(activity);
  TribeInst* boss = activity.TargetTribeInst();
  if (const AvatarInst* chief = boss ? boss->MasterAvatarInst() : nullptr) {
    boss->Grade = activity.TargetGrade = boss->MyData()->Grade;
    boss->UpgradeAllAvatarInsts(boss->Grade);
    activity.TargetScore = activity.TotalScore = CeilToInt(chief->CurHP());
  }
  for (const TribeInst* rival : Neighbours()) {
    PlayerInst* player = activity.CreateNewPlayer(rival->ID, false);
    if (!player) continue;
    player->Score = activity.TotalScore / 500 * rival->Grade;
    HurtBoss(activity, player->Score);
  }
  return &activity;
}

void EndBossRound(ActivityInst& activity, bool is_won) {
  activity.State = activity.MyType() == ActivityType::World ? ActivityState::Finished : ActivityState::Achieved;
  activity.PlayerWin = is_won;
  // Its time may have run out while nobody played.
  activity.FinishTimeOA = std::min(CommonManager::CurDateTimeOA(), activity.EndOfWait.ToOA());
  for (PlayerInst* player : activity.PlayerInstList()) player->PlayerWin = is_won;
}

bool WasFoughtByPlayers(const ActivityInst& activity) {
  return std::ranges::any_of(activity.PlayerInstList(), [](const PlayerInst* player) {
    return player->Score > 0 && !IsMadeUp(*player->MyTribeInst());
  });
}

Kept<BossRounds> boss_rounds("BossRounds");

const BossRounds& CurrentRounds() {
  BossRounds& rounds = *boss_rounds;
  if (!rounds.Running) {
    rounds.Running = BeginBossRound();
    if (!rounds.Running) return rounds;
    if (!rounds.Last) EndBossRound(*rounds.Running, false);  // so that a new world has a ranking to show
  }
  const auto is_over = [&round = *rounds.Running](ActivityState state) {
    return round.MyState() == state && round.RemainTime() <= 0;
  };
  if (is_over(ActivityState::None)) RouseWorldBoss(*rounds.Running);
  if (is_over(ActivityState::Started)) EndBossRound(*rounds.Running, false);
  if (rounds.Running->MyState() == ActivityState::Finished) {
    rounds = {BeginBossRound(), rounds.Running};
    if (WasFoughtByPlayers(*rounds.Last)) LetWorldBossRest(*rounds.Running, *rounds.Last);
  }
  return rounds;
}

}  // namespace

ActivityInst* RunningWorldBoss() { return CurrentRounds().Running; }
ActivityInst* LastWorldBoss() { return CurrentRounds().Last; }

void HurtBoss(ActivityInst& activity, int damage) {
  std::vector<PlayerInst*> players = activity.PlayerInstList();
  std::ranges::stable_sort(players, std::greater(), &PlayerInst::Score);
  int rank = 0;
  for (PlayerInst* player : players) {
    ++rank;
    player->Rank = activity.MyType() == ActivityType::World && player->Score == 0 ? 0 : rank;  // he pays for blows only
    activity.RemoveObjectRelations(*player, false);
    activity.UpdateObjectRelations(*player);
  }
  activity.TargetScore = AmountLeft(activity.TargetScore, std::max(damage, 0));
  activity.CurProgress = 1 - Fraction(activity.TargetScore, activity.TotalScore);
  if (activity.TargetScore == 0) EndBossRound(activity, true);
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
  ActivityInst* hunt = tribe.TryTriggerBossTask(true);
  if (!hunt) return nullptr;
  hunt->State = ActivityState::Started;
  hunt->SetRemainTime(static_cast<float>(hunt->MyData()->TotalTime));
  hunt->CreateNewPlayer(tribe.ID, false);
  return hunt;
}

ActivityInst* RouseBoss(TribeInst& tribe, const TaskData& won) { return won.Levels > 0 ? BeginHunt(tribe) : nullptr; }

void LeaveHunts(const TribeInst& tribe) {
  for (const PlayerInst* player : tribe.GetRelateObjList<PlayerInst>()) {
    ActivityInst* hunt = player->MyActivityInst();
    if (hunt && hunt->CurPlayerInstID == player->ID) hunt->CurPlayerInstID = 0;
  }
}

const PlayerInst* PlayerToPay(const ActivityInst& activity, const TribeInst& tribe) {
  const bool begins_with_last_blow = activity.MyType() == ActivityType::World && activity.PlayerWin;
  const auto paid = activity.FinishDataList | std::views::drop(begins_with_last_blow ? 1 : 0);
  const bool is_paid = std::ranges::count(paid, tribe.ID, &ActivityInst::SyncData::TribeInstID) > 0;
  return activity.State >= ActivityState::Achieved && !is_paid ? activity.GetPlayerInstByTribeInstID(tribe.ID)
                                                               : nullptr;
}

bool IsHuntOver(const ActivityInst& hunt) {
  if (hunt.CurPlayerInstID != 0) return false;
  if (hunt.RemainTime() <= 0) return true;
  const auto waits = [&hunt](const PlayerInst* player) {
    const TribeInst& tribe = *player->MyTribeInst();
    return !IsMadeUp(tribe) && PlayerToPay(hunt, tribe);
  };
  return hunt.State == ActivityState::Achieved && std::ranges::none_of(hunt.PlayerInstList(), waits);
}
