/*
 * Checks what the rows compute themselves: defaults, cached lists of resources, descriptions of
 * skills, rewards and start times. Some tests build a row by hand, while those based on BankTest
 * load tables first, because a row may have to look up others, such as the buffs of a skill. The
 * test of activities also replaces the clock in DataServices, which is shared by the whole program
 * and must be set back at the end.
 */
#include "data/DataServices.h"
#include "data/Tables.h"
#include "tests/data/TestBank.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// An attribute that is missing in the XML file leaves its field at the default, so these values
// matter for loaded rows too. For example, a resource without a number counts as one piece.
TEST(Rows, StartWithTheirDefaults) {
  EXPECT_EQ(TaskData().ResourceNum5, 1);
  EXPECT_EQ(TaskData().StarRule1, StarRule::DestoryHome);
  EXPECT_EQ(MissionData().NotifyBuilding, 2001);
  EXPECT_EQ(CommonData().HugeBombDiamonds, 2388);
}

TEST(Rows, CacheTheListOfTheirResources) {
  ProductData product;
  product.SetStorageInstList({{4, 100}, {0, 5}, {9, 0}, {12, 3}});
  // Entries without an id or with count 0 are dropped from the list, but they still occupy their
  // columns, as the ids 0 and 9 in the next check show.
  EXPECT_THAT(product.StorageInstList(), ElementsAre(ProductStack{4, 100}, ProductStack{12, 3}));
  EXPECT_THAT(product.ResourceIDs(), ElementsAre(4, 0, 9, 12, 0, 0));
  product.SetStorageInstList({{5, 1}});
  EXPECT_EQ(product.ResourceID1, 5);
  // The list was built by the first call above and is kept. Setting new resources changes the
  // columns, but not this list, so it still has two entries.
  EXPECT_EQ(product.StorageInstList().size(), 2u);

  MissionData mission;
  mission.ResourceID1 = mission.ResourceNum1 = mission.ResourceID3 = mission.ResourceNum3 = 9;
  mission.SetRewardList(ProductStacks{{1, 10}, {2, 20}});
  // A list that was set is returned as it is, so the 9 in the third column does not appear yet.
  EXPECT_EQ(mission.RewardList().size(), 2u);
  // Without a set list, the rewards are read from the columns again. The earlier call had written
  // its two entries to columns 1 and 2, and column 3 still holds product 9.
  mission.SetRewardList(std::nullopt);
  EXPECT_THAT(mission.RewardList(), ElementsAre(ProductStack{1, 10}, ProductStack{2, 20}, ProductStack{9, 9}));

  RewardsByRankData tier;
  tier.ResourceID1 = 19;
  // Unlike in ProductData, an entry with count 0 stays in the list here.
  EXPECT_THAT(tier.StorageInstList(), ElementsAre(ProductStack{19, 0}));
}

