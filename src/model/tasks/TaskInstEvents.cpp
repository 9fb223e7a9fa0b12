#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"

// A port that the player has won has an event, and so has an island that can be explored. The event goes through the
// states Waiting, Running, Achieved (if it succeeds) and None, and then starts again. There are five kinds:
//
// - Discover: a ship searches for the goods of a box until its time is over.
// - Carrier: a merchant wants goods for each of his boxes. Achieved when the player or helpers have filled all boxes.
// - Market: a merchant sells boxes with goods.
// - Transport: a ship carries money from box to box and loses some of it in fights. The rest is the reward.
// - Explorer: the battles of an island can be won once in each round.
//
// The client takes the player's steps when the server has confirmed them. It moves events on by time itself.

void TaskInst::StartNextPeriod() { LastUpdateTimeOA = LastUpdateTime().AddSeconds(TotalTime()).ToOA(); }

// Marks the event as achieved, so that its reward can be claimed.
void TaskInst::AchieveEvent() {
  // A search that has ended today counts for today. All other events count for the day of LastStartTime.
  const bool has_ended_today =
      EventType() == TaskEventType::Discover && CommonManager::IsToday(LastUpdateTime().AddSeconds(TotalTime()));
  State = TaskState::Achieved;
  if (has_ended_today) {
    AddFinishCount();
  } else {
    AddFinishCountOfLastDay();
  }
  UpdateToDB();
  OnTaskEventAchieved(*this);
}

void TaskInst::EndEvent() {
  State = TaskState::None;
  UpdateToDB();
  OnTaskEventFinish(*this);
}

TaskEventType TaskInst::EventType() const {
  const TaskData* row = MyData();
  return row ? row->MyEventType() : TaskEventType();
}

// Moves the event on if its time is over, or if it has succeeded or failed. Returns its state. The state of an
// exploration does not change here.
TaskState TaskInst::CheckPortEventState() {
  const bool is_running = State == TaskState::Running;
  const TaskEventType event = EventType();
  switch (event) {
    case TaskEventType::Discover:
      if (is_running && RemainTime() <= 0) AchieveEvent();
      break;
    case TaskEventType::Carrier:
    case TaskEventType::Market:
      if (State == TaskState::Waiting && RemainTime() <= 0) {  // the merchant arrives
        StartNextPeriod();
        State = TaskState::Running;
        UpdateStartTime();
      } else if (is_running && event == TaskEventType::Carrier &&
                 GetPortEventFinishCount() == static_cast<int>(BoxInstList().size())) {
        AchieveEvent();
      } else if (is_running && RemainTime() <= 0) {  // the merchant leaves
        StartNextPeriod();
        EndEvent();
      }
      break;
    case TaskEventType::Transport:
      if (!is_running) break;
      if (Point <= 0) {  // the ship has lost all of its money
        EndEvent();
      } else if (CurRootSpot >= GetTotalRootStepsByParentIsland()) {
        AchieveEvent();
      } else if (RemainTime() <= 0) {
        // The state changes first, so that listeners of OnBoxInstRemove see that the event is over.
        State = TaskState::None;
        ClearRootBoxList(BoxType::Treature);
        EndEvent();
      }
      break;
    default:
      break;
  }
  return MyState();
}

// Starts the event of a merchant, who comes after a waiting time or, for diamonds, at once. Only the server starts the
// other kinds of events.
bool TaskInst::StartPortEvent(IfTooEarly if_too_early) {
  if (FinishStars <= 0) return false;
  if (CheckPortEventState() == TaskState::Running) return true;
  const TaskEventType event = EventType();
  if (State != TaskState::Waiting) return false;
  if (event != TaskEventType::Carrier && event != TaskEventType::Market) return false;
  const float wait = RemainTime();
  if (wait > 0) {
    TribeInst* tribe = if_too_early == IfTooEarly::PayDiamonds ? MyTribeInst() : nullptr;
    if (!tribe || !tribe->SkipWait(wait, DiamondEventType::PortDiscoverGo)) return false;
  }
  State = TaskState::Running;
  LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  UpdateStartTime();
  return true;
}

// Does the next step of a running event: fills a box for a merchant, takes a box from a market, or lets the ship of a
// transport sail on. `reward_list` gets what the tribe has received.
bool TaskInst::GoPortEvent(int tribe_inst_id, int box_inst_id, PayWith pay_with,
                           std::optional<ProductStacks>& reward_list) {
  reward_list = std::nullopt;
  if (CheckPortEventState() != TaskState::Running || FinishStars <= 0) return false;
  bool is_done = false;
  switch (EventType()) {
    case TaskEventType::Carrier:
      is_done = DeliverBox(tribe_inst_id, box_inst_id, pay_with, reward_list);
      break;
    case TaskEventType::Market:
      is_done = TakeBox(box_inst_id, reward_list);
      break;
    case TaskEventType::Transport:
      is_done = SailOn();
      break;
    default:
      break;
  }
  if (!is_done) return false;
  UpdateToDB();
  OnTaskEventGo(*this);
  return true;
}

