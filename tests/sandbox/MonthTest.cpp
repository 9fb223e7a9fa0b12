#include "data/LocalDataManager.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingPlan.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Text.h"
#include "sandbox/world/SeaMap.h"
#include "tests/sandbox/Regular.h"

// How long the game has something new for who plays little.

namespace {

// 自动 chooses his cards, and at double speed he has time for three battles.
class TenMinutesADay : public Regular {
 protected:
  explicit TenMinutesADay(bool buys_workshops = true)
      : Regular({.Visits = {20}, .Battles = 3, .Boldness = 0, .BuysWorkshops = buys_workshops}) {}
};

class TenMinutesADayWithFirstWorkshops : public TenMinutesADay {
 protected:
  TenMinutesADayWithFirstWorkshops() : TenMinutesADay(false) {}
};

TEST_F(TenMinutesADay, BringSomethingNewOnMostDaysOfAMonthAndAUseForAllThatTheyEarn) {
  constexpr int Week = 7, Month = 30, MostDaysWithoutNews = 10, MostInARow = 2;
  int without_news = 0, in_a_row = 0;
  std::string diary;
  for (int day = 1; day <= Month; ++day) {
    const Day today = PlayDay();
    diary += FormatText("day {0}: {1}\n", day, today.Diary);
    without_news += !today.HasNews();
    in_a_row = today.HasNews() ? 0 : in_a_row + 1;
    EXPECT_LE(in_a_row, MostInARow) << diary;
    EXPECT_LT(today.Coins.Saved, Week * today.Coins.Earned) << diary;
    EXPECT_LT(today.Woods.Saved, Week * today.Woods.Earned) << diary;
  }
  EXPECT_LE(without_news, MostDaysWithoutNews) << diary;
}

TEST_F(TenMinutesADayWithFirstWorkshops, WouldHaveTheCoinsForFurtherOnesBackInTenDays) {
  constexpr int TenDays = 10, Month = 30, Attempts = 4, Bakery = 505, Grill = 506, Toolshop = 508, Farm = 509;
  const std::vector<int> further{Bakery, Grill, Toolshop, Farm};
  const auto may_build = [this](int id) { return BuildingPlan(Tribe(), id).IsAllowed(); };
  for (int day = 0; day < Month && !std::ranges::all_of(further, may_build); ++day) PlayDay();
  ASSERT_TRUE(std::ranges::all_of(further, may_build));

  int price = 0, gain = 0;
  for (const int id : further) {
    const ProductStacks all = BuildingPlan(Tribe(), id).Price;
    price += std::ranges::find(all, CommonManager::MoneyProductID, &ProductStack::ProtoID)->Count;
  }
  for (int luck = 1; luck <= Attempts; ++luck)
    gain += ImagineCoins(TenDays, luck, further) - ImagineCoins(TenDays, luck, {});
  EXPECT_GT(gain / Attempts, price);
}

TEST_F(TenMinutesADay, FindWhatALevelMayDropInHalfOfTheBattles) {
  constexpr int Shallows = 110101, PirateBadge = 4101, Battles = 200;
  int with_souls = 0, with_badges = 0;
  for (int battle = 0; battle < Battles; ++battle) {
    const ProductStacks rewards = RewardsOfTask(Tribe(), *DataBank().TaskDB.Find(Shallows));
    with_souls += std::ranges::count(rewards, CommonManager::ExpWaterProductID, &ProductStack::ProtoID);
    with_badges += std::ranges::count(rewards, PirateBadge, &ProductStack::ProtoID);
  }
  EXPECT_EQ(with_souls, Battles);
  EXPECT_NEAR(with_badges, Battles / 2, Battles / 8);
}

}  // namespace