// Descriptions contain placeholders such as [Skill:Damage], which are replaced by the value at the skill's grade.
// `cases` lists description, grade and resulting text.
TEST_F(BankTest, ReplacesPlaceholdersInDescriptionsOfSkills) {
  LocalData& bank = Load({
      {"SkillData", R"(<Data ID="1" GradeGrowthID="7" Damage="12.5" ActionChance="0.125" Buff2="20" Buff5="50"/>)"},
      {"SkillGradeGrowthData", R"(<Data GradeGrowthID="7" Damage="2"/>)"},
      {"BuffData", R"(<Data ID="20" AffectInRate="true" AffectValue="0.155" Duration="0.12345"/>
                      <Data ID="50" HP="3" AffectNums="3" Power="9"/>)"},
      {"BuffGradeGrowthData", R"(<Data ID="50" HP="1.5"/>)"},
  });
  // A copy, so that changing its description and chance leaves the loaded table as it is.
  SkillData skill = *bank.GetSkillData(1);
  // Values grow by the row for growth from grade 2 on: damage at grade 3 is 12.5 + 2 * 2 = 16.5.
  // Names are case-sensitive, and unknown ones show 0. A buff that the skill lacks leaves no text,
  // while malformed placeholders stay unchanged. Buffs are replaced before skills: in
  // "[Skill:[Buff5:HP]", the buff first becomes "[ffff00]3[-]", and then "[Skill:[ffff00]" is
  // itself taken for an unknown placeholder and becomes 0.
  const struct {
    std::string Info;
    int Grade;
    std::string Shown;
  } cases[] = {
      {"造成[Skill:Damage]伤害", 1, "造成[ffff00]12.5[-]伤害"},
      {"[Skill:Damage]", 3, "[ffff00]16.5[-]"},
      {"[Skill:ActionChance], [Skill:damage]", 1, "[ffff00]13%[-], [ffff00]0[-]"},
      {"[Buff2:AffectValue] [Buff2:Duration]", 1, "[ffff00]15.5%[-] [ffff00]12.3%[-]"},
      {"[Buff5:HP] [Buff5:AffectNums] [Buff5:Power]", 1, "[ffff00]3[-] [ffff00]3[-] [ffff00]0[-]"},
      {"[Buff5:HP]", 3, "[ffff00]6[-]"},
      {"a[Buff0:HP]b[Buff7:HP]c[Buff1:HP]d", 1, "abcd"},
      {"[Buff5:H P] [Buff:HP] [Buff55:HP] [Buff5", 1, "[Buff5:H P] [Buff:HP] [Buff55:HP] [Buff5"},
      {"[Skill:[Buff5:HP] [Skill:Damage", 1, "[ffff00]0[-]3[-] [Skill:Damage"},
      {"none", 9, "none"},
  };
  for (const auto& each : cases) {
    skill.Info = each.Info;
    EXPECT_EQ(skill.GetInfo(each.Grade), each.Shown) << each.Info;
  }
  skill.Info = "[Skill:ActionChance]";
  // Most hundredths are not exact as a float. For example, 0.29 is stored as slightly less, so
  // cutting off the decimals could show 28%.
  for (int percent = 0; percent <= 100; ++percent) {
    skill.ActionChance = static_cast<float>(percent / 100.0);
    EXPECT_EQ(skill.GetInfo(1), "[ffff00]" + std::to_string(percent) + "%[-]");
  }
  // The unknown names above were not logged. The log must be empty here, because the last check
  // expects exactly one line.
  EXPECT_THAT(Lines, IsEmpty());
  skill.Info = "[Buff5:MP]";
  EXPECT_EQ(skill.GetInfo(2), "[ffff00]0[-]");
  EXPECT_THAT(Lines, ElementsAre("GetAttribValueByName MP  1 [Buff5:MP]50"));
}

