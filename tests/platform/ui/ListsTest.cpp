/*
 * Tests interface helpers whose work is spread over time: lists that are built row by row,
 * countdowns, and buttons that repeat while they are held. Each needs an owner, here the grid, and
 * moves on only while the engine runs.
 */
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "platform/ui/touch/LongPress.h"
#include "tests/support/Play.h"

namespace {

class Lists : public Play {
 protected:
  Lists() {
    Templates::Declare("Line", "<Label/>");
    line.SetPath("Line");
  }
  std::string Lines() const {
    std::string texts;
    // Rows that were destroyed can still be found until the frame ends, so they are skipped.
    for (const Label* each : grid->Object().AllBelow<Label>()) texts += each->IsDying() ? "" : each->Text();
    return texts;
  }
  static void Write(Label& row, int number) { row.SetText(number); }

  Ref<Grid> grid = Build("<Grid Centered='true'/>").Get<Grid>();
  Template<Label> line;
  RowList<Label> rows;
};

TEST_F(Lists, ARebuildEndsAnEarlierRebuildOneByOne) {
  rows.RebuildOneByOne(*grid, 0.1f, line, grid, std::vector{1, 2, 3, 4}, Write);
  Run(0.15f);
  // The first row comes at once and the second after 0.1 seconds. Rows 3 and 4 are still to come
  // when the next rebuild begins, and must never appear.
  EXPECT_EQ(Lines(), "12");
  EXPECT_FALSE(rows.IsComplete());
  rows.RebuildOneByOne(*grid, 0.1f, line, grid, std::vector{7, 8}, Write);
  Run(1);
  EXPECT_EQ(Lines(), "78");
  EXPECT_TRUE(rows.IsComplete());
  // Two rows in a centred grid lie equally far from its middle.
  EXPECT_EQ(rows[0]->Object().Position.x, -rows[1]->Object().Position.x);
}

TEST_F(Lists, ACountdownEndsOnceEvenIfItIsStartedAgainAtItsEnd) {
  Countdown countdown;
  std::string shown;  // the seconds that were shown, and "!" each time that the countdown has ended
  // The end is fixed once, so a countdown that is started again at its end has no time left.
  const double end = Engine::Time() + 1.5;
  std::function<void()> start = [&] {
    countdown.Start(
        *grid, [end] { return static_cast<float>(end - Engine::Time()); },
        [&shown](int seconds) { shown += std::to_string(seconds); },
        [&] {
          shown += "!";
          start();
        });
  };
  start();
  Run(5);
  // The 1.5 seconds are rounded up to 2. The restart shows 0 again, but does not report a second
  // end, which would call start without limit.
  EXPECT_EQ(shown, "210!0");
}

TEST_F(Lists, OnlyTheClickThatEndsALongPressIsIgnored) {
  LongPress hold;
  int repeats = 0;
  const auto press = [&](float seconds) {
    hold.Follow(*grid, true, 0.4f, 0.1f, [&repeats] { ++repeats; });
    Run(seconds);
    hold.Follow(*grid, false, 0.4f, 0.1f, {});
    Run(1);
  };
  press(0.65f);  // no call of TakeClick follows, as if the finger was lifted beside the button
  // Calls come at 0.4, 0.5 and 0.6 seconds.
  EXPECT_EQ(repeats, 3);
  press(0.2f);
  // This press was too short to repeat, and the mark left by the long press before it must not
  // swallow its click.
  EXPECT_FALSE(hold.TakeClick());
  press(0.45f);
  EXPECT_TRUE(hold.TakeClick());
}

}  // namespace
