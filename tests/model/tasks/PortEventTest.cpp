/*
 * Checks the life of the events at a port and of explorations: waiting, running, achieved, and
 * over. Begin creates the table row and the task with its timer starting now, and the tests add
 * boxes and then drive the task with StartPortEvent, GoPortEvent, TryAchievePortEvent and
 * TryFinishPortEvent. What a box means depends on the kind of event: goods to deliver, goods to
 * take, an obstacle or a find. The state of the task links these calls, because a call that does
 * not fit the current state is refused or ends the event without a reward.
 */
#include "data/rows/CommonData.h"
#include "data/rows/StoreRows.h"
#include "tests/model/Products.h"
#include "tests/model/tasks/TaskTest.h"

namespace {

class PortEvent : public TaskTest {
 protected:
  PortEvent() {
    // The price of bread decides what a merchant pays for a box, and the row below makes a wait of
    // 60 seconds cost 6 diamonds.
    DataBank().ProductDB.Find(Bread)->Money = 10;
    DataBank().DiamondByTimeDB.push_back({.TimeSecond = 60, .Diamond = 6});
  }
  TaskInst* Begin(TaskEventType event, TaskState state = TaskState::Running) {
    // The row has to exist before the task is added, because a task without a row is refused.
    // Explorations belong to islands, the other events to ports.
    row = AddTaskRow(20, event == TaskEventType::Explorer ? TaskType::Island : TaskType::Port, event);
    port = AddTask(20, 1);
    port->State = state;
    // Both times are set to now, so that the timer of the state has its full length left when a
    // test begins.
    port->LastUpdateTimeOA = port->LastStartTimeOA = Ago(0);
    return port;
  }

