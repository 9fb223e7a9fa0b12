/*
 * Plays whole days of the game through PlayDay and checks what the days bring: progress, spending,
 * the worth of more workshops and the drops of battles. The fixtures differ only in whether the
 * player buys workshops. What a day yields is written to a diary, which a failed check prints.
 */
#include "data/LocalDataManager.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingPlan.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Text.h"
#include "sandbox/world/SeaMap.h"
#include "tests/sandbox/DailyPlayer.h"

// Players who play ten minutes a day must make progress on most days of a month.

namespace {

// The player lets the game choose the cards (自动) and plays at double speed, so there is time for three battles.
class PlayerForTenMinutesADay : public DailyPlayer {
 protected:
  explicit PlayerForTenMinutesADay(bool buys_workshops = true)
      : DailyPlayer({.Hours = {20}, .Battles = 3, .GradesAhead = 0, .BuysWorkshops = buys_workshops}) {}
};

class PlayerWithoutMoreWorkshops : public PlayerForTenMinutesADay {
 protected:
  PlayerWithoutMoreWorkshops() : PlayerForTenMinutesADay(false) {}
};

TEST_F(PlayerForTenMinutesADay, MakesProgressOnMostDaysOfAMonthAndSpendsItsIncome) {
  constexpr int Week = 7, Month = 30, MaxDaysWithoutProgress = 10, MaxInARow = 2;
  int without_progress = 0, in_a_row = 0;
  std::string diary;
  for (int day = 1; day <= Month; ++day) {
    const Day today = PlayDay();
    diary += FormatText("day {0}: {1}\n", day, today.Diary);
    without_progress += !today.HasProgress();
    // Goes back to 0 on a day with progress, so two idle days in a row pass and a third fails.
    in_a_row = today.HasProgress() ? 0 : in_a_row + 1;
    EXPECT_LE(in_a_row, MaxInARow) << diary;
    // Savings must stay below seven times the day's income, so a day without any income fails too.
    EXPECT_LT(today.Coins.Saved, Week * today.Coins.Earned) << diary;
    EXPECT_LT(today.Woods.Saved, Week * today.Woods.Earned) << diary;
  }
  EXPECT_LE(without_progress, MaxDaysWithoutProgress) << diary;
}

TEST_F(PlayerWithoutMoreWorkshops, WouldRegainThePriceOfWorkshopsInTenDays) {
  constexpr int TenDays = 10, Month = 30, Attempts = 4, Bakery = 505, Grill = 506, Toolshop = 508, Farm = 509;
  const std::vector<int> more_workshops{Bakery, Grill, Toolshop, Farm};
  const auto may_build = [this](int id) { return BuildingPlan(Tribe(), id).IsAllowed(); };
  // Ends as soon as all four are allowed, or after 30 days; the assertion below tells the two
  // apart.
  for (int day = 0; day < Month && !std::ranges::all_of(more_workshops, may_build); ++day) PlayDay();
  ASSERT_TRUE(std::ranges::all_of(more_workshops, may_build));

  int price = 0, additional_coins = 0;
  for (const int id : more_workshops) {
    const ProductStacks all = BuildingPlan(Tribe(), id).Price;
    price += std::ranges::find(all, CommonManager::MoneyProductID, &ProductStack::ProtoID)->Count;
  }
  // Both simulations of a pair use the same seed, so they differ in the gifts only.
  for (int seed = 1; seed <= Attempts; ++seed)
    additional_coins += SimulateCoins(TenDays, seed, more_workshops) - SimulateCoins(TenDays, seed, {});
  EXPECT_GT(additional_coins / Attempts, price);
}

TEST_F(PlayerForTenMinutesADay, GetsAPossibleDropInHalfOfTheBattles) {
  constexpr int Shallows = 110101, PirateBadge = 4101, Battles = 200;
  int with_souls = 0, with_badges = 0;
  for (int battle = 0; battle < Battles; ++battle) {
    const ProductStacks rewards = RewardsOfTask(Tribe(), *DataBank().TaskDB.Find(Shallows));
    // Counts stacks, not the number of pieces in them.
    with_souls += std::ranges::count(rewards, CommonManager::ExpWaterProductID, &ProductStack::ProtoID);
    with_badges += std::ranges::count(rewards, PirateBadge, &ProductStack::ProtoID);
  }
  EXPECT_EQ(with_souls, Battles);
  // Of 200 battles, 75 to 125 may bring a badge.
  EXPECT_NEAR(with_badges, Battles / 2, Battles / 8);
}

}  // namespace
