/*
 * Checks the lookups and filtered lists that a loaded bank offers on top of its raw tables. Each
 * test hands a few rows to Load, which writes them as XML files into a temporary folder, loads
 * them and returns the bank to query. The rows are chosen so that a wrong match, a wrong order or
 * a dangling reference changes the result. IDs reduces a list of rows to their ids, so ElementsAre
 * checks content and order at once. The bank belongs to LocalDataManager and is replaced after the
 * test, so pointers to its rows must not outlive it.
 */
#include "data/Tables.h"
#include "tests/data/TestBank.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(BankTest, FindsTheStepToTheNextGrade) {
  LocalData& bank = Load({
      {"RoleGradeExpData", R"(<Data GradeExpID="7" NextGrade="2"/><Data GradeExpID="7" NextGrade="3" NeedExp="9"/>
                              <Data GradeExpID="7" NextGrade="3"/>)"},
      {"SkillData", R"(<Data ID="1" GradeExpID="4" GradeGrowthID="99"/>)"},
      {"SkillGradeExpData", R"(<Data GradeExpID="4" NextGrade="2" ResourceNum1="8"/>)"},
  });
  // Two rows match group 7 and grade 3. The 9 comes from the first, so a later repetition does not
  // replace it.
  EXPECT_EQ(bank.GetRoleGradeExp(7, 3)->NeedExp, 9);
  EXPECT_EQ(bank.GetRoleGradeExp(7, 5), nullptr);
  EXPECT_EQ(bank.GetRoleGradeExp(0, 2), nullptr);
  // Here the first argument is the id of the skill, not of the group: skill 1 leads to GradeExpID
  // 4, whose row for grade 2 has the 8.
  EXPECT_EQ(bank.GetSkillGradeExpData(1, 2)->ResourceNum1, 8);
  EXPECT_EQ(bank.GetSkillGradeExpData(1, 3), nullptr);
  // Skill 1 exists, but its GradeGrowthID 99 has no rows. Such a dangling reference gives null.
  EXPECT_EQ(bank.GetSkillGradeGrowthData(1), nullptr);
}

TEST_F(BankTest, LimitsTheNumberOfBuildingsByGrade) {
  LocalData& bank = Load({
      {"TribeBuildingCountGrowthData", R"(<Data ID="5" HomeGrade="1" BuildingCount="1"/>
          <Data ID="6" HomeGrade="3"/><Data ID="5" HomeGrade="3" BuildingCount="2"/>
          <Data ID="5" HomeGrade="7" BuildingCount="4"/>)"},
      {"BuildingGradeGrowthData", R"(<Data ID="91" CurGrade="2" HomeGrade="6"/>)"},
  });
  // Building 5 has rows for the home grades 1, 3 and 7. Home grade 5 has no row of its own, so the
  // nearest lower one, 3, applies and allows 2 buildings. Below the first row, or for a building
  // without rows, the limit is 0.
  const struct { int HomeGrade, Building, Count; } cases[] = {{5, 5, 2}, {7, 5, 4}, {0, 5, 0}, {5, 99, 0}};
  for (const auto& each : cases) EXPECT_EQ(bank.GetMaxBuildingCount(each.HomeGrade, each.Building), each.Count);
  // For home grade 3, the row of building 6 precedes that of building 5 in the file, so the result
  // does not keep the order of the file.
  EXPECT_THAT(IDs(bank.GetBuildingCountsByHomeGrade(3)), ElementsAre(5, 6));
  EXPECT_EQ(bank.GetTribeGradeByHomeGrade(1), 1);
  // The 6 is the HomeGrade in the row of building 91 with CurGrade 2. The grades 1 and 3 have no
  // such row here, and still give 1 and 51 instead of 0 or an error.
  EXPECT_EQ(bank.GetTribeGradeByHomeGrade(2), 6);
  EXPECT_EQ(bank.GetTribeGradeByHomeGrade(3), 51);
}

