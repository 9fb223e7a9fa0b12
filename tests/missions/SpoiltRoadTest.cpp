#include "app/scenes/UIFogBoard.h"
#include "missions/MissionManager.h"
#include "tests/missions/NewPlayer.h"
#include "tests/support/Impatience.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/social/Social.h"
#include "world/HomeManager.h"

namespace {

// Interrupts most steps of the tutorial, for example by a refused request or a visit to another tribe. After each
// interruption, the guide hand has to return by itself.
class SpoiltRoad : public NewPlayer {
 protected:
  static constexpr int Steps[] = {1001, 1002, 1003, 1004, 1005, 1006, 1007, 1011, 1008, 1014, 1015, 1016, 1010};

  // Whether the dialog of this step of the tutorial is over, and the guide hand or an input field shows what to do.
  static bool IsGuidedIn(int step) {
    return Live(step) && Live(step)->IsOpen() && Record(step)->MyStep() != MissionStep::None && IsAtRest() &&
           (IsShown("Fingertip") || IsShown("InputDlgName"));
  }

  void GoToSeaAndBack() {
    HomeManager::Instance->ShowMap(MapType::None, 0);
    Await(IsAtRest);
    Run(2);
    UITribeInfo::Instance->OnClickBackToHome();
    Run(1);
    Await(IsAtRest);
  }

  void VisitSomebody() {
    Await([] { return !CommonNetwork::Instance->MyCurrentSearchTribeDataList.empty(); });
    TribeVisit visit;
    visit.Begin(CommonNetwork::Instance->MyCurrentSearchTribeDataList.front()->ID);
    AwaitHome();
    Run(7);
    EXPECT_FALSE(IsShown("Fingertip")) << "during a visit";
    UITribeInfo::Instance->OnClickBackToHome();
    AwaitHome();
  }

  void PressBackAfterATap() {
    Hand::Touch("Fingertip");
    Run(0.2f);
    for (int presses = 0; presses < 2; ++presses) Back(), Run(0.5f);
  }

  // Taps what the guide hand shows while the server refuses requests ("refusing") or does not answer them ("silent").
  void FollowTheHandWhileTheServerIs(const std::string& mood) {
    sandbox.Tell("game " + mood);
    for (int taps = 0; taps < 5; ++taps) Hand::Touch("Fingertip"), Run(1.5f);
    {
      const Impatience none(0);  // all requests without an answer time out now
      Run(1);
    }
    sandbox.Tell("game good");
    Logged();  // discards the logged messages about refused requests
  }

 private:
  static bool IsAtRest() {
    return Engine::SceneName() == "home" && !UIFogBoard::HidesScene() && !IsShown("UIGodDialog");
  }
};

TEST_F(SpoiltRoad, ShowsTheGuideHandAgainAfterEachInterruption) {
  const std::pair<const char*, std::function<void()>> interruptions[] = {
      {"the Back key", [this] { PressBackAfterATap(); }},
      {"a refusal", [this] { FollowTheHandWhileTheServerIs("refusing"); }},
      {"no answer", [this] { FollowTheHandWhileTheServerIs("silent"); }},
      {"the sea map", [this] { GoToSeaAndBack(); }},
      {"a visit", [this] { VisitSomebody(); }},
      {"a new login", [this] { LogInAgain(); }},
  };
  SetOut("prepare");
  for (const int step : Steps) {
    const char* last = "nothing";
    for (const auto& [name, interrupt] : interruptions) {
      ASSERT_TRUE(PlayUntil([step] { return IsGuidedIn(step) || IsFinished(step); }))
          << "in " << step << " after " << last;
      if (!IsFinished(step)) interrupt();
      last = name;
    }
    ASSERT_TRUE(PlayUntil([step] { return IsFinished(step); })) << "in " << step;
  }
}

}  // namespace
