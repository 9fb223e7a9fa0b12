#include "model/missions/ActivityInst.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/MissionRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/missions/TemplateInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"

const ActivityData* ActivityInst::MyData() const { return DataBank().ActivityDB.Find(ProtoID); }
ActivityType ActivityInst::MyType() const { return ActivityType(Type); }
TribeInst* ActivityInst::TargetTribeInst() const { return TribeInfo::GetInst(TargetTribeInstID); }
std::vector<PlayerInst*> ActivityInst::PlayerInstList() const { return GetRelateObjList<PlayerInst>(); }

float ActivityInst::RemainTime() const {
  return MyData() ? std::max(static_cast<float>(EndOfWait.SecondsSince(CommonManager::CurDateTime())), 0.f) : 0;
}
void ActivityInst::SetRemainTime(float seconds) { EndOfWait = CommonManager::CurDateTime().AddSeconds(seconds); }

// The name of the chief whose tribe owns the activity. For the world boss, the name of the boss.
std::string ActivityInst::TargetName() const {
  if (m_target_name.empty()) {
    // The world boss's activity belongs to no tribe. Its TargetTribeInst is the tribe that the boss leads.
    const TribeInst* tribe = MyTribeInst() ? MyTribeInst() : TargetTribeInst();
    const AvatarInst* chief = tribe ? tribe->MasterAvatarInst() : nullptr;
    if (chief) m_target_name = chief->Name;
  }
  return m_target_name;
}

void ActivityInst::SetNeedBoardcast(bool need) {
  const ActivityData* row = MyData();
  if (row && row->SyncInBattle) m_need_boardcast = need;
}

void ActivityInst::ChangeBoarcastState(bool need) {
  if (need != m_need_boardcast) SetNeedBoardcast(need);
  if (!m_need_boardcast) WaitToSyncActions.clear();
}

PlayerInst* ActivityInst::GetPlayerInstByTribeInstID(int tribe_inst_id) const {
  const auto found = m_players_by_tribe.find(tribe_inst_id);
  return found == m_players_by_tribe.end() ? nullptr : found->second;
}

// Returns whether a tribe may join the activity. With `set_current`, returns whether it may fight the boss right now.
bool ActivityInst::CanBePlayer(int tribe_inst_id, bool set_current) const {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  const ActivityData* row = MyData();
  if (!tribe || !row || State != ActivityState::Started || tribe->Grade < row->TribeGrade) return false;
  switch (MyType()) {
    case ActivityType::World: {
      // A player who has left the fight against the world boss has to wait some time before the next one.
      const PlayerInst* player = GetPlayerInstByTribeInstID(tribe_inst_id);
      const auto seconds_to_wait = static_cast<float>(CommonManager::MyCommonData().WorldBossSpawnTime);
      return !player || CommonManager::CompareDateTime(player->LastLeaveTime()) >= seconds_to_wait;
    }
    case ActivityType::BossTask: {
      const bool is_boss_free = CurPlayerInstID == 0;  // only one player at a time can fight the boss of a task
      return !set_current || is_boss_free;
    }
    default:
      return true;
  }
}

// Lets a tribe join the activity.
PlayerInst* ActivityInst::CreateNewPlayer(int tribe_inst_id, bool set_current) {
  if (!CanBePlayer(tribe_inst_id, set_current)) return nullptr;
  PlayerInst* player = GetPlayerInstByTribeInstID(tribe_inst_id);
  if (!player) player = PlayerInfo::GeneratePlayerInst(*this, tribe_inst_id);
  if (MyType() == ActivityType::BossTask && set_current) CurPlayerInstID = player->ID;
  return player;
}

void ActivityInst::PushActivity(int tribe_inst_id) { OnActivityInstPush(*this, tribe_inst_id); }

bool ActivityInst::UpdateObjectRelations(BaseInst& child) {
  if (child.Kind() == RecordKind::PlayerInst) {
    RecordPtr<PlayerInst>& player = m_players_by_tribe[child.TribeInstID];
    if (!player || player->IsDelete) player = static_cast<PlayerInst*>(&child);
  }
  return BaseInst::UpdateObjectRelations(child);
}

// Adds an activity, unless it is finished. A tribe's finished activity is removed, so that the tribe can get a new one.
bool ActivityInfo::UpdateInst(ActivityInst& inst) {
  if (inst.State == ActivityState::Finished && inst.TribeInstID != 0) RemoveInst(inst, /*delete_db=*/true);
  if (inst.State == ActivityState::Finished || !BaseInfo::UpdateInst(inst)) return false;
  m_activities_by_type[inst.Type].push_back(inst.ID);
  return true;
}

