#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/answers/TribeRequest.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

// Reads a task's id. Returns the player's task with this id, or null if he has no such task.
TaskInst* ReadOwnTask(TribeRequest& request) { return request.OwnRecord<TaskInst>(request.Read<int>()); }

// --- levels ---

void GetTask(TribeRequest& request) { request.Reply(TaskInfo::GetInst(request.Read<int>())); }

// Whether the tribe has all stars of a chapter at the lowest difficulty, and has not taken the reward for them yet.
bool IsRewardDue(const TaskInst& chapter) {
  constexpr int LowestDifficulty = 0;
  constexpr int RewardNotTaken = 1;  // FinishStars of a won chapter; taking the reward sets it to a higher number
  return chapter.MyData()->MyType() == TaskType::ChildHost && chapter.FinishStars == RewardNotTaken &&
         chapter.GetChildTaskCurStars(LowestDifficulty) >= chapter.GetChildTaskTotalStars(LowestDifficulty);
}

// Gives the player the reward for winning all stars of a chapter at the lowest difficulty. He gets it only once.
void TakeChapterReward(TribeRequest& request) {
  // `stars` is only what the client says. IsRewardDue counts the stars that the tribe has.
  const auto [tribe_id, proto_id, stars, souls] = request.Read<int, int, int, int>();
  TaskInst* chapter = request.Tribe.FindTaskInstByProtoID(proto_id);
  if (!chapter || !IsRewardDue(*chapter) || stars < 1) return request.ReplyNone();
  std::optional<ProductStacks> rewards;
  const bool is_finished = chapter->FinishTask(stars, /*has_reward=*/true, rewards);
  if (!is_finished || !rewards) return request.ReplyNone();
  GrantExpAndWarriors(request.Tribe, *rewards);  // FinishTask has already added all other rewards
  request.Reply(chapter, *rewards);
}

void ResetLevel(TribeRequest& request) {
  TaskInst* level = ReadOwnTask(request);
  if (request.ReplySuccess(level && level->ResetLevel())) request.Reply(level);
  request.AssumeClientKnowsBalance();  // the new balance is not sent: the client has subtracted the price itself
}

// Skips a level: the player pays, and gets the rewards of one or more victories without a fight.
void SkipLevel(TribeRequest& request) {
  TaskInst* level = ReadOwnTask(request);
  const auto [times, use_diamond] = request.Read<int, bool>();
  const PayWith pay_with = use_diamond ? PayWith::GoodsAndDiamonds : PayWith::Goods;
  const bool is_unlimited = level && level->MyData()->TimesDaily() == 0;
  const bool has_plays_left = is_unlimited || (level && level->GetRemainCountToday() >= times);
  const bool is_paid = has_plays_left && level->SkipLevel(times, pay_with);  // takes the price, but gives no rewards
  if (!request.ReplySuccess(is_paid)) return;
  request.AssumeClientKnowsBalance();  // the new balance is not sent: the client has subtracted the price itself

  const TaskData& row = *level->MyData();
  std::vector<ProductStacks> rewards_of_plays;
  for (int play = 0; play < times; ++play) {
    request.Tribe.UsePower(row.Power());
    const ProductStacks rewards = RewardsOfTask(request.Tribe, row);
    Grant(request.Tribe, rewards);
    rewards_of_plays.push_back(rewards);
    request.Tribe.DoAddExpToGroupAvatars(row.Exp);
    level->AddFinishCount();
  }
  request.Reply(request.Tribe.Power, rewards_of_plays, level);
  if (ActivityInst* hunt = BeginHuntAfterLevel(request.Tribe, row))  // a difficult level can lead to a boss
    request.PushAfterReply(Message(Id::EVENT_MGS_GET_ACTIVITY_INST, hunt));
}

// Sends the islands, and an empty list of levels, which leaves the client's levels unchanged.
void RefreshBattles(TribeRequest& request) { request.Reply(0, request.Tribe.IslandInstList()); }

// --- routes and boxes ---