// In the results, product 4 is money, 7 is experience, and 8 is a star.
TEST_F(BankTest, RewardsForAVictoryDependOnTheGrade) {
  LocalData& bank = Load({
      {"ProductData", R"(<Data ID="9" Type="3"/><Data ID="4" Type="4"/><Data ID="5" Type="5"/>)"},
      {"TaskData", R"(
          <Data ID="1" Type="2" Chapter="2" Levels="2" Exp="5" Grade="10" Money="100" ResourceID1="9" ResourceNum1="3"/>
          <Data ID="2" Type="11" Grade="10" ResourceID1="9" ResourceNum1="3" FirstDrop1="True" ResourceID2="4"
                ResourceID3="777" Rate2="50"/>
          <Data ID="3" Type="12" Grade="10" ResourceID1="4" ResourceNum1="7" ResourceID2="5"/>)"},
      {"TribeData", R"(<Data ID="11" Grade="5" Money="101"/>)"},
  });
  const TaskData& battle = *bank.TaskDB.Find(1);
  EXPECT_EQ(battle.Power(), 18);
  EXPECT_EQ(battle.TimesDaily(), 3);
  // Task grade 10 and player grade 12 differ by 2, so the money is multiplied by 1.5 twice: 100 *
  // 1.5 * 1.5 = 225. The item keeps its count.
  EXPECT_THAT(battle.GetBaseRewards(12, std::nullopt, 1.5),
              ElementsAre(ProductStack{7, 5}, ProductStack{9, 3}, ProductStack{4, 225}));
  const TaskData& star_host = *bank.TaskDB.Find(2);
  const auto item = [](int count) { return ProductStack{.ProtoID = 9, .Count = count, .FirstDrop = true}; };
  // Product 777 is not in the table and is dropped. The money has no number, so it starts at 1 and
  // becomes 2.25, rounded up to 3.
  EXPECT_THAT(star_host.GetBaseRewards(12, 0, 1.5), ElementsAre(item(3), ProductStack{4, 3}));
  // With 1 instead of 0 as the second argument, the item is scaled as well: 3 * 2.25 = 6.75,
  // rounded up to 7.
  EXPECT_THAT(star_host.GetBaseRewards(12, 1, 1.5), ElementsAre(item(7), ProductStack{4, 3}));
  // A task of type 12 is not scaled at all, despite the same arguments.
  EXPECT_THAT(bank.TaskDB.Find(3)->GetBaseRewards(12, 1, 1.5), ElementsAre(ProductStack{4, 7}, ProductStack{5, 1}));

  const TribeData& tribe = *bank.GetTribeData(11);
  EXPECT_THAT(tribe.GetBaseRewards(5, true, 2), ElementsAre(ProductStack{8, 1}, ProductStack{4, 101}));
  // Below the tribe's grade the factor divides: 101 / 2 = 50.5, rounded up to 51.
  EXPECT_THAT(tribe.GetBaseRewards(4, false, 2), ElementsAre(ProductStack{4, 51}));
}

TEST_F(BankTest, FindsTheNextStartOfAnActivity) {
  LocalData& bank = Load({{"ActivityData", R"(<Data ID="1"/><Data ID="2"/>)"}});
  DataServices::CurDateTime = [] { return DateTime(2026, 4, 22, 12); };  // a Wednesday
  const auto schedule = [](DateType type, int day, int hour) {
    ScheduleData row;
    row.DateTypeValue = type;
    row.TheDay = day;
    row.StartHour = hour;
    return row;
  };
  EXPECT_EQ(schedule(DateType::Weekly, 1, 9).StartTime(), DateTime(2026, 4, 27, 9));
  // Nine o'clock has already passed at noon, but the start is still today, because StartTime
  // compares days and not hours.
  EXPECT_EQ(schedule(DateType::Weekly, 3, 9).StartTime(), DateTime(2026, 4, 22, 9));
  EXPECT_EQ(schedule(DateType::Monthly, 5, 9).StartTime(), DateTime(2026, 5, 5, 9));

  // The later hour comes first on purpose: the next start must be the earliest one after the given
  // time, whatever the order of the rows.
  bank.ScheduleDB.Add(1, {schedule(DateType::Daily, 0, 20), schedule(DateType::Daily, 0, 10)});
  const ActivityData& activity = *bank.ActivityDB.Find(1);
  EXPECT_EQ(activity.GetNextStartTime(DateTime(2026, 4, 22, 12)), DateTime(2026, 4, 22, 20));
  EXPECT_EQ(activity.GetNextStartTime(DateTime(2026, 4, 22, 21)), DateTime(2026, 4, 23, 10));
  // An activity without a schedule gives a default DateTime, which callers must be ready for.
  EXPECT_EQ(bank.ActivityDB.Find(2)->GetNextStartTime(DateTime(2026, 4, 22)), DateTime());
  EXPECT_EQ(activity.RewardDataList(), nullptr);
  DataServices::CurDateTime = Clock::LocalNow;
}

}  // namespace
