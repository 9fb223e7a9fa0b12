/*
 * Checks the kits on a device without video, shop, age or player services. Requests still get
 * their callbacks, but not before Kits::Step runs, so callers can rely on the same order of events
 * as with real services.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/device/Kits.h"

namespace {

using testing::ElementsAre;

TEST(Kits, ADeviceWithoutVideosAnswersThatLoadingHasFailed) {
  RewardedVideo& video = *Kits::Current().Video;
  std::vector<std::string> notices;
  Listener listener;
  listener.Listen(video.OnNotice, [&](VideoNotice notice) { notices.emplace_back(notice.Name()); });
  EXPECT_FALSE(video.IsAvailable());
  video.Load("A", {{"UserId", "1"}});
  // Showing a video that did not load adds no notice of its own, so LoadFailed stays the single
  // one.
  video.Show("A");
  EXPECT_THAT(notices, ElementsAre());
  Kits::Step();
  EXPECT_THAT(notices, ElementsAre("LoadFailed"));
}

TEST(Kits, ADeviceWithoutServicesAnswersEachRequestInTheNextFrame) {
  Kits& kits = Kits::Current();
  std::vector<std::string> answers;
  kits.Age->Initialise({.ClientId = "", .OnResult = [&](int code) { answers.push_back(std::to_string(code)); }});
  EXPECT_EQ(kits.Age->AgeLimit(), -1);
  kits.Age->Start("player");
  kits.Shop->Pay("code,6,1,2,3", [&](bool success, const std::string& message) {
    EXPECT_FALSE(success);
    EXPECT_FALSE(message.empty());
    answers.push_back("pay");
  });
  kits.Players->SignIn([&](bool success) { answers.push_back(success ? "in" : "out"); });
  // This handler leaves no entry in the answers; it just checks that the list of friends is empty.
  kits.Players->LoadFriends([&](auto& names) { EXPECT_TRUE(names.empty()); });
  EXPECT_THAT(answers, ElementsAre());
  Kits::Step();
  EXPECT_THAT(answers, ElementsAre("500", "pay", "out"));
  // The limit stays at -1 until the answer has been delivered by Step.
  EXPECT_NE(kits.Age->AgeLimit(), -1);
}

}  // namespace
