#include "model/tasks/TaskInst.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <unordered_set>

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"

const TaskData* TaskInst::MyData() const {
  const TaskData* row = DataBank().TaskDB.Find(ProtoID);
  if (!row) Log::Write(LogLevel::Error, "TaskData " + std::to_string(ProtoID) + " == null");
  return row;
}

std::vector<BoxInst*> TaskInst::BoxInstList() const { return GetRelateObjList<BoxInst>(); }

// How many stars the player has won. Levels of a chapter have three goals, whose stars are stored as single bits.
int TaskInst::GetFinishStars() const {
  const TaskData* row = MyData();
  return row && row->IsChapterChild() ? std::popcount(FinishStars & 7u) : FinishStars;
}

namespace {

constexpr int StarsOfALevel = 3;

// Returns the levels whose stars count towards the stars of the chapter at this difficulty.
LocalData::Rows<TaskData> LevelsOfChapter(int chapter, int difficulty) {
  LocalData::Rows<TaskData> levels = DataBank().GetTasksByChapterAndLevel(chapter, difficulty);
  std::erase_if(levels, [](const TaskData* row) { return row->Type != TaskType::ChildTribe; });
  return levels;
}

}  // namespace

bool TaskInst::HasAllStars() const { return GetFinishStars() >= StarsOfALevel; }

// Returns how many stars the player has won in the levels of this chapter that have this difficulty.
int TaskInst::GetChildTaskCurStars(int difficulty) const {
  const TribeInst* tribe = MyTribeInst();
  const bool is_hidden_battle = FinishStars < 0;  // see GeneratePortEvent
  if (is_hidden_battle || !tribe) return 0;
  int stars = 0;
  for (const TaskData* row : LevelsOfChapter(ProtoID, difficulty)) {
    const TaskInst* task = tribe->FindTaskInstByProtoID(row->ID);
    if (task) stars = AddSaturating(stars, task->GetFinishStars());
  }
  return stars;
}

// Returns how many stars the player can win in the levels of this chapter that have this difficulty.
int TaskInst::GetChildTaskTotalStars(int difficulty) const {
  const bool is_hidden_battle = FinishStars < 0;  // see GeneratePortEvent
  return is_hidden_battle ? 0 : StarsOfALevel * static_cast<int>(LevelsOfChapter(ProtoID, difficulty).size());
}

// How often the task was completed today, or since today's last ResetLevel. On a new day, first resets the counter.
int TaskInst::GetFinishCountToday() {
  if (!CommonManager::IsToday(LastStartTime())) {
    FinishCountToday = 0;
    LastStartTimeOA = CommonManager::CurDateTimeOA();
    UpdateToDB();
  }
  return FinishCountToday;
}

void TaskInst::AddFinishCount() {
  GetFinishCountToday();  // resets the counter if a new day has begun
  AddFinishCountWithoutReset();
}

void TaskInst::AddFinishCountWithoutReset() {
  FinishCountToday = AddSaturating(FinishCountToday, 1);
  TotalFinishCount = AddSaturating(TotalFinishCount, 1);
  UpdateToDB();
}

void TaskInst::UpdateStartTime() {
  GetFinishCountToday();
  LastStartTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
}

int TaskInst::GetRemainCountToday() {
  const TaskData* row = MyData();
  const int limit = row ? row->TimesDaily() : 0;
  return limit > 0 ? AmountLeft(limit, GetFinishCountToday()) : 0;
}

bool TaskInst::HasPlaysToday() {
  const TaskData* row = MyData();
  return row && (row->TimesDaily() <= 0 || GetRemainCountToday() > 0);
}

int TaskInst::GetResetCountToday() {
  if (!CommonManager::IsToday(LastResetTime())) ResetCountToday = 0;
  return ResetCountToday;
}

void TaskInst::AddResetCount() {
  ResetCountToday = AddSaturating(GetResetCountToday(), 1);
  LastResetTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
}

int TaskInst::GetRemainResetLevelCountToday() {
  const TribeInst* tribe = MyTribeInst();
  const VIPData* vip = tribe ? tribe->MyVIPData() : nullptr;
  return vip ? AmountLeft(vip->ResetLevelCountDaily, GetResetCountToday()) : 0;
}

ProductStack TaskInst::GetLevelResetPrice() {
  // The first reset of the day costs 20 diamonds, and the next ones 50, 50, 100, 100, 200, 200 ...
  const int doublings = AddSaturating(GetResetCountToday(), 1) / 2;
  return {CommonManager::DiamondProductID, MultiplySaturating(FloorToInt(std::pow(2.0, doublings) * 25 / 10), 10)};
}

