#include "sandbox/world/Battles.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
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
#include "platform/base/Math.h"
#include "platform/base/Number.h"
#include "sandbox/world/Kept.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Skirmish.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

ProductStacks PrizeOf(const CombatInst& combat) {
  const CommonData& common = CommonManager::MyCommonData();
  switch (combat.MyType()) {
    case CombatType::Task: {
      const TaskData* row = DataBank().TaskDB.Find(combat.BindID);
      return row ? RewardsOfTask(*combat.MyTribeInst(), *row) : ProductStacks();
    }
    case CombatType::PK:
      return {{CommonManager::StarProductID, common.PKAttackWin}};
    case CombatType::Pirate: {
      const BoxInst* box = BoxInfo::GetInst(combat.BindID);
      const TribeData* pirates = box ? DataBank().GetTribeData(box->BindTargetID) : nullptr;
      return pirates ? pirates->GetBaseRewards(pirates->Grade, false, common.TaskGradeRewardRate) : ProductStacks();
    }
    case CombatType::Island: {
      const IslandInst* island = IslandInfo::GetInst(combat.BindID);
      return island ? island->Rewards() : ProductStacks();
    }
    case CombatType::HelpMe: {
      const ShareInst* share = ShareInfo::GetInst(combat.BindID);
      return share ? RewardsForHelp(*share) : ProductStacks();
    }
    default:
      return {};
  }
}

// Both tribes may fight again.
void Release(const CombatInst& combat) {
  TribeInst* target = combat.TargetTribeInst();
  if (!target) return;
  target->FinishPKBattle(combat.TribeInstID);
  target->FinishUnderAttack();
  combat.MyTribeInst()->FinishPKBattle(target->ID);
}

// The winner takes the loser's rank if that is better; who loses has to wait.
void SettleArena(CombatInst& combat, TribeInst& attacker, bool is_won) {
  TribeInst& target = *combat.TargetTribeInst();
  if (!is_won) attacker.LastPKRankStartCDOA = CommonManager::CurDateTimeOA();
  const int old_rank = attacker.CurRank;
  if (!is_won || old_rank < target.CurRank) return;
  combat.BindID = target.CurRank;
  attacker.SetRankByType(TribeRankType::PK, target.CurRank);
  target.SetRankByType(TribeRankType::PK, old_rank);
}

void SettleIsland(const CombatInst& combat, TribeInst& attacker, bool is_won) {
  if (!is_won) return attacker.SetIslandAttLoseCount(attacker.IslandAttLoseCount() + 1);
  attacker.SetIslandAttWinCount(attacker.IslandAttWinCount() + 1);
  if (IslandInst* island = IslandInfo::GetInst(combat.BindID)) island->SetTargetID(0, true);
}

void LeaveActivity(const CombatInst& combat, const TribeInst& attacker) {
  ActivityInst* activity = ActivityInfo::GetInst(combat.BindID);
  PlayerInst* player = activity ? activity->GetPlayerInstByTribeInstID(attacker.ID) : nullptr;
  if (!player) return;
  player->IsLive = true;
  player->LastLeaveTimeOA = CommonManager::CurDateTimeOA();
  LeaveHunts(attacker);
}

// What the model's FinishCombat leaves to servers.
void SettleBattle(CombatInst& combat, TribeInst& attacker, int stars) {
  const bool is_won = stars > 0;
  switch (combat.MyType()) {
    case CombatType::Task:
      if (const TaskData* row = DataBank().TaskDB.Find(combat.BindID); row && is_won && row->Type != TaskType::Elite)
        WinTask(attacker, *row, stars);
      break;
    case CombatType::PK:
      return SettleArena(combat, attacker, is_won);
    case CombatType::Island:
      return SettleIsland(combat, attacker, is_won);
    case CombatType::Act:
      return LeaveActivity(combat, attacker);
    case CombatType::HelpMe:
      if (ShareInst* call = is_won ? ShareInfo::GetInst(combat.BindID) : nullptr) AnswerCall(attacker, *call);
      break;
    default:
      break;
  }
}

