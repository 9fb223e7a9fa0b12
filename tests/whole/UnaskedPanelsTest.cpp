#include <filesystem>
#include <fstream>

#include "app/Common.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIManager.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "model/missions/MissionInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/base/Text.h"
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "tests/support/AtHome.h"
#include "tests/support/Touchscreen.h"

namespace {

// Some panels open by themselves while the player taps at something else. Such a tap must not close the panel unread,
// or press one of its buttons.
//
// The script tests/walks/walk has a list of all panels that may open by themselves. If another panel opens by itself,
// the script fails.
class UnaskedPanels : public AtHome {
 protected:
  // Taps eight times a second, in turn at the corner of the screen, the panel's middle and all its buttons.
  static void TapAt(const SceneObject& panel) {
    std::vector<Vec2> places{{3, 3}, Camera::ToPixels(panel.WorldPosition())};
    for (const Button* each : panel.AllBelow<Button>())
      places.push_back(Camera::ToPixels(each->Object().WorldPosition()));
    for (int i = 0; i < 12; ++i) {
      Touchscreen::Tap(places[static_cast<std::size_t>(i) % places.size()]);
      Run(0.08f);
    }
  }

 private:
  Touchscreen m_screen{{768, 384}};
};

// Opens each panel while the player taps, and taps on it at once. The panel must stay open. After a pause of 1.6
// seconds it must react to taps again.
TEST_F(UnaskedPanels, IgnoreTapsUntilThePlayerPauses) {
  Enter("grown");
  Listener ear;
  const struct {
    const char* Name;
    bool IsAskedFor;  // whether the panel opens while the game handles a tap
    std::function<void()> Open;
  } panels[] = {
      {"UIPopTribeUpgrade", true, [] { TribeInst::OnTribeInstUpgrade(Tribe(), 11, 12); }},
      {"UIPopMainMissionAchieved", true,
       [] { UIManager::ShowPopMainMissionAchieved(*Tribe().MissionInstList().at(0)); }},
      {"UIPopVipPlus", false, [] { TribeInst::OnTribeInstPlusVIP(Tribe(), 1, 2); }},
      {"UIPopGetReward", false,
       [] {
         ReplyEvents::OnRewards({{CommonManager::DiamondProductID, 5}});
       }},
      {"UIUnderAttackNote", false, [] { TribeMessages::OnTribeUnderAttackData("Anna", 0, 0); }},
      {"UIGodDialog", false, [] { Common::ShowGodDialog(101); }},
      {"ConfirmDlg", false, [&] { ear.Listen(Common::CreateConfirmDialog("", "?", "")->OnDlgConfirm, [] {}); }},
  };
  for (const auto& each : panels) {
    SCOPED_TRACE(each.Name);
    Touchscreen::Tap({3, 3});
    {
      const Touches::ByPlayer tap(each.IsAskedFor);
      each.Open();
    }
    Frame();
    const Ref<SceneObject> panel = Hand::Find(each.Name);
    ASSERT_TRUE(panel);
    TapAt(*panel);
    EXPECT_TRUE(panel && WaitsUntilSeen::Holds(*panel));
    Run(1.6f);
    EXPECT_FALSE(panel && WaitsUntilSeen::Holds(*panel));
    if (panel) panel->Destroy();
    Frame();
  }
}

// Two quick taps after the one that has brought the reward must not close its panel. A later tap must.
TEST_F(UnaskedPanels, ARewardStaysForAMomentBeforeATapClosesIt) {
  Enter("grown");
  ClickSoon("PrefabUIBtnCheckIn/UIBtnIcon");
  ClickSoon("Today/UIBtnIcon");
  AwaitShown("UIPopGetReward");
  const Ref<SceneObject> reward = Hand::Find("UIPopGetReward");
  for (int tap = 0; tap < 2 && reward; ++tap) {
    Touchscreen::Tap("UIPopGetReward/UISpriteBG");
    Run(0.1f);
  }
  Run(0.3f);
  ASSERT_TRUE(reward);
  Touchscreen::Tap("UIPopGetReward/UISpriteBG");
  Run(0.4f);
  EXPECT_FALSE(reward);
}

// After a victory the player still taps where the replay button appears. That must not start another battle. After a
// pause, the button must work.
TEST_F(UnaskedPanels, TapsThatGoOnAfterAVictoryStartNoOtherBattle) {
  Enter("young");
  ASSERT_TRUE(BattleInfo::Instance().BeginTask(110101));
  AwaitFight();
  BattleManager::Instance->WaitToGameOver(0, BattleManager::AllStars);
  AwaitShown("UIBattleResult");
  const auto tap_and_wait = [](Vec2 place) {
    Touchscreen::Tap(place);
    Run(1.2f);
  };
  for (int tap = 0; tap < 12 && !IsShown("UIBtnReplay"); ++tap) tap_and_wait({3, 3});
  ASSERT_TRUE(IsShown("UIBtnReplay"));
  const Vec2 offer = Touchscreen::PlaceOf("UIBtnReplay");
  for (const float offset : {-25.0f, 25.0f, -25.0f}) tap_and_wait(offer + Vec2(offset, 0));
  ASSERT_TRUE(IsShown("UIBattleResult"));
  Run(0.4f);
  Touchscreen::Tap(offer);
  AwaitFight();
}

// A panel that opens by itself must ignore taps until the player has had the time to see it. If UIManager creates the
// panel, it usually takes care of that. Code that creates a panel without UIManager has to call IgnoreEarlyTaps. This
// test searches the source code for panels that are created without UIManager, and fails if this call is missing.
TEST(OpenersOfPanels, LetPanelsIgnoreEarlyTaps) {
  // Exceptions: the panels in these variables of src/ need no call of IgnoreEarlyTaps
  const std::string others[] = {"m_tribe_info",  // the permanent buttons of the village
                                "shown",         // the sign that the game waits for the server
                                "warning"};      // short warnings
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file()) continue;
    std::ifstream text(entry.path());
    const std::string all(std::istreambuf_iterator<char>(text), {});
    for (const std::string_view line : Split(all, '\n')) {
      const bool is_opener = line.find("UILayer()") != line.npos &&
                             (line.find(".Create(") != line.npos || line.find("CreateFrom(") != line.npos);
      if (!is_opener) continue;
      const std::string_view left = line.substr(0, line.find(" = "));
      const std::string panel(left.substr(left.find_last_of(" *") + 1));
      const bool waits =
          all.find("IgnoreEarlyTaps(" + panel) != all.npos || all.find("IgnoreEarlyTaps(*" + panel) != all.npos;
      EXPECT_TRUE(waits || std::ranges::count(others, panel) == 1) << entry.path() << ": " << line;
    }
  }
}

}  // namespace
