/*
 * Checks what a throne pays to its holder, how it shows this holder, and what happens when another
 * tribe takes it. The rewards come from the row of the island task with which the throne is
 * linked, and the length of a round comes from the common data. Gathering moves the time of the
 * last gathering, so the result of one call decides what the next one can pay.
 */
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "model/avatars/AvatarInst.h"
#include "model/tasks/ThroneInst.h"
#include "tests/model/tasks/TaskTest.h"

namespace {

class ThroneTest : public TaskTest {
 protected:
  ThroneTest() {
    DataBank().CommonDB.emplace_back().ThroneRewardTime = 3600;
    TaskData* row = AddTaskRow(20, TaskType::Island, TaskEventType::Explorer);
    row->ResourceID1 = Bread;
    // One round of 3600 seconds pays 5 loaves.
    row->ResourceNum1 = 5;
    throne = Add<ThroneInst>(1, 20);
  }
  ThroneInst* throne;
};

TEST_F(ThroneTest, AThronePaysForTheRoundsOfOneDayAtMost) {
  Stock(Bread, 0);
  // 10000 seconds are 2 full rounds and 2800 seconds. Only the full rounds are used up, so the
  // rest still counts towards the next gathering.
  throne->LastGatherTimeOA = Ago(10000);
  EXPECT_EQ(throne->GetCurGatherRound(), 2);
  EXPECT_EQ(throne->GatherRewards(), ProductStacks({{Bread, 10}}));
  EXPECT_EQ(tribe->GetRemainProductStorage(Bread), 10);
  EXPECT_NEAR(CommonManager::CompareDateTime(throne->LastGatherTime()), 2800, 0.01);
  EXPECT_EQ(throne->GatherRewards(), std::nullopt);
  // 30 rounds have passed, but only 24 are paid: 24 * 5 = 120. The same limit applies when more
  // rounds are asked for directly.
  throne->LastGatherTimeOA = Ago(30 * 3600);
  EXPECT_EQ(throne->GetCurGatherRound(), 24);
  EXPECT_EQ(throne->GetRewardsByRounds(100), ProductStacks({{Bread, 120}}));
  EXPECT_EQ(throne->GetRewardsByRounds(0), std::nullopt);
  EXPECT_EQ(throne->GatherRewards(), ProductStacks({{Bread, 120}}));
  EXPECT_EQ(throne->GatherRewards(), std::nullopt) << "of the hours beyond the day";
  throne->TribeInstID = 0;
  EXPECT_EQ(throne->GetCurGatherRound(), 0);
  // A round without a length gives 0 rounds instead of a division by zero.
  DataBank().CommonDB.front().ThroneRewardTime = 0;
  EXPECT_EQ(throne->MaxRounds(), 0);
}

TEST_F(ThroneTest, TheNameFromTheServerIsUsedWhileTheHolderIsNotLoaded) {
  // Tribe 8 has no record here, so the name and sex that were set must be shown. For tribe 7,
  // which is loaded, its own record and its master count instead.
  throne->TribeInstID = 8;
  throne->SetTribeName("Away");
  throne->SetMasterSex(SexType::Female);
  EXPECT_EQ(throne->TribeName(), "Away");
  EXPECT_EQ(throne->MasterSex(), SexType::Female);
  tribe->Name = "Home";
  AddRow(DataBank().AvatarDB, 901)->Sex = SexType::Male;
  tribe->MasterInstID = Add<AvatarInst>(5, 901)->ID;
  throne->TribeInstID = 7;
  EXPECT_EQ(throne->TribeName(), "Home");
  EXPECT_EQ(throne->MasterSex(), SexType::Male);
}

TEST_F(ThroneTest, ANewHolderMakesTheOldOneExploreAgain) {
  TaskInst* old_task = AddTask(20, 1);
  // Both tasks use row 20, so they lead to the same throne, and the list must not grow to two.
  TaskInst* new_task = Make<TaskInst>(21, 20);
  new_task->TribeInstID = 8;
  new_task->Grade = 6;
  Heard updated(ThroneInst::OnThroneInstUpdated);
  ThroneInfo::AddTaskInstToThrone(*old_task, true);
  ThroneInfo::AddTaskInstToThrone(*new_task, true);
  const std::vector<ThroneInst*> thrones = ThroneInfo::GetThroneListByGrade(20);
  ASSERT_EQ(thrones.size(), 1u);
  EXPECT_EQ(thrones[0]->TribeInstID, 8);
  EXPECT_EQ(thrones[0]->Grade, 6);
  // The old holder loses the throne, and his exploration has to start again.
  EXPECT_EQ(old_task->State, TaskState::Waiting);
  EXPECT_EQ(updated.Lines, std::vector<std::string>({"0", "7"}));
}

}  // namespace
