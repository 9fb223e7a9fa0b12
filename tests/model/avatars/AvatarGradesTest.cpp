#include <gmock/gmock.h>

#include "model/tribe/TribeInst.h"
#include "tests/model/avatars/AvatarTest.h"

namespace {

class AvatarGrades : public AvatarTest {
 protected:
  static constexpr int Soul = 6;

  AvatarGrades() {
    SetNeedExp({100, 200, 300, 400, 500, 600});
    DataBank().ProductDB.Find(Soul)->Point = 30;
  }
};

TEST_F(AvatarGrades, ExperienceUpgradesOnlyToTheGradeThatTheTribeAllows) {
  struct Case {
    int max_grade, grade, exp, gain;
    bool result;
    int new_grade, new_exp;
  };
  const Case cases[] = {
      {10, 1, 0, 0, false, 1, 0},    // gains nothing
      {10, 1, 0, 350, true, 3, 50},  // gains two grades at once
      // The tribe does not allow grade 3, so the avatar stops at grade 2. There it keeps at most 200 points of
      // experience: as many as an upgrade to grade 3 would need.
      {2, 1, 0, 1000, true, 2, 200},
      {2, 2, 195, 3, true, 2, 198},     // at the highest allowed grade, but its experience is not full yet
      {2, 2, 200, 5, false, 2, 200},    // at the highest allowed grade, with full experience
      {10, 6, 0, 5000, true, 7, 4400},  // grade 7 is the last in the table, and keeps all experience
      {10, 1, 0, 2147483647, true, 7, 2147481547},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.gain);
    SetMaxGrade(each.max_grade);
    avatar->Grade = each.grade;
    avatar->Exp = each.exp;
    EXPECT_EQ(avatar->AddExp(each.gain), each.result);
    EXPECT_EQ(avatar->Grade, each.new_grade);
    EXPECT_EQ(avatar->Exp, each.new_exp);
  }
}

TEST_F(AvatarGrades, EachUpgradeRaisesAnEventForPermanentAvatarsOfRealTribes) {
  const Heard upgrades(AvatarInfo::OnAvatarInstUpgrade);
  avatar->AddExp(350);
  EXPECT_EQ(upgrades.Lines.size(), 2);
  avatar->Permanent = false;
  avatar->Upgrade(true);
  avatar->Permanent = true;
  tribe->AccountID = CommonManager::FakeAccountID;
  avatar->Upgrade(true);
  EXPECT_EQ(upgrades.Lines.size(), 2);
}

TEST_F(AvatarGrades, NoMoreItemsAreSpentThanTheHighestGradeNeeds) {
  SetMaxGrade(2);
  const StorageInst* souls = Stock(Soul, 10);
  // Spends only 4 souls, although the call allows 11, because the avatar needs no more to reach grade 2.
  EXPECT_EQ(avatar->UseExpWater(Soul, 11), 4);
  EXPECT_EQ(souls->Count, 6);
  EXPECT_EQ(avatar->Grade, 2);
  EXPECT_EQ(avatar->Exp, 20);
  EXPECT_EQ(avatar->UseExpWater(Soul, 6), 0);

  SetMaxGrade(10);
  EXPECT_EQ(avatar->UseExpWater(Soul, 2), 2);
  EXPECT_EQ(avatar->UseExpWater(Soul, 5), 0);  // fails, as the tribe has fewer souls than 5
  EXPECT_EQ(avatar->UseExpWater(999, 1), 0);
  avatar->Type = AvatarType::Hero;
  EXPECT_EQ(avatar->UseExpWater(Soul, 1), 0);
  EXPECT_EQ(avatar->Exp, 80);
}

// TryGetTargetLevelAndCostDic plans how many souls each reachable grade costs. Using exactly these souls must lead to
// that grade.
TEST_F(AvatarGrades, TheItemsPlannedForAGradeAreEnoughToReachIt) {
  const ProductData* soul = DataBank().ProductDB.Find(Soul);
  ProductData* great_soul = AddRow(DataBank().ProductDB, 9);
  great_soul->Point = 70;
  StorageInst* souls = Stock(Soul, 5);
  StorageInst* great_souls = Stock(9, 12);
  avatar->Exp = 20;
  const auto plan = avatar->TryGetTargetLevelAndCostDic({great_soul, soul});
  EXPECT_EQ(AvatarInst::GetTotalNeedCountByProductIDInDic({{2, {{Soul, 3}}}, {3, {{9, 1}, {Soul, 5}}}}, Soul), 8);
  std::vector<int> grades;
  for (const auto& [grade, cost] : plan) {
    grades.push_back(grade);
    avatar->Grade = 1;
    avatar->Exp = 20;
    souls->Count = 5;
    great_souls->Count = 12;
    avatar->UseExpWater(cost);
    EXPECT_EQ(avatar->Grade, grade);
  }
  EXPECT_THAT(grades, testing::ElementsAre(2, 3, 4, 5));

  SetMaxGrade(1);
  avatar->Grade = 1;
  EXPECT_TRUE(avatar->TryGetTargetLevelAndCostDic({soul}).empty());
}

TEST_F(AvatarGrades, UpgradesNeedTheTribesGradeAndEnoughItems) {
  EXPECT_TRUE(avatar->CanUpgrade(PayWith::GoodsAndDiamonds));
  EXPECT_FALSE(avatar->CanUpgrade(PayWith::Goods));
  Stock(Soul, 3);
  EXPECT_FALSE(avatar->CanUpgrade(PayWith::Goods));
  Stock(Soul, 4);
  EXPECT_TRUE(avatar->CanUpgrade(PayWith::Goods));
  avatar->Type = AvatarType::Hero;  // a hero cannot have a higher grade than the tribe, which has grade 1
  EXPECT_FALSE(avatar->CanUpgrade(PayWith::GoodsAndDiamonds));
}

TEST_F(AvatarGrades, AnUpgradeMayTakeTimeAndCanBeFinishedOrCancelled) {
  RoleGradeExpData& step = DataBank().RoleGradeExpDB.Find(1)->front();
  step.NeedTime = 100;
  step.ResourceID1 = Bread;
  step.ResourceNum1 = 3;
  BuildingInst* training = Add<BuildingInst>(72, CommonManager::TechnologyProtoID);
  training->ProductID = avatar->ID;
  avatar->IsUpgrading = true;
  avatar->SetRemainTime(30);
  avatar->SetRemainTime(-1);
  EXPECT_EQ(avatar->RemainTime(), 30);
  Clock::Advance(20);
  EXPECT_EQ(avatar->RemainTime(), 10);
  Clock::Advance(20);
  EXPECT_EQ(avatar->RemainTime(), 0);

  const StorageInst* bread = Stock(Bread, 1);
  EXPECT_TRUE(avatar->CancelUpgrading());
  EXPECT_EQ(bread->Count, 4);
  EXPECT_EQ(training->ProductID, 0);
  EXPECT_FALSE(avatar->FinishUpgrading());
  EXPECT_TRUE(avatar->CancelUpgrading());
  EXPECT_EQ(bread->Count, 4);
  avatar->IsUpgrading = true;
  EXPECT_TRUE(avatar->FinishUpgrading());
  EXPECT_EQ(avatar->Grade, 2);
}

}  // namespace