// Checks lists that the game filters from the tables of products and buildings. Type 14 is bread.
TEST_F(BankTest, ListsProductsByKindAndGrade) {
  LocalData& bank = Load({
      {"ProductData", R"(
          <Data ID="1" Type="14" BuildingGrade="1" Point="1"/><Data ID="2" Type="14" BuildingGrade="3" Point="5"/>
          <Data ID="3" Type="21" BuildingGrade="2" DefaultProduct="true"/>
          <Data ID="4" Type="14" BuildingGrade="3" Point="9"/><Data ID="5" Type="61" BuildingGrade="4"/>)"},
      {"BuildingData", R"(
          <Data ID="10" Type="106" ProductType="14" GradeGrowthID="10" HomeGrade="9"/>
          <Data ID="11" Type="104" ProductType="21"/> <Data ID="12" Type="101" ProductType="61"/>
          <Data ID="13" Type="105" ProductType="14" GradeGrowthID="13"/>)"},
      {"BuildingGradeGrowthData", R"(<Data ID="10" CurGrade="1" HomeGrade="4"/>)"},
  });
  EXPECT_THAT(IDs(bank.GetProductsByType(ProductType::Bread)), ElementsAre(1, 2, 4));
  // Compares addresses, not contents: both calls must refer to the same list, so the result is not
  // built anew for each caller.
  EXPECT_EQ(&bank.GetProductsByType(ProductType::Soup), &bank.GetProductsByType(ProductType::Soup));
  // Product 1 is also bread, but its building grade 1 keeps it out of this list. Products 2 and 4
  // both have grade 3.
  EXPECT_THAT(IDs(bank.GetProductListByBuildingGrade(ProductType::Bread, true, 9, 3)), ElementsAre(2, 4));
  EXPECT_THAT(bank.GetProductListByBuildingGrade(ProductType::Bread, false, 3, 1), IsEmpty());
  // Within the group for grade 3, product 4 with 9 points precedes product 2 with 5 points, unlike
  // in the flat list above.
  EXPECT_THAT(IDs(bank.GetProductListGroupByBuildingGrade(ProductType::Bread).at(3)), ElementsAre(4, 2));
  EXPECT_THAT(IDs(bank.GetDefaultProductList(ProductType::Crops)), ElementsAre(3));
  // The 4 is the HomeGrade in the row for the first grade of building 10. The 9 in the building's
  // own row is not used.
  EXPECT_EQ(bank.MinHomeGradeOfHammer(), 4);
  // No row here contains a 30, so this is the result when the tables give no grade.
  EXPECT_EQ(bank.MinHomeGradeOfFloat(), 30);
  // Building 13 has no rows for its grades, so only the grades of the products count.
  EXPECT_THAT(IDs(bank.GetValidProductsByHomeGrade(2'000'000'000)), ElementsAre(1, 3, 2, 4));
  // The lists are sorted by building grade: product 1 has grade 1, product 3 has 2, and products 2
  // and 4 have 3. So home grade 2 admits just the first two. Product 5 is missing even at the huge
  // grade above, although building 12 has its type.
  EXPECT_THAT(IDs(bank.GetValidProductsByHomeGrade(2)), ElementsAre(1, 3));
  EXPECT_THAT(bank.GetValidProductsByHomeGrade(0), IsEmpty());
}

TEST_F(BankTest, AddsTheTimeOfIngredientsEvenInACircle) {
  LocalData& bank = Load({{"ProductData", R"(
      <Data ID="1" Type="14" ProduceTime="20" ResourceID1="2" ResourceNum1="3"/> <Data ID="2" Type="21" ProduceTime="5"/>
      <Data ID="3" Type="15" ProduceTime="7" ResourceID1="4" ResourceNum1="1"/>
      <Data ID="4" Type="15" ProduceTime="1" ResourceID1="3" ResourceNum1="1" ResourceID2="1" ResourceNum2="2"/>)"}});
  // The time of an ingredient counts once per piece: 20 + 3 * 5 = 35.
  EXPECT_EQ(bank.GetProductData(1)->TotalProduceTime(), 35);
  // Products 3 and 4 need each other. When the sum gets back to product 3, that adds nothing,
  // which ends the recursion: product 4 takes 1 + 0 + 2 * 35 = 71, and product 3 takes 7 + 71 =
  // 78.
  EXPECT_EQ(bank.GetProductData(3)->TotalProduceTime(), 78);
}

TEST_F(BankTest, FindsCheckInDaysAndGoods) {
  LocalData& bank = Load({
      {"CheckInData", R"(<Data ID="1" Month="0"/><Data ID="2" Month="5"/><Data ID="3" Month="0"/>)"},
      {"GoodsData", R"(<Data ID="1" Type="1"/><Data ID="2" Type="1" Code="d60"/><Data ID="3" Type="6" Code="d60"/>)"},
  });
  // No row belongs to month 4, so the rows with month 0 serve as the default. Month 5 has its own
  // row, which replaces the default rows instead of being added to them.
  EXPECT_THAT(IDs(bank.GetCheckInListByMonth(4)), ElementsAre(1, 3));
  EXPECT_THAT(IDs(bank.GetCheckInListByMonth(5)), ElementsAre(2));
  // Goods 2 and 3 share this code, and the earlier row is returned.
  EXPECT_EQ(bank.GetGoodsDataByCode("d60")->ID, 2);
  EXPECT_EQ(bank.GetGoodsDataByCode(""), nullptr);
}

// Checks lists that the game filters from the tables of avatars, skills and tribes.
TEST_F(BankTest, ListsAvatarsSkillsAndTribes) {
  LocalData& bank = Load({
      {"AvatarData", R"(
          <Data ID="1" Type="2" CanLord="true" Cost="20" GradeExpID="5"/><Data ID="2" Type="2" Cost="1"/>
          <Data ID="3" Type="2" CanLord="true" Cost="10" GradeExpID="6"/><Data ID="4" Type="1" CanLord="true"/>)"},
      {"RoleGradeExpData", R"(<Data GradeExpID="5" NextGrade="1" BuildingGrade="4"/>
                              <Data GradeExpID="5" NextGrade="5" BuildingGrade="4"/>)"},
      {"SkillData", R"(<Data ID="1" AvatarID="4"/><Data ID="2" ParentID="1"/><Data ID="3" AvatarID="4"/>)"},
      {"TribeData", R"(<Data ID="1" Type="2" Grade="3" StarGrade="1"/><Data ID="2" Type="2" Grade="1" StarGrade="1"/>
                       <Data ID="3" Type="2" Grade="2" StarGrade="2" BindID="8"/>)"},
      {"RoleAttribExchangeData", R"(<Data AttribType="0" MP="2" AttPhysx="0.5"/>)"},
  });
  // Avatar 2 is left out because it lacks CanLord. The others are sorted by cost, so avatar 3 for
  // 10 precedes avatar 1 for 20.
  EXPECT_THAT(IDs(bank.WarriorDataList()), ElementsAre(3, 1));
  EXPECT_THAT(bank.BossDataList(), IsEmpty());
  const KeyedTable<int> grades = bank.GetAvatarGradeByBuildingGrade(AvatarType::Warrior, 4);
  // The result maps the id of an avatar to a grade. Both rows of avatar 1 need building grade 4,
  // and the higher NextGrade, 5, wins. Avatar 3 gets no entry, because its GradeExpID 6 has no
  // rows.
  EXPECT_EQ(*grades.Find(1), 5);
  EXPECT_EQ(grades.size(), 1u);
  EXPECT_THAT(IDs(*bank.GetSkillListByAvatar(4)), ElementsAre(1, 3));
  EXPECT_THAT(IDs(*bank.GetSkillListByParent(1)), ElementsAre(2));
  // Skill 2 names no avatar, yet it is not listed under 0. The two lookups of skills return null
  // when there is nothing to list, not an empty list, so callers must check before they
  // dereference.
  EXPECT_EQ(bank.GetSkillListByAvatar(0), nullptr);
  EXPECT_EQ(bank.GetSkillListByAvatar(1), nullptr);
  // Sorted by grade: tribe 2 has 1, tribe 3 has 2 and tribe 1 has 3. The list by type and star
  // below is not: tribe 1 precedes tribe 2 there despite its higher grade.
  EXPECT_THAT(IDs(bank.GetTribesByType(TribeType::Battle)), ElementsAre(2, 3, 1));
  EXPECT_THAT(IDs(bank.GetTribesByTypeAndStar(TribeType::Battle, 1)), ElementsAre(1, 2));
  EXPECT_THAT(IDs(bank.GetTribesByBindID(8, TribeType::Battle)), ElementsAre(3));
  EXPECT_THAT(bank.GetTribesByType(TribeType::Boss), IsEmpty());
  using Value = std::pair<AttribType, float>;
  // Just the two attributes that the row sets are returned. AttPhysx comes first although the row
  // names MP first.
  EXPECT_THAT(bank.GetAttribExchangeData(AttribType::Physx),
              ElementsAre(Value{AttribType::AttPhysx, 0.5f}, Value{AttribType::MP, 2}));
}

TEST_F(BankTest, SearchesTheTreeOfTasks) {
  LocalData& bank = Load({{"TaskData", R"(
      <Data ID="10" Type="4"/> <Data ID="20" Type="1" Chapter="1" ParentID="10"/> <Data ID="30" Type="3" ParentID="20"/>
      <Data ID="40" EventTypeValue="1" ParentID="30"/> <Data ID="42" EventTypeValue="1" ParentID="30"/>
      <Data ID="41" EventTypeValue="1" ParentID="40"/>
      <Data ID="43" EventTypeValue="4" ParentID="30"/> <Data ID="44" EventTypeValue="1" ParentID="43"/>
      <Data ID="5" Type="1" Chapter="2" ResourceID1="9" ResourceID2="8" FirstDrop2="True"/>
      <Data ID="70" Type="8" EventTypeValue="2" ParentID="71"/><Data ID="71" Type="8" EventTypeValue="2" ParentID="70"/>)"}});
  // The search starts with the task itself, so type 3 finds task 30 at once. Type 4 is found by
  // climbing from 30 over 20 to 10. No task on this path has type 9, and then the topmost task,
  // 10, is returned rather than null.
  const struct { int From, Type, Found; } cases[] = {{30, 4, 10}, {30, 3, 30}, {30, 9, 10}};
  for (const auto& each : cases) EXPECT_EQ(bank.FindTaskParentByType(each.From, TaskType(each.Type))->ID, each.Found);
  EXPECT_EQ(bank.FindTaskParentByType(0, TaskType::Port), nullptr);
  EXPECT_EQ(bank.FindTaskParentByType(99, TaskType::Port), nullptr);
  EXPECT_TRUE(bank.FindTaskParentByType(70, TaskType::Port));  // tasks 70 and 71 are each other's parent

  // Descends through matching tasks only: 41 is found below 40, but 44 is not, because its parent
  // 43 has another event type.
  EXPECT_THAT(IDs(bank.GetChildTaskByEventType(30, TaskEventType::Discover)), ElementsAre(40, 41, 42));
  // Starting in the circle, the search goes from 70 to its child 71 and back to 70, then stops. So
  // a task can appear among its own descendants, but just once.
  EXPECT_THAT(IDs(bank.GetChildTaskByEventType(70, TaskEventType::Carrier)), ElementsAre(71, 70));
  // Unlike the search by event type, this gives direct children only, so 41 and 44 are missing.
  EXPECT_THAT(IDs(bank.GetTasksByParent(30)), ElementsAre(40, 42, 43));
  EXPECT_THAT(IDs(bank.GetTasksByType(TaskType::ChildTribe, true)), ElementsAre(5));
  EXPECT_THAT(IDs(bank.GetTasksByType(TaskType::ChildTribe, false)), ElementsAre(20, 5));
  EXPECT_THAT(IDs(bank.GetTasksByChapterAndLevel(2, 0)), ElementsAre(5));

  // The index by item does not exist until MainTaskList has run, so this check must stay before
  // the next one.
  EXPECT_EQ(bank.TasksByItem(), nullptr);
  EXPECT_THAT(IDs(bank.MainTaskList()), ElementsAre(10, 20, 30, 70, 71));
  EXPECT_THAT(*bank.TasksByItem()->Find(9), ElementsAre(5));
  // Product 8 is the second resource of task 5, which is marked by FirstDrop2. It gets no entry in
  // the index, while product 9 does.
  EXPECT_EQ(bank.TasksByItem()->Find(8), nullptr);
}

TEST_F(BankTest, IgnoresDeletedMissions) {
  LocalData& bank = Load({{"MissionData", R"(
      <Data ID="1" Type="10" Deleted="True"/><Data ID="1" Type="3"/><Data ID="2" Type="3" ParentID="1"/>)"}});
  // The deleted row comes first and has the same id. It must not occupy the id, or the valid row
  // after it would be lost.
  EXPECT_EQ(bank.GetMissionDataByID(1)->Type, MissionType::Daily);
  EXPECT_EQ(bank.GetMissionsByType(MissionType::Main), nullptr);
  EXPECT_THAT(IDs(*bank.GetMissionsByType(MissionType::Daily)), ElementsAre(1, 2));
  EXPECT_THAT(IDs(bank.GetMissionsByParent(MissionType::Daily, 1)), ElementsAre(2));
}

TEST_F(BankTest, InterpolatesTheRewardsBetweenTwoRanks) {
  LocalData& bank = Load({{"RewardsByRankData", R"(
      <Data ID="1" Rank="1" ResourceID1="1" ResourceNum1="1000" RecordRewardID="1" RecordRewardNum="100"/>
      <Data ID="2" Rank="10" ResourceID1="1" ResourceNum1="500" RecordRewardID="1" RecordRewardNum="10"/>
      <Data ID="3" Rank="20" ResourceID1="1" ResourceNum1="0" RecordRewardID="1" RecordRewardNum="1"/>)"}});
  // The tiers end at the ranks 1, 10 and 20, so rank 4 belongs to tier 2, and the next better one
  // is tier 1. Its reward lies between both: 1000 - 500 * 3 / 9 = 833.3, rounded up to 834. Rank
  // 21 is beyond the last tier and rank 0 before the first; they get no reward, but still have a
  // nearest current tier.
  const struct {
    int Rank, Count, Current, Next;
  } cases[] = {{1, 1000, 1, 0}, {4, 834, 2, 1}, {10, 500, 2, 1}, {15, 250, 3, 2}, {21, 0, 3, 0}, {0, 0, 1, 0}};
  for (const auto& each : cases) {
    const ProductStacks rewards = bank.GetRewardsByRank(each.Rank);
    EXPECT_EQ(rewards.empty() ? 0 : rewards.front().Count, each.Count) << each.Rank;
    EXPECT_EQ(bank.GetCurrentRewardsByRankData(each.Rank)->ID, each.Current) << each.Rank;
    const RewardsByRankData* next = bank.GetNextRewardsByRankData(each.Rank);
    EXPECT_EQ(next ? next->ID : 0, each.Next) << each.Rank;
  }
  // Climbing from rank 15 to 5 pays for each rank left behind, at the rate of its tier: the ranks
  // 6 to 10 give 10 each, and 11 to 15 give 1 each, 55 in all.
  EXPECT_EQ(bank.GetRecordRewardsByRank(15, 5)->Count, 5 * 10 + 5);
  // Both ranks are beyond the last tier, so the climb pays nothing.
  EXPECT_FALSE(bank.GetRecordRewardsByRank(30, 21));
}

TEST_F(BankTest, FindsVipLevelsAndMenuButtons) {
  LocalData& bank = Load({
      {"VIPData", R"(<Data ID="1" VIP="2"/><Data ID="2" VIP="2"/>)"},
      {"PromotionData", R"(<Data ID="1" Type="4" PrefabName="Rank"/><Data ID="2" Type="5" PrefabName="Rank"/>)"},
  });
  // The argument is the VIP level, not the id. Two rows have level 2, and the first is returned.
  EXPECT_EQ(bank.GetVIPData(2)->ID, 1);
  EXPECT_EQ(bank.GetVIPData(3), nullptr);
  // Both rows have the same name, so the type decides. The name must also match in case, as the
  // next check shows.
  EXPECT_EQ(bank.GetPromotionDataByTypeAndName(PromotionType::Hero, "Rank")->ID, 2);
  EXPECT_EQ(bank.GetPromotionDataByTypeAndName(PromotionType::Hero, "rank"), nullptr);
  EXPECT_THAT(bank.GetPromotionListByType(PromotionType::Boss), IsEmpty());
}

}  // namespace
