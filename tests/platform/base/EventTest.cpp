#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

#include "platform/base/Event.h"
#include "platform/base/Log.h"

namespace {

struct Ear : Listener {
  std::vector<int> Heard;
  void Hear(int value) { Heard.push_back(value); }
};

TEST(Event, CallsInOrderThoseSubscribedAtTheRaise) {
  Event<int> event;
  std::vector<int> order;
  Ear first, second, third;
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

TEST(Event, EndsWithItsListenerAndOutlivesItsOwner) {
  auto event = std::make_unique<Event<int>>();
  Ear kept;
  {
    Ear gone;
    gone.Listen(*event, &Ear::Hear);
  }
  kept.Listen(*event, [&] { event.reset(); });
  kept.Listen(*event, &Ear::Hear);
  (*event)(7);
  EXPECT_EQ(kept.Heard, std::vector<int>({7}));
}

TEST(Event, AOneShotHandlerIsOverBeforeItsCall) {
  Event<int> event;
  Ear ear;
  ear.ListenOnce(event, &Ear::Hear);
  ear.ListenOnce(event, &Ear::Hear);
  ear.ListenOnce(event, [&] { event(2); });
  event(1);
  event(3);
  EXPECT_EQ(ear.Heard, std::vector<int>({1}));
  EXPECT_FALSE(event.HasListeners());
}

TEST(Event, AFailingHandlerIsLoggedOnceAndStopsNobody) {
  std::vector<std::string> lines;
  Log::Watch([&](LogLevel, const std::string& line) { lines.push_back(line); });
  Event<int> event;
  Ear ear;
  ear.Listen(event, [] { throw std::runtime_error("a failing handler"); });
  ear.Listen(event, &Ear::Hear);
  event(1);
  event(2);
  Log::Watch({});
  EXPECT_EQ(ear.Heard, std::vector<int>({1, 2}));
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_TRUE(lines[0].ends_with("listener: a failing handler"));
}

}  // namespace
