/*
 * Holds a pixel job back with a promise, or forgets its page, to check when the page's version
 * changes.
 */
#include "platform/draw/PixelOrders.h"

#include <gtest/gtest.h>

#include <future>

namespace {

TEST(PixelOrder, ThatIsLateDoesNotHoldUpTheFrameAndHasItsPageDrawnAnew) {
  std::promise<void> go_on;
  const std::future<void> may = go_on.get_future();
  const Region region = PixelOrders::Place(4, 4, [&may] { return may.wait(), Pixels(4, 4); });
  const std::uint32_t version = region.Source->Version();
  // The job is still blocked here. If this call waited for its end, the test would hang, because
  // go_on is set further down.
  PixelOrders::Deliver(0.001);
  EXPECT_EQ(region.Source->Version(), version);

  go_on.set_value();
  PixelOrders::Deliver();
  EXPECT_NE(region.Source->Version(), version);
}

TEST(PixelOrder, ThatNobodyLooksAtIsNeverMade) {
  bool was_made = false;
  PixelOrders::Place(4, 4, [&was_made] { return was_made = true, Pixels(4, 4); });
  Pages::Forget();
  PixelOrders::Deliver();
  EXPECT_FALSE(was_made);
}

}  // namespace
