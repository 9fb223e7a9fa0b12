#include "model/tribe/TribeInst.h"
#include "platform/base/Text.h"
#include "tests/sandbox/Regular.h"

// How long the game has something new for who plays little.

namespace {

// 自动 chooses his cards, and at double speed he has time for three battles.
class TenMinutesADay : public Regular {
 protected:
  TenMinutesADay() : Regular({.Visits = {20}, .Battles = 3, .Boldness = 0}) {}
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

}  // namespace
