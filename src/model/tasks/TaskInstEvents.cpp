#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"

// Ports and islands have events of these types:
// - Discover: a ship searches for goods.
// - Carrier: a merchant wants goods.
// - Market: a merchant sells goods.
// - Transport: a ship carries money past pirates.
// - Explorer: the player fights the battles on an island.
//
// An event is first Waiting, then Running and, if it succeeds, Achieved. Between two events, the state is None.

void TaskInst::RestartTimerFromItsEnd() { LastUpdateTimeOA = LastUpdateTime().AddSeconds(TotalTime()).ToOA(); }

// Marks the event as achieved, so that its reward can be claimed.
void TaskInst::AchieveEvent() {
  const DateTime end_of_timer = LastUpdateTime().AddSeconds(TotalTime());
  const bool is_search_that_ended_today =
      EventType() == TaskEventType::Discover && CommonManager::IsToday(end_of_timer);
  State = TaskState::Achieved;
  if (is_search_that_ended_today) {
    AddFinishCount();  // counts for today, even if the search began on an earlier day
  } else {
    AddFinishCountWithoutReset();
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

// Changes the state of the event if its time is over, or if it has succeeded or failed. Returns the state.
TaskState TaskInst::CheckPortEventState() {
  switch (EventType()) {
    case TaskEventType::Discover:  // a ship searches for goods, and has found them when its time is over
      if (State == TaskState::Running && RemainTime() <= 0) AchieveEvent();
      break;
    case TaskEventType::Carrier:
    case TaskEventType::Market:
      UpdateMerchant();
      break;
    case TaskEventType::Transport:
      if (State == TaskState::Running) UpdateTransport();
      break;
    default:  // the exploration of an island (type Explorer) ends in TryFinishPortEvent
      break;
  }
  return MyState();
}

// Lets a merchant arrive or leave if it is time. If the merchant wants goods (TaskEventType::Carrier), his visit counts
// as achieved as soon as all of his boxes are filled.
void TaskInst::UpdateMerchant() {
  if (State == TaskState::Waiting && RemainTime() <= 0) {  // the merchant arrives
    RestartTimerFromItsEnd();
    State = TaskState::Running;
    UpdateStartTime();  // on a new day, resets FinishCountToday
    return;
  }
  if (State != TaskState::Running) return;
  const bool has_all_goods =
      EventType() == TaskEventType::Carrier && GetPortEventFinishCount() == static_cast<int>(BoxInstList().size());
  if (has_all_goods) {
    AchieveEvent();
  } else if (RemainTime() <= 0) {  // the merchant leaves
    RestartTimerFromItsEnd();
    EndEvent();
  }
}

// Ends a transport if its ship has lost all money, has arrived, or has no time left.
void TaskInst::UpdateTransport() {
  const int money_on_board = Point;
  const bool has_arrived = CurRootSpot >= GetTotalRootStepsByParentIsland();
  if (money_on_board <= 0) {
    EndEvent();
  } else if (has_arrived) {
    AchieveEvent();  // now the player can claim the money
  } else if (RemainTime() <= 0) {
    // Sets the state first, so that the transport is already over when OnBoxInstRemove is raised.
    State = TaskState::None;
    ClearRootBoxList(/*exclude_type=*/BoxType::Treature);
    EndEvent();
  }
}

// Lets a merchant arrive. Before his time, this costs diamonds, or fails with IfTooEarly::Fail. Returns whether an
// event is running now.
bool TaskInst::StartPortEvent(IfTooEarly if_too_early) {
  if (!IsWon()) return false;  // a port has no events before the player has won it
  if (CheckPortEventState() == TaskState::Running) return true;
  const TaskEventType event = EventType();
  const bool is_merchant = event == TaskEventType::Carrier || event == TaskEventType::Market;
  if (State != TaskState::Waiting || !is_merchant) return false;
  const float wait = RemainTime();
  if (wait > 0) {
    TribeInst* tribe = MyTribeInst();
    if (!tribe || if_too_early == IfTooEarly::Fail) return false;
    if (!tribe->SkipWait(wait, DiamondEventType::PortDiscoverGo)) return false;
  }
  State = TaskState::Running;
  LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  UpdateStartTime();
  return true;
}

// Does the next step of a running event: fills or takes a box, or lets the ship sail on. `tribe_inst_id` is the tribe
// that does it: the owner of the port or a helper.
bool TaskInst::GoPortEvent(int tribe_inst_id, int box_inst_id, PayWith pay_with,
                           std::optional<ProductStacks>& reward_list) {
  reward_list = std::nullopt;
  if (CheckPortEventState() != TaskState::Running) return false;
  if (!IsWon()) return false;  // a port has no events before the player has won it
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

// Fills a merchant's box with goods. Helpers may only fill boxes for which the port's owner has asked for help.
bool TaskInst::DeliverBox(int tribe_inst_id, int box_inst_id, PayWith pay_with,
                          std::optional<ProductStacks>& reward_list) {
  BoxInst* box = FindBoxInst(box_inst_id);
  const bool is_helper = tribe_inst_id > 0 && tribe_inst_id != TribeInstID;
  TribeInst* giver = is_helper ? TribeInfo::GetInst(tribe_inst_id) : MyTribeInst();
  const BoxState state_to_fill = is_helper ? BoxState::HelpMe : BoxState::None;
  if (!box || !giver || box->State != state_to_fill) return false;
  constexpr DiamondEventType Reason = DiamondEventType::PortCarriorProducts;
  if (!giver->Pay(box->Products(), pay_with, Reason)) return false;
  reward_list = box->Prices();  // what the merchant pays for the goods
  if (reward_list) giver->AddStorage(*reward_list, Reason);
  box->ChangeState(BoxState::Finish);
  if (tribe_inst_id != TribeInstID) {  // a helper has filled the box
    box->ChangeFinishTribe(tribe_inst_id);
    BoxInst::OnBoxInstHelpMe(*box, /*is_finish=*/true);
  }
  CheckPortEventState();  // if this was the last box, marks the event as achieved
  return true;
}

// The player has bought a box at a port's market: adds the goods in the box to his stock. Does not take the price,
// because the server has already done that.
bool TaskInst::TakeBox(int box_inst_id, std::optional<ProductStacks>& reward_list) {
  BoxInst* box = FindBoxInst(box_inst_id);
  if (!box || box->State == BoxState::Finish) return false;
  reward_list = box->Products();
  if (TribeInst* tribe = MyTribeInst()) {
    tribe->AddStorage(*reward_list, DiamondEventType::PortMarketProducts);
  }
  AddFinishCountWithoutReset();  // each box that is taken counts as finishing the task once
  box->ChangeState(BoxState::Finish);
  return true;
}

// Lets the ship sail to its next stop. It cannot leave a place where a treasure or pirates are still waiting.
bool TaskInst::SailOn() {
  const int end_of_route = GetTotalRootStepsByParentIsland();
  const bool is_blocked = !GetBoxInstListByPosition(CurRootSpot).empty();
  if (end_of_route <= 0 || CurRootSpot >= end_of_route || is_blocked) return false;
  int next_stop = end_of_route;
  ForEachChild<BoxInst>([&](const BoxInst& box) {
    if (box.Position > CurRootSpot) next_stop = std::min(next_stop, box.Position);
  });
  CurRootSpot = next_stop;
  CheckPortEventState();  // if the ship has arrived, marks the event as achieved
  return true;
}

// Ends a running event before its time is over, and marks it as achieved. Returns whether that was possible.
bool TaskInst::TryAchievePortEvent(bool use_diamond) {
  if (CheckPortEventState() != TaskState::Running) return false;
  if (!IsWon()) return false;  // a port has no events before the player has won it
  switch (EventType()) {
    case TaskEventType::Discover: {  // paying diamonds ends the search immediately
      TribeInst* tribe = MyTribeInst();
      if (!use_diamond || !tribe) return false;
      if (!tribe->SkipWait(RemainTime(), DiamondEventType::PortDiscoverFinish)) return false;
      AddFinishCount();  // counts the search
      break;
    }
    case TaskEventType::Carrier:           // with diamonds, the tribe can fill all open boxes even if goods are missing
      if (use_diamond) DeliverAllBoxes();  // after the last box, the event is achieved
      if (CheckPortEventState() != TaskState::Achieved) return false;  // not all boxes are filled
      break;
    case TaskEventType::Market:  // the player can close a market at any time
      break;
    default:  // a transport or an exploration cannot be ended early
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

// Closes the event, so that the next one can start. `reward_list` gets the rewards if the event has succeeded.
//
// When an event can be closed:
// - Discover: after the search has succeeded
// - Explorer: after the exploration has succeeded, or if its time is over
// - Carrier, Market and Transport: at any time
bool TaskInst::TryFinishPortEvent(std::optional<ProductStacks>& reward_list) {
  reward_list = std::nullopt;
  const bool is_achieved = CheckPortEventState() == TaskState::Achieved;
  switch (EventType()) {
    case TaskEventType::Discover: {
      if (!is_achieved) return false;
      // In a search, CurEnermyTribeID is the id of the box for which the ship searches.
      const BoxInst* found_box = BoxInfo::GetInst(CurEnermyTribeID);
      if (found_box) reward_list = PortEventFinishRewards();
      CurEnermyTribeID = 0;
      // Even a search that ended on an earlier day counts as finished today.
      if (GetFinishCountToday() == 0) FinishCountToday = 1;
      break;
    }
    case TaskEventType::Carrier:
      if (is_achieved) reward_list = PortEventFinishRewards();
      RestartTimerFromItsEnd();
      break;
    case TaskEventType::Market:
      RestartTimerFromItsEnd();
      break;
    case TaskEventType::Transport: {
      const int money_on_board = Point;
      if (is_achieved && money_on_board > 0) reward_list = PortEventFinishRewards();
      break;
    }
    case TaskEventType::Explorer:
      if (!is_achieved && RemainTime() > 0) return false;
      if (is_achieved) reward_list = PortEventFinishRewards();
      break;
    default:  // the task has no event
      return false;
  }
  EndEvent();
  return true;
}

namespace {

// Returns the factor for a merchant's rewards: 0.6 to 1.5, by the last digit of the number of goods that he wants.
float RewardFactorOf(const TaskInst& carrier) {
  int wanted = 0;
  carrier.ForEachChild<BoxInst>([&](const BoxInst& box) {
    for (const int count : box.ProductNums) wanted = AddSaturating(wanted, count);
  });
  return static_cast<float>(wanted % 10) / 10.f + 0.6f;
}

}  // namespace

// Returns the reward that the player gets for completing the event. It depends on the kind of event.
ProductStacks TaskInst::PortEventFinishRewards() const {
  const TaskData* row = MyData();
  ProductStacks rewards;
  switch (EventType()) {
    case TaskEventType::Carrier: {
      const float reward_factor = RewardFactorOf(*this);
      for (const ProductStack& reward : row->ProductResources()) {
        rewards.push_back({reward.ProtoID, CeilToInt(reward_factor * static_cast<float>(reward.Count))});
      }
      break;
    }
    case TaskEventType::Transport: {
      const int money_on_board = Point;
      if (money_on_board > 0) rewards.push_back({CommonManager::MoneyProductID, money_on_board});
      break;
    }
    case TaskEventType::Explorer:
      for (const ProductStack& reward : row->ProductResources()) rewards.push_back({reward.ProtoID, reward.Count});
      break;
    case TaskEventType::Discover: {
      // In a search, CurEnermyTribeID is the id of the box for which the ship searches.
      const BoxInst* found_box = BoxInfo::GetInst(CurEnermyTribeID);
      if (found_box) rewards = found_box->Products();
      break;
    }
    default:
      break;
  }
  return rewards;
}

// Removes what is left of the last event, except treasures. On an explorers' island, also prepares the next exploration
// and returns true.
bool TaskInst::GeneratePortEvent() {
  if (!IsWon()) return false;
  ClearRootBoxList(/*exclude_type=*/BoxType::Treature);
  State = TaskState::None;
  if (EventType() != TaskEventType::Explorer) return false;
  constexpr int HiddenAndNotWon = -1;  // the sea map does not show these battles until the exploration has started
  for (TaskInst* battle : GetChilds(ProtoID, TaskEventType::Explorer)) {
    battle->FinishStars = HiddenAndNotWon;
    battle->UpdateToDB();
  }
  State = TaskState::Waiting;
  LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  UpdateStartTime();
  return true;
}

// Returns how many boxes of a merchant are filled, or how many battles of an exploration are won.
int TaskInst::GetPortEventFinishCount() const {
  const TribeInst* tribe = MyTribeInst();
  int count = 0;
  if (EventType() == TaskEventType::Carrier) {
    ForEachChild<BoxInst>([&](const BoxInst& box) {
      if (box.State == BoxState::Finish) ++count;
    });
  } else if (EventType() == TaskEventType::Explorer && tribe) {
    for (const TaskData* row : DataBank().GetChildTaskByEventType(ProtoID, TaskEventType::Explorer)) {
      const TaskInst* battle = tribe->FindTaskInstByProtoID(row->ID);
      if (battle && battle->IsWon()) ++count;
    }
  }
  return count;
}

// Returns the number of steps on the route from this port to the next task on the sea map.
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