ProductStack TaskInst::GetLevelSkipPrice(int times) const { return {CommonManager::TicketProductID, times}; }

// Buys new plays of a level for today. That is possible only after today's plays are used up.
bool TaskInst::ResetLevel() {
  const TaskData* row = MyData();
  const bool has_limit = row && row->TimesDaily() > 0;
  if (!has_limit || GetRemainCountToday() > 0 || GetRemainResetLevelCountToday() <= 0) return false;
  if (!MyTribeInst()->UseStorage(GetLevelResetPrice(), DiamondEventType::LevelReset)) return false;
  FinishCountToday = 0;
  AddResetCount();
  return true;
}

bool TaskInst::CanBeSkipped() const {
  const TaskData* row = MyData();
  return row && row->Power() > 0 && HasAllStars();
}

// Pays the tickets for getting a level's rewards `times` times without a fight.
bool TaskInst::SkipLevel(int times, PayWith pay_with) {
  TribeInst* tribe = MyTribeInst();
  const TaskData* row = MyData();
  if (!tribe || times < 1 || !CanBeSkipped()) return false;
  if (tribe->Power < MultiplySaturating(times, row->Power())) return false;
  return tribe->Pay({GetLevelSkipPrice(times)}, pay_with, DiamondEventType::LevelReset);
}

// Completes the task and takes the power that it costs. If `stars` is 0, marks the task as not won instead.
bool TaskInst::FinishTask(int stars, bool has_reward, std::optional<ProductStacks>& reward_list) {
  reward_list = std::nullopt;  // stays so unless a reward is paid
  TribeInst* tribe = MyTribeInst();
  const TaskData* row = MyData();
  if (stars < 0 || !tribe || !row) return false;
  if (stars == 0) {
    FinishStars = 0;
    UpdateToDB();
    return true;
  }
  tribe->UsePower(row->Power());
  const bool is_chapter = row->Type == TaskType::ChildHost;
  const bool earns_reward = has_reward && (!is_chapter || EarnsChapterReward(stars));
  if (earns_reward) reward_list = PayRewards(*tribe, *row);
  FinishStars = std::max(FinishStars, stars);
  FinishTimeOA = CommonManager::CurDateTimeOA();
  // Ports and islands count the rounds of their events instead of victories.
  const bool has_event = row->Type == TaskType::Port || row->Type == TaskType::Island;
  if (!has_event) AddFinishCount();
  UpdateToDB();
  return true;
}

bool TaskInst::EarnsChapterReward(int stars) const {
  const bool rises_to_three = stars >= StarsOfALevel && !HasAllStars();
  if (!rises_to_three) return false;
  const int difficulty = MyData()->Levels;
  return GetChildTaskCurStars(difficulty) >= GetChildTaskTotalStars(difficulty);
}

// Pays the rewards for this task: goods to the tribe, and experience to the warriors of its current formation.
ProductStacks TaskInst::PayRewards(TribeInst& tribe, const TaskData& row) const {
  const double growth_per_grade = CommonManager::MyCommonData().TaskGradeRewardRate;
  const int earlier_victories = TotalFinishCount;
  const ProductStacks rewards = row.GetBaseRewards(/*target_grade=*/row.Grade, earlier_victories, growth_per_grade);
  tribe.AddStorage(rewards, DiamondEventType::TaskReward);
  const auto exp = std::ranges::find_if(rewards, [](const ProductStack& stack) {
    const ProductData* product = stack.MyData();
    return product && product->Type == ProductType::TribeExp;
  });
  if (exp != rewards.end()) tribe.DoAddExpToGroupAvatars(exp->Count);
  return rewards;
}

// Returns how long the task's current state lasts, in seconds; 0 if it has no end.
float TaskInst::TotalTime() const {
  const TaskData* row = MyData();
  if (!row) {
    CommonManager::DebugLog("TotalTime.MyData == null, ProtoID = " + std::to_string(ProtoID));
    return 0;
  }
  const CommonData& common = CommonManager::MyCommonData();
  if (row->Type == TaskType::EliteHost) return static_cast<float>(common.EliteTaskDuration);
  const bool is_running = State == TaskState::Running;
  switch (row->MyEventType()) {
    case TaskEventType::Discover: {  // a ship searches for a box, whose id is in CurEnermyTribeID
      const BoxInst* box = is_running ? BoxInfo::GetInst(CurEnermyTribeID) : nullptr;
      return box ? box->GetTotalProductTime() : 0;
    }
    case TaskEventType::Carrier:
    case TaskEventType::Market:
      return TotalTimeOfMerchant();
    case TaskEventType::Transport:
      return is_running ? static_cast<float>(common.TransportTotalTime) : 0;
    case TaskEventType::Explorer:
      return is_running ? static_cast<float>(common.ExplorerTotalTime) : 0;
    case TaskEventType::None:  // no time limit, unless a boss visits the place
      return HasVisitor() ? static_cast<float>(common.BossIslandRemainTime) : 0;
    default:
      return 0;
  }
}

