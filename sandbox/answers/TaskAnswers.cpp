#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/answers/Visit.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

// The task that the request names first; null for another tribe's.
TaskInst* AskedTask(Visit& visit) { return visit.Own<TaskInst>(visit.Request.ReadInt32()); }

// --- levels ---

void GetTask(Visit& visit) { visit.Reply(TaskInfo::GetInst(visit.Request.ReadInt32())); }

void TakeChapterReward(Visit& visit) {
  const auto [tribe_id, proto_id, stars, souls] = visit.Request.Read<int, int, int, int>();
  TaskInst* chapter = visit.Tribe.FindTaskInstByProtoID(proto_id);
  const bool is_due = chapter && chapter->MyData()->MyType() == TaskType::ChildHost && chapter->FinishStars == 1 &&
                      chapter->GetChildTaskCurStars(0) >= chapter->GetChildTaskTotalStars(0);
  std::optional<ProductStacks> rewards;
  if (!is_due || stars < 1 || !chapter->FinishTask(stars, true, rewards) || !rewards) return visit.Reply(0);
  GrantBeyondStock(visit.Tribe, *rewards);
  visit.Reply(chapter, *rewards);
}

void ResetLevel(Visit& visit) {
  TaskInst* level = AskedTask(visit);
  if (visit.Say(level && level->ResetLevel())) visit.Reply(level);
  visit.AgreeOnPurse();
}

void SkipLevel(Visit& visit) {
  TaskInst* level = AskedTask(visit);
  const auto [times, use_diamond] = visit.Request.Read<int, bool>();
  const bool has_plays = level && (level->MyData()->TimesDaily() == 0 || level->GetRemainCountToday() >= times);
  if (!visit.Say(has_plays && level->SkipLevel(times, use_diamond))) return;
  visit.AgreeOnPurse();
  std::vector<ProductStacks> plays;
  for (int play = 0; play < times; ++play) {
    visit.Tribe.UsePower(level->MyData()->Power());
    Grant(visit.Tribe, plays.emplace_back(RewardsOfTask(visit.Tribe, *level->MyData())));
    visit.Tribe.DoAddExpToGroupAvatars(level->MyData()->Exp);
    level->AddFinishCount(true, true);
  }
  visit.Reply(visit.Tribe.Power, plays, level);
  if (ActivityInst* hunt = RouseBoss(visit.Tribe, *level->MyData()))
    visit.PushAfterReply(Message(Id::EVENT_MGS_GET_ACTIVITY_INST, hunt));
}

// Nothing here changes by itself but the time that is left.
void RefreshBattles(Visit& visit) { visit.Reply(0, visit.Tribe.IslandInstList()); }

// --- routes and boxes ---

void SailOn(Visit& visit) {
  TaskInst* route = AskedTask(visit);
  const bool use_res = visit.Request.ReadBoolean();
  if (!visit.Say(route && route->GoForwardBoat(use_res))) return;
  visit.AgreeOnPurse();
  if (route->FinishStars > 0) {
    WinWithAllBefore(visit.Tribe, *route->MyData());  // its port
    WinTask(visit.Tribe, *route->MyData(), 1);
  }
  const auto [island, box] = LookAround(*route);
  visit.Reply(island, box, route->FinishStars > 0 ? visit.Tribe.TaskInstList() : std::vector{route});
}

// An offer of a market is bought and a treasure is taken; pirates are paid off.
void OpenBox(Visit& visit) {
  BoxInst* box = visit.Own<BoxInst>(visit.Request.ReadInt32());
  const bool use_res = visit.Request.ReadBoolean();
  const bool holds_goods = box && (box->MyType() == BoxType::Market || box->MyType() == BoxType::Treature);
  const bool may_open = holds_goods || (box && box->MyType() == BoxType::Pirate);
  const bool is_open = may_open && box->GetRewards(use_res);
  visit.AgreeOnPurse();
  const ProductStacks goods = is_open && holds_goods ? box->Products() : ProductStacks();
  Grant(visit.Tribe, goods);
  visit.Reply(goods);
}

// --- islands ---

void GetIslandWithHolder(Visit& visit) {
  IslandInst* island = visit.Own<IslandInst>(visit.Request.ReadInt32());
  visit.Reply(island);
  if (island) visit.Reply(AsSeenByOthers(island->TargetTribe()));
}