  TaskData* row = nullptr;
  TaskInst* port = nullptr;
  std::optional<ProductStacks> rewards;
  // These listen from the construction of the fixture on, so they also hear events raised while a
  // test is still preparing its records.
  Heard<TaskInst&> achieved{TaskInst::OnTaskEventAchieved};
  Heard<TaskInst&> finished{TaskInst::OnTaskEventFinish};
};

TEST_F(PortEvent, AMerchantsStayStartsWhenTheWaitForHimEnded) {
  Begin(TaskEventType::Carrier, TaskState::Waiting);
  AddBox(1, *port, BoxType::PortCarrier);
  // At grade 5 the wait would be only 10 seconds instead of CarrierCheckInTime.
  tribe->Grade = 6;
  const auto wait = static_cast<float>(CommonManager::MyCommonData().CarrierCheckInTime);
  const auto time = static_cast<float>(CommonManager::MyCommonData().CarrierCheckOutTime);
  EXPECT_EQ(port->CheckPortEventState(), TaskState::Waiting);
  // The check comes 20 seconds late. The stay is counted from the end of the wait and not from the
  // check, so 20 seconds of it have already passed.
  Clock::Advance(wait + 20);
  EXPECT_EQ(port->CheckPortEventState(), TaskState::Running);
  EXPECT_NEAR(port->RemainTime(), time - 20, 0.01);
  // Only time - 20 seconds were left, so the stay is over now, and its end is reported once.
  Clock::Advance(time);
  EXPECT_EQ(port->CheckPortEventState(), TaskState::None);
  EXPECT_EQ(finished.Lines.size(), 1u);
}

TEST_F(PortEvent, DiamondsEndTheWaitForAMerchant) {
  Begin(TaskEventType::Market, TaskState::Waiting);
  tribe->Grade = 6;
  // The 60 seconds left cost 6 diamonds. 5 are too few, and 7 leave 1.
  port->SetRemainTime(60);
  tribe->Diamond = 5;
  EXPECT_FALSE(port->StartPortEvent(IfTooEarly::Fail));
  EXPECT_FALSE(port->StartPortEvent(IfTooEarly::PayDiamonds));
  tribe->Diamond = 7;
  EXPECT_TRUE(port->StartPortEvent(IfTooEarly::PayDiamonds));
  EXPECT_EQ(tribe->Diamond, 1);
  EXPECT_EQ(port->State, TaskState::Running);
  // An event that already runs counts as started and costs nothing more.
  EXPECT_TRUE(port->StartPortEvent(IfTooEarly::Fail));
  // Without a star the task itself is not won, and then the event cannot start even though its
  // state is Running.
  port->FinishStars = 0;
  EXPECT_FALSE(port->StartPortEvent(IfTooEarly::Fail));
}

// A merchant wants to buy two boxes of bread. The tribe fills the first box, and a friend the second. Then the merchant
// is satisfied (Achieved).
TEST_F(PortEvent, AMerchantIsSatisfiedWithHisLastBox) {
  Begin(TaskEventType::Carrier);
  AddBox(1, *port, BoxType::PortCarrier, {{Bread, 2}});
  BoxInst* second = AddBox(2, *port, BoxType::PortCarrier, {{Bread, 3}});
  // A box in this state is reserved for a helper, so its own tribe cannot fill it.
  second->State = BoxState::HelpMe;
  Stock(Bread, 3);
  Stock(Money, 1);
  TribeInst* friend_tribe = Add<TribeInst>(8);
  // The friend pays with goods from its own store, so it needs a building and a stack that belong
  // to tribe 8.
  BuildingInst* its_store = Make<BuildingInst>(81, CommonManager::StoreProtoID);
  its_store->TribeInstID = 8;
  BuildingInfo::UpdateInst(*its_store);
  StorageInst* its_bread = Make<StorageInst>(82, Bread);
  its_bread->TribeInstID = 8;
  its_bread->BuildingInstID = 81;
  its_bread->Count = 3;
  StorageInfo::UpdateInst(*its_bread);
  // One string collects three kinds of events, because the test is about their order across the
  // kinds. Separate lists would lose it.
  struct Ear : Listener {
    std::string Order;
  } ear;
  ear.Listen(TaskInst::OnTaskEventAchieved, [&] { ear.Order += "achieved "; });
  ear.Listen(TaskInst::OnTaskEventGo, [&] { ear.Order += "go "; });
  ear.Listen(BoxInst::OnBoxInstHelpMe, [&] { ear.Order += "helped "; });

  EXPECT_FALSE(port->GoPortEvent(8, 1, PayWith::Goods, rewards));  // fails, because this box does not need help
  // Fails, because this box waits for the help of another tribe.
  EXPECT_FALSE(port->GoPortEvent(7, 2, PayWith::Goods, rewards));
  // Refused because the task has no box 3.
  EXPECT_FALSE(port->GoPortEvent(7, 3, PayWith::Goods, rewards));
  EXPECT_TRUE(port->GoPortEvent(7, 1, PayWith::Goods, rewards));
  // Two loaves at 10 coins each.
  EXPECT_EQ(rewards, ProductStacks({{Money, 20}}));
  EXPECT_EQ(tribe->GetRemainProductStorage(Bread), 1);
  EXPECT_TRUE(port->GoPortEvent(8, 2, PayWith::Goods, rewards));
  EXPECT_EQ(friend_tribe->GetRemainProductStorage(Bread), 0);
  EXPECT_EQ(second->FinishTribeInstID, 8);
  // The first box causes only the first "go". The second box reports the help, then the
  // achievement, and "go" last, so a listener of OnTaskEventGo already finds the final state.
  EXPECT_EQ(ear.Order, "go helped achieved go ");
  EXPECT_EQ(port->State, TaskState::Achieved);
  EXPECT_EQ(port->TotalFinishCount, 1);
}

TEST_F(PortEvent, AMerchantsPayDependsOnTheGoodsThatHeWanted) {
  Begin(TaskEventType::Carrier, TaskState::Achieved);
  row->ResourceID1 = Bread;
  row->ResourceNum1 = 10;
  row->ResourceID2 = Woods;
  row->ResourceNum2 = 7;
  row->ResourceID3 = Money;
  row->ResourceNum3 = 100;
  BoxInst* box = AddBox(1, *port, BoxType::PortCarrier, {{Bread, 11}, {Woods, 12}});
  // The pay is a share of the row's amounts that depends on the goods in the boxes: 90 of 100
  // coins here, and 61 after the counts drop to 10 and 10. Rounding up would explain why wood
  // stays at 7 while bread falls from 10 to 9.
  EXPECT_EQ(port->PortEventFinishRewards(), ProductStacks({{Bread, 9}, {Woods, 7}, {Money, 90}}));
  box->ProductNums = {10, 10};
  EXPECT_EQ(port->PortEventFinishRewards(), ProductStacks({{Bread, 6}, {Woods, 5}, {Money, 61}}));
  EXPECT_TRUE(port->TryFinishPortEvent(rewards));
  EXPECT_EQ(rewards->size(), 3u);
  // The event is set back to Running to show that finishing before the state is Achieved also
  // clears the rewards that the last call left in the variable.
  port->State = TaskState::Running;
  port->LastUpdateTimeOA = Ago(0);
  EXPECT_TRUE(port->TryFinishPortEvent(rewards));  // the event is over, but without a reward
  EXPECT_EQ(rewards, std::nullopt);
}

TEST_F(PortEvent, DiamondsFillAllBoxesThatAreLeft) {
  DataBank().ProductDB.Find(Bread)->Money = 100;
  Begin(TaskEventType::Carrier);
  // This box is already full, so no diamonds may be spent on it.
  AddBox(1, *port, BoxType::PortCarrier, {{Bread, 2}})->State = BoxState::Finish;
  AddBox(2, *port, BoxType::PortCarrier, {{Bread, 2}});
  BoxInst* last = AddBox(3, *port, BoxType::PortCarrier, {{Bread, 2}});
  // One box costs 2 diamonds here. The boxes are paid for one after the other, so 3 diamonds fill
  // the second box and leave 1, and that payment stays valid although the call returns false.
  tribe->Diamond = 3;
  EXPECT_FALSE(port->TryAchievePortEvent(false));
  EXPECT_FALSE(port->TryAchievePortEvent(true));  // the diamonds pay for only one of the boxes
  EXPECT_EQ(tribe->Diamond, 1);
  EXPECT_EQ(last->State, BoxState::None);
  // Only the third box is still open, so the same 3 diamonds are enough this time.
  tribe->Diamond = 3;
  EXPECT_TRUE(port->TryAchievePortEvent(true));
  EXPECT_EQ(port->State, TaskState::Achieved);
}

TEST_F(PortEvent, AMarketsBoxesCanBeTakenOnce) {
  Begin(TaskEventType::Market);
  AddBox(1, *port, BoxType::PortMarket, {{Bread, 2}});
  // A box of a market gives goods instead of taking them: 1 + 2 = 3. The second attempt must not
  // add the bread again.
  Stock(Bread, 1);
  EXPECT_TRUE(port->GoPortEvent(7, 1, PayWith::Goods, rewards));
  EXPECT_FALSE(port->GoPortEvent(7, 1, PayWith::Goods, rewards));
  EXPECT_EQ(tribe->GetRemainProductStorage(Bread), 3);
  EXPECT_EQ(port->FinishCountToday, 1);
  // No box is left, so the event is achieved without diamonds.
  EXPECT_TRUE(port->TryAchievePortEvent(false));
  EXPECT_EQ(port->State, TaskState::Achieved);
}

TEST_F(PortEvent, ATransportSailsFromBoxToBox) {
  // The length of the route comes from the RootStep of a child of the task, not from the row of
  // the task itself.
  AddTaskRow(21, TaskType::Battle, TaskEventType::None, 20)->RootStep = 6;
  Begin(TaskEventType::Transport);
  port->Point = 50;
  port->CurRootSpot = 2;
  BoxInst* pirate = AddBox(1, *port, BoxType::Pirate);
  pirate->Position = 4;
  // The ship moves from spot 2 to the pirate at spot 4 and stays there until his box is gone. Then
  // it goes on to spot 6, the end of the route.
  EXPECT_TRUE(port->GoPortEvent(7, 0, PayWith::GoodsAndDiamonds, rewards));
  EXPECT_EQ(port->CurRootSpot, 4);
  EXPECT_FALSE(port->GoPortEvent(7, 0, PayWith::GoodsAndDiamonds, rewards));
  BoxInfo::RemoveInst(*pirate, true);
  EXPECT_TRUE(port->GoPortEvent(7, 0, PayWith::GoodsAndDiamonds, rewards));
  EXPECT_EQ(port->CurRootSpot, 6);
  EXPECT_EQ(port->State, TaskState::Achieved);
  EXPECT_TRUE(port->TryFinishPortEvent(rewards));
  // The points that are left at the end are paid as coins, one for each point.
  EXPECT_EQ(rewards, ProductStacks({{Money, 50}}));

  port->State = TaskState::Running;
  // Losing 60 of 50 points still succeeds and uses them up. After that there is nothing to lose,
  // and the transport has failed.
  EXPECT_TRUE(port->ReducePoint(60));
  EXPECT_FALSE(port->ReducePoint(1));
  EXPECT_EQ(port->CheckPortEventState(), TaskState::None);
}

TEST_F(PortEvent, ATransportThatTakesTooLongFailsAndThePiratesDisappear) {
  AddTaskRow(21, TaskType::Battle, TaskEventType::None, 20)->RootStep = 6;
  Begin(TaskEventType::Transport);
  port->Point = 50;
  AddBox(1, *port, BoxType::Pirate);
  AddBox(2, *port, BoxType::Treature);
  // The timer counts as run out at exactly its full length. The pirate's box is removed, while the
  // other box stays.
  Clock::Advance(CommonManager::MyCommonData().TransportTotalTime);
  EXPECT_EQ(port->CheckPortEventState(), TaskState::None);
  ASSERT_EQ(port->BoxInstList().size(), 1u);
  EXPECT_EQ(port->BoxInstList()[0]->ID, 2);
}

TEST_F(PortEvent, ASearchTakesLongerTheMoreWoodIsInTheBox) {
  DataBank().ProductDB.Find(Woods)->ProduceTime = 600;
  Begin(TaskEventType::Discover);
  BoxInst* box = AddBox(1, *port, BoxType::PortDiscover, {{Woods, 10}});
  // For a search this field holds the id of the box that the ship is looking for, and it goes back
  // to 0 when the event is finished.
  port->CurEnermyTribeID = box->ID;
  EXPECT_EQ(port->TotalTime(), 60);
  // The search takes 60 seconds, which cost exactly these 6 diamonds.
  tribe->Diamond = 6;
  // A search can only be waited for or paid for. Goods do not help, and it cannot be finished
  // while it runs.
  EXPECT_FALSE(port->GoPortEvent(7, 1, PayWith::Goods, rewards));
  EXPECT_FALSE(port->TryAchievePortEvent(false));
  EXPECT_FALSE(port->TryFinishPortEvent(rewards));
  EXPECT_TRUE(port->TryAchievePortEvent(true));
  EXPECT_EQ(tribe->Diamond, 0);
  EXPECT_TRUE(port->TryFinishPortEvent(rewards));
  EXPECT_EQ(rewards, ProductStacks({{Woods, 10}}));
  EXPECT_EQ(port->CurEnermyTribeID, 0);
  EXPECT_EQ(achieved.Lines.size(), 1u);
  EXPECT_EQ(finished.Lines.size(), 1u);
}

TEST_F(PortEvent, ASearchAlsoCountsOnTheDayOnWhichItsShipIsUnloaded) {
  constexpr float Day = 86'400;
  Begin(TaskEventType::Discover, TaskState::Achieved);
  port->FinishCountToday = 1;  // the voyage was counted when the ship returned
  EXPECT_TRUE(port->TryFinishPortEvent(rewards));
  EXPECT_EQ(port->GetFinishCountToday(), 1);
  port->State = TaskState::Achieved;
  // On the next day the old count no longer holds. Unloading then counts as 1 for the new day,
  // whereas on the same day it must not turn 1 into 2.
  Clock::Advance(Day);
  EXPECT_TRUE(port->TryFinishPortEvent(rewards));
  EXPECT_EQ(port->GetFinishCountToday(), 1);
}

// Each exploration has several battles, the children of its task. When the next exploration begins, they have to be won
// again.
TEST_F(PortEvent, ANewExplorationResetsTheStarsOfTheLastRound) {
  AddTaskRow(21, TaskType::Battle, TaskEventType::Explorer, 20);
  AddTaskRow(22, TaskType::Battle, TaskEventType::Explorer, 20);
  Begin(TaskEventType::Explorer);
  row->ResourceID1 = Bread;
  TaskInst* child = AddTask(21, 1);
  AddTask(22);
  AddBox(1, *port, BoxType::IslandExplorer);
  // Task 21 has a star and task 22 has none, so one battle counts as won.
  EXPECT_EQ(port->GetPortEventFinishCount(), 1);
  EXPECT_FALSE(port->TryFinishPortEvent(rewards));
  Clock::Advance(CommonManager::MyCommonData().ExplorerTotalTime);
  EXPECT_TRUE(port->TryFinishPortEvent(rewards));
  // The time ran out while the event was still Running, so it ends without the bread.
  EXPECT_EQ(rewards, std::nullopt);

  EXPECT_TRUE(port->GeneratePortEvent());
  EXPECT_EQ(port->State, TaskState::Waiting);
  // The stars go to -1 and not to 0, and the boxes of the last round are removed too.
  EXPECT_EQ(child->FinishStars, -1);
  EXPECT_TRUE(port->BoxInstList().empty());
  port->State = TaskState::Achieved;
  EXPECT_TRUE(port->TryFinishPortEvent(rewards));
  EXPECT_EQ(rewards, ProductStacks({{Bread, 1}}));

  // The client prepares only explorations. Other events just end, and the server prepares the next one.
  row->EventTypeValue = TaskEventType::Carrier;
  port->State = TaskState::Running;
  EXPECT_FALSE(port->GeneratePortEvent());
  EXPECT_EQ(port->State, TaskState::None);
}

}  // namespace
