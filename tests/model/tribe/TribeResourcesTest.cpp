/*
 * Checks how a tribe pays, receives and counts its resources, which are kept in different places:
 * goods in the stock of a building, diamonds, stars, power and experience in fields of the tribe.
 * Prices come as lists, and a refused payment must leave everything as it was, so the tests check
 * the balance after a failure too. Other tests record the events that a change of diamonds or
 * grade raises. Tables and stock have to be filled before the tribe is called.
 */
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "tests/model/ModelTest.h"
#include "tests/model/Products.h"

namespace {

constexpr auto Reason = DiamondEventType::Unknown;

class TribeResources : public ModelTest {
 protected:
  // The row of a grade holds the experience needed to reach that grade, not to leave it.
  void AddGrade(int grade, int need_exp, int max_power = 0) {
    TribeGradeExpData* row = AddRow(DataBank().TribeGradeExpDB, grade);
    row->NextGrade = grade;
    row->NeedExp = need_exp;
    row->MaxPower = max_power;
  }
};

TEST_F(TribeResources, AListIsPaidCompletelyOrNotAtAll) {
  Stock(Woods, 10);
  Stock(Bread, 3);
  // The wood alone could be paid, but one piece of bread is missing, so neither is taken.
  EXPECT_FALSE(tribe->UseStorage({{Woods, 5}, {Bread, 4}}, Reason));
  EXPECT_FALSE(tribe->UseStorage({{Woods, 6}, {Woods, 6}}, Reason));  // 12 pieces in all, but the tribe has 10
  EXPECT_FALSE(tribe->UseStorage({{Woods, 5}, {777, 1}}, Reason));    // there is no product 777
  EXPECT_FALSE(tribe->UseStorage({{Woods, 5}, {0, 1}}, Reason));      // a count without a product is invalid
  EXPECT_FALSE(tribe->UseStorage(Woods, -5, Reason));
  EXPECT_EQ(tribe->Woods(), 10);
  // Repeated products are added up to exactly 10 pieces of wood, and a count of 0 does no harm.
  EXPECT_TRUE(tribe->UseStorage({{Woods, 5}, {Bread, 3}, {Woods, 5}, {Bread, 0}}, Reason));
  EXPECT_EQ(tribe->Woods(), 0);
  EXPECT_EQ(tribe->GetRemainProductStorage(Bread), 0);
}

TEST_F(TribeResources, NegativeCountsDoNotOverflow) {
  // The step from here to 5 is larger than an int can hold. Computed as an int it would overflow
  // and could pass for a loss, though it has to be reported as a gain.
  tribe->Diamond = std::numeric_limits<int>::min();
  Heard<int, int> added{TribeInfo::OnTribeDiamondAdd};
  Heard<int, int> used{TribeInfo::OnTribeDiamondUse};
  tribe->UpdateClientDiamonds(5);
  EXPECT_EQ(added.Lines.size(), 1u);
  EXPECT_TRUE(used.Lines.empty());
}

TEST_F(TribeResources, DiamondsPayForWhatIsMissing) {
  DataBank().ProductDB.Find(Woods)->Money = 50;
  Stock(Woods, 10);
  tribe->Diamond = 20;
  EXPECT_TRUE(
      // 4 pieces of wood are missing, which cost 2 diamonds.
      tribe->UseStorageWithDiamond(ProductStacks{{Woods, 14}}, Reason));
  EXPECT_EQ(tribe->Diamond, 18);
  EXPECT_EQ(tribe->Woods(), 0);

  // The price itself includes 15 diamonds. Together with the diamonds for 8 missing wood that is more than the tribe
  // has.
  EXPECT_FALSE(tribe->UseStorageWithDiamond({{Diamond, 15}, {Woods, 8}}, Reason));
  // Diamonds cannot replace a product that does not exist.
  EXPECT_FALSE(tribe->UseStorageWithDiamond(ProductStack{777, 1}, Reason));
  EXPECT_EQ(tribe->Diamond, 18);
  // 8 pieces of wood are worth 400 money or 4 diamonds. With the 14 of the price itself that makes
  // 18, exactly what is left.
  EXPECT_TRUE(tribe->UseStorageWithDiamond({{Diamond, 14}, {Woods, 8}}, Reason));
  EXPECT_EQ(tribe->Diamond, 0);

  // No diamonds are left, so this payment succeeds only because experience and bread cover it
  // completely.
  tribe->Exp = 9;
  Stock(Bread, 3);
  EXPECT_TRUE(tribe->UseStorageWithDiamond({{CommonManager::TribeExpProductID, 9}, {Bread, 3}}, Reason));
  EXPECT_EQ(tribe->GetRemainProductStorage(Bread), 0);
}

TEST_F(TribeResources, WhatIsMissingOfAListIsSummedForEachProduct) {
  Stock(Bread, 15);
  // 20 pieces of bread are wanted and 15 are there. Checking each entry alone would find 10
  // covered twice and report nothing.
  EXPECT_EQ(tribe->ShortOfStorage({{Bread, 10}, {Woods, 2}, {Bread, 10}}), ProductStacks({{Bread, 5}, {Woods, 2}}));
}

TEST_F(TribeResources, EachResourceIsAddedWhereItIsKept) {
  AddGrade(1, 0, 100);
  AddRow(DataBank().ProductDB, 35)->Type = ProductType::Horse;
  Stock(Bread, 1);
  const ProductStacks added =
      tribe->AddStorage({{Diamond, 5}, {8, 2}, {7, 100}, {50, 3}, {35, 1}, {Bread, 4}, {Bread, -1}}, Reason);
  // The result names what was added to a count. The horse goes to HorseIDs without being listed,
  // and the negative count is ignored, so bread rises from 1 to 5.
  EXPECT_EQ(added, ProductStacks({{Diamond, 5}, {8, 2}, {50, 3}, {Bread, 4}}));
  EXPECT_EQ(tribe->Diamond, 5);
  EXPECT_EQ(tribe->Star, 2);
  EXPECT_EQ(tribe->Exp, 0);  // AddStorage ignores experience
  EXPECT_EQ(tribe->Power, 3);
  EXPECT_EQ(tribe->HorseIDs, std::vector({35}));
  EXPECT_EQ(tribe->GetRemainProductStorage(Bread), 5);
}

TEST_F(TribeResources, ChangesOfDiamondsRaiseEvents) {
  Heard used(TribeInfo::OnTribeDiamondUse);
  Heard added(TribeInfo::OnTribeDiamondAdd);
  tribe->UpdateClientDiamonds(50);
  // The argument is the new total, not a change. A negative total is ignored, so the next call
  // goes from 50 to 30 and reports 20 as used.
  tribe->UpdateClientDiamonds(-1);
  tribe->UpdateClientDiamonds(30);
  tribe->Grade = 9;
  EXPECT_TRUE(tribe->UseDiamond(5, DiamondEventType::BuildingFinishUpgrade));
  EXPECT_TRUE(tribe->UseDiamond(5, DiamondEventType::BuildingStartUpgrade));
  tribe->Grade = 10;
  EXPECT_TRUE(tribe->UseDiamond(5, DiamondEventType::BuildingFinishUpgrade));
  // 30 minus three payments of 5 leaves 15, one too few.
  EXPECT_FALSE(tribe->UseDiamond(16, Reason));
  EXPECT_FALSE(tribe->UseDiamond(0, Reason));
  // Just one of the three payments counts here, although all three raise an event.
  EXPECT_EQ(tribe->ReturnDiamonds, 5);
  EXPECT_EQ(added.Lines, std::vector<std::string>({"7 50"}));
  EXPECT_EQ(used.Lines, std::vector<std::string>({"7 20", "7 5", "7 5", "7 5"}));
}

// An upgrade to grade 2 needs 20 points of experience, to grade 3 another 30, and to grade 4 another 40. The tribe gets
// five points more than that.
TEST_F(TribeResources, ExperienceUpgradesTheTribeUnlocksBuildingsAndRefillsPower) {
  // The high limit of 1000 makes sure that the power gained by upgrades is not cut off.
  for (int grade = 1; grade <= 4; ++grade) AddGrade(grade, grade * 10, 1000);
  AddGrade(5, 0);  // nobody can reach grade 5, as it has no NeedExp
  // The bakery needs grade 3, which the tribe passes on its way to 4 in a single call.
  AddRow(DataBank().BuildingDB, 505)->HomeGrade = 3;
  BuildingInst* bakery = Add<BuildingInst>(72, 505);
  bakery->State = BuildingInstState::Locked;
  for (const int hero : {901, 902}) AddRow(DataBank().AvatarDB, hero);
  AvatarInst *chief = Add<AvatarInst>(75, 901), *second = Add<AvatarInst>(76, 902);
  chief->Type = second->Type = AvatarType::Hero;
  chief->Grade = second->Grade = 9;
  tribe->MasterInstID = chief->ID;
  Heard upgraded(TribeInst::OnTribeInstUpgrade);
  EXPECT_FALSE(tribe->DoAddExp(0));
  EXPECT_TRUE(tribe->DoAddExp(20 + 30 + 40 + 5));
  EXPECT_EQ(tribe->Grade, 4);
  EXPECT_EQ(tribe->Exp, 5);
  // Each of the three upgrades adds power, but the event below is raised once for the whole rise
  // from 1 to 4.
  EXPECT_EQ(tribe->Power, 3 * CommonManager::MyCommonData().UpgradePower);
  EXPECT_EQ(upgraded.Lines, std::vector<std::string>({"1 4"}));
  EXPECT_EQ(bakery->State, BuildingInstState::Idle);
  EXPECT_EQ(chief->Exp, 5);
  EXPECT_EQ(second->Exp, 0) << "the server raises the others";
  EXPECT_FALSE(tribe->UpdateClientExp(4, 3));  // the server's value is lower, so the client keeps its own
  EXPECT_TRUE(tribe->UpdateClientExp(4, 8));
  EXPECT_EQ(tribe->Exp, 8);
}

TEST_F(TribeResources, ATribeWithoutAStoreBuildingHasNoGoods) {
  CommonManager::ClearAllInsts();
  // The old records are gone, so the pointer of the fixture must be replaced before it is used
  // again.
  tribe = Add<TribeInst>(7);
  EXPECT_EQ(tribe->Money(), 0);
  EXPECT_FALSE(tribe->UseMoney(0, Reason));
  // Without a place to keep it nothing is added, and the returned amount says so.
  EXPECT_EQ(tribe->AddMoney(10, Reason), 0);
  EXPECT_FALSE(tribe->ValidStorage(Bread, 1));
  EXPECT_EQ(tribe->ShortOfStorage(Bread, 4), 4);
}

}  // namespace