void FindOtherHolder(Visit& visit) {
  const auto [island_id, use_res] = visit.Request.Read<int, bool>();
  IslandInst* island = visit.Own<IslandInst>(island_id);
  const bool is_held = island && island->TargetTribe();
  if (!is_held || !PayForWait(visit.Tribe, island->GetResetIslandRemainTime(), DiamondEventType::IslandSearchPK))
    return visit.Reply(0);
  std::vector<TribeInst*> others = Neighbours();
  std::erase(others, island->TargetTribe());
  island->SetTargetID(DrawFrom(others)->ID, false);
  visit.Reply(AsSeenByOthers(island->TargetTribe()), island);
  visit.ReplyDiamonds();
}

void GatherTribute(Visit& visit) {
  const int product_id = visit.Request.ReadInt32();
  int gathered = 0;
  for (IslandInst* island : visit.Tribe.IslandInstList()) {
    if (island->ProductID == product_id) gathered += island->GatherTribute();
  }
  visit.Reply(gathered);
  if (gathered > 0) visit.Reply(visit.Tribe.IslandInstList());
}

// --- ports ---

void StartEvent(Visit& visit) {
  TaskInst* task = AskedTask(visit);
  const auto [box_id, use_res] = visit.Request.Read<int, bool>();
  const TaskEventType event = task ? task->MyData()->MyEventType() : TaskEventType();
  const bool is_timed = event == TaskEventType::Carrier || event == TaskEventType::Market;
  if (!visit.Say(task && (is_timed ? task->StartPortEvent(use_res) : StartPortEvent(*task, box_id, use_res)))) return;
  visit.Reply(task, task->GetChilds(task->ProtoID, TaskEventType::Explorer));
  visit.ReplyDiamonds();
}

// The model takes the goods of a port's market and leaves their price to the server.
bool BuyInPort(Visit& visit, TaskInst& port, int box_id, bool use_res, std::optional<ProductStacks>& goods) {
  BoxInst* box = port.FindBoxInst(box_id);
  const bool is_offered = box && box->MyState() == BoxState::None && port.CheckPortEventState() == TaskState::Running;
  return is_offered && visit.Tribe.Pay(*box->Prices(), use_res, DiamondEventType::PortMarketProducts, 0, 0) &&
         port.GoPortEvent(visit.Tribe.ID, box_id, use_res, goods);
}

void GoOnWithEvent(Visit& visit) {
  const auto [tribe_id, task_id, box_id, use_res] = visit.Request.Read<int, int, int, bool>();
  TaskInst* task = TaskInfo::GetInst(task_id);
  const TaskEventType event = task ? task->MyData()->MyEventType() : TaskEventType();
  const bool is_own = visit.Own<TaskInst>(task_id);
  std::optional<ProductStacks> rewards;
  bool has_gone = false;
  if (is_own && event == TaskEventType::Market) {
    has_gone = BuyInPort(visit, *task, box_id, use_res, rewards);
  } else if (is_own || event == TaskEventType::Carrier) {  // anybody may fill a box that calls for help
    has_gone = task->GoPortEvent(visit.Tribe.ID, box_id, use_res, rewards);
    if (is_own) visit.AgreeOnPurse();
  }
  visit.Reply(has_gone, task ? task->RemainTime() : 0.f);
  if (has_gone) visit.Reply(rewards.value_or(ProductStacks()), is_own ? task->BoxInstList() : std::vector<BoxInst*>());
}

void AchieveEvent(Visit& visit) {
  TaskInst* task = AskedTask(visit);
  const bool use_diamond = visit.Request.ReadBoolean();
  if (task) task->TryAchievePortEvent(use_diamond);  // time alone may have done it
  if (visit.Say(task && task->MyState() == TaskState::Achieved) && use_diamond) visit.ReplyDiamonds();
}

// There is gold to be shipped once a day. All other events follow each other.
bool IsDoneForToday(TaskInst& task) {
  return task.MyData()->MyEventType() == TaskEventType::Transport && task.GetFinishCountToday(true) > 0;
}

