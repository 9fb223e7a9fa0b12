#include "data/rows/TribeRows.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Text.h"
#include "tests/sandbox/Regular.h"

// How long the game has something new for who plays much.

namespace {

// He trains his warriors and chooses his cards well.
class HourADay : public Regular {
 protected:
  HourADay() : Regular({.Visits = {8, 13, 20}, .Battles = 8, .Boldness = 2}) {}
};

TEST_F(HourADay, MeetsSomethingNewOnEachDayOfTwoWeeksAndAllOfItInThree) {
  constexpr int Fortnight = 14, MostOfThem = 10, AFewDays = 3;
  int days_with_more_than_a_building = 0, bought = 0;
  std::string diary;
  for (int day = 1; day <= Fortnight; ++day) {
    const Day today = PlayDay();
    diary += FormatText("day {0}: {1}\n", day, today.Diary);
    days_with_more_than_a_building += today.Grades + today.Levels + today.Goals > 0;
    EXPECT_GT(today.Grades + today.Levels + today.Buildings, 0) << diary;
    EXPECT_LE(today.Bought, 2) << "one saves for a further building, " << diary;
    EXPECT_LT(today.Coins.Saved, AFewDays * today.Coins.Earned) << "coins have a use, " << diary;
    if (day > Fortnight / 2) {
      EXPECT_LT(today.Orders, Tribe().MyVIPData()->MaxOrderCountDaily) << "his workshops decide, " << diary;
    }
    bought += today.Bought;
  }
  EXPECT_GE(bought, Fortnight / 4) << "and gets it, " << diary;
  EXPECT_GE(days_with_more_than_a_building, MostOfThem) << diary;

  EXPECT_LT(Tribe().Grade, 15) << "there is no hurry, " << diary;
  for (int day = Fortnight; day < 21; ++day) PlayDay();
  EXPECT_TRUE(HasWonAllLevels());
}

}  // namespace
