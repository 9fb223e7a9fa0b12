/*
 * Checks the small value helpers of the platform with tables of edge cases: dates, number parsing
 * and rounding, sorting, UTF-16 conversion, formatting and alphabetical comparison.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <numeric>

#include "platform/base/DateTime.h"
#include "platform/base/Number.h"
#include "platform/base/Random.h"
#include "platform/base/Sort.h"
#include "platform/base/Text.h"

namespace {

TEST(DateTime, ConvertsToDaysAndBack) {
  const struct {
    DateTime Date;
    // Days count from 30 December 1899, and the fraction is the time of day, so 18:00 adds 0.75.
    // Before that date the fraction still counts forward in the day but is written away from zero:
    // 29 December, 06:00, is -1.25 and not -0.75.
    double Days;
  } cases[] = {{DateTime(1899, 12, 30), 0},
               {DateTime(1900, 1, 1), 2},
               {DateTime(2026, 12, 26, 18), 46382.75},
               {DateTime(1899, 12, 29, 6), -1.25}};
  for (const auto& each : cases) {
    EXPECT_DOUBLE_EQ(each.Date.ToOA(), each.Days);
    EXPECT_EQ(DateTime::FromOA(each.Days), each.Date);
  }
  EXPECT_EQ(DateTime().ToOA(), 0);
  for (double none : {1e9, -1e9, std::numeric_limits<double>::quiet_NaN()}) EXPECT_FALSE(DateTime::FromOA(none));
}

TEST(DateTime, HandlesLeapYearsAndTheEndOfTheCalendar) {
  const DateTime leap(2024, 2, 29, 23, 59, 59, 7);
  EXPECT_EQ(leap.Format("yyyy-MM-dd HH:mm:ss fff"), "2024-02-29 23:59:59 007");
  EXPECT_EQ(leap.Format("yyyy年MM月dd日"), "2024年02月29日");
  EXPECT_EQ(leap.DayOfYear(), 60);
  EXPECT_EQ(leap.DayOfWeek(), 4);
  // One second leads to 1 March with 7 ms left over, which Midnight cuts off.
  EXPECT_EQ(leap.AddSeconds(1).Midnight(), DateTime(2024, 3, 1));
  // Going past the last year stops within 9999 instead of overflowing.
  EXPECT_EQ(DateTime(9999, 12, 31).AddDays(5).Year(), 9999);
}

TEST(Number, ReadsOnlyWholeNumbersWithinRange) {
  EXPECT_EQ(ParseInt(" +12 "), 12);
  EXPECT_EQ(ParseInt("-2147483648"), std::numeric_limits<int>::min());
  for (auto bad : {"", "+", "+-1", "1.0", "1e3", "12 3", "2147483648", "0x10"}) EXPECT_FALSE(ParseInt(bad)) << bad;
  EXPECT_EQ(ParseFloat("-1.5e2"), -150.0f);
  EXPECT_EQ(ParseBool("TRUE"), true);
  EXPECT_FALSE(ParseBool("1"));
  EXPECT_EQ(NumberText(0.1f), "0.1");
  EXPECT_EQ(NumberText(1234567.0), "1234567");
  // A number too large for an int becomes the largest int.
  EXPECT_EQ(ToInt(1e300), std::numeric_limits<int>::max());
}

TEST(Number, RoundsAHalfToTheEvenDigit) {
  // 0.25 and -2.5 are exact in binary, so both are true ties.
  EXPECT_EQ(RoundTo(0.25, 1), 0.2);
  EXPECT_EQ(RoundTo(-2.5, 0), -2);
}

TEST(Sort, KeepsTheOrderOfEqualItems) {
  std::vector<std::pair<int, int>> list;
  // The keys repeat as 0, 2, 4, 1, 3, and the second number is the original position. Sorting
  // whole pairs therefore gives the order that a stable sort by key has to reach.
  for (int i = 0; i < 101; ++i) list.emplace_back(i * 7 % 5, i);
  std::vector<std::pair<int, int>> expected = list;
  std::ranges::sort(expected);
  StableSort(list, [](const auto& a, const auto& b) { return a.first < b.first; });
  EXPECT_EQ(list, expected);
}

TEST(Sort, LosesNothingWithARandomComparison) {
  Random random(1);
  std::vector<int> list(1000);
  std::iota(list.begin(), list.end(), 0);
  // An inconsistent comparison is undefined behaviour for std::sort. Here the order may be
  // arbitrary, but each number from 0 to 999 must still be there once.
  StableSort(list, [&](int, int) { return random.Next(0, 2) == 1; });
  std::ranges::sort(list);
  for (int i = 0; i < 1000; ++i) ASSERT_EQ(list[static_cast<std::size_t>(i)], i);
}

TEST(Text, CountsAndConvertsUtf16) {
  EXPECT_EQ(Utf16Length("部落😀"), 4u);
  EXPECT_EQ(FromUtf16(ToUtf16("部落😀a")), "部落😀a");
  // Cutting a surrogate pair in half leaves a unit that has no character of its own.
  EXPECT_EQ(FromUtf16(ToUtf16("😀").substr(0, 1)), "\uFFFD");
  EXPECT_EQ(ToUtf16("a\xFF"), u"a\uFFFD");
}

TEST(Text, FormatIgnoresBracesInArguments) {
  // Inserted text is not searched for placeholders again, and a placeholder without an argument
  // stays as written.
  EXPECT_EQ(FormatText("{0}/{1:d} {2} {", "{1}", 5), "{1}/5 {2} {");
  EXPECT_EQ(FormatText("{0} {1}", true, 2.5f), "True 2.5");
}

TEST(Text, ComparesByAlphabet) {
  EXPECT_LT(CompareByAlphabet("attack", "Bonus"), 0);
  // Case decides only between words that are otherwise equal, with the small letter first.
  EXPECT_LT(CompareByAlphabet("id", "ID"), 0);
  EXPECT_LT(CompareByAlphabet("Info", "InfoText"), 0);
  EXPECT_EQ(CompareByAlphabet("ID", "ID"), 0);
}

}  // namespace
