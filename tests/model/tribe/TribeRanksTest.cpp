/*
 * Checks the standing of a tribe: its ranks and their rewards, the lock during an attack, the
 * lists of past battles and its popularity. Ranks and rewards depend on the hour and day of Clock,
 * and the lock on elapsed seconds. Rewards are claimed through the tribe, which must refuse a
 * second claim, so the tests compare the returned list and finally the diamonds.
 */
#include "data/rows/ActivityRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TribeRows.h"
#include "model/tasks/CombatInst.h"
#include "tests/model/ModelTest.h"

namespace {

using TribeRanks = ModelTest;

TEST_F(TribeRanks, TheRankOfTheDayIsFixedAtTheRewardHour) {
  const auto ranks = [&] { return std::vector({tribe->CurRank, tribe->LastRank, tribe->HighestRank}); };
  tribe->SetRankByType(TribeRankType::PK, 40);
  EXPECT_EQ(ranks(), std::vector({40, 40, 40}));
  tribe->SetRankByType(TribeRankType::PK, 55);
  // A smaller number is the better rank, so 55 does not replace the highest rank of 40.
  EXPECT_EQ(ranks(), std::vector({55, 55, 40}));
  Clock::Set(DateTime(2026, 3, 10, CommonManager::MyCommonData().PKRankRewardHour));
  tribe->SetRankByType(TribeRankType::PK, 30);
  // From the reward hour on LastRank keeps 55, while the current and the highest rank still
  // follow.
  EXPECT_EQ(ranks(), std::vector({30, 55, 30}));
  tribe->SetRankByType(TribeRankType::Star, 12);
  EXPECT_EQ(tribe->GetRankByType(TribeRankType::Star), 12);
  // A rank that was never set reads as 0, and setting Star leaves PK alone.
  EXPECT_EQ(tribe->GetRankByType(TribeRankType::Island), 0);
  EXPECT_EQ(tribe->GetRankByType(TribeRankType::PK), 30);
}

TEST_F(TribeRanks, OneRewardForTheRankCanBeClaimedADay) {
  RewardsByRankData tier;
  tier.Rank = 40;
  tier.ResourceID1 = tier.ResourceID2 = CommonManager::DiamondProductID;
  tier.ResourceNum1 = 80;
  tier.ResourceNum2 = 5;
  DataBank().RewardsByRankDB = {tier};
  EXPECT_FALSE(tribe->CanGetRankReward());  // a tribe without a rank gets no reward
  tribe->SetRankByType(TribeRankType::PK, 40);
  // An index outside the rewards returns nothing and does not use up the claim of the day.
  EXPECT_TRUE(tribe->GetRankReward(-1).empty());
  EXPECT_TRUE(tribe->GetRankReward(9).empty());
  EXPECT_EQ(tribe->GetRankReward(1), ProductStacks({{CommonManager::DiamondProductID, 5}}));
  // The first reward is still untouched, but today's claim is spent. Tomorrow it adds 80 to the 5
  // diamonds.
  EXPECT_TRUE(tribe->GetRankReward(0).empty());
  Clock::Advance(86400);
  tribe->GetRankReward(0);
  EXPECT_EQ(tribe->Diamond, 85);
}

TEST_F(TribeRanks, ATribeCannotBeAttackedByTwoOthersAtOnce) {
  EXPECT_TRUE(tribe->TryStartPKBattle(20));
  EXPECT_FALSE(tribe->TryStartPKBattle(21));
  // Only the tribe that began the battle can finish it.
  EXPECT_FALSE(tribe->FinishPKBattle(21));
  EXPECT_TRUE(tribe->FinishPKBattle(20));
  EXPECT_TRUE(tribe->TryStartPKBattle(21));
  // A battle that nobody finishes blocks the tribe for 300 seconds: after 299 it still does, one
  // second later it does not.
  Clock::Advance(299);
  EXPECT_FALSE(tribe->TryStartPKBattle(22));
  Clock::Advance(1);
  EXPECT_TRUE(tribe->TryStartPKBattle(22));
}

TEST_F(TribeRanks, BattlesAreSortedByTheirStart) {
  const auto add = [&](int id, CombatType type, int hour, bool is_lost = false) {
    CombatInst* combat = Make<CombatInst>(id);
    combat->CombatTypeValue = type;
    combat->StartTimeOA = DateTime(2026, 3, 10, hour).ToOA();
    // The player is the defender, so a win of the attacker is a loss here.
    combat->AttackWin = is_lost;
    tribe->AddClientCombatInstList(*combat);
    return combat;
  };
  tribe->LastLoginTimeOA = DateTime(2026, 3, 10, 10).ToOA();
  CombatInst* first = add(1, CombatType::Island, 10, true);
  add(2, CombatType::Island, 9, true);
  add(3, CombatType::Island, 10);
  add(4, CombatType::PK, 11);
  add(5, CombatType::Task, 11);
  std::vector<int> ids;
  for (const auto& each : tribe->IslandCombatInstList) ids.push_back(each->ID);
  // Battles 1 and 3 start at the same hour, and the one added later comes first.
  EXPECT_EQ(ids, std::vector({2, 3, 1}));
  EXPECT_EQ(tribe->PKCombatInstList.size(), 1u);
  EXPECT_EQ(tribe->RemindDefenseCount, 2);
  // Battle 2 was lost as well, but before the last login.
  EXPECT_EQ(tribe->RemindLostCombatCount, 1);
  // Adding the same battle again must not list it twice.
  tribe->AddClientCombatInstList(*first);
  EXPECT_EQ(tribe->IslandCombatInstList.size(), 3u);
}

TEST_F(TribeRanks, FriendshipRaisesThePopularityAndEachGradePaysItsRewardOnce) {
  for (int grade = 1; grade <= 3; ++grade) {
    TribePopGradeGrowthData row;
    row.Grade = grade;
    row.Friendship = grade * 10;
    row.ResourceID1 = CommonManager::DiamondProductID;
    row.ResourceNum1 = grade;
    DataBank().TribePopGrowthList.push_back(row);
  }
  Heard risen(TribeInst::OnTribeInstPopGradeUp);
  tribe->AddFriendship(25);
  // 25 points pass the thresholds 10 and 20, which are totals and not added up. Each step raises
  // an event, followed by one for the whole rise.
  EXPECT_EQ(risen.Lines, std::vector<std::string>({"0 1", "1 2", "0 2"}));
  EXPECT_TRUE(tribe->GetPopGradeRewards(3).empty());
  EXPECT_EQ(tribe->GetPopGradeRewards(2).size(), 1u);
  EXPECT_TRUE(tribe->GetPopGradeRewards(2).empty());
  // The reward of grade 2 pays its own 2 diamonds and does not include that of grade 1.
  EXPECT_EQ(tribe->Diamond, 2);
}

}  // namespace
