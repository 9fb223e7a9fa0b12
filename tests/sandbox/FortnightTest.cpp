/*
 * Plays one simulated player through 21 days in a single world, each day building on the last, and
 * checks the pace of progress.
 */
#include "data/rows/TribeRows.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Text.h"
#include "tests/sandbox/DailyPlayer.h"

// Players who play an hour a day must make progress on each day of two weeks.

namespace {

// A good player, who wins levels up to two grades above the warriors' grade.
class PlayerForAnHourADay : public DailyPlayer {
 protected:
  // Three sessions of at most 8 battles, 2 minutes apart, make up to 48 minutes a day.
  PlayerForAnHourADay() : DailyPlayer({.Hours = {8, 13, 20}, .Battles = 8, .GradesAhead = 2}) {}
};

TEST_F(PlayerForAnHourADay, MakesProgressDailyForTwoWeeksAndWinsAllLevelsInThree) {
  constexpr int Fortnight = 14, MostDays = 10, AFewDays = 3;
  int days_with_more_than_a_building = 0, bought = 0;
  std::string diary;
  for (int day = 1; day <= Fortnight; ++day) {
    const Day today = PlayDay();
    diary += FormatText("day {0}: {1}\n", day, today.Diary);
    // Adds 1 or 0, since + binds tighter than >: 1 level and 2 goals give 3 > 0, so 1. Upgrades
    // alone add nothing.
    days_with_more_than_a_building += today.Grades + today.Levels + today.Goals > 0;
    EXPECT_GT(today.Grades + today.Levels + today.Buildings, 0) << diary;
    EXPECT_LE(today.Bought, 2) << "buildings are expensive, so the player has to save for them, " << diary;
    // Compares the balance at midnight with the day's gross income: after earning 1000, it must be
    // below 3000. A day without income fails.
    EXPECT_LT(today.Coins.Saved, AFewDays * today.Coins.Earned) << "the player can spend the coins, " << diary;
    if (day > Fortnight / 2) {
      EXPECT_LT(today.Orders, Tribe().MyVIPData()->MaxOrderCountDaily)
          << "the workshops limit the orders, not the VIP level, " << diary;
    }
    bought += today.Bought;
  }
  // Integer division: at least 3 buildings.
  EXPECT_GE(bought, Fortnight / 4) << "the player can buy buildings, " << diary;
  EXPECT_GE(days_with_more_than_a_building, MostDays) << diary;

  EXPECT_LT(Tribe().Grade, 15) << "the tribe must not reach the high grades too early, " << diary;
  // Plays 7 more days, 14 to 20, without checking their results.
  for (int day = Fortnight; day < 21; ++day) PlayDay();
  EXPECT_TRUE(HasWonAllLevels());
}

}  // namespace
