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

// Returns the products that the row lists, with their chances to drop.
const ProductStacks& TaskData::ProductResources() const {
  if (!m_resources) {
    const int percentages[] = {Rate1, Rate2, Rate3, Rate4, Rate5};
    const bool only_for_first_victory[] = {FirstDrop1, FirstDrop2, FirstDrop3, FirstDrop4, FirstDrop5};
    m_resources.emplace();
    std::size_t i = 0;
    ForEachPair(*this, [&](int id, int count) {  // visits ResourceID1 with ResourceNum1, then ResourceID2, and so on
      if (id > 0 && count > 0) m_resources->push_back({id, count, percentages[i], only_for_first_victory[i]});
      ++i;
    });
  }
  return *m_resources;
}

// Returns the rewards that a victory can bring. The higher the enemy's grade, the more coins and wood.
ProductStacks TaskData::GetBaseRewards(int target_grade, std::optional<int> total_finish_count,
                                       double rate_per_grade) const {
  const double factor = GetGradeUp(target_grade, Grade, rate_per_grade);
  const auto scaled = [&](int count) { return CeilToInt(factor * count); };
  const bool is_trial_of_stars = Type == TaskType::StarHost || EventTypeValue == TaskEventType::ThreeStar;
  const bool is_level_of_chapter = Power() > 0;  // only these levels cost power, and only they bring experience

  ProductStacks rewards;
  if (is_level_of_chapter && Exp > 0) rewards.push_back({ProductType::TribeExp, Exp});
  // The loop below adds the coins and wood that drop.
  int money = Money >= 1 ? scaled(Money) : 0;
  int woods = Woods >= 1 ? scaled(Woods) : 0;
  for (const ProductStack& drop : ProductResources()) {
    const ProductData* product = drop.MyData();
    if (!product) continue;
    // The task of a whole chapter gives its drops exactly as the table lists them.
    if (Type == TaskType::ChildHost) {
      rewards.push_back({drop.ProtoID, drop.Count});
      continue;
    }
    const bool is_reward_for_first_victory = drop.FirstDrop && total_finish_count == 0;
    const bool grows_with_enemy = is_trial_of_stars && !is_reward_for_first_victory;
    const int count = grows_with_enemy ? scaled(drop.Count) : drop.Count;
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
