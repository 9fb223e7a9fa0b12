#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/EquipRows.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"

// Checks that tribes can get everything that the game's tables require. Also checks some costs and rewards.

namespace {

// Each GradeFor... function returns the lowest grade of the tribe at which something is available, or Never.
class Availability : public testing::Test {
 protected:
  static constexpr int Never = 1'000;

  int TopGrade() const {
    int grade = 1;
    while (bank.TribeGradeExpDB.Find(grade + 1)) ++grade;
    return grade;
  }

  int GradeForBuilding(const BuildingData& building, int grade) const {
    if (building.HomeGrade == 0) return Never;  // players cannot build it
    if (grade <= 1) return building.HomeGrade;
    const auto* grades = bank.BuildingGradeGrowthDB.Find(building.GradeGrowthID);
    const BuildingGradeGrowthData* step = grades ? grades->Find(grade) : nullptr;
    return step ? std::max(step->HomeGrade, GradeForBuilding(building, grade - 1)) : Never;
  }

  int GradeForTask(const TaskData& task) const {
    const TaskData *parent = bank.TaskDB.Find(task.ParentID), *chapter = bank.TaskDB.Find(task.Chapter);
    return std::max({task.HomeGrade, parent ? GradeForTask(*parent) : 1, chapter ? chapter->HomeGrade : 1});
  }

  int GradeForRecipe(const ProductData& product) const {
    for (const auto& [id, building] : bank.BuildingDB) {
      if (building.MyType() == BuildingType::Factory && building.ProductType == product.Type)
        return GradeForBuilding(building, product.BuildingGrade);
    }
    return Never;
  }

  // Returns the lowest grade at which a tribe can gather the product, make it, or win it repeatedly in a level. Random
  // offers and payments don't count.
  int GradeForProduct(int product_id) const {
    const ProductData& product = *bank.ProductDB.Find(product_id);
    int first = Never;
    for (const auto& [id, building] : bank.BuildingDB) {
      if (building.ProductID == product_id) first = std::min(first, GradeForBuilding(building, 1));
    }
    for (const auto& [id, task] : bank.TaskDB) {
      if (!task.IsChapterChild()) continue;
      for (const ProductStack& drop : task.ProductResources()) {
        if (drop.ProtoID == product_id && !drop.FirstDrop) first = std::min(first, GradeForTask(task));
      }
    }
    if (product.StorageInstList().empty()) return first;
    const bool needs_no_workshop = product.MyType() == ProductType::Item;
    return std::min(first,
                    std::max(needs_no_workshop ? 1 : GradeForRecipe(product), GradeForAll(product.StorageInstList())));
  }

  int GradeForAll(const ProductStacks& stacks) const {
    int last = 1;
    for (const ProductStack& each : stacks) last = std::max(last, GradeForProduct(each.ProtoID));
    return last;
  }

  int GradeForCount(int building, int count) const {
    for (int tribe_grade = 1; tribe_grade <= TopGrade(); ++tribe_grade) {
      if (bank.GetMaxBuildingCount(tribe_grade, building) >= count) return tribe_grade;
    }
    return Never;
  }

  int GradeForWarriorGrade(int grade) const {
    for (int tribe_grade = 1; tribe_grade <= TopGrade(); ++tribe_grade) {
      if (bank.TribeGradeExpDB.Find(tribe_grade)->MaxWarriorGrade >= grade) return tribe_grade;
    }
    return Never;
  }

  // A mission that only counts actions, such as a login, can be finished at any grade.
  int GradeForMission(const MissionData& mission) const {
    const int count = std::max(mission.TotalCount, mission.Star3);
    const std::string& kind = mission.PrefabName;
    if (kind == "MissionTribeGrade") return count;
    if (kind == "MissionWarriorUpgrade") return GradeForWarriorGrade(count);
    if (mission.TargetID == 0) return 1;
    if (kind == "MissionBuild") return GradeForCount(mission.TargetID, count);
    if (kind == "MissionBuildingUpgrade") return GradeForBuilding(*bank.BuildingDB.Find(mission.TargetID), count);
    if (kind == "MissionProduct" || kind.starts_with("MissionGather")) return GradeForProduct(mission.TargetID);
    if (kind.starts_with("MissionTask") || kind.starts_with("MissionBoat") || kind.starts_with("MissionPort"))
      return GradeForTask(*bank.TaskDB.Find(mission.TargetID));
    return 1;
  }

