/*
 * Checks which rewards an activity pays, when it is listed, who may take part and when it ends.
 * Begin adds the row of an activity and creates a running instance from it; the tests then ask
 * ActivityInfo or the instance. Rewards come from the reward table or from templates, and both
 * give a range of ranks for each reward.
 */
#include "data/rows/ActivityRows.h"
#include "data/rows/MissionRows.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/TemplateInst.h"
#include "tests/model/ModelTest.h"

namespace {

class ActivityTest : public ModelTest {
 protected:
  ActivityInst* Begin(int id, ActivityType type) {
    // The row has to be there before the instance is generated from it. AddRow returns an existing
    // row for a known id, so a test can change the row later by the same call.
    AddRow(DataBank().ActivityDB, id)->Type = type;
    ActivityInst* activity = ActivityInfo::GenerateActivityInst(0, id, 0, 0, 0);
    activity->State = ActivityState::Started;
    return activity;
  }
  // Adds up all stacks of the product, because a list of rewards may contain several of them. A
  // product that is not in the list gives 0.
  static int CountOf(const ProductStacks& stacks, int product) {
    int count = 0;
    for (const ProductStack& each : stacks) count += each.ProtoID == product ? each.Count : 0;
    return count;
  }
};

TEST_F(ActivityTest, AWorldBossPaysByRankScoreAndVictory) {
  Begin(1, ActivityType::World);
  ActivityRewardData tier;
  tier.MinRank = 1;
  tier.MaxRank = 3;
  tier.ResourceID1 = Bread;
  tier.ResourceNum1 = 10;
  DataBank().ActRewardDataDB.FindOrAdd(1) = {tier};
  const ProductStacks lost = ActivityInfo::GetRewardsByRank(1, false, 3, 1000);
  // A defeat pays 70 percent: 10 pieces of bread become 7.
  EXPECT_EQ(CountOf(lost, Bread), 7);
  EXPECT_EQ(CountOf(lost, CommonManager::MoneyProductID), 210);
  EXPECT_EQ(CountOf(lost, CommonManager::WoodsProductID), 210);
  // The money does not grow in step with the score: 5000 times the score of the lost fight gives
  // about 167 times the money, even with a victory.
  EXPECT_EQ(CountOf(ActivityInfo::GetRewardsByRank(1, true, 3, 5000000), CommonManager::MoneyProductID), 35000);
  // Rank 4 is outside the range from 1 to 3, and activity 2 does not exist. Both give an empty
  // list.
  EXPECT_TRUE(ActivityInfo::GetRewardsByRank(1, true, 4, 0).empty());
  EXPECT_TRUE(ActivityInfo::GetRewardsByRank(2, true, 1, 0).empty());
}

TEST_F(ActivityTest, ATemplateFromTheServerReplacesTheRewardsOfTheTable) {
  Begin(3, ActivityType::GradeRank);
  // The second argument links the template to activity 3. The tiers then refer to this parent by
  // its instance id.
  TemplateInst* parent = Make<TemplateInst>(1, 3);
  parent->Type = MissionType::Activity;
  TemplateInfo::UpdateInst(*parent);
  TemplateInst* tier = Make<TemplateInst>(2);
  tier->ParentInstID = parent->ID;
  // For a reward tier these two fields contain the first and the last rank, so rank 10 is still
  // paid and rank 11 is not.
  tier->MissionTargetID = 1;
  tier->MissionTargetCount = 10;
  tier->ResourceID1 = Bread;
  tier->ResourceNum1 = 5;
  TemplateInfo::UpdateInst(*tier);
  EXPECT_EQ(ActivityInfo::GetRewardsByRank(3, true, 10, 0), ProductStacks({{Bread, 5}}));
  EXPECT_TRUE(ActivityInfo::GetRewardsByRank(3, true, 11, 0).empty());
}

TEST_F(ActivityTest, FinishedActivitiesAreNotListed) {
  ActivityInst* first = Begin(1, ActivityType::PointRank);
  ActivityInst* second = Begin(2, ActivityType::PointRank);
  first->State = ActivityState::Finished;
  EXPECT_EQ(ActivityInfo::GetActivitiesByType(ActivityType::PointRank), std::vector({second}));
  ActivityInfo::RemoveInst(*second, false);
  EXPECT_TRUE(ActivityInfo::GetActivitiesByType(ActivityType::PointRank).empty());
  // A finished activity is refused when it is registered again.
  EXPECT_FALSE(ActivityInfo::UpdateInst(*first));
}

TEST_F(ActivityTest, OneTribeAtATimeCanFightTheBossOfATask) {
  ActivityInst* activity = Begin(1, ActivityType::BossTask);
  PlayerInst* player = activity->CreateNewPlayer(7, true);
  ASSERT_NE(player, nullptr);
  EXPECT_EQ(activity->GetPlayerInstByTribeInstID(7), player);
  // Tribe 7 already has its player, so the two values of the flag give different answers for it.
  // Tribe 8 is kept out even with false.
  EXPECT_FALSE(activity->CanBePlayer(7, true));
  EXPECT_TRUE(activity->CanBePlayer(7, false));
  EXPECT_FALSE(activity->CanBePlayer(8, false));
  // The player belongs to the activity and has to disappear with it.
  ActivityInfo::RemoveInst(*activity, true);
  EXPECT_EQ(PlayerInfo::GetInst(player->ID), nullptr);
}

TEST_F(ActivityTest, ActionsAreSharedOnlyIfTheActivitysRowAllowsIt) {
  ActivityInst* activity = Begin(1, ActivityType::World);
  // Without SyncInBattle in the row the request is ignored.
  activity->ChangeBoarcastState(true);
  EXPECT_FALSE(activity->NeedBoardcast());
  AddRow(DataBank().ActivityDB, 1)->SyncInBattle = true;
  activity->ChangeBoarcastState(true);
  activity->WaitToSyncActions.resize(3);
  // Switching on what is already on keeps the waiting actions. Only switching off discards them.
  activity->ChangeBoarcastState(true);
  EXPECT_EQ(activity->WaitToSyncActions.size(), 3u);
  activity->ChangeBoarcastState(false);
  EXPECT_TRUE(activity->WaitToSyncActions.empty());
}

TEST_F(ActivityTest, AnEndBeforeTheStartIsReplacedByTheDurationOfTheRow) {
  AddRow(DataBank().ActivityDB, 1)->Type = ActivityType::PointRank;
  AddRow(DataBank().ActivityDB, 1)->TotalTime = 60;
  const double start = CommonManager::CurDateTimeOA();
  // Start and end are equal, so the given end is not usable and the 60 seconds of the row count
  // from the start.
  const ActivityInst* activity = ActivityInfo::GenerateActivityInst(0, 1, 0, start, start);
  EXPECT_EQ(activity->ExpireTime(), Clock::LocalNow().AddSeconds(60));
}

}  // namespace