// Fills one box of a merchant, who pays for the goods. A tribe that helps may only fill boxes for which help was asked.
bool TaskInst::DeliverBox(int tribe_inst_id, int box_inst_id, PayWith pay_with,
                          std::optional<ProductStacks>& reward_list) {
  BoxInst* box = FindBoxInst(box_inst_id);
  const bool is_helper = tribe_inst_id > 0 && tribe_inst_id != TribeInstID;
  TribeInst* tribe = is_helper ? TribeInfo::GetInst(tribe_inst_id) : MyTribeInst();
  if (!box || !tribe || box->State != (is_helper ? BoxState::HelpMe : BoxState::None)) return false;
  constexpr DiamondEventType Reason = DiamondEventType::PortCarriorProducts;
  if (!tribe->Pay(box->Products(), pay_with, Reason)) return false;
  reward_list = box->Prices();
  if (reward_list) tribe->AddStorage(*reward_list, Reason);
  box->ChangeState(BoxState::Finish);
  if (tribe_inst_id != TribeInstID) {
    box->ChangeFinishTribe(tribe_inst_id);
    BoxInst::OnBoxInstHelpMe(*box, true);
  }
  CheckPortEventState();  // the event is achieved if this was the last box
  return true;
}

// Takes the goods of a box at a port's market. The server has already taken the price.
bool TaskInst::TakeBox(int box_inst_id, std::optional<ProductStacks>& reward_list) {
  BoxInst* box = FindBoxInst(box_inst_id);
  if (!box || box->State == BoxState::Finish) return false;
  reward_list = box->Products();
  if (TribeInst* tribe = MyTribeInst()) {
    tribe->AddStorage(*reward_list, DiamondEventType::PortMarketProducts);
  }
  AddFinishCountOfLastDay();
  box->ChangeState(BoxState::Finish);
  return true;
}

// The ship of a transport sails to the next box, or to the end of its route if there is none. It cannot leave a place
// where a box or pirates are still waiting.
bool TaskInst::SailOn() {
  const int steps = GetTotalRootStepsByParentIsland();
  const bool is_blocked = !GetBoxInstListByPosition(CurRootSpot).empty();
  if (steps <= 0 || CurRootSpot >= steps || is_blocked) return false;
  int next_stop = steps;
  ForEachChild<BoxInst>([&](const BoxInst& box) {
    if (box.Position > CurRootSpot) next_stop = std::min(next_stop, box.Position);
  });
  CurRootSpot = next_stop;
  CheckPortEventState();  // the event is achieved if the ship has arrived
  return true;
}

// Ends a running event before its time is over. With `use_diamond`, a ship's search ends at once, and a merchant's
// visit ends because the tribe fills all of his boxes. A market can be closed at any time. Nothing speeds up a
// transport or an exploration.
bool TaskInst::TryAchievePortEvent(bool use_diamond) {
  if (CheckPortEventState() != TaskState::Running || FinishStars < 1) return false;
  switch (EventType()) {
    case TaskEventType::Discover: {
      TribeInst* tribe = use_diamond ? MyTribeInst() : nullptr;
      constexpr DiamondEventType Reason = DiamondEventType::PortDiscoverFinish;
      if (!tribe || !tribe->SkipWait(RemainTime(), Reason)) return false;
      AddFinishCount();
      break;
    }
    case TaskEventType::Carrier:
      if (use_diamond) DeliverAllBoxes();
      if (CheckPortEventState() != TaskState::Achieved) return false;
      break;
    case TaskEventType::Market:
      break;
    default:
      return false;
  }
  State = TaskState::Achieved;
  UpdateToDB();
  OnTaskEventAchieved(*this);
  return true;
}

// Fills a merchant's boxes one after the other. Stops at the first box that cannot be filled, because the tribe is
// waiting for help with it or has too few diamonds.
void TaskInst::DeliverAllBoxes() {
  for (const BoxInst* box : BoxInstList()) {
    if (box->State == BoxState::Finish) continue;
    std::optional<ProductStacks> rewards;
    if (!GoPortEvent(TribeInstID, box->ID, PayWith::GoodsAndDiamonds, rewards)) break;
  }
}