  LocalData& bank = LocalDataManager::Instance().LoadData();
};

TEST_F(Availability, ProductsAreNotOfferedBeforeTheirIngredients) {
  for (const auto& [id, product] : bank.ProductDB) {
    EXPECT_LE(GradeForRecipe(product) == Never ? 0 : GradeForAll(product.StorageInstList()), GradeForRecipe(product))
        << product.Name;
  }
}

TEST_F(Availability, TribesCanGetAllProductsThatTheyNeed) {
  const auto check = [this](const ProductStacks& price, const char* what, int id) {
    EXPECT_LE(GradeForAll(price), TopGrade()) << what << " " << id;
  };
  for (const auto& [id, orders] : bank.OrderDB) {
    for (const OrderData& each : orders) check(each.StorageInstList(), "order", each.ID);
  }
  for (const auto& [id, steps] : bank.RoleEvolutionDB) {
    for (const RoleEvolutionData& each : steps) check(each.NeedResources(), "evolution", id);
  }
  for (const auto& [id, steps] : bank.EquipGradeExpDB) {
    for (const EquipGradeExpData& each : steps) {
      check(StacksOf(each), "strengthening", id);
      // Equipment cannot have a higher grade than the chief who wears it, and the chief has the grade of the tribe.
      EXPECT_LE(each.NextGrade, TopGrade()) << id;
    }
  }
  for (const auto& [id, step] : bank.EquipEvolutionDB) {
    check(step.NeedResources(), "equipment", id);
    EXPECT_LE(step.NeedGrade, TopGrade()) << id;
  }
}

// Items and spirits that a level can drop repeatedly are dropped by chance. All other rewards of a level are certain.
TEST_F(Availability, OnlyItemsAndSpiritsAreRandomDropsOfLevels) {
  for (const auto& [id, level] : bank.TaskDB) {
    for (const ProductStack& drop : level.IsChapterChild() ? level.ProductResources() : ProductStacks()) {
      const ProductType kind = drop.MyData()->MyType();
      const bool is_left_to_chance = !drop.FirstDrop && (kind == ProductType::Item || kind == ProductType::Spirit);
      EXPECT_EQ(drop.Rate < 100, is_left_to_chance) << level.Name << " " << drop.MyData()->Name;
    }
  }
}

TEST_F(Availability, BuildingAllTakesOverAMonthButNoGradeMoreThanThreeDays) {
  constexpr int Day = 24, Month = 30 * Day, AFewDays = 3 * Day;  // hours
  constexpr int Lumberyard = 501, GoldHut = 502;
  for (const int mine_id : {Lumberyard, GoldHut}) {
    const BuildingData& mine = *bank.BuildingDB.Find(mine_id);
    int best_yield = 0, total = 0, highest_price = 0;
    for (const auto& [id, building] : bank.BuildingDB) {
      const auto* grades = building.HomeGrade > 0 ? bank.BuildingGradeGrowthDB.Find(building.GradeGrowthID) : nullptr;
      if (!grades) continue;
      for (const auto& [grade, step] : *grades) {
        if (id == mine_id) best_yield = std::max(best_yield, mine.ProduceCount + step.ProduceCount);
        for (const ProductStack& price : step.NeedResources()) {
          if (price.ProtoID != mine.ProductID) continue;
          total += price.Count;
          highest_price = std::max(highest_price, price.Count);
        }
      }
    }
    EXPECT_GT(total, best_yield * Month) << mine.Name;
    EXPECT_LT(highest_price, best_yield * AFewDays) << mine.Name;
  }
}

// The battles in the endless tower cost no power, so a tribe can go on until it loses. Assumes that the strongest
// tribes reach about 60 floors. All coins from these floors together must be fewer than those of a normal day.
TEST_F(Availability, TheEndlessTowerPaysLessThanADayOfPlay) {
  constexpr int Tower = 1701, Floors = 61, CoinsOfADay = 35'000;
  const TaskData& tower = *bank.TaskDB.Find(Tower);
  const double rate = bank.MyCommonData().TaskGradeRewardRate;
  int coins = 0;
  for (int floor = 0; floor < Floors; ++floor) {
    for (const ProductStack& each : tower.GetBaseRewards(tower.Grade + floor, 1, rate))
      coins += each.MyData()->MyType() == ProductType::Money ? each.Count : 0;
  }
  EXPECT_LT(coins, CoinsOfADay);
}

TEST_F(Availability, AllMissionsCanBeFinishedWithAllStars) {
  for (const MissionData& mission : bank.MissionList) EXPECT_LE(GradeForMission(mission), TopGrade()) << mission.ID;
}

}  // namespace