// How long a merchant stays in the port (Running), or how long the port waits for him (Waiting).
float TaskInst::TotalTimeOfMerchant() const {
  constexpr float FirstWait = 10;  // new players do not wait long for their first merchant
  const CommonData& common = CommonManager::MyCommonData();
  if (State == TaskState::Running) return static_cast<float>(common.CarrierCheckOutTime);
  if (State != TaskState::Waiting) return 0;
  const TribeInst* tribe = MyTribeInst();
  const bool is_new_player = TotalFinishCount == 0 && tribe && tribe->Grade < 6;
  return is_new_player ? FirstWait : static_cast<float>(common.CarrierCheckInTime);
}

float TaskInst::RemainTime() const { return CommonManager::TimeLeft(TotalTime(), LastUpdateTime()); }
void TaskInst::SetRemainTime(float seconds) {
  if (seconds >= 0) LastUpdateTimeOA = CommonManager::SecondsFromNow(seconds - TotalTime());
}

bool TaskInst::SetEnermyID(int target_id, bool update_time) {
  CurEnermyTribeID = target_id;
  if (update_time) LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  OnTaskEnermyTribeUpdate(*this);
  UpdateToDB();
  return true;
}

bool TaskInst::HasVisitor() const {
  const TaskData* row = MyData();
  return row && row->Type == TaskType::Battle && row->EventTypeValue == TaskEventType::None && TribeID != row->TribeID;
}

// Returns the grade of the opponents.
int TaskInst::GetCurGrade() const {
  const TaskData* row = MyData();
  if (!row) return 0;
  if (row->EventTypeValue == TaskEventType::Explorer || row->EventTypeValue == TaskEventType::ThreeStar) return Grade;
  const TaskData* elite_level = row->Type == TaskType::EliteHost ? DataBank().TaskDB.Find(CurEnermyTribeID) : nullptr;
  return elite_level ? elite_level->Grade : row->Grade;
}

// Elite levels, the trial of stars, activities and the arena cannot always be played. For these tasks, returns whether
// the player can play them now. Returns false for all other tasks.
bool TaskInst::CheckTaskEventAvalibleNow() {
  TribeInst* tribe = MyTribeInst();
  const TaskData* row = MyData();
  if (!tribe || !row) return false;
  const bool is_locked = row->HomeGrade != 0 && tribe->Grade < row->HomeGrade;
  if (is_locked) return false;
  switch (row->MyType()) {
    case TaskType::EliteHost: {
      const int next_level_id = CurEnermyTribeID;    // despite its name, the next level; 0 if there is none
      return RemainTime() > 0 && next_level_id > 0;  // the levels are open until their time is over
    }
    case TaskType::StarHost:  // the trial of stars can be won once a day
      return FinishStars == 0 && GetFinishCountToday() == 0;
    case TaskType::Act: {
      const ActivityInst* activity = tribe->GetActivitiesByProtoID(row->BindID);
      return activity && activity->State == ActivityState::Started;
    }
    case TaskType::PKRank:
      return tribe->GetRemainPKCountToday() > 0 && tribe->RemainPKRankCD() <= 0;
    default:
      return false;
  }
}

// Finds the nearest parent task of the given type, such as the island that a level belongs to.
TaskInst* TaskInst::FindParentInst(TaskType task_type) const {
  const TribeInst* tribe = MyTribeInst();
  const TaskData* row = MyData();
  const TaskData* parent = row ? DataBank().FindTaskParentByType(row->ParentID, task_type) : nullptr;
  return tribe && parent && parent->Type == task_type ? tribe->FindTaskInstByProtoID(parent->ID) : nullptr;
}