// Moves the boat to the next spot of its route. The route counts as won when the boat reaches the last spot.
void MoveBoat(TribeRequest& request) {
  TaskInst* route = ReadOwnTask(request);
  const PayWith pay_with = request.Read<PayWith>();
  const bool has_moved = route && route->GoForwardBoat(pay_with);
  if (!request.ReplySuccess(has_moved)) return;
  // When the client gets the reply, it subtracts any paid diamonds itself.
  request.AssumeClientKnowsBalance();
  const bool is_at_the_end = route->FinishStars > 0;
  if (is_at_the_end) {
    constexpr int Stars = 1;
    WinWithParents(request.Tribe, *route->MyData());  // wins the tasks that lead to the route
    WinTask(request.Tribe, *route->MyData(), Stars);  // opens the tasks after the route
  }
  const auto [island, box] = ArriveAtNextSpot(*route);
  // A won route opens new tasks, so the reply then contains all tasks.
  request.Reply(island, box, is_at_the_end ? request.Tribe.TaskInstList() : std::vector{route});
}

// Buys an offer of a market, takes a treasure, or pays pirates to leave. Each of these is stored as a BoxInst.
void OpenBox(TribeRequest& request) {
  BoxInst* box = request.OwnRecord<BoxInst>(request.Read<int>());
  const PayWith pay_with = request.Read<PayWith>();
  const bool holds_goods = box && (box->MyType() == BoxType::Market || box->MyType() == BoxType::Treature);
  const bool holds_pirates = box && box->MyType() == BoxType::Pirate;
  const bool is_paid = (holds_goods || holds_pirates) && box->GetRewards(pay_with);  // takes the price
  request.AssumeClientKnowsBalance();  // the client has already subtracted any paid diamonds itself
  const ProductStacks goods = is_paid && holds_goods ? box->Products() : ProductStacks();
  Grant(request.Tribe, goods);
  request.Reply(goods);  // for pirates, the client expects an empty list
}

// --- islands ---

void GetIslandWithHolder(TribeRequest& request) {
  IslandInst* island = request.OwnRecord<IslandInst>(request.Read<int>());
  request.Reply(island);
  if (island) request.Reply(AsSeenByOthers(island->TargetTribe()));
}

// Gives the player a new opponent on an island: another neighbour becomes the holder of the island.
void FindOtherHolder(TribeRequest& request) {
  // `if_too_early` is ignored: PayForWait decides whether the tribe has to pay.
  const auto [island_id, if_too_early] = request.Read<int, IfTooEarly>();
  IslandInst* island = request.OwnRecord<IslandInst>(island_id);
  const bool has_holder = island && island->TargetTribe();
  const bool is_paid =
      has_holder && PayForWait(request.Tribe, island->GetResetIslandRemainTime(), DiamondEventType::IslandSearchPK);
  if (!is_paid) return request.ReplyNone();
  std::vector<TribeInst*> others = Neighbours();
  std::erase(others, island->TargetTribe());  // the present holder
  island->SetTargetID(DrawFrom(others)->ID, /*was_won_in_battle=*/false);
  request.Reply(AsSeenByOthers(island->TargetTribe()), island);
  request.ReplyDiamonds();
}

// Collects one kind of product from all islands.
void GatherTribute(TribeRequest& request) {
  const int product_id = request.Read<int>();
  int gathered = 0;
  for (IslandInst* island : request.Tribe.IslandInstList()) {
    if (island->ProductID == product_id) gathered += island->GatherTribute();
  }
  request.Reply(gathered);
  if (gathered > 0) request.Reply(request.Tribe.IslandInstList());
}

// --- ports ---

// Starts the event of a port or an island, such as the visit of a merchant.
void StartEvent(TribeRequest& request) {
  TaskInst* task = ReadOwnTask(request);
  // `choice` is an IfTooEarly for the visit of a merchant, and a PayWith for a search or a transport.
  const auto [box_id, choice] = request.Read<int, bool>();
  const TaskEventType event = task ? task->MyData()->MyEventType() : TaskEventType();
  bool is_started = false;
  const bool is_visit_of_merchant = event == TaskEventType::Carrier || event == TaskEventType::Market;
  if (is_visit_of_merchant) {
    is_started = task->StartPortEvent(IfTooEarly{choice});
  } else if (task) {
    is_started = StartPortEvent(*task, box_id, PayWith{choice});
  }
  if (!request.ReplySuccess(is_started)) return;
  // If the task is an island that can be explored, the reply also contains its levels, which are child tasks.
  request.Reply(task, task->GetChilds(task->ProtoID, TaskEventType::Explorer));
  request.ReplyDiamonds();
}

