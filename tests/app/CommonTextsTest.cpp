/*
 * Feeds sample numbers to the functions that make the short texts players read, such as durations,
 * coloured counts and chapter titles, and compares the results with fixed strings. The tests are
 * independent of one another. One of them pins the shared clock, because elapsed times are
 * measured from the current time.
 */
#include <gtest/gtest.h>

#include "app/CommonTexts.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"

namespace {

TEST(CommonTexts, DurationsHaveAtMostTwoUnits) {
  // 90061 seconds are 1 day, 1 hour, 1 minute and 1 second; the text stops after the two largest
  // units.
  EXPECT_EQ(CommonTexts::GetTimeStringBySeconds(90061), "1天1小时");
  EXPECT_EQ(CommonTexts::GetTimeStringBySeconds(3600), "1小时");
  EXPECT_EQ(CommonTexts::GetTimeStringBySeconds(61), "1分1秒");
  EXPECT_EQ(CommonTexts::GetTimeStringBySeconds(0), "0秒");
  EXPECT_EQ(CommonTexts::GetTimeStringByMilliseconds(5.3f), "5秒3");
  EXPECT_EQ(CommonTexts::GetTimeStringByMilliseconds(60), "1分");
}

TEST(CommonTexts, PastTimesAreRounded) {
  Clock::Set(DateTime(2026, 3, 10, 12));
  const auto ago = [](double seconds) {
    return CommonTexts::GetTimeStringFromNow(CommonManager::CurDateTime().AddSeconds(-seconds));
  };
  EXPECT_EQ(ago(-60), "刚刚");
  // 359 seconds are one short of the six minutes at which counting starts.
  EXPECT_EQ(ago(5 * 60 + 59), "刚刚");
  EXPECT_EQ(ago(6 * 60), "6分钟前");
  EXPECT_EQ(ago(23 * 3600), "23小时前");
  // Days are full spans of 24 hours and not calendar dates: 47 hours before noon on 10 March is 8
  // March, yet it counts as yesterday.
  EXPECT_EQ(ago(47 * 3600), "昨天");
  EXPECT_EQ(ago(49 * 3600), "前天");
  EXPECT_EQ(ago(73 * 3600), "3天前");
  Clock::UseDeviceTime();
}

TEST(CommonTexts, TheColourOfACountSaysWhetherItIsEnough) {
  EXPECT_EQ(CommonTexts::GetNeedNumStringLine(5, 3), "[ff6060]3[-]/5");
  EXPECT_EQ(CommonTexts::GetNeedNumStringLine(5, 5), "5/5");
  EXPECT_EQ(CommonTexts::GetMaxString(5, 5), "[ff6060]5[-]/5");
  EXPECT_EQ(CommonTexts::GetRemainNumStringLine(1, 5), "[60ff60]1[-]/5");
}

TEST(CommonTexts, LevelsHaveColours) {
  std::string colours;
  for (const int level : {1, 2, 3, 4, 6, 7, 9, 10, 12, 13})
    colours += CommonTexts::GetColorDataByLevel(level).Name()[0];
  EXPECT_EQ(colours, "WGGBBPPOOR");
}

TEST(CommonTexts, RomanNumbersChaptersAndAngles) {
  EXPECT_EQ(CommonTexts::GetRomanNumber(1987), "MCMLXXXVII");
  EXPECT_EQ(CommonTexts::GetRomanNumber(0), "");
  EXPECT_EQ(CommonTexts::GetChapterTitle(12), "第二章");
  EXPECT_NEAR(CommonTexts::GetAngle({1, 0}, {0, 2}), 90, 0.001);
  EXPECT_NEAR(CommonTexts::GetAngle({1, 0}, {1, -1}), -45, 0.001);
  EXPECT_EQ(CommonTexts::GetAngle({0, 0}, {1, 0}), 0);
}

}  // namespace
