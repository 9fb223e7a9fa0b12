/*
 * Tests the skills and the power of one warrior. The skill tests share a fixture that teaches him
 * skills 11 and 12, prices their upgrades in bread and adds a home, while the power tests run on
 * the plain AvatarTest fixture. Power is not stored continuously: it follows from the stored Power
 * and the time left until full recovery, so those tests move the clock and compare the result.
 */
#include <gmock/gmock.h>

#include "data/rows/BuildingRows.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/Boss.h"
#include "model/tribe/TribeInst.h"
#include "tests/model/avatars/AvatarTest.h"

namespace {

class AvatarSkills : public AvatarTest {
 protected:
  AvatarSkills() {
    for (const int id : {11, 12}) {
      AddRow(DataBank().SkillDB, id)->GradeExpID = 1;
      // IgnoresHomeGrade is set because `home` is only added further down. Without PutsIntoSlot
      // the skills are learnt but fill no slot, so CurSkillIDs starts empty.
      avatar->AddSkill(id, {.IgnoresHomeGrade = true});
    }
    for (int grade = 2; grade <= 9; ++grade) {
      SkillGradeExpData& step = DataBank().SkillGradeExpDB.FindOrAdd(1).FindOrAdd(grade);
      step.ResourceID1 = Bread;
      // The upgrade to grade n costs n loaves, for example 2 for the upgrade to grade 2.
      step.ResourceNum1 = grade;
    }
    home = Add<BuildingInst>(72, CommonManager::HomeProtoID);
    home->Type = BuildingType::Home;
  }
  BuildingInst* home;
};

TEST_F(AvatarSkills, AreLearntOnceIfStarsAndTheGradeOfTheHomeAllow) {
  SkillData* skill = AddRow(DataBank().SkillDB, 13);
  skill->NeedStars = 3;
  skill->NeedGrade = 5;
  home->Grade = 5;
  avatar->Stars = 2;
  // The home's grade suffices here, so the missing star alone causes the refusal. The next attempt
  // turns this round: enough stars, but a home one grade too low.
  EXPECT_FALSE(avatar->AddSkill(13, {.PutsIntoSlot = true}));
  avatar->Stars = 3;
  home->Grade = 4;
  EXPECT_FALSE(avatar->AddSkill(13, {.PutsIntoSlot = true}));
  EXPECT_TRUE(avatar->AddSkill(13, {.PutsIntoSlot = true, .IgnoresHomeGrade = true}));
  EXPECT_FALSE(avatar->AddSkill(13, {.PutsIntoSlot = true, .IgnoresHomeGrade = true}));
  EXPECT_FALSE(avatar->AddSkill(999, {.PutsIntoSlot = true, .IgnoresHomeGrade = true}));
  EXPECT_THAT(avatar->MySkillIDs, testing::ElementsAre(11, 12, 13));
  EXPECT_THAT(avatar->CurSkillIDs, testing::ElementsAre(13));
}

TEST_F(AvatarSkills, AnUpgradeHasAPrice) {
  avatar->Grade = 2;
  // The grade would allow this upgrade, but there is no bread to pay for it yet.
  EXPECT_FALSE(avatar->UpgradeSkill(12, PayWith::Goods));
  const StorageInst* bread = Stock(Bread, 5);
  EXPECT_TRUE(avatar->CanUpgradeSkill(PayWith::Goods));
  EXPECT_TRUE(avatar->UpgradeSkill(12, PayWith::Goods));
  EXPECT_EQ(bread->Count, 3);
  // SkillGrades runs parallel to MySkillIDs, so the second entry belongs to skill 12.
  EXPECT_THAT(avatar->SkillGrades, testing::ElementsAre(1, 2));
  // Fails, as the skill has reached the grade of the warrior.
  EXPECT_FALSE(avatar->UpgradeSkill(12, PayWith::Goods));
  EXPECT_FALSE(avatar->UpgradeSkill(999, PayWith::Goods));
  // An avatar that is not permanent is bound by neither the grade nor the price: skill 12 may pass
  // the avatar's grade 2, and the 3 loaves stay, although they would just pay for grade 3.
  avatar->Permanent = false;
  EXPECT_TRUE(avatar->UpgradeSkill(12, PayWith::Goods));
  EXPECT_EQ(bread->Count, 3);
}

TEST_F(AvatarSkills, OfAHeroAreLimitedByTheGradeOfTheHome) {
  avatar->Type = AvatarType::Hero;
  avatar->Grade = 5;
  avatar->SkillGrades = {5, 5};
  home->Grade = 8;
  // Both skills equal the hero's own grade, where a warrior's skill stops, yet this check passes
  // with a home of grade 8. CanUpgradeSkill gives the opposite answer for the same state, so one
  // cannot stand in for the other.
  EXPECT_TRUE(avatar->CheckSkillUpgradeValidate(11, PayWith::GoodsAndDiamonds));
  EXPECT_FALSE(avatar->CanUpgradeSkill(PayWith::GoodsAndDiamonds));
}

TEST_F(AvatarSkills, CanBePutIntoSlots) {
  EXPECT_TRUE(avatar->ChangeSkill(2, 12));
  // Using slot 2 first extends the empty list, and the skipped slots are filled with 0, which
  // marks an empty slot.
  EXPECT_THAT(avatar->CurSkillIDs, testing::ElementsAre(0, 0, 12));
  EXPECT_TRUE(avatar->ChangeSkill(2, 0));
  EXPECT_FALSE(avatar->ChangeSkill(0, 999));
  EXPECT_FALSE(avatar->ChangeSkill(-1, 12));
  // Emptying a slot keeps the length of the list, and the two refused calls changed nothing.
  EXPECT_THAT(avatar->CurSkillIDs, testing::ElementsAre(0, 0, 0));
}

using AvatarPower = AvatarTest;

TEST_F(AvatarPower, RecoversWithTime) {
  row->FoodRecover = 600;
  avatar->Power = 25;
  avatar->SetRemainRecoverPowerTime(90);
  EXPECT_EQ(avatar->RemainRecoverPowerTime(), 90);
  // Full recovery from 0 to 100 takes 600 seconds, so the remaining 90 seconds stand for 15
  // points. Of the 75 missing points, 60 have therefore come back.
  EXPECT_EQ(avatar->GetPlusPowerByTime(), 60);
  // This call is ignored, because such a late date cannot be stored.
  avatar->SetRemainRecoverPowerTime(std::numeric_limits<float>::max());
  EXPECT_EQ(avatar->RemainRecoverPowerTime(), 90);
  Clock::Advance(1000);
  EXPECT_EQ(avatar->RemainRecoverPowerTime(), 0);
  // Once the time is over the result is the full 100, not the 75 that were missing. Adding it to
  // Power without a cap would give 125.
  EXPECT_EQ(avatar->GetPlusPowerByTime(), 100);
  row->Cost = 0;
  avatar->Type = AvatarType::Boss;  // a boss without a cost has no power
  avatar->SetRemainRecoverPowerTime(5);
  EXPECT_EQ(avatar->RemainRecoverPowerTime(), 0);
}

TEST_F(AvatarPower, CostsMoreTheMoreIsMissing) {
  row->Food = 50;
  avatar->Power = 50;
  // Half of the power is missing, so the price is half of Food: 25.
  EXPECT_EQ(avatar->GetPowerRecoverResources(), (ProductStack{CommonManager::MoneyProductID, 25}));
  EXPECT_FALSE(avatar->AddPower(PayWith::Goods));
  Stock(CommonManager::MoneyProductID, 25);
  const Heard news(AvatarInst::OnAvatarInstPowerUpdate);
  EXPECT_TRUE(avatar->AddPower(PayWith::Goods));
  EXPECT_EQ(avatar->Power, 100);
  EXPECT_THAT(news.Lines, testing::ElementsAre("50"));
  EXPECT_FALSE(avatar->AddPower(PayWith::Goods));
  avatar->Type = AvatarType::Boss;
  row->Cost = 200;
  // A boss takes his maximum power from Cost. With 100 of 200 points he again lacks half, but he
  // pays in diamonds.
  EXPECT_EQ(avatar->GetPowerRecoverResources(), (ProductStack{CommonManager::DiamondProductID, 25}));
}

TEST_F(AvatarPower, AnAvatarEatsOneStackAfterTheOtherUntilItHasFullPower) {
  const int soup = 3002;
  DataBank().ProductDB.Find(Bread)->Point = 30;
  AddRow(DataBank().ProductDB, soup)->Point = 50;
  const StorageInst* bread = Stock(Bread, 3);
  const StorageInst* soups = Stock(soup, 1);
  avatar->Power = 20;
  // Nothing is eaten: there is one soup instead of two, no product 999, and a count of 0. A stack
  // that the stock cannot cover is skipped as a whole.
  EXPECT_EQ(avatar->FeedAvatarByProduct({{soup, 2}, {999, 1}, {Bread, 0}}), 0);
  // 20 + 30 + 50 reaches 100, so the last loaf is left over.
  EXPECT_EQ(avatar->FeedAvatarByProduct({{Bread, 1}, {soup, 1}, {Bread, 1}}), 2);
  EXPECT_EQ(avatar->Power, 100);
  EXPECT_EQ(bread->Count, 2);
  EXPECT_EQ(soups->Count, 0);
  EXPECT_EQ(avatar->FeedAvatarByProduct({{Bread, 1}}), 0);
}

TEST_F(AvatarPower, RecoveredPowerCountsForPricesBattlesAndFeeding) {
  DataBank().ProductDB.Find(Bread)->Point = 30;
  const StorageInst* bread = Stock(Bread, 3);
  row->FoodRecover = 1000;
  row->Food = 40;
  row->Cost = 100;
  avatar->Type = AvatarType::Boss;
  avatar->Power = 15;
  avatar->SetRemainRecoverPowerTime(850);
  EXPECT_TRUE(Boss::IsTired(*avatar));
  Clock::Advance(600);
  // After 600 of the 850 seconds, 25 of 100 points are still missing, and 25 % of Food 40 is 10.
  EXPECT_EQ(avatar->GetPowerRecoverResources()->Count, 10);
  EXPECT_FALSE(Boss::IsTired(*avatar));
  Boss::Fight(*avatar);
  EXPECT_EQ(avatar->CurPower(), 50);
  Clock::Advance(250);
  // The 250 seconds bring the power from 50 to 75, so one loaf of 30 fills it up. Without the
  // recovered points he would stand at 80 after it and eat the second loaf too.
  EXPECT_EQ(avatar->FeedAvatarByProduct({{Bread, 1}, {Bread, 1}}), 1);
  EXPECT_EQ(avatar->CurPower(), 100);
  EXPECT_EQ(bread->Count, 2);
  EXPECT_FALSE(avatar->GetPowerRecoverResources());
}

TEST_F(AvatarPower, NamesAreCutToTenCharacters) {
  EXPECT_FALSE(avatar->ChangeName("虎"));
  EXPECT_TRUE(avatar->ChangeName("一二三四五六七八九十百千"));
  // Twelve characters are cut to ten. The limit counts characters, not bytes. Giving the same name
  // again then counts as no change and is refused.
  EXPECT_EQ(avatar->Name, "一二三四五六七八九十");
  EXPECT_FALSE(avatar->ChangeName("一二三四五六七八九十"));
}

}  // namespace
