#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/Requests.h"
#include "platform/model/ClipPlayer.h"
#include "tests/support/AtHome.h"
#include "ui/home/DevelopManager.h"
#include "ui/home/DevelopStep.h"
#include "ui/home/hud/UIBtnDevelop.h"

class DevelopManagerTest : public AtHome, public Listener {
 protected:
  static DevelopManager& Manager() { return *DevelopManager::Instance; }
  static void ToggleButton() { Click("UIBtnDevelop/ObjBtnBG"); }
  // Returns how many improvements of warriors the DevelopManager has recorded so far. It writes several short texts
  // about each improvement, and the first of them ends in ";NEW".
  static long Steps() {
    return std::ranges::count_if(Manager().TipListShowed(), [](const auto& tip) { return tip.ends_with(";NEW"); });
  }
  static std::optional<DevelopStep> NextStep() {
    std::vector<int> kinds;
    return DevelopStep::Find(Tribe(), kinds);
  }
};

// While the DevelopManager is switched on, it improves one warrior after the other, and writes each improvement into a
// log.
TEST_F(DevelopManagerTest, WarriorsAreImprovedOnlyWhileTheButtonIsSwitchedOn) {
  Enter("grown1");
  std::vector<bool> events;
  Listen(DevelopManager::OnChangeDevelop, [&](bool on) { events.push_back(on); });
  Haste = 25;
  Run(5);
  EXPECT_EQ(Steps(), 0);

  const std::string warrior = NextStep()->Warrior->MyData()->Name;
  ToggleButton();
  AwaitShown("UIDevelopTipText/UILabelText");
  Run(0.5f);
  Snap("develop");
  EXPECT_TRUE(Hand::Find("UIBtnDevelop")->GetBelow<ClipPlayer>()->IsPlaying("Walk"));
  EXPECT_TRUE(Read("UIDevelopTipText/UILabelText").starts_with(warrior));
  EXPECT_EQ(Steps(), 1);
  Await([] { return Steps() == 2; });

  ToggleButton();
  ASSERT_TRUE(NextStep());
  Run(25);
  EXPECT_EQ(Steps(), 2);
  EXPECT_EQ(events, (std::vector{true, false}));

  Click("UISpriteLog");
  Run(0.5f);
  Snap("DevelopLog");
  EXPECT_EQ(Hand::Find("UIGridRoot")->ChildCount(), 2u);
  EXPECT_TRUE(Read("UIGridRoot").starts_with(warrior));
}

TEST_F(DevelopManagerTest, NoSpeechBubbleAppearsWhileTheFriendBoardIsOpen) {
  Enter("grown1");
  Haste = 25;
  ToggleButton();
  AwaitShown("UIDevelopTipText");
  Click("BtnFriend");
  Await([] { return Steps() == 2; });
  EXPECT_FALSE(IsShown("UIDevelopTipText"));
  Click("UISNSBoard/UIBtnClose");
  AwaitShown("UIDevelopTipText");
}

TEST_F(DevelopManagerTest, TheServerConfirmsEveryKindOfStep) {
  Enter("grown1");
  sandbox.Tell(FormatText("game give {0} 1000", CommonManager::ExpWaterProductID));
  AwaitReplies();
  int refusals = 0;
  Listen(Requests::OnRequestFailed, [&] { ++refusals; });
  std::set<DevelopStep::Kind> taken;
  for (long steps = 0; taken.size() < 5 && !HasFailure(); ++steps) {
    // Removes the empty slots from each warrior's list of items. The steps must work with such short lists, too.
    for (AvatarInst* each : Tribe().AvatarInstList()) std::erase(each->ProductIDs, 0);
    ASSERT_TRUE(NextStep());
    taken.insert(NextStep()->What);
    Manager().DoAvatarDevelop();
    Manager().DoAvatarDevelop();  // does nothing, because the first request is pending
    AwaitReplies();
    EXPECT_EQ(Steps(), steps + 1);
  }
  EXPECT_EQ(refusals, 0);
}

TEST_F(DevelopManagerTest, TheButtonSwitchesItselfOffAfterTwoRemarksThatNothingIsPossible) {
  Enter("grown1");
  while (NextStep() && !HasFailure()) {
    DevelopTips tips;
    NextStep()->Take(tips);
    AwaitReplies();
  }
  DataBank().AutoDevelopDB.front().LackIntervalTime = 5;
  bool is_on = false;
  Listen(DevelopManager::OnChangeDevelop, [&](bool on) { is_on = on; });
  ToggleButton();
  Haste = 25;
  AwaitShown("UIDevelopTipText");
  Await([&] { return !is_on; });
}