// Pirates go with the end of the voyage that they lie in wait for.
bool AreStillThere(const BoxInst* pirates) {
  const int id = pirates ? pirates->ID : 0;
  if (TaskInst* voyage = pirates ? pirates->MyTaskInst() : nullptr) voyage->CheckPortEventState();
  return BoxInfo::GetInst(id) != nullptr;
}

}  // namespace

CombatInst* BeginBattle(CombatType type, TribeInst& attacker, int target_tribe_id, int bind_id,
                        CombatErrorEnum& error) {
  for (const CombatInst* earlier : attacker.CombatInstList()) {
    if (!earlier->IsFinished) Release(*earlier);  // the player has walked out of it
  }
  const bool may_begin = type == CombatType::HelpMe   ? CanAnswer(attacker, ShareInfo::GetInst(bind_id))
                         : type == CombatType::Pirate ? AreStillThere(BoxInfo::GetInst(bind_id))
                                                      : true;
  error = CombatErrorEnum::None;
  CombatInst* combat =
      may_begin ? CombatInfo::GenerateCombatInst(type, attacker.ID, target_tribe_id, bind_id, error) : nullptr;
  if (!combat) {
    LeaveHunts(attacker);  // he had his place already
    return nullptr;
  }
  combat->SaveRewards(true, PrizeOf(*combat));
  LeaveUnseen(*combat);
  return combat;
}

ProductStacks FinishBattle(CombatInst& combat, float seconds, int stars, int souls) {
  if (combat.IsFinished) return combat.GetAttackRewards();  // asked again
  TribeInst& attacker = *combat.MyTribeInst();
  const ProductStacks prize = combat.GetAttackRewards();
  const ShareInst* call = combat.MyType() == CombatType::HelpMe ? ShareInfo::GetInst(combat.BindID) : nullptr;
  const bool is_answered = call && call->MyState() == ShareState::Finished;  // another helper was quicker
  TaskInst* host = nullptr;
  ProductStacks rewards = combat.FinishCombat(seconds, stars > 0, stars, host);
  if (stars > 0 && (call || rewards.empty())) rewards = is_answered ? ProductStacks() : prize;
  for (ProductStack& reward : rewards) {
    if (reward.ProtoID == CommonManager::ExpWaterProductID) reward.Count = std::clamp(souls, 0, reward.Count);
    if (reward.ProtoID == CommonManager::TribeExpProductID) attacker.DoAddExpToGroupAvatars(reward.Count);
  }
  std::erase_if(rewards, [](const ProductStack& reward) { return reward.Count == 0; });
  Grant(attacker, rewards);
  combat.SaveRewards(true, rewards);
  SettleBattle(combat, attacker, stars);
  Release(combat);
  if (TribeInst* target = combat.TargetTribeInst()) target->AddClientCombatInstList(combat);
  return rewards;
}

void GiveBackEntry(const CombatInst& combat) {
  TribeInst& tribe = *combat.MyTribeInst();
  const TaskData* task = combat.MyType() == CombatType::Task ? DataBank().TaskDB.Find(combat.BindID) : nullptr;
  if (task) tribe.AddPower(task->Power(), false);
  const ActivityInst* activity = combat.MyType() == CombatType::Act ? ActivityInfo::GetInst(combat.BindID) : nullptr;
  const bool is_hunt = activity && activity->MyType() == ActivityType::BossTask;
  if (is_hunt && tribe.BossTaskCountToday > 0) --tribe.BossTaskCountToday;
}

void LeaveUnseen(CombatInst& combat) {
  constexpr double FarAhead = 1000 * 3600;
  combat.LastCheckTimeOA = CommonManager::SecondsFromNow(FarAhead);
}

