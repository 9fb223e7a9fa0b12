/*
 * Checks how an island record pays tribute, changes its holder and computes the reward for beating
 * that holder. The fixture adds a tribute row and one island, and every test then sets the fields
 * it needs on this record. A second tribe with its own store is built on request, since some rules
 * read the stock of the holder. Time passes only through Clock::Advance or SetWaitToGatherTime, so
 * the expected amounts are exact.
 */
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tasks/IslandInst.h"
#include "tests/model/ModelTest.h"
#include "tests/model/Products.h"

namespace {

class IslandTest : public ModelTest {
 protected:
  IslandTest() {
    // The id of a tribute row is the grade of the island, and ProduceCount is the yield of one
    // hour.
    AddRow(DataBank().IslandTributeDB, 1)->ProduceCount = 7;
    island = Add<IslandInst>(1);
    island->ProductID = Woods;
  }
  // Adds another tribe whose store has money and wood.
  static TribeInst* AddRival(int money, int woods) {
    TribeInst* rival = Make<TribeInst>(8);
    rival->TribeInstID = 8;
    rival->Name = "Rival";
    rival->Grade = 4;
    TribeInfo::UpdateInst(*rival);
    // The money and wood of a tribe are counted in its store, so the rival needs this building
    // before its stacks mean anything.
    BuildingInst* its_store = Make<BuildingInst>(81, CommonManager::StoreProtoID);
    its_store->TribeInstID = 8;
    BuildingInfo::UpdateInst(*its_store);
    for (const auto& [product, count] : {std::pair(Money, money), std::pair(Woods, woods)}) {
      // The product is part of the id, so that the two stacks do not share one record.
      StorageInst* stack = Make<StorageInst>(820 + product, product);
      stack->TribeInstID = 8;
      stack->BuildingInstID = 81;
      stack->Count = count;
      StorageInfo::UpdateInst(*stack);
    }
    return rival;
  }
  IslandInst* island;
};

TEST_F(IslandTest, AnIslandWithoutAHolderPaysTribute) {
  // 9000 seconds are 2.5 hours, and 2.5 * 7 = 17.5 is cut to 17.
  island->SetWaitToGatherTime(9000);
  // An island pays tribute only if its TargetID is 0. A new record has the TargetID -1.
  EXPECT_EQ(island->GetCurrentTribute(), 0);
  island->TargetID = 0;
  EXPECT_EQ(island->GetTributeCountByHours(2.5f), 17);
  EXPECT_EQ(island->GetCurrentTribute(), 17);
  // 30 hours have passed, but the tribute stops growing after 24.
  island->SetWaitToGatherTime(30 * 3600);
  EXPECT_EQ(island->GetCurrentTribute(), 24 * 7);
  Stock(Woods, 1);
  EXPECT_EQ(island->GatherTribute(), 168);
  EXPECT_EQ(tribe->Woods(), 169);
  // Gathering starts the wait anew, so a second call at the same moment gets nothing.
  EXPECT_EQ(island->GatherTribute(), 0);
  island->Grade = 2;  // there is no row for grade 2
  island->SetWaitToGatherTime(9000);
  EXPECT_EQ(island->GetCurrentTribute(), 0);
}

TEST_F(IslandTest, OnlyABossLeavesAfterSomeTime) {
  // An island of type PVE ignores the remaining time and keeps its creation time at 0.
  island->Type = IslandType::PVE;
  island->SetRemainTime(100);
  EXPECT_EQ(island->CreateTime0A, 0);
  EXPECT_EQ(island->RemainTime(), 0);
  island->Type = IslandType::BOSS;
  island->SetRemainTime(100);
  EXPECT_NEAR(island->RemainTime(), 100, 0.01);
  AddRow(DataBank().TribeDB, 5);
  island->TargetID = 5;
  EXPECT_TRUE(island->CheckTargetAvailable());
  // One second more than the 100 that were set. The check itself then clears the target.
  Clock::Advance(101);
  EXPECT_FALSE(island->CheckTargetAvailable());
  EXPECT_EQ(island->TargetID, 0);
}

TEST_F(IslandTest, SearchingForAnotherHolderPaysForTheWait) {
  DataBank().CommonDB.emplace_back().ResetIslandTribeTime = 3600;
  DataBank().DiamondByTimeDB.push_back({.TimeSecond = 3600, .Diamond = 36});
  tribe->Diamond = 40;
  island->Type = IslandType::Tribe;
  island->SetTargetID(AddRival(0, 0)->ID, false);
  // 3000 of the 3600 seconds are left, which cost 30 of the 36 diamonds, so 40 become 10. Both
  // searches return false, so only the diamonds tell them apart.
  Clock::Advance(600);
  EXPECT_FALSE(island->SearchPKTribe(IfTooEarly::Fail));
  EXPECT_EQ(tribe->Diamond, 40);
  EXPECT_FALSE(island->SearchPKTribe(IfTooEarly::PayDiamonds));
  EXPECT_EQ(tribe->Diamond, 10);
}

TEST_F(IslandTest, AConqueredIslandGrowsUpToTheGradeOfItsOwner) {
  tribe->Grade = 5;
  island->Type = IslandType::PVE;
  island->TargetID = 3;
  island->CombatCount = 1;
  Heard changed(IslandInfo::OnIslandChangeTarget);
  island->SetTargetID(0, true);
  // The island already belongs to the tribe, so repeating the call must not raise the grade or the
  // count, or report a change again.
  island->SetTargetID(0, true);
  EXPECT_EQ(island->CombatCount, 2);
  EXPECT_EQ(island->Grade, 2);
  EXPECT_EQ(changed.Lines, std::vector<std::string>({"0"}));
}

TEST_F(IslandTest, BeatingAPlayerPaysAPartOfHisStock) {
  TribeInst* rival = AddRival(101, 10);
  AddRow(DataBank().AvatarDB, 901)->Sex = SexType::Female;
  AvatarInst* chief = Make<AvatarInst>(83, 901);
  chief->TribeInstID = 8;
  AvatarInfo::UpdateInst(*chief);
  rival->MasterInstID = 83;
  island->Type = IslandType::Tribe;
  island->SetTargetID(8, false);
  EXPECT_EQ(island->TribeName, "Rival");
  EXPECT_EQ(island->TribeGrade, 4);
  EXPECT_EQ(island->MasterSex, SexType::Female);
  const int stars = CommonManager::MyCommonData().PKAttackWin;
  // The expected numbers fit three tenths of the stock, rounded up: 30.3 of 101 coins become 31,
  // and 3 of 10 pieces of wood stay 3.
  EXPECT_EQ(island->GetTargetTribeRewards(), ProductStacks({{Star, stars}, {Money, 31}, {Woods, 3}}));

  // Whoever beats a player's tribe also gets the reward in the table row of this tribe.
  TribeData* row = AddRow(DataBank().TribeDB, 50);
  // The 100 coins of the row are added to the 31 from the stock, and both appear as one stack.
  row->Money = 100;
  rival->ProtoID = 50;
  EXPECT_EQ(island->GetTargetTribeRewards(), ProductStacks({{Star, stars}, {Money, 131}, {Woods, 3}}));
  // For a row of type Battle the stock no longer counts, so the wood is gone and only the row's
  // 100 coins remain beside the stars.
  row->Type = TribeType::Battle;
  EXPECT_EQ(island->GetTargetTribeRewards(), ProductStacks({{Star, stars}, {Money, 100}}));
}

TEST_F(IslandTest, WithoutATributeRowTheRewardFromTheServerCounts) {
  island->Grade = 9;
  island->ProductIDs = {1, 2, 3};
  // The third product has no count, so it is left out of the reward.
  island->ProductNums = {10, 20};
  EXPECT_EQ(island->Rewards(), ProductStacks({{1, 10}, {2, 20}}));
  IslandInst* second = Make<IslandInst>(2);
  // A record that arrives with grade 0 is raised to 1 when it is stored.
  second->Grade = 0;
  IslandInfo::UpdateInst(*second);
  EXPECT_EQ(second->Grade, 1);
}

}  // namespace