// Closes the event, so that the next one can start. `reward_list` gets the rewards if the event was achieved.
bool TaskInst::TryFinishPortEvent(std::optional<ProductStacks>& reward_list) {
  reward_list = std::nullopt;
  const bool is_achieved = CheckPortEventState() == TaskState::Achieved;
  switch (EventType()) {
    case TaskEventType::Discover:
      if (!is_achieved) return false;
      if (BoxInfo::GetInst(CurEnermyTribeID)) reward_list = PortEventFinishRewards();
      CurEnermyTribeID = 0;
      if (GetFinishCountToday() == 0) FinishCountToday = 1;  // a ship that was away overnight counts for today, too
      break;
    case TaskEventType::Carrier:
      if (is_achieved) reward_list = PortEventFinishRewards();
      StartNextPeriod();
      break;
    case TaskEventType::Market:
      StartNextPeriod();
      break;
    case TaskEventType::Transport:
      if (is_achieved && Point > 0) reward_list = PortEventFinishRewards();
      break;
    case TaskEventType::Explorer:
      if (!is_achieved && RemainTime() > 0) return false;
      if (is_achieved) reward_list = PortEventFinishRewards();
      break;
    default:
      return false;
  }
  EndEvent();
  return true;
}

namespace {

// For all boxes together, a merchant gives 0.6 to 1.5 times the drops of the task. The factor looks random, but it
// depends on the last digit of the number of goods that the merchant wanted. So client and server compute the same
// factor.
float RateOfMerchant(const TaskInst& carrier) {
  int wanted = 0;
  carrier.ForEachChild<BoxInst>([&](const BoxInst& box) {
    for (const int count : box.ProductNums) wanted = AddSaturating(wanted, count);
  });
  return static_cast<float>(wanted % 10) / 10.f + 0.6f;
}

}  // namespace

// The reward for an achieved event, which depends on the kind of event.
ProductStacks TaskInst::PortEventFinishRewards() const {
  const TaskData* row = MyData();
  ProductStacks rewards;
  switch (EventType()) {
    case TaskEventType::Carrier: {
      const float rate = RateOfMerchant(*this);
      for (const ProductStack& drop : row->ProductResources()) {
        rewards.push_back({drop.ProtoID, CeilToInt(rate * static_cast<float>(drop.Count))});
      }
      break;
    }
    case TaskEventType::Transport:
      if (Point > 0) rewards.push_back({CommonManager::MoneyProductID, Point});
      break;
    case TaskEventType::Explorer:
      for (const ProductStack& drop : row->ProductResources()) rewards.push_back({drop.ProtoID, drop.Count});
      break;
    case TaskEventType::Discover:
      if (const BoxInst* box = BoxInfo::GetInst(CurEnermyTribeID)) rewards = box->Products();
      break;
    default:
      break;
  }
  return rewards;
}

// Prepares the next event. An exploration starts to wait at once, and its battles lose their stars. For the other kinds
// the server still has to send the boxes, so the result is false.
bool TaskInst::GeneratePortEvent() {
  if (FinishStars <= 0) return false;
  ClearRootBoxList(BoxType::Treature);
  State = TaskState::None;
  if (EventType() != TaskEventType::Explorer) return false;
  for (TaskInst* child : GetChilds(ProtoID, TaskEventType::Explorer)) {
    child->FinishStars = -1;
    child->UpdateToDB();
  }
  State = TaskState::Waiting;
  LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  UpdateStartTime();
  return true;
}

// How many boxes of a merchant are filled, or how many battles of an exploration are won.
int TaskInst::GetPortEventFinishCount() const {
  int count = 0;
  const TaskEventType event = EventType();
  if (event == TaskEventType::Carrier) {
    ForEachChild<BoxInst>([&](const BoxInst& box) { count += box.State == BoxState::Finish; });
  } else if (const TribeInst* tribe = MyTribeInst(); tribe && event == TaskEventType::Explorer) {
    for (const TaskData* child : DataBank().GetChildTaskByEventType(ProtoID, event)) {
      const TaskInst* task = tribe->FindTaskInstByProtoID(child->ID);
      count += task && task->FinishStars > 0;
    }
  }
  return count;
}

// The length of a transport's route, which is that of the first task behind the port.
int TaskInst::GetTotalRootStepsByParentIsland() const {
  const auto& children = DataBank().GetTasksByParent(ProtoID);
  return children.empty() ? 0 : children.front()->RootStep;
}

BoxInst* TaskInst::FindBoxInst(int box_inst_id) const {
  return FindChild<BoxInst>([&](const BoxInst& box) { return box.ID == box_inst_id; });
}

std::vector<BoxInst*> TaskInst::GetBoxInstListByPosition(int position) const {
  std::vector<BoxInst*> boxes = BoxInstList();
  std::erase_if(boxes, [&](const BoxInst* box) { return box->Position != position; });
  return boxes;
}

// Removes all boxes except those of one type; with None, removes all boxes.
void TaskInst::ClearRootBoxList(BoxType exclude_type) {
  for (BoxInst* box : BoxInstList()) {
    if (exclude_type == BoxType::None || box->Type != exclude_type) BoxInfo::RemoveInst(*box, /*delete_db=*/true);
  }
}