std::vector<AvatarInst*> FightersOf(const TribeInst& tribe) {
  std::vector<AvatarInst*> fighters;
  for (const PositionInst* seat : tribe.GetGroupPositions(tribe.CurFormationID, AvatarType::None)) {
    if (AvatarInst* avatar = seat->MyAvatarInst()) fighters.push_back(avatar);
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

namespace {

constexpr int MostHuts = 2;

BuildingInst& RaiseHut(const TribeInst& village, int grade, int index) {
  constexpr int HutProtoID = 2101;
  return *BuildingInfo::PlaceBuildingInst(village.ID, HutProtoID, index + 1, grade, BuildingInstState::Idle, true);
}

}  // namespace

std::vector<BuildingInst*> RaiseIslandHuts(const TribeInst& holder) {
  std::vector<BuildingInst*> huts;
  for (AvatarInst* fighter : FightersOf(holder)) {
    const int index = static_cast<int>(huts.size());
    if (fighter->Type != AvatarType::Warrior || index == MostHuts) continue;
    BuildingInst& hut = *huts.emplace_back(&RaiseHut(holder, holder.GetHomeGrade(), index));
    hut.WarriorID = fighter->ProtoID;
    hut.WarriorDelayTime = 3 + 8 * static_cast<float>(index);
    hut.WarriorSpawnInterval = 12;
    hut.WarriorLiveCount = 2;
    fighter->SetCurBuilding(hut.ID);
  }
  return huts;
}

// --- replays ---

bool IsReported(const CombatInst& combat) {
  const CombatType type = combat.MyType();
  return type == CombatType::Island || type == CombatType::PK || type == CombatType::Pirate;
}

namespace {

// Of the last fights, by combat: the values of all actions.
Kept<std::map<int, QoNetwork::QoBuffer>> fight_logs("FightLogs");

template <class Action>
auto ValuesOf(Action& action) {
  return std::tie(action.TribeInstID, action.ActionTime, action.ActionTypeValue, action.ActionInstID,
                  action.ActionGameID, action.TargetObjcetID, action.TargetGameID, action.PosX, action.PosY,
                  action.PosZ);
}

// With the buildings as they are now.
TribeInst& MakeReplayTribe(const TribeInst& tribe) {
  TribeInst* known = TribeInfo::GetInst(tribe.ID + CommonManager::CombatDeltaID);
  if (known) known->ClearTribeDatas();
  TribeInst& copy = known ? *known : *Create<TribeInst>();
  copy.ID = copy.TribeInstID = tribe.ID + CommonManager::CombatDeltaID;
  copy.ProtoID = tribe.ProtoID;
  copy.AccountID = tribe.AccountID;
  if (!known) TribeInfo::UpdateInst(copy);
  for (const BuildingInst* each : tribe.BuildingInstList()) {
    if (!CommonManager::ValidInBattle(each->MyData())) continue;
    BuildingInfo::PlaceBuildingInst(copy.ID, each->ProtoID, each->Position, each->Grade, each->MyState(), true);
  }
  return copy;
}

}  // namespace

void KeepAction(const CombatInst& combat, const ActionInst& action) {
  constexpr std::size_t MostLogs = 30;
  if (!IsReported(combat)) return;
  const auto log = fight_logs->try_emplace(combat.ID).first;
  if (fight_logs->size() > MostLogs)
    fight_logs->erase(log == fight_logs->begin() ? std::next(log) : fight_logs->begin());
  log->second.SetWriteOffsetEnd();
  WriteKept(log->second, ValuesOf(action));
}

namespace {

AvatarInst& MakeTwin(TribeInst& copy, const AvatarInst& avatar) {
  Enlist(copy, avatar.ProtoID, avatar.Grade);
  AvatarInst& twin = *copy.FindAvatarInstByProtoID(avatar.ProtoID);
  twin.Name = avatar.Name;
  twin.Grade = avatar.Grade;
  twin.Stars = avatar.Stars;
  twin.Level = avatar.Level;
  twin.HorseInstID = avatar.HorseInstID;
  twin.MySkillIDs = avatar.MySkillIDs;
  twin.CurSkillIDs = avatar.CurSkillIDs;
  twin.SkillGrades = avatar.SkillGrades;
  return twin;
}

// The record of who acts, in the copy of his tribe. The same again for one that nobody else knows.
int TwinOf(const ActionInst& action) {
  const int id = action.ActionInstID;
  const auto copy_of = [](const BaseInst& record) {
    return TribeInfo::GetInst(record.TribeInstID + CommonManager::CombatDeltaID);
  };
  if (action.ActionTypeValue == ActionType::BuildingDeath || action.ActionTypeValue == ActionType::BuildngUseSkill) {
    const BuildingInst* building = BuildingInfo::GetInst(id);
    const TribeInst* copy = building ? copy_of(*building) : nullptr;
    for (const BuildingInst* each : copy ? copy->BuildingInstList() : std::vector<BuildingInst*>()) {
      if (each->ProtoID == building->ProtoID && each->Position == building->Position) return each->ID;
    }
    return id;
  }
  const AvatarInst* actor = AvatarInfo::GetInst(id);
  TribeInst* copy = actor ? copy_of(*actor) : nullptr;
  if (!copy) return id;
  const AvatarInst* twin = copy->FindAvatarInstByProtoID(actor->ProtoID);
  return twin ? twin->ID : MakeTwin(*copy, *actor).ID;  // he has left his seat since
}

}  // namespace

std::vector<ActionInst*> ActionsForReplay(CombatInst& combat) {
  if (!fight_logs->contains(combat.ID)) ImagineFightAgain(combat);
  const auto found = fight_logs->find(combat.ID);
  if (found == fight_logs->end()) return {};
  QoNetwork::QoBuffer log = found->second;
  std::vector<ActionInst*> actions;
  while (log.GetUnreadSize() > 0) {
    ActionInst& action = MakeRecord<ActionInst>(combat.TribeInstID, 0);
    auto values = ValuesOf(action);
    if (!ReadKept(log, values)) break;
    action.CombatInstID = combat.ID;
    action.ActionInstID = TwinOf(action);
    actions.push_back(&action);
  }
  return actions;
}

TribeInst* CopyForReplay(const CombatInst& combat, int tribe_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_id);
  if (!tribe) return nullptr;
  const bool guards_island =
      combat.MyType() == CombatType::Island && combat.BindID > 0 && tribe_id == combat.TargetTribeInstID;
  TribeInst* copy = &MakeReplayTribe(*tribe);
  int huts = 0;
  for (const AvatarInst* each : DefendersOf(*tribe)) {
    MakeTwin(*copy, *each);
    if (guards_island && each->Type == AvatarType::Warrior && huts < MostHuts)
      RaiseHut(*copy, tribe->GetHomeGrade(), huts++);
  }
  for (BuildingInst* pedestal : copy->FindBuildingInstsByProtoID(CommonManager::BossIdolProtoID)) {
    const BuildingInst* original = tribe->FindBuildingInstByPosition(pedestal->Position);
    const AvatarInst* boss = original ? AvatarInfo::GetInst(original->BindFighterInstID) : nullptr;
    pedestal->BindFighterInstID = boss ? copy->FindAvatarInstByProtoID(boss->ProtoID)->ID : 0;
  }
  copy->Name = tribe->Name;
  copy->Grade = tribe->Grade;
  copy->CurRank = tribe->CurRank;
  return copy;
}

// --- the world boss ---

namespace {

struct BossRounds {
  Held<ActivityInst> Running, Last;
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
  activity.TargetScore = LeftOf(activity.TargetScore, std::max(damage, 0));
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
  const bool is_paid = std::ranges::count(activity.FinishDataList, tribe.ID, &ActivityInst::SyncData::TribeInstID) > 0;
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
