#include "data/rows/TaskRows.h"

#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "platform/base/Number.h"

TaskData::TaskData() {
  ForEachPair(*this, [](int&, int& count) { count = 1; });
}

TribeType TaskData::MyEnemyTribeType() const { return TribeType(EnemyTribeType); }
const TribeData* TaskData::MyTribeData() const { return DataBank().GetTribeData(TribeID); }

// Returns the products that a level may drop, with their chances. The list is built once from the numbered fields.
const ProductStacks& TaskData::ProductResources() const {
  if (!m_resources) {
    const int rates[] = {Rate1, Rate2, Rate3, Rate4, Rate5};
    const bool first_drops[] = {FirstDrop1, FirstDrop2, FirstDrop3, FirstDrop4, FirstDrop5};
    m_resources.emplace();
    std::size_t i = 0;  // index of the pair; counts empty pairs, too, because each pair has its own rate
    ForEachPair(*this, [&](int id, int count) {
      if (id > 0 && count > 0) m_resources->push_back({id, count, rates[i], first_drops[i]});
      ++i;
    });
  }
  return *m_resources;
}

// Returns the rewards of a victory. The row's Money and Woods grow with the enemy's grade, and in some kinds of tasks
// its drops do, too. The drops of a chapter (ChildHost) are always those in its row.
ProductStacks TaskData::GetBaseRewards(int target_grade, std::optional<int> total_finish_count,
                                       double rate_per_grade) const {
  const double factor = GetGradeUp(target_grade, Grade, rate_per_grade);
  const auto scaled = [&](int count) { return CeilToInt(factor * count); };
  const bool drops_grow = Type == TaskType::StarHost || EventTypeValue == TaskEventType::ThreeStar;
  const bool costs_power = Power() > 0;

  ProductStacks rewards;
  if (costs_power && Exp > 0) rewards.push_back({ProductType::TribeExp, Exp});
  int money = Money >= 1 ? scaled(Money) : 0;
  int woods = Woods >= 1 ? scaled(Woods) : 0;
  for (const ProductStack& drop : ProductResources()) {
    const ProductData* product = drop.MyData();
    if (!product) continue;
    if (Type == TaskType::ChildHost) {
      rewards.push_back({drop.ProtoID, drop.Count});
      continue;
    }
    const bool is_for_first_victory = drop.FirstDrop && total_finish_count == 0;  // such drops never grow
    const int count = drops_grow && !is_for_first_victory ? scaled(drop.Count) : drop.Count;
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
