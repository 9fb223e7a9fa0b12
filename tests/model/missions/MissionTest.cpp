/*
 * Checks the life of a mission, from counting progress through the achieved step to the reward and
 * the finished step. The fixture adds one row for each type used here, and Begin creates missions
 * for the tribe from these rows. AddFinishCount moves a mission forward and may also complete its
 * parent, and GetReward pays and closes it.
 */
#include "data/rows/MissionRows.h"
#include "model/missions/MissionInst.h"
#include "tests/model/ModelTest.h"

namespace {

class MissionTest : public ModelTest {
 protected:
  MissionTest() {
    for (const MissionType type : {MissionType::Main, MissionType::Daily, MissionType::Payment, MissionType::SevenDays,
                                   MissionType::ChildMission, MissionType::NewCrops}) {
      MissionData row;
      // The type also serves as the id of the row, which is why Begin can pass it for both
      // arguments.
      row.ID = type;
      row.Type = type;
      row.Star1 = 3;
      row.Star2 = 6;
      row.Star3 = 9;
      row.ResourceID1 = row.ResourceID2 = row.ResourceID3 = CommonManager::DiamondProductID;
      // The rewards 1, 10 and 100 make the sum of diamonds show which stars were paid, and how
      // often: 111 means each of them once.
      row.ResourceNum1 = 1;
      row.ResourceNum2 = 10;
      row.ResourceNum3 = 100;
      DataBank().MissionList.push_back(row);
    }
  }

