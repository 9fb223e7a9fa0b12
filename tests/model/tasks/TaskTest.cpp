/*
 * Checks the records of tasks: their stars, daily plays, costs, timers, parents and requests for
 * help. Most rules combine a record of the tribe with the table row of the same id, so the tests
 * add rows first and records after them. Rows without a record matter as well, because totals and
 * the search through parents also use them. LevelTest adds one level with three stars, on which
 * plays, resets, skips and victories are tried.
 */
#include "tests/model/tasks/TaskTest.h"

#include "data/rows/CommonData.h"
#include "data/rows/TribeRows.h"
#include "model/social/ShareInst.h"
#include "tests/model/Products.h"

namespace {

constexpr int Tickets = CommonManager::TicketProductID;

TEST_F(TaskTest, ATaskWithoutATableRowIsRefused) {
  // Make only creates the record. UpdateInst then refuses to store it and marks it as deleted, and
  // its timer can still be asked without a row.
  TaskInst* task = Make<TaskInst>(1, 999);
  EXPECT_FALSE(TaskInfo::UpdateInst(*task));
  EXPECT_TRUE(task->IsDelete);
  EXPECT_EQ(task->RemainTime(), 0);
}

TEST_F(TaskTest, RemovingATaskRemovesItsBoxes) {
  AddTaskRow(20, TaskType::Port);
  TaskInst* port = AddTask(20);
  BoxInst* box = AddBox(1, *port, BoxType::Treature);
  Heard removed(TaskInfo::OnTaskInstRemove);
  EXPECT_TRUE(TaskInfo::RemoveInst(*port, true));
  EXPECT_TRUE(box->IsDelete);
  EXPECT_EQ(BoxInfo::GetInst(1), nullptr);
  // The task is already gone, so the second removal fails and no second event is raised.
  EXPECT_FALSE(TaskInfo::RemoveInst(*port, false));
  EXPECT_EQ(removed.Lines, std::vector<std::string>({"20 20"}));
}

TEST_F(TaskTest, AChapterCountsTheStarsOfItsLevels) {
  AddTaskRow(300, TaskType::ChildHost);
  for (int id = 301; id <= 305; ++id) AddTaskRow(id, TaskType::ChildTribe)->Chapter = 300;
  // Level 305 belongs to difficulty 1 and is counted apart from the other four.
  DataBank().TaskDB.Find(305)->Levels = 1;
  // This row names the chapter too, but its type is not ChildTribe, so its three stars must not
  // show up in the sums.
  AddTaskRow(306, TaskType::Battle)->Chapter = 300;
  TaskInst* chapter = AddTask(300);
  // FinishStars holds one bit for each star, so 0b101 means 2 stars and not 5.
  EXPECT_EQ(AddTask(301, 0b101)->GetFinishStars(), 2);
  EXPECT_EQ(AddTask(302, 0b111)->GetFinishStars(), 3);
  AddTask(305, 0b001);
  AddTask(306, 0b111);
  // 2 + 3 stars from the levels 301 and 302. The total also covers 303 and 304, which have no
  // record yet: 4 * 3 = 12.
  EXPECT_EQ(chapter->GetChildTaskCurStars(0), 5);
  EXPECT_EQ(chapter->GetChildTaskTotalStars(0), 12);
  EXPECT_EQ(chapter->GetChildTaskCurStars(1), 1);
  // A chapter with -1 stars is not open, so it offers no stars at all.
  chapter->FinishStars = -1;
  EXPECT_EQ(chapter->GetChildTaskTotalStars(0), 0);
}

// A level of a chapter that may be played three times a day.
class LevelTest : public TaskTest {
 protected:
  LevelTest() {
    TaskData* row = AddTaskRow(301, TaskType::ChildTribe);
    row->Chapter = 300;
    row->Levels = 1;
    level = AddTask(301, 0b111);
    // This row allows two resets of a level in a day.
    DataBank().VIPDB.push_back({.ResetLevelCountDaily = 2});
  }
  TaskInst* level;
};

TEST_F(LevelTest, MorePlaysCanBeBoughtOnceNoneAreLeft) {
  tribe->Diamond = 100;
  EXPECT_EQ(level->GetRemainCountToday(), 3);
  // A reset is refused as long as plays are left, so that no diamonds are wasted.
  EXPECT_FALSE(level->ResetLevel());
  for (int play = 0; play < 3; ++play) level->AddFinishCount();
  EXPECT_EQ(level->GetRemainCountToday(), 0);
  EXPECT_TRUE(level->ResetLevel());
  // The first reset costs 20 diamonds and the second 50: 100, 80, 30.
  EXPECT_EQ(tribe->Diamond, 80);
  EXPECT_EQ(level->GetRemainCountToday(), 3);
  // The count is set directly to save the three plays. TotalFinishCount does not change by this,
  // so it is still 3 at the end.
  level->FinishCountToday = 3;
  EXPECT_TRUE(level->ResetLevel());
  EXPECT_EQ(tribe->Diamond, 30);
  level->FinishCountToday = 3;
  EXPECT_FALSE(level->ResetLevel());  // both resets of the day have been used

  // A day later the plays and the resets are available again, without any call that clears them.
  Clock::Advance(86400);
  EXPECT_EQ(level->GetRemainCountToday(), 3);
  EXPECT_EQ(level->GetRemainResetLevelCountToday(), 2);
  EXPECT_EQ(level->TotalFinishCount, 3);
}

TEST_F(LevelTest, ThePriceOfAResetDoublesWithEverySecondReset) {
  // The count of resets belongs to the day of the last reset. With a reset today, the values set
  // in the loop count as today's.
  level->LastResetTimeOA = Ago(0);
  std::vector<int> prices;
  // The field of the record is the loop variable itself, so each round asks for the price after
  // that many resets. After the first price, each one holds for two resets: 50, 50, 100, 100.
  for (level->ResetCountToday = 0; level->ResetCountToday < 6; ++level->ResetCountToday) {
    prices.push_back(level->GetLevelResetPrice().Count);
  }
  EXPECT_EQ(prices, std::vector({20, 50, 50, 100, 100, 200}));
}

TEST_F(LevelTest, ALevelWithoutADailyLimitCannotBeReset) {
  // With 0 the level has no daily limit, so there is nothing to reset, and the diamonds must stay.
  DataBank().TaskDB.Find(301)->Levels = 0;
  tribe->Diamond = 100;
  EXPECT_FALSE(level->ResetLevel());
  EXPECT_EQ(tribe->Diamond, 100);
}

// Skipping a level means to get its rewards without a battle, for a ticket and power.
TEST_F(LevelTest, TicketsSkipALevelWithAllStars) {
  Stock(Tickets, 5);
  // One play costs 12 power. Three would need 36, and so the whole request is refused instead of
  // being cut to two.
  tribe->Power = 24;  // the power is enough for two plays
  EXPECT_FALSE(level->SkipLevel(3, PayWith::Goods));
  EXPECT_FALSE(level->SkipLevel(-1, PayWith::Goods));
  EXPECT_TRUE(level->SkipLevel(2, PayWith::Goods));
  EXPECT_EQ(tribe->GetRemainProductStorage(Tickets), 3);
  // One star is missing. Two stars are not enough to skip a level.
  level->FinishStars = 0b110;
  EXPECT_FALSE(level->SkipLevel(1, PayWith::Goods));
}

TEST_F(LevelTest, ALevelThatCostsNoPowerCannotBeSkipped) {
  Stock(Tickets, 5);
  DataBank().TaskDB.Find(301)->Chapter = 1;
  level->FinishStars = 3;
  EXPECT_FALSE(level->SkipLevel(1, PayWith::Goods));
  // The refusal must come before any ticket is taken.
  EXPECT_EQ(tribe->GetRemainProductStorage(Tickets), 5);
}

TEST_F(LevelTest, AVictoryCostsPowerAndPaysRewards) {
  DataBank().TaskDB.Find(301)->Woods = 40;
  Stock(CommonManager::WoodsProductID, 1);
  tribe->Power = 20;
  level->FinishStars = 0b001;
  std::optional<ProductStacks> rewards;
  // -1 is no valid result of a battle, so nothing is paid and the power stays at 20.
  EXPECT_FALSE(level->FinishTask(-1, true, rewards));
  EXPECT_TRUE(level->FinishTask(0b011, true, rewards));
  EXPECT_EQ(rewards, ProductStacks({{CommonManager::WoodsProductID, 40}}));
  EXPECT_EQ(tribe->Woods(), 41);
  // 20 - 12 = 8, which also shows that the refused call above cost nothing.
  EXPECT_EQ(tribe->Power, 8);
  EXPECT_EQ(level->FinishStars, 0b011);
  EXPECT_EQ(level->FinishCountToday, 1);
  // A result without stars is accepted as a defeat. It gives no rewards and replaces the stars of
  // the earlier victory.
  EXPECT_TRUE(level->FinishTask(0, true, rewards));
  EXPECT_EQ(rewards, std::nullopt);
  EXPECT_EQ(level->FinishStars, 0);
}

// The first step of this boat costs 900 coins, and each further step 100 more. The client only checks whether the tribe
// has the coins. The server subtracts them.
TEST_F(TaskTest, ABoatPaysForEachStepUntilItArrives) {
  TaskData* row = AddTaskRow(20, TaskType::Port);
  row->RootStep = 3;
  // This is the amount by which the price rises from step to step.
  row->Money = 100;
  row->ResourceID1 = Bread;
  row->ResourceID2 = CommonManager::WoodsProductID;
  row->ResourceNum2 = 7;
  Stock(Money, 1000);
  Stock(CommonManager::WoodsProductID, 1);
  Heard paid(TribeInfo::OnTribeMoneyChange);
  TaskInst* port = AddTask(20);
  // The boat has not left yet. The first step leads to spot 1, so -1 is treated like 0.
  port->CurRootSpot = -1;
  EXPECT_TRUE(port->GoForwardBoat(PayWith::Goods));
  EXPECT_TRUE(port->GoForwardBoat(PayWith::Goods));
  EXPECT_FALSE(port->GoForwardBoat(PayWith::Goods));  // the third step costs 1100 coins, but the tribe has 1000
  EXPECT_EQ(port->CurRootSpot, 2);
  // The earlier steps took no coins from the store, so the stock only has to cover the third step
  // alone.
  Stock(Money, 1100);
  EXPECT_TRUE(port->GoForwardBoat(PayWith::Goods));
  // The refused attempt does not appear here. Each line begins with the id of the tribe, followed
  // by the price of the step.
  EXPECT_EQ(paid.Lines, std::vector<std::string>({"7 900 0", "7 1000 0", "7 1100 0"}));
  // On arrival the row's 7 pieces of wood are added to the 1 in the store.
  EXPECT_EQ(tribe->Woods(), 8);
  EXPECT_EQ(port->FinishStars, 1);
  // The arrival sets the spot back to 0. It is the star that stops the boat from starting again.
  EXPECT_EQ(port->CurRootSpot, 0);
  EXPECT_EQ(port->TotalFinishCount, 0);
  EXPECT_FALSE(port->GoForwardBoat(PayWith::Goods));
}

// `cases` lists kind, event and state of the task, the grade of the tribe, and how long the timer of such a task runs.
// 0 means that it has no timer.
TEST_F(TaskTest, EachKindOfTaskHasItsOwnTimer) {
  const CommonData& common = CommonManager::MyCommonData();
  const struct {
    int Type, Event;
    TaskState State;
    int TribeGrade;
    int Seconds;
  } cases[] = {
      {TaskType::EliteHost, TaskEventType::None, TaskState::None, 9, common.EliteTaskDuration},
      {TaskType::Port, TaskEventType::Carrier, TaskState::Waiting, 5, 10},
      {TaskType::Port, TaskEventType::Carrier, TaskState::Waiting, 6, common.CarrierCheckInTime},
      {TaskType::Port, TaskEventType::Market, TaskState::Running, 6, common.CarrierCheckOutTime},
      {TaskType::Port, TaskEventType::Market, TaskState::None, 6, 0},
      {TaskType::Port, TaskEventType::Transport, TaskState::Running, 6, common.TransportTotalTime},
      {TaskType::Island, TaskEventType::Explorer, TaskState::Running, 6, common.ExplorerTotalTime},
      {TaskType::Island, TaskEventType::Explorer, TaskState::Waiting, 6, 0},
      {TaskType::Battle, TaskEventType::None, TaskState::None, 6, common.BossIslandRemainTime},
      {TaskType::Island, TaskEventType::None, TaskState::None, 6, 0},
  };
  int id = 20;
  for (const auto& each : cases) {
    // The id is increased inside this macro, which also prints it if a check fails. The first case
    // has the id 21.
    SCOPED_TRACE(++id);
    AddTaskRow(id, each.Type, each.Event);
    TaskInst* task = AddTask(id);
    task->TribeID = 5;  // another tribe than in the task's table row, as if this tribe held the place for a while
    task->State = each.State;
    tribe->Grade = each.TribeGrade;
    EXPECT_EQ(task->TotalTime(), static_cast<float>(each.Seconds));
    task->SetRemainTime(5);
    // A task without a timer ignores the time that is set and keeps reporting 0.
    EXPECT_NEAR(task->RemainTime(), each.Seconds == 0 ? 0 : 5, 0.01);
    // A negative time is ignored, so the 5 seconds from before are still left.
    task->SetRemainTime(-3);
    EXPECT_NEAR(task->RemainTime(), each.Seconds == 0 ? 0 : 5, 0.01);
  }
}

// Task 10 is the parent of tasks 11 and 12, and task 11 is the parent of 13 and 14. The types and events of a task and
// its parent decide when the task opens.
TEST_F(TaskTest, ATaskOpensOnceItsParentIsWon) {
  AddTaskRow(10, TaskType::Battle);
  AddTaskRow(11, TaskType::Island, TaskEventType::Explorer, 10);
  AddTaskRow(12, TaskType::Battle, TaskEventType::None, 10);
  AddTaskRow(13, TaskType::Battle, TaskEventType::Explorer, 11);
  AddTaskRow(14, TaskType::Battle, TaskEventType::None, 11);
  // Lists the tasks that are open for tribe 7. The loop goes up to 15, which has no row and so
  // must not appear.
  const auto opened = [] {
    std::vector<int> ids;
    for (int id = 10; id <= 15; ++id) {
      if (TaskInfo::ValidTaskByParent(7, id)) ids.push_back(id);
    }
    return ids;
  };
  EXPECT_EQ(opened(), std::vector({10}));
  // A record of the parent is enough for an exploration on an island. The battle 12 also needs a
  // star of the parent.
  TaskInst* first = AddTask(10);
  EXPECT_EQ(opened(), std::vector({10, 11}));
  first->FinishStars = 1;
  EXPECT_EQ(opened(), std::vector({10, 11, 12}));
  // For children of an exploration the star of the parent is not enough. Battles of the
  // exploration open while it runs, and the ordinary battle 14 opens once it has been finished at
  // least once.
  TaskInst* island = AddTask(11, 1);
  EXPECT_EQ(opened(), std::vector({10, 11, 12}));
  island->State = TaskState::Running;
  EXPECT_EQ(opened(), std::vector({10, 11, 12, 13}));
  island->TotalFinishCount = 1;
  EXPECT_EQ(opened(), std::vector({10, 11, 12, 13, 14}));

  DataBank().TaskDB.Find(10)->HomeGrade = 2;
  EXPECT_FALSE(TaskInfo::ValidTaskByMasterGrade(7, 10));
  tribe->Grade = 2;
  EXPECT_TRUE(TaskInfo::ValidTaskByMasterGrade(7, 10));
  // There is no row 99, so the check fails instead of letting the task through.
  EXPECT_FALSE(TaskInfo::ValidTaskByMasterGrade(7, 99));
}

TEST_F(TaskTest, TasksBelowATaskAreListedBeforeIt) {
  constexpr int Explorer = TaskEventType::Explorer;
  AddTaskRow(10, TaskType::Island, Explorer);
  AddTaskRow(20, TaskType::Battle, Explorer, 10);  // the tribe has no record for this task
  AddTaskRow(21, TaskType::Battle, Explorer, 20);
  AddTaskRow(30, TaskType::Battle, Explorer, 10);
  AddTaskRow(31, TaskType::Battle, Explorer, 30);
  AddTaskRow(32, TaskType::Battle, TaskEventType::None, 30);
  AddTaskRow(41, TaskType::Battle, Explorer, 42);  // 41 and 42 are each other's parent
  AddTaskRow(42, TaskType::Battle, Explorer, 41);
  TaskInst* island = AddTask(10);
  for (const int id : {21, 30, 31, 32, 41}) AddTask(id);
  // The order matters as well: 31 comes before its parent 30. Task 21 is found although 20 has no
  // record, while 32 is left out because of its event.
  std::vector<int> ids;
  for (const TaskInst* task : island->GetChilds(10, TaskEventType::Explorer)) ids.push_back(task->ID);
  EXPECT_EQ(ids, std::vector({21, 31, 30}));
  // The search must end although the parents form a circle. Only 41 is listed, because 42 has no
  // record.
  EXPECT_EQ(island->GetChilds(42, TaskEventType::Explorer).size(), 1u);
  // The search goes upwards from 31 through 30 to 10. If no parent has the type, the result is
  // null.
  EXPECT_EQ(TaskInfo::GetInst(31)->FindParentInst(TaskType::Island), island);
  EXPECT_EQ(TaskInfo::GetInst(31)->FindParentInst(TaskType::Port), nullptr);
}

TEST_F(TaskTest, AnIslandCanAskForHelpOnce) {
  AddTaskRow(10, TaskType::Island, TaskEventType::Explorer);
  AddTaskRow(11, TaskType::Battle, TaskEventType::Explorer, 10);
  AddTaskRow(12, TaskType::Battle, TaskEventType::Explorer, 10);
  AddTask(10);
  TaskInst* first = AddTask(11);
  TaskInst* second = AddTask(12);
  EXPECT_TRUE(first->DoHelpMe(true, false));
  EXPECT_EQ(first->State, TaskState::HelpMe);
  // This record stands for the request as the server would send it. It names task 11, but it also
  // blocks task 12, because both belong to the same island.
  ShareInst* share = Make<ShareInst>(1);
  share->Type = ShareType::IslandExplorer;
  share->State = ShareState::Running;
  share->TaskInstID = 11;
  share->LifeTime = 60;
  share->CreateTimeOA = Ago(0);
  ShareInfo::UpdateInst(*share);
  EXPECT_EQ(second->GetCurShareInstList().size(), 1u);
  EXPECT_FALSE(second->DoHelpMe(true, false));
  // Only a running request blocks the island, so an expired one lets the next battle ask.
  share->State = ShareState::Expired;
  EXPECT_TRUE(second->DoHelpMe(true, false));
}

}  // namespace
