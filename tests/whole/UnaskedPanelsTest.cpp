#include <filesystem>
#include <fstream>

#include "app/Common.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIManager.h"
#include "model/missions/MissionInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/ui/touch/WaitsForHand.h"
#include "tests/support/AtHome.h"
#include "tests/support/Touchscreen.h"

namespace {

// Panels that come up by themselves, maybe under a hand that taps at something else. The walks notice a new one; see
// tests/walks/walk.
class UnaskedPanels : public AtHome {
 protected:
  // Eight times a second, at whatever could close it or answer it.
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

TEST_F(UnaskedPanels, HearNoTapBeforeTheHandHasRested) {
  Enter("grown");
  Listener ear;
  const struct {
    const char* Name;
    bool IsInAnswer;  // to what a finger has asked for, though it wanted something else
    std::function<void()> Come;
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
    {
      const Touches::Echo finger(each.IsInAnswer);
      each.Come();
    }
    Frame();
    const Ref<SceneObject> panel = Hand::Find(each.Name);
    ASSERT_TRUE(panel);
    TapAt(*panel);
    EXPECT_TRUE(panel && WaitsForHand::Holds(*panel));
    Run(0.9f);
    EXPECT_FALSE(panel && WaitsForHand::Holds(*panel));
    if (panel) panel->Destroy();
    Frame();
  }
}

// What is made there without it comes past the rule, so nothing of it may come by itself.
TEST(OpenersOfPanels, AreThoseOfUIManager) {
  const std::string others[] = {
      "app/network/ConnectingDlg.cpp",    "app/network/WarningDlg.cpp",      // without anything to press
      "ui/battle/BattleScreenPanels.cpp",                                    // the result waits on its own
      "ui/home/HomeScreen.cpp",           "ui/home/boards/UIOrderItem.cpp",  // where a finger has asked for it
      "ui/social/messages/UIMailBox.cpp"};
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file()) continue;
    const std::string file = entry.path().lexically_relative("src").string();
    std::ifstream text(entry.path());
    for (std::string line; std::getline(text, line);) {
      const bool is_opener = line.find("UILayer()") != line.npos &&
                             (line.find(".Create(") != line.npos || line.find("CreateFrom(") != line.npos);
      if (is_opener) {
        EXPECT_EQ(std::ranges::count(others, file), 1) << file << ": " << line;
      }
    }
  }
}

}  // namespace