  // `count` is the target of the mission. `start` and `end` are dates whose unit is one day, and 0
  // for both sets no period.
  MissionInst* Begin(MissionType type, int count, int parent = 0, double start = 0, double end = 0) {
    return MissionInfo::GenerateMissionInst(7, type, type, 0, count, {}, parent, start, end);
  }
};

TEST_F(MissionTest, AMainMissionPaysOneRewardForEachStar) {
  // A main mission takes its targets from the stars of its row, 3, 6 and 9, so the count is left
  // at 0.
  MissionInst* mission = Begin(MissionType::Main, 0);
  EXPECT_TRUE(mission->AddFinishCount(3));
  EXPECT_EQ(mission->CurStar, 1);
  EXPECT_TRUE(mission->GetReward(false));
  EXPECT_EQ(tribe->Diamond, 1);
  // The first star is paid, so the target is now that of the second. The count of 3 does not reach
  // 6, and nothing is paid.
  EXPECT_EQ(mission->TotalCount(), 6);
  EXPECT_FALSE(mission->GetReward(false));
  mission->AddFinishCount(6);  // enough for both remaining stars
  // The count is 3 + 6 = 9, but each call pays a single star. The mission stays achieved after the
  // second star and is finished only after the third.
  EXPECT_TRUE(mission->GetReward(false));
  EXPECT_EQ(mission->CurStepValue, MissionStep::Achieve);
  EXPECT_TRUE(mission->GetReward(false));
  EXPECT_EQ(tribe->Diamond, 111);
  EXPECT_EQ(mission->CurStepValue, MissionStep::Finished);
  EXPECT_FALSE(mission->GetReward(false));
}

TEST_F(MissionTest, ADailyMissionIsResetOnANewDay) {
  MissionInst* mission = Begin(MissionType::Daily, 5);
  mission->AddFinishCount(4);
  Clock::Advance(86400);
  EXPECT_TRUE(mission->AddFinishCount(1));
  // The 4 of the day before are dropped before the 1 is added. Otherwise the mission would reach
  // its target of 5.
  EXPECT_EQ(mission->FinishCount, 1);
}

TEST_F(MissionTest, TheEndOfItsPeriodEndsAnOpenMissionButNotAnAchievedOne) {
  const double now = CommonManager::CurDateTimeOA();
  MissionInst* late = Begin(MissionType::Payment, 5, 0, now, now + 1);
  MissionInst* achieved = Begin(MissionType::Payment, 1, 0, now, now + 1);
  MissionInst* early = Begin(MissionType::Payment, 1, 0, now + 1, now + 2);
  EXPECT_FALSE(early->CheckMissionValid());
  achieved->AddFinishCount(1);
  // One and a half days later the periods of `late` and `achieved` are over, and that of `early`
  // is half through. The achieved mission stays valid, so that the player can still collect the
  // reward.
  Clock::Advance(1.5 * 86400);
  EXPECT_FALSE(late->CheckMissionValid());
  EXPECT_EQ(late->CurStepValue, MissionStep::Finished);
  EXPECT_TRUE(achieved->CheckMissionValid());
  EXPECT_TRUE(early->CheckMissionValid());
}

TEST_F(MissionTest, AMissionCountsItsFinishedSubMissions) {
  MissionInst* parent = Begin(MissionType::SevenDays, 1);
  MissionInst* first = Begin(MissionType::ChildMission, 1, parent->ID);
  MissionInst* second = Begin(MissionType::ChildMission, 2, parent->ID);
  first->AddFinishCount(1);
  // The parent's own target is 1, but one finished sub-mission is not enough while a second one is
  // open.
  EXPECT_EQ(parent->CurStepValue, MissionStep::None);
  second->AddFinishCount(2);
  EXPECT_EQ(parent->CurStepValue, MissionStep::Achieve);
  EXPECT_TRUE(parent->GetReward(false));
  // Once the parent's reward is paid, a new sub-mission is not valid any more. One that was
  // achieved before still pays.
  EXPECT_FALSE(Begin(MissionType::ChildMission, 1, parent->ID)->CheckMissionValid());
  EXPECT_TRUE(first->GetReward(false));
}

// A server may send a mission after its sub-missions.
TEST_F(MissionTest, AMissionAlsoCountsSubMissionsThatWereAddedBeforeIt) {
  // Works out the id that the next local mission will get, because the child has to name a parent
  // that does not exist yet. The parent is created directly after it and gets the following id;
  // the assertion stops the test if that is not so.
  const int id_of_child = MissionInfo::FirstLocalID + MissionInfo::LastInstID() + 1;
  MissionInst* child = Begin(MissionType::ChildMission, 1, id_of_child + 1);
  MissionInst* parent = Begin(MissionType::SevenDays, 1);
  ASSERT_EQ(child->ParentInstID, parent->ID);
  child->AddFinishCount(1);
  EXPECT_EQ(parent->CurStepValue, MissionStep::Achieve);
}

TEST_F(MissionTest, AMissionThatContainsItselfCausesNoEndlessLoop) {
  MissionInst* first = Begin(MissionType::Payment, 5);
  MissionInst* second = Begin(MissionType::Payment, 5, first->ID);
  // Now each mission is the parent of the other. Progress is passed on to the parent, so a walk
  // upwards without a limit would never return.
  first->ParentInstID = second->ID;
  EXPECT_TRUE(first->AddFinishCount(1));
}

TEST_F(MissionTest, MissingCropsCanBePaidWithDiamonds) {
  MissionInst* mission = Begin(MissionType::NewCrops, 5);
  mission->TargetID = Bread;
  DataBank().ProductDB.Find(Bread)->Money = 40;  // five loaves of bread are worth two diamonds
  tribe->Diamond = 1;
  // Five pieces at 40 money are worth 200, which makes 2 diamonds at 100 money each. With only 1
  // diamond the step is refused and the count stays at 0.
  EXPECT_FALSE(mission->ChangeMissionStep(MissionStep::Achieve, true));
  EXPECT_EQ(mission->FinishCount, 0);
  tribe->Diamond = 2;
  EXPECT_TRUE(mission->ChangeMissionStep(MissionStep::Achieve, true));
  EXPECT_EQ(mission->FinishCount, 5);
  EXPECT_EQ(tribe->Diamond, 0);
}

TEST_F(MissionTest, AMissionIsRefusedWithoutItsRowOrTribe) {
  // The fixture adds no row of this type, so no mission is created.
  EXPECT_EQ(MissionInfo::GenerateMissionInst(7, 1, MissionType::None, 0, 0, {}, 0, 0, 0), nullptr);
  // Made directly, without a tribe. The mission is refused, marked as deleted and pays nothing.
  MissionInst* mission = Make<MissionInst>(1, 1);
  EXPECT_FALSE(MissionInfo::UpdateInst(*mission));
  EXPECT_TRUE(mission->IsDelete);
  EXPECT_FALSE(mission->GetReward(false));
}

}  // namespace