namespace {

// Returns the tribe's tasks below `parent_id` that have this event type. Does not search below tasks of other types.
std::vector<TaskInst*> ChildsOf(const TribeInst& tribe, int parent_id, TaskEventType event_type,
                                std::unordered_set<int>& visited) {
  std::vector<TaskInst*> tasks;
  const bool is_new = visited.insert(parent_id).second;
  if (!is_new) return tasks;  // a wrong table can make a task its own parent
  for (const TaskData* row : DataBank().GetTasksByParent(parent_id)) {
    if (row->EventTypeValue != event_type) continue;
    if (TaskInst* task = tribe.FindTaskInstByProtoID(row->ID)) tasks.push_back(task);
    // In the list, subtasks come before their parent task.
    const std::vector<TaskInst*> below = ChildsOf(tribe, row->ID, event_type, visited);
    const auto before_last_task = tasks.empty() ? tasks.end() : tasks.end() - 1;
    tasks.insert(before_last_task, below.begin(), below.end());
  }
  return tasks;
}

}  // namespace

std::vector<TaskInst*> TaskInst::GetChilds(int parent_id, TaskEventType event_type) const {
  const TribeInst* tribe = MyTribeInst();
  std::unordered_set<int> visited;
  return tribe ? ChildsOf(*tribe, parent_id, event_type, visited) : std::vector<TaskInst*>();
}

ProductStack TaskInst::GetForwardResources() const {
  const TaskData* row = MyData();
  return {CommonManager::MoneyProductID, row ? MultiplySaturating(row->Money, AddSaturating(9, CurRootSpot)) : 0};
}

// The boat's rewards are all products in the table row except the first one.
ProductStacks TaskInst::GetFinishBoatRewards() const {
  const TaskData* row = MyData();
  const ProductStacks products = row ? row->ProductResources() : ProductStacks();
  ProductStacks rewards;
  for (std::size_t i = 1; i < products.size(); ++i) {
    if (products[i].MyData()) rewards.push_back({products[i].ProtoID, products[i].Count});
  }
  return rewards;
}

// Pays for the next step of the boat, and moves it. Returns false if the boat has arrived or the tribe cannot pay.
bool TaskInst::GoForwardBoat(PayWith pay_with) {
  TribeInst* tribe = MyTribeInst();
  const TaskData* row = MyData();
  const bool has_arrived = FinishStars > 0;
  if (!tribe || !row || has_arrived) return false;
  CurRootSpot = std::max(CurRootSpot, 0);
  const int last_step = row->RootStep;
  if (CurRootSpot >= last_step) return false;
  if (!tribe->Pay({GetForwardResources()}, pay_with, DiamondEventType::GoForward)) return false;
  ++CurRootSpot;
  if (CurRootSpot == last_step) ArriveByBoat(*tribe);
  UpdateToDB();
  OnTaskBoatGoForward(*this);
  return true;
}

// Called when the boat has arrived at the island that this task stands for. The tribe gets the rewards for the voyage,
// and the task counts as won.
void TaskInst::ArriveByBoat(TribeInst& tribe) {
  tribe.AddStorage(GetFinishBoatRewards(), DiamondEventType::BoatRootFinish);
  std::optional<ProductStacks> no_rewards;
  FinishTask(/*stars=*/1, /*has_reward=*/false, no_rewards);
  // The voyage is over. From now on, the counts are for events on the island.
  TotalFinishCount = FinishCountToday = CurRootSpot = 0;
}

bool TaskInst::ReducePoint(int point) {
  if (Point <= 0) return false;
  Point = AmountLeft(Point, point);
  UpdateToDB();
  return true;
}

namespace {

// A request for help is about a task, such as a battle. Returns the island to which this task belongs, or null if it
// belongs to none.
const TaskInst* IslandOf(const ShareInst& request) {
  const TaskInst* task = TaskInfo::GetInst(request.TaskInstID);
  return task ? task->FindParentInst(TaskType::Island) : nullptr;
}

}  // namespace

// Returns the tribe's requests for help with this task. On an island, also returns the requests for all battles there.
std::vector<ShareInst*> TaskInst::GetCurShareInstList() const {
  TribeInst* tribe = MyTribeInst();
  if (!tribe) return {};
  const TaskData* row = MyData();
  const TaskInst* island = row && row->Type == TaskType::Island ? this : FindParentInst(TaskType::Island);
  // A task without an island uses its own id, which matches no island.
  const int island_id = island ? island->ID : ID;
  const auto is_about_this_task = [&](const ShareInst& request) {
    if (request.Type != ShareType::IslandExplorer) return request.TaskInstID == ID;
    const TaskInst* island_of_request = IslandOf(request);
    return island_of_request && island_of_request->ID == island_id;
  };
  constexpr ShareType AllRequests = ShareType::None;
  std::vector<ShareInst*> requests = tribe->GetShareList(AllRequests, ShareAudience::Any);
  std::erase_if(requests, [&](const ShareInst* request) {
    const bool is_valid = request->State == ShareState::Running || request->State == ShareState::Finished;
    return !is_valid || !is_about_this_task(*request);
  });
  return requests;
}