// The player buys an offer in the market of a port. The price is taken here, because TaskInst::GoPortEvent only gives
// the goods.
bool BuyInPort(TribeRequest& request, TaskInst& port, int box_id, PayWith pay_with,
               std::optional<ProductStacks>& goods) {
  BoxInst* box = port.FindBoxInst(box_id);
  const bool is_offered = box && box->MyState() == BoxState::None && port.CheckPortEventState() == TaskState::Running;
  return is_offered && request.Tribe.Pay(*box->Prices(), pay_with, DiamondEventType::PortMarketProducts) &&
         port.GoPortEvent(request.Tribe.ID, box_id, pay_with, goods);
}

// Does one step of a port's event: buys an offer, fills a merchant's box, or lets a ship sail on. In the port of
// another tribe, a player can only fill boxes.
void ContinueEvent(TribeRequest& request) {
  const auto [tribe_id, task_id, box_id, pay_with] = request.Read<int, int, int, PayWith>();
  TaskInst* task = TaskInfo::GetInst(task_id);
  if (!task) return request.Reply(/*is_done=*/false, /*seconds_left=*/0.f);
  const bool is_own = task->TribeInstID == request.Tribe.ID;
  const TaskEventType event = task->MyData()->MyEventType();
  std::optional<ProductStacks> rewards;
  bool is_done = false;
  if (is_own && event == TaskEventType::Market) {
    is_done = BuyInPort(request, *task, box_id, pay_with, rewards);
  } else if (is_own || event == TaskEventType::Carrier) {
    is_done = task->GoPortEvent(request.Tribe.ID, box_id, pay_with, rewards);
    // For the player's own ports, the client subtracts any paid diamonds itself.
    if (is_own) request.AssumeClientKnowsBalance();
  }
  request.Reply(is_done, task->RemainTime());
  if (is_done) request.Reply(rewards.value_or(ProductStacks()), is_own ? task->BoxInstList() : std::vector<BoxInst*>());
}

// Completes a running event early, for example because the player pays diamonds to end a search.
void AchieveEvent(TribeRequest& request) {
  TaskInst* task = ReadOwnTask(request);
  const bool use_diamond = request.Read<bool>();
  // The result is ignored, because it is also false if the event was already complete.
  if (task) task->TryAchievePortEvent(use_diamond);
  if (request.ReplySuccess(task && task->MyState() == TaskState::Achieved) && use_diamond) request.ReplyDiamonds();
}

// Whether the port has no further event today. Only a successful transport of gold ends a port's events for the day.
bool IsFinishedForToday(TaskInst& task) {
  return task.MyData()->MyEventType() == TaskEventType::Transport && task.GetFinishCountToday() > 0;
}

void BeginNextEvent(GameServer& server, TaskInst& port, float seconds_since_end) {
  const std::vector<ShareInst*> calls_for_help = port.GetCurShareInstList();
  BeginPortEvent(port);  // may delete some of these calls
  for (ShareInst* call : calls_for_help) {
    if (call->MyState() == ShareState::Deleted) PushEndOfCall(server, *call);
  }
  // The waiting time for the new event began when the last event ended.
  if (port.MyState() == TaskState::Waiting) port.SetRemainTime(std::max(port.TotalTime() - seconds_since_end, 0.f));
}

// Ends a port's event and gives the player the rewards. Then prepares the next event, unless the port has no further
// event today.
void FinishEvent(TribeRequest& request) {
  TaskInst* port = ReadOwnTask(request);
  const bool is_port_won = port && port->FinishStars > 0;  // only won ports have events
  // A merchant may have arrived and left since the last request. Each call of CheckPortEventState notices only one of
  // these changes.
  if (port) port->CheckPortEventState();
  // The state None means that the port has no event any more, so there are no rewards either.
  const bool has_expired = port && port->CheckPortEventState() == TaskState::None;
  std::optional<ProductStacks> rewards_of_event;  // stays empty if the event has expired
  const bool is_finished = has_expired || (is_port_won && port->TryFinishPortEvent(rewards_of_event));
  if (!request.ReplySuccess(is_finished)) return;
  // If a merchant has left, LastUpdateTime is when he left. The waiting time for the next one began then.
  const float seconds_since_end = has_expired ? CommonManager::CompareDateTime(port->LastUpdateTime()) : 0;
  const ProductStacks rewards = rewards_of_event.value_or(ProductStacks());
  Grant(request.Tribe, rewards);
  if (is_port_won && !IsFinishedForToday(*port)) BeginNextEvent(request.Server, *port, seconds_since_end);
  request.Reply(rewards, port);
}

