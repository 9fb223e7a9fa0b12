/*
 * Computes the rewards for beating a tribe, with coins and wood scaled exponentially by the
 * enemy's grade.
 */
#include "data/rows/TribeRows.h"

#include <cmath>

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "platform/base/Number.h"

double GetGradeUp(int target_grade, int base_grade, double grade_rate) {
  // Converted before subtracting, so that extreme grades cannot overflow an int.
  const double difference = static_cast<double>(target_grade) - base_grade;
  return difference < 0 ? 1 / std::pow(grade_rate, -difference) : std::pow(grade_rate, difference);
}

ProductStacks TribeData::GetBaseRewards(int target_grade, bool has_star, double grade_rate) const {
  const double factor = GetGradeUp(target_grade, Grade, grade_rate);
  ProductStacks rewards;
  // The number of stars comes from the common data and ignores the factor.
  if (has_star) rewards.push_back({ProductType::Star, DataBank().MyCommonData().PVEWin});
  // With grade_rate 1.1 and an enemy two grades higher, 10 coins become 12.1, rounded up to 13.
  if (Money > 0) rewards.push_back({ProductType::Money, CeilToInt(factor * Money)});
  if (Woods > 0) rewards.push_back({ProductType::Woods, CeilToInt(factor * Woods)});
  return rewards;
}