// Marks a battle of an exploration as waiting for help from other players. Returns false if the tribe cannot ask for
// help now.
bool TaskInst::DoHelpMe(bool to_world, bool use_diamond) {
  TribeInst* tribe = MyTribeInst();
  const TaskData* row = MyData();
  const TaskInst* island = FindParentInst(TaskType::Island);
  if (!tribe || !row || row->EventTypeValue != TaskEventType::Explorer || !island) return false;
  const int requests_on_island = static_cast<int>(island->GetCurShareInstList().size());
  if (requests_on_island >= CommonManager::MyCommonData().MaxShareCountExplorer) return false;
  const float wait = to_world ? tribe->GetWorldShareRemainTime(ShareType::IslandExplorer) : 0;
  if (wait > 0) {
    const bool is_skipped = use_diamond && tribe->SkipWait(wait, DiamondEventType::IslandExplorerDoShare);
    if (!is_skipped) return false;
  }
  State = TaskState::HelpMe;
  UpdateToDB();
  return true;
}

bool TaskInfo::UpdateInst(TaskInst& inst) {
  if (inst.MyData()) return BaseInfo::UpdateInst(inst);
  inst.DeleteFromDB();
  return false;
}

bool TaskInfo::RemoveInst(TaskInst& inst, bool delete_db) {
  inst.ClearRelateObjList<BoxInst>(delete_db);
  if (!BaseInfo::RemoveInst(inst, delete_db)) return false;
  OnTaskInstRemove(inst.ID, inst.ProtoID);
  return true;
}

bool TaskInfo::ValidTaskByMasterGrade(int tribe_inst_id, int task_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  const TaskData* row = DataBank().TaskDB.Find(task_id);
  return tribe && row && tribe->Grade >= row->HomeGrade;
}

// Whether the player has got far enough to reach a task.
bool TaskInfo::ValidTaskByParent(int tribe_inst_id, int task_id) {
  const TaskData* row = DataBank().TaskDB.Find(task_id);
  if (!row) return false;
  if (row->ParentID <= 0) return true;
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  const TaskInst* parent = tribe ? tribe->FindTaskInstByProtoID(row->ParentID) : nullptr;
  const TaskData* parent_row = parent ? parent->MyData() : nullptr;
  if (!parent_row) return false;
  const bool is_parent_won = parent->FinishStars > 0;
  if (!is_parent_won) return row->Type == TaskType::Island;  // an island can be reached before its parent task is won
  const bool is_parent_explorers_island =
      parent_row->Type == TaskType::Island && parent_row->EventTypeValue == TaskEventType::Explorer;
  if (!is_parent_explorers_island) return true;
  // An exploration opens the battles on the island. After the first successful exploration, the next tasks on the sea
  // map are open, too.
  const bool is_battle_of_exploration = row->EventTypeValue == TaskEventType::Explorer;
  const bool has_exploration_begun = parent->State != TaskState::None, was_explored = parent->TotalFinishCount > 0;
  return is_battle_of_exploration ? has_exploration_begun : was_explored;
}

bool TaskInfo::IsReached(int tribe_inst_id, int task_id) {
  const TaskData* row = DataBank().TaskDB.Find(task_id);
  const TaskData* parent = row ? DataBank().TaskDB.Find(row->ParentID) : nullptr;
  const bool is_lowest_floor = row && row->Type == TaskType::Tower && (!parent || parent->Type != TaskType::Tower);
  return is_lowest_floor || ValidTaskByParent(tribe_inst_id, task_id);
}

bool TaskInfo::IsOpen(int tribe_inst_id, int task_id) {
  return IsReached(tribe_inst_id, task_id) && ValidTaskByMasterGrade(tribe_inst_id, task_id);
}

// Whether the task allows another battle now.
bool TaskInfo::CanFightAgain(const TribeInst& tribe, const TaskData& row) {
  if (row.Type == TaskType::Elite) {
    const TaskInst* host = tribe.FindTaskInstByEnermyID(TaskType::EliteHost, row.ID);
    return host && host->RemainTime() > 0;  // a host offers elite levels for a limited time
  }
  TaskInst* task = tribe.FindTaskInstByProtoID(row.ID);
  // A battle on an explorers' island can only be won once in each exploration.
  const bool is_already_won = task && row.EventTypeValue == TaskEventType::Explorer && task->FinishStars > 0;
  return task && !is_already_won && task->HasPlaysToday();
}