bool ActivityInfo::RemoveInst(ActivityInst& inst, bool delete_db) {
  if (!BaseInfo::RemoveInst(inst, delete_db)) return false;
  std::erase(m_activities_by_type[inst.Type], inst.ID);
  inst.ClearRelateObjList<PlayerInst>(delete_db);
  return true;
}

void ActivityInfo::ClearAll() {
  BaseInfo::ClearAll();
  m_activities_by_type.clear();
}

// All activities of a type that are not finished.
std::vector<ActivityInst*> ActivityInfo::GetActivitiesByType(ActivityType atype) {
  std::vector<ActivityInst*> activities;
  const auto ids = m_activities_by_type.find(atype);
  if (ids == m_activities_by_type.end()) return activities;
  for (const int id : ids->second) {
    ActivityInst* activity = GetInst(id);
    if (activity && activity->State != ActivityState::Finished) activities.push_back(activity);
  }
  return activities;
}

namespace {

// Makes the chief of `boss_tribe` the boss of the activity.
void SetBoss(ActivityInst& activity, const TribeInst& boss_tribe) {
  activity.TargetTribeInstID = boss_tribe.ID;
  if (AvatarInst* boss = boss_tribe.MasterAvatarInst()) {
    boss->Convert1stTo2ndAttribs();  // updates the boss's hit points, among others
    activity.TargetScore = activity.TotalScore = CeilToInt(boss->CurHP());
    activity.TargetGrade = boss->Grade;
  }
}

// Creates the world boss for an activity, together with a tribe whose chief he is.
void GenerateWorldBoss(ActivityInst& activity, const ActivityData& row) {
  const TribeData* tribe_row = row.TribeID > 0 ? DataBank().GetTribeData(row.TribeID) : nullptr;
  if (!tribe_row) return;
  const AvatarData* boss_row = tribe_row->MasterID > 0 ? DataBank().AvatarDB.Find(tribe_row->MasterID) : nullptr;
  const std::string& name = boss_row ? boss_row->Name : row.Name;
  const TribeInst* boss_tribe = TribeInfo::GenerateTribeInst(/*account_id=*/0, row.TribeID, /*home_grade=*/0, name,
                                                             /*parent_id=*/0, tribe_row->MasterID, /*permanent=*/true);
  SetBoss(activity, *boss_tribe);
  CommonManager::DebugLog(FormatText("GenerateActivityInst, Name = {0}, Grade = {1}, StartTime = {2}", row.Name,
                                     activity.TargetGrade, activity.StartTime().Format("yyyy-MM-dd HH:mm:ss")));
}

// Creates the boss of an activity of the type BossTask, together with a tribe whose chief he is. Which boss that is
// depends on the activity's task (TargetTaskID).
void GenerateTaskBoss(ActivityInst& activity) {
  const TaskData* task = DataBank().TaskDB.Find(activity.TargetTaskID);
  const TribeData* tribe_row = task ? DataBank().GetTribeData(task->TribeID) : nullptr;
  if (!tribe_row) return;
  const TribeInst* boss_tribe =
      TribeInfo::GenerateTribeInst(/*account_id=*/0, task->TribeID, task->Grade, tribe_row->Name,
                                   /*parent_id=*/0, tribe_row->MasterID, /*permanent=*/true);
  SetBoss(activity, *boss_tribe);
}

// Sets the start of a new activity, and creates its boss if it has one. `requested_start` only counts for activities
// without a boss, such as contests.
void StartActivity(ActivityInst& activity, const ActivityData& row, double requested_start) {
  const DateTime now = CommonManager::CurDateTime();
  switch (row.MyType()) {
    case ActivityType::World:
      // If the boss was due less than 30 seconds ago, it comes now and not at the next date.
      activity.StartTimeOA = row.GetNextStartTime(now.AddSeconds(-30)).ToOA();
      GenerateWorldBoss(activity, row);
      break;
    case ActivityType::BossTask:
      GenerateTaskBoss(activity);
      activity.StartTimeOA = now.ToOA();
      break;
    default:
      activity.StartTimeOA = requested_start;
      break;
  }
}

// The end of an activity that lasts as long as its table row says. If the row has no duration, the activity never ends.
double UsualEnd(const ActivityInst& activity, const ActivityData& row) {
  constexpr double ThousandYears = 365242;  // days
  const DateTime start = activity.StartTime();
  return row.TotalTime > 0 ? start.AddSeconds(row.TotalTime).ToOA() : start.AddDays(ThousandYears).ToOA();
}

}  // namespace

