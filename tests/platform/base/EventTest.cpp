/*
 * Checks what Event and Listener do when the handlers themselves interfere while an event is being
 * raised: they subscribe, unsubscribe, destroy the event, raise it again or throw.
 */
#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

#include "platform/base/Event.h"
#include "platform/base/Log.h"

namespace {

struct Recorder : Listener {
  std::vector<int> Values;
  void Record(int value) { Values.push_back(value); }
};

TEST(Event, CallsTheHandlersThatWereSubscribedWhenItWasRaisedAndStillAre) {
  Event<int> event;
  std::vector<int> order;
  Recorder first, second, third;
  // During the first raise this handler removes the second before its turn and adds the third too
  // late for that round, so 1 stands alone. The next raise reaches the third.
  first.Listen(event, [&] {
    order.push_back(1);
    second.StopListening();
    third.Listen(event, [&] { order.push_back(3); });
  });
  second.Listen(event, [&] { order.push_back(2); });
  event(0);
  EXPECT_EQ(order, std::vector<int>({1}));
  first.StopListening();
  event(0);
  EXPECT_EQ(order, std::vector<int>({1, 3}));
}

TEST(Event, CallsNoDestroyedListenerAndMayBeDestroyedByAHandler) {
  auto event = std::make_unique<Event<int>>();
  Recorder recorder;
  {
    Recorder destroyed;
    destroyed.Listen(*event, &Recorder::Record);
  }
  // Destroying the event inside its own call must not stop the delivery: the handler subscribed
  // after this one still records 7.
  recorder.Listen(*event, [&] { event.reset(); });
  recorder.Listen(*event, &Recorder::Record);
  (*event)(7);
  EXPECT_EQ(recorder.Values, std::vector<int>({7}));
}

TEST(Event, ListenOnceCallsAHandlerOnceEvenIfItRaisesTheEventAgain) {
  Event<int> event;
  Recorder recorder;
  recorder.ListenOnce(event, &Recorder::Record);
  // The same method subscribed again adds nothing, so 1 is recorded once.
  recorder.ListenOnce(event, &Recorder::Record);
  recorder.ListenOnce(event, [&] { event(2); });
  event(1);
  event(3);
  EXPECT_EQ(recorder.Values, std::vector<int>({1}));
  EXPECT_FALSE(event.HasListeners());
}

TEST(Event, LogsAnExceptionOfAHandlerOnceAndCallsTheOthers) {
  std::vector<std::string> lines;
  Log::Watch([&](LogLevel, const std::string& line) { lines.push_back(line); });
  Event<int> event;
  Recorder recorder;
  // Throws in both raises, but one line is logged.
  recorder.Listen(event, [] { throw std::runtime_error("a failing handler"); });
  recorder.Listen(event, &Recorder::Record);
  event(1);
  event(2);
  // The watcher refers to the local list, so it has to be removed before the test ends.
  Log::Watch({});
  EXPECT_EQ(recorder.Values, std::vector<int>({1, 2}));
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_TRUE(lines[0].ends_with("listener: a failing handler"));
}

}  // namespace
