#include "data/rows/TaskRows.h"

#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "platform/base/Number.h"

// Sets the number of pieces to 1 for each product that can drop. This number holds if the table row does not state one.
TaskData::TaskData() {
  ForEachPair(*this, [](int&, int& count) { count = 1; });
}

TribeType TaskData::MyEnemyTribeType() const { return TribeType(EnemyTribeType); }
const TribeData* TaskData::MyTribeData() const { return DataBank().GetTribeData(TribeID); }

// Returns the products that the row lists, with their chances to drop. There can be five of them, in numbered fields:
// ResourceID1, ResourceNum1, Rate1 and FirstDrop1 belong together, and so on. The list is built once.
const ProductStacks& TaskData::ProductResources() const {
  if (!m_resources) {
    const int rates[] = {Rate1, Rate2, Rate3, Rate4, Rate5};
    const bool first_drops[] = {FirstDrop1, FirstDrop2, FirstDrop3, FirstDrop4, FirstDrop5};
    m_resources.emplace();
    std::size_t i = 0;
    ForEachPair(*this, [&](int id, int count) {  // visits ResourceID1 with ResourceNum1, then ResourceID2, and so on
      if (id > 0 && count > 0) m_resources->push_back({id, count, rates[i], first_drops[i]});
      ++i;
    });
  }
  return *m_resources;
}

// Returns the rewards that a victory can bring.
//
// The coins and the wood in the row (Money and Woods) are the rewards for an enemy of the grade `Grade`. They are
// multiplied by rate_per_grade for each grade that the enemy has above `Grade`, and divided by it for each grade below.
// target_grade is the grade of the enemy.
//
// The row also lists products that can drop. Their number depends on the grade of the enemy only in two kinds of
// tasks: those of the type StarHost, and those with the event ThreeStar.
//
// total_finish_count says how often the player has won before, or is nullopt if that is unknown.
ProductStacks TaskData::GetBaseRewards(int target_grade, std::optional<int> total_finish_count,
                                       double rate_per_grade) const {
  const double factor = GetGradeUp(target_grade, Grade, rate_per_grade);
  const auto scaled = [&](int count) { return CeilToInt(factor * count); };
  const bool are_drops_scaled = Type == TaskType::StarHost || EventTypeValue == TaskEventType::ThreeStar;
  const bool is_level_of_chapter = Power() > 0;  // only these levels cost power, and only they bring experience

  ProductStacks rewards;
  if (is_level_of_chapter && Exp > 0) rewards.push_back({ProductType::TribeExp, Exp});
  // Coins and wood that drop are usually added to these amounts, so that the list has only one entry for each.
  int money = Money >= 1 ? scaled(Money) : 0;
  int woods = Woods >= 1 ? scaled(Woods) : 0;
  for (const ProductStack& drop : ProductResources()) {
    const ProductData* product = drop.MyData();
    if (!product) continue;
    // For the task of a whole chapter, the list gets a separate entry for each drop, even for coins and wood.
    if (Type == TaskType::ChildHost) {
      rewards.push_back({drop.ProtoID, drop.Count});
      continue;
    }
    // Some tasks scale their drops by the enemy's grade. There is one exception: for the first victory, a drop with the
    // flag FirstDrop has exactly the count in the row. Otherwise, this function treats it like any other drop.
    const bool is_fixed = drop.FirstDrop && total_finish_count == 0;
    const int count = are_drops_scaled && !is_fixed ? scaled(drop.Count) : drop.Count;
    if (product->Type == ProductType::Money) {
      money = AddSaturating(money, count);
    } else if (product->Type == ProductType::Woods) {
      woods = AddSaturating(woods, count);
    } else if (count > 0) {
      rewards.push_back({.ProtoID = drop.ProtoID, .Count = count, .FirstDrop = drop.FirstDrop});
    }
  }
  if (money > 0) rewards.push_back({ProductType::Money, money});
  if (woods > 0) rewards.push_back({ProductType::Woods, woods});
  return rewards;
}