// Creates an activity, and its boss if it has one.
ActivityInst* ActivityInfo::GenerateActivityInst(int tribe_inst_id, int proto_id, int target_task_id,
                                                 double start_timeoa, double expire_timeoa) {
  const ActivityData* row = DataBank().ActivityDB.Find(proto_id);
  if (!row) return nullptr;
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  const bool can_take_part = tribe && tribe->Grade >= row->TribeGrade;
  const bool has_activity_already = can_take_part && tribe->GetActivitiesByProtoID(proto_id) != nullptr;
  if (has_activity_already) return nullptr;

  ActivityInst* activity = CreateNew(proto_id, tribe_inst_id);
  activity->TargetTaskID = target_task_id;
  activity->Type = row->Type;
  StartActivity(*activity, *row, start_timeoa);  // also creates the boss
  const bool is_end_missing = activity->StartTimeOA >= expire_timeoa;
  activity->ExpireTimeOA = is_end_missing ? UsualEnd(*activity, *row) : expire_timeoa;
  activity->UpdateToDB();
  UpdateInst(*activity);
  return activity;
}

namespace {

// Reads the rewards of a contest from its template. Each child template has the rewards for a range of ranks.
std::vector<ActivityRewardData> RewardsFrom(const TemplateInst& contest) {
  std::vector<ActivityRewardData> tiers;
  for (const TemplateInst* child : TemplateInfo::GetTemplateInstsByParent(contest.ID)) {
    ActivityRewardData& tier = tiers.emplace_back();
    // MissionTargetID and MissionTargetCount contain the first and the last rank that get these rewards.
    tier.MinRank = child->MissionTargetID;
    tier.MaxRank = child->MissionTargetCount;
    tier.SetRewardList(child->RewardList());
  }
  return tiers;
}

// Computes what a player gets for fighting the world boss. `rewards` are the rewards for his rank.
ProductStacks RewardsOfWorldBoss(ProductStacks rewards, bool is_defeated, int score) {
  constexpr float ShareWithoutVictory = 0.7f;
  constexpr int MaxBonus = 35000;
  if (!is_defeated) {
    for (ProductStack& stack : rewards) stack.Count = CeilToInt(ShareWithoutVictory * static_cast<float>(stack.Count));
  }
  const int bonus = std::min(CeilToInt(200 + 0.01 * score), MaxBonus);
  rewards.push_back({CommonManager::MoneyProductID, bonus});
  rewards.push_back({CommonManager::WoodsProductID, bonus});
  return CommonManager::ConvertStorageListToDict(rewards);  // merges stacks of the same product
}

}  // namespace

// Returns the rewards for each range of ranks. For a contest, the server can send a template with other rewards than
// those in the table.
std::vector<ActivityRewardData> ActivityInfo::RewardDataList(int proto_id) {
  const ActivityData* row = DataBank().ActivityDB.Find(proto_id);
  if (!row) return {};
  const bool is_contest = row->IsFromTemplate();
  for (const TemplateInst* rewards : TemplateInfo::GetTemplateInstByType(MissionType::Activity)) {
    if (is_contest && rewards->ProtoID == proto_id) return RewardsFrom(*rewards);
  }
  const std::vector<ActivityRewardData>* tiers = row->RewardDataList();
  return tiers ? *tiers : std::vector<ActivityRewardData>();
}

// The rewards for a player's rank in an activity. `player_win` and `score` only matter for the world boss.
ProductStacks ActivityInfo::GetRewardsByRank(int proto_id, bool player_win, int rank, int score) {
  const ActivityData* row = DataBank().ActivityDB.Find(proto_id);
  if (!row) return {};
  for (const ActivityRewardData& tier : RewardDataList(proto_id)) {
    const bool is_players_tier = tier.MinRank <= rank && rank <= tier.MaxRank;
    if (!is_players_tier) continue;
    const ProductStacks rewards = CommonManager::ConvertStorageListToDict(tier.RewardList());
    return row->MyType() == ActivityType::World ? RewardsOfWorldBoss(rewards, player_win, score) : rewards;
  }
  return {};
}
