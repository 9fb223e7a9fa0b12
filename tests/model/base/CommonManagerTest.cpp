/*
 * Tests the general calculations of CommonManager: prices in diamonds, the corrected clock, the
 * cleaning of typed texts and the display of durations. Most cases are lists of inputs and
 * expected results, chosen at the limits where the result changes its rule. The tests of dates set
 * the clock themselves, so that they do not depend on the real time.
 */
#include "data/rows/BuildingRows.h"
#include "data/rows/StoreRows.h"
#include "tests/model/ModelTest.h"

namespace {

using CommonManagerTest = ModelTest;

TEST_F(CommonManagerTest, PricesForSkippingWaitsAreInterpolatedBetweenTheRows) {
  DataBank().DiamondByTimeDB = {{.ID = 1, .TimeSecond = 60, .Diamond = 5},
                                {.ID = 2, .TimeSecond = 3600, .Diamond = 50}};
  // Below the first row the price rises from 0, so 30 seconds cost 2.5, cut to 2. 1830 seconds lie
  // halfway between the rows: 5 + 45 / 2 = 27.5, cut to 27. A wait longer than the last row gives
  // 0.
  const std::pair<float, int> prices[] = {{-5, 0}, {0, 0}, {30, 2}, {60, 5}, {1830, 27}, {3600, 50}, {3601, 0}};
  for (const auto& [seconds, diamonds] : prices) {
    EXPECT_EQ(CommonManager::ConvertTimeToDiamond(seconds), diamonds) << seconds;
  }
}

TEST_F(CommonManagerTest, ResourcesArePricedByTheirValueAndRoundedUp) {
  EXPECT_EQ(CommonManager::ConvertMoneyToDiamond(0), 0);
  EXPECT_EQ(CommonManager::ConvertMoneyToDiamond(100), 1);
  EXPECT_EQ(CommonManager::ConvertMoneyToDiamond(101), 2);
  EXPECT_EQ(CommonManager::ConvertQueueNumToDiamond(0), 3);
  EXPECT_EQ(CommonManager::ConvertQueueNumToDiamond(4), 18);
  EXPECT_EQ(CommonManager::ConvertResourcesToDiamond(999, 5), 0);

  DataBank().ProductDB.Find(CommonManager::DiamondProductID)->Money = 0;
  EXPECT_EQ(CommonManager::ConvertMoneyToDiamond(1),
            std::numeric_limits<int>::max());  // diamonds without a price are infinitely expensive, not free
}

TEST_F(CommonManagerTest, TheServersTimeCorrectsTheClockOfTheDevice) {
  const DateTime device = Clock::LocalNow();
  CommonManager::SetCurDateTimeOA(device.AddDays(2).ToOA());
  EXPECT_EQ(CommonManager::CurDateTime(), device.AddDays(2));
  // A date outside the valid range is ignored, and the earlier correction stays.
  CommonManager::SetCurDateTimeOA(1e300);
  EXPECT_EQ(CommonManager::CurDateTime(), device.AddDays(2));
  // Counts the seconds that have passed since the given date, and gives 0 for a date in the
  // future.
  EXPECT_EQ(CommonManager::CompareDateTime(device.AddDays(1)), 86400);
  EXPECT_EQ(CommonManager::CompareDateTime(device.AddDays(3)), 0);
  // Takes the two days back, so that the correction does not carry over into later tests.
  CommonManager::SetCurDateTimeOA(device.ToOA());
}

TEST_F(CommonManagerTest, TheDailyRankRewardIsDueAtItsHour) {
  Clock::Set(DateTime(2026, 3, 31, 20, 59));
  EXPECT_EQ(CommonManager::GetNextUpdateRankRewardTime(), DateTime(2026, 3, 31, 21));
  Clock::Set(DateTime(2026, 3, 31, 21));
  // At 21:00 sharp the next reward is already tomorrow's, here across the end of a month.
  EXPECT_EQ(CommonManager::GetNextUpdateRankRewardTime(), DateTime(2026, 4, 1, 21));
}

TEST_F(CommonManagerTest, ForbiddenWordsAndCharactersAreReplacedInTypedTexts) {
  // Forbidden words are matched with their case, so in "SELECT x" just the space is replaced. The
  // emoji counts as two characters, as in UTF-16: it becomes two question marks, and a length of 2
  // cuts it in half.
  const std::tuple<const char*, int, const char*> texts[] = {
      {"select name", 20, "?name"}, {"SELECT x", 20, "SELECT?x"}, {"a b", 20, "a?b"}, {"abcdef", 3, "abc"},
      {"部落'1'", 20, "部落?1?"},   {"a😀b", 20, "a??b"},          {"a😀b", 2, "a?"},   {"abc", -1, ""},
  };
  for (const auto& [text, length, expected] : texts) {
    EXPECT_EQ(CommonManager::CheckStringValidate(text, length), expected) << text;
  }
}

TEST_F(CommonManagerTest, DurationsAreShownInTheirTwoLargestUnits) {
  // Parts that are 0 are left out, and the second unit is the one right below the first: 3601
  // seconds show no second, because the minutes are 0.
  const std::pair<int, const char*> texts[] = {
      {0, "0秒"},         {61, "1分1秒"},        {120, "2分"},   {3601, "1小时"},
      {3660, "1小时1分"}, {86399, "23小时59分"}, {86400, "1天"}, {90061, "1天1小时"},
  };
  for (const auto& [seconds, text] : texts) EXPECT_EQ(CommonManager::GetTimeStringBySeconds(seconds), text);
}

TEST_F(CommonManagerTest, ClearAllInstsEmptiesTheCollections) {
  Add<BuildingInst>(72);
  CommonManager::ClearAllInsts();
  EXPECT_EQ(TribeInfo::GetInst(7), nullptr);
  EXPECT_EQ(BuildingInfo::GetInst(72), nullptr);
}

}  // namespace