// An event that has run out asks to be finished, too, and gets the next once its port is won. A merchant sets out when
// the one before him leaves, also while nobody looks.
void FinishEvent(Visit& visit) {
  TaskInst* task = AskedTask(visit);
  std::optional<ProductStacks> paid;
  const bool is_won = task && task->FinishStars > 0;
  if (task) task->CheckPortEventState();  // a ship may have come, and left again
  const bool has_run_out = task && task->CheckPortEventState() == TaskState::None;
  if (!visit.Say(has_run_out || (is_won && task->TryFinishPortEvent(paid)))) return;
  const float since_then = has_run_out ? CommonManager::CompareDateTime(task->LastUpdateTime()) : 0;
  const ProductStacks rewards = paid.value_or(ProductStacks());
  Grant(visit.Tribe, rewards);
  const std::vector<ShareInst*> calls = task->GetCurShareInstList();
  if (is_won && !IsDoneForToday(*task)) BeginPortEvent(*task);
  for (ShareInst* call : calls) {
    if (call->MyState() == ShareState::Deleted) TellOfCallsEnd(visit.Server, *call);  // with its merchant
  }
  if (task->MyState() == TaskState::Waiting) task->SetRemainTime(std::max(task->TotalTime() - since_then, 0.f));
  visit.Reply(rewards, task);
}

// --- missions ---

// What was done in the last moment of a day is told after it.
bool CountInTime(MissionInst& mission, int count) {
  constexpr double Moment = 10.0 / 86400;
  MissionInst* day = MissionInfo::GetInst(mission.ParentInstID);
  double& end = (day ? day : &mission)->ExpireTimeOA;
  const double midnight = end;
  if (midnight > 0) end += Moment;
  const bool is_counted = mission.AddFinishCount(count);
  end = midnight;
  return is_counted;
}

void CountForMission(Visit& visit) {
  MissionInst* mission = visit.Own<MissionInst>(visit.Request.ReadInt32());
  const int count = visit.Request.ReadInt32();
  visit.Say(mission && CountInTime(*mission, count));
}

void StepMission(Visit& visit) {
  MissionInst* mission = visit.Own<MissionInst>(visit.Request.ReadInt32());
  const auto [step, skip] = visit.Request.Read<int, bool>();
  const bool is_there = mission && mission->CurStepValue == step;  // the last count may have taken it there
  visit.Confirm(is_there || (mission && mission->ChangeMissionStep(MissionStep(step), skip)));
  visit.AgreeOnPurse();
}

void ClaimMission(Visit& visit) {
  MissionInst* mission = visit.Own<MissionInst>(visit.Request.ReadInt32());
  const bool skip = visit.Request.ReadBoolean();
  if (mission) mission->CheckMissionStep();  // which may earn the star that is paid
  const std::optional<ProductStacks> rewards = mission ? mission->GetCurRewards(mission->CurStar) : std::nullopt;
  if (!visit.Say(mission && mission->GetReward(skip))) return;
  visit.AgreeOnPurse();
  GrantBeyondStock(visit.Tribe, rewards.value_or(ProductStacks()));
}

}  // namespace

std::span<const Answer> TaskAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_GET_TASKINST, GetTask},
      {Id::EVENT_MGS_FINISH_TASKINST, TakeChapterReward},
      {Id::EVENT_MGS_RESET_TASK_LEVEL, ResetLevel},
      {Id::EVENT_MGS_SKIP_TASK_LEVEL, SkipLevel},
      {Id::EVENT_MGS_REFRESH_TRIBEINST_TASKBATTLES, RefreshBattles},
      {Id::EVENT_MGS_GO_TASKINST_FOWARDBOAT, SailOn, Answer::AfterReply},
      {Id::EVENT_MGS_GET_BOXINST_REWARDS, OpenBox},
      {Id::EVENT_MGS_GET_ISLANDSINST_BYTRIBEINST, GetIslandWithHolder},
      {Id::EVENT_MGS_SEARCH_ISLANDINST_PKTRIBE, FindOtherHolder},
      {Id::EVENT_MGS_GATHER_ISLAND_TRIBUTE, GatherTribute},
      {Id::EVENT_MGS_START_PORT_EVENT, StartEvent, Answer::AfterReply},
      {Id::EVENT_MGS_GO_PORT_EVENT, GoOnWithEvent, Answer::AfterReply},
      {Id::EVENT_MGS_ACHIEVE_PORT_EVENT, AchieveEvent, Answer::AfterReply},
      {Id::EVENT_MGS_FINISH_PORT_EVENT, FinishEvent, Answer::AfterReply},
      {Id::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT, CountForMission},
      {Id::EVENT_MGS_CHANGE_MISSIONINSTSTEP, StepMission},
      {Id::EVENT_MGS_GET_MISSIONINSTREWARD, ClaimMission},
  };
  return answers;
}

void TellOfNewRoads(GameServer& server) {
  for (const TribeInst* tribe : server.TribesOnline()) {
    for (TaskInst* road : DrawEliteLevels(*tribe)) server.Push(*tribe, Message(Id::EVENT_MGS_GET_TASKINST, road));
  }
}