// --- missions ---

// Adds `count` to a mission's progress. Works until ten seconds after the mission's end, because requests may arrive
// late.
bool AddProgress(MissionInst& mission, int count) {
  constexpr double TenSeconds = 10.0 / 86400;  // in days
  MissionInst* parent = MissionInfo::GetInst(mission.ParentInstID);
  MissionInst& whole_mission = parent ? *parent : mission;  // its end also applies to its parts
  const double end = whole_mission.ExpireTimeOA;
  const bool has_end = end > 0;
  // Postpones the end during this call, so that AddFinishCount also works if the request has arrived late.
  if (has_end) whole_mission.ExpireTimeOA += TenSeconds;
  const bool is_counted = mission.AddFinishCount(count);
  whole_mission.ExpireTimeOA = end;
  return is_counted;
}

void CountForMission(TribeRequest& request) {
  MissionInst* mission = request.OwnRecord<MissionInst>(request.Read<int>());
  const int count = request.Read<int>();
  request.ReplySuccess(mission && AddProgress(*mission, count));
}

void StepMission(TribeRequest& request) {
  MissionInst* mission = request.OwnRecord<MissionInst>(request.Read<int>());
  const auto [step, skip] = request.Read<int, bool>();
  // The server may have changed the step itself when it counted the last action for this mission.
  const bool has_step_already = mission && mission->CurStepValue == step;
  request.ConfirmLocalChange(has_step_already || (mission && mission->ChangeMissionStep(MissionStep(step), skip)));
  request.AssumeClientKnowsBalance();  // the new balance is not sent: the client has made the same change itself
}

// Pays the reward of a mission that is achieved, or that the player skips for diamonds.
void ClaimMission(TribeRequest& request) {
  MissionInst* mission = request.OwnRecord<MissionInst>(request.Read<int>());
  const bool skip = request.Read<bool>();
  if (mission) mission->CheckMissionStep();  // may add a star, which the rewards depend on
  const std::optional<ProductStacks> rewards = mission ? mission->GetCurRewards(mission->CurStar) : std::nullopt;
  if (!request.ReplySuccess(mission && mission->GetReward(skip))) return;
  request.AssumeClientKnowsBalance();  // the new balance is not sent: the client adds any diamonds itself
  GrantExpAndWarriors(request.Tribe, rewards.value_or(ProductStacks()));  // GetReward has added all other rewards
}

}  // namespace

// Requests about the sea map and missions, each with the function that answers it.
std::span<const Answer> TaskAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_GET_TASKINST, GetTask},
      {Id::EVENT_MGS_FINISH_TASKINST, TakeChapterReward},
      {Id::EVENT_MGS_RESET_TASK_LEVEL, ResetLevel},
      {Id::EVENT_MGS_SKIP_TASK_LEVEL, SkipLevel},
      {Id::EVENT_MGS_REFRESH_TRIBEINST_TASKBATTLES, RefreshBattles},
      {Id::EVENT_MGS_GO_TASKINST_FOWARDBOAT, MoveBoat, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_GET_BOXINST_REWARDS, OpenBox},
      {Id::EVENT_MGS_GET_ISLANDSINST_BYTRIBEINST, GetIslandWithHolder},
      {Id::EVENT_MGS_SEARCH_ISLANDINST_PKTRIBE, FindOtherHolder},
      {Id::EVENT_MGS_GATHER_ISLAND_TRIBUTE, GatherTribute},
      {Id::EVENT_MGS_START_PORT_EVENT, StartEvent, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_GO_PORT_EVENT, ContinueEvent, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_ACHIEVE_PORT_EVENT, AchieveEvent, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_FINISH_PORT_EVENT, FinishEvent, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT, CountForMission},
      {Id::EVENT_MGS_CHANGE_MISSIONINSTSTEP, StepMission},
      {Id::EVENT_MGS_GET_MISSIONINSTREWARD, ClaimMission},
  };
  return answers;
}

void PushNewEliteLevels(GameServer& server) {
  for (const TribeInst* tribe : server.TribesOnline()) {
    for (TaskInst* changed : RenewEliteLevels(*tribe))
      server.Push(*tribe, Message(Id::EVENT_MGS_GET_TASKINST, changed));
  }
}
