/*
 * Checks the hand that shows the player which button to tap or where to drag. The GuideHand tests
 * build small panels from templates, point the hand at a button and read from Clicked which button
 * a tap has reached. The tests of TheGuide enter a tribe instead and use the real screens. Time
 * passes only through calls such as Frame and Run, so each check comes after enough of it for the
 * hand to react.
 */
#include "app/panels/UIManager.h"
#include "missions/guide/Hints.h"
#include "missions/guide/UIHelpIndicator.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Camera.h"
#include "tests/support/OnMission.h"
#include "tests/support/OnScene.h"
#include "world/DragController.h"

namespace {

class GuideHand : public OnScene {
 protected:
  // Shows the objects of this template. From then on, Clicked is the name of the last button that was clicked.
  void ShowObjects(const std::string& xml) {
    CreateFrom(Templates::Declare("Shown", xml), Common::Instance->UILayer());
    Frame();
    // Goes through the whole layer, but only once: buttons that are created later do not set
    // Clicked.
    for (Button* each : Common::Instance->UILayer()->AllBelow<Button>()) {
      m_listener.Listen(each->OnClick, [this, each] { Clicked = each->Object().Name(); });
    }
  }
  // The buttons reach from -280 to -120 and from 120 to 280, so a tap on one cannot hit the other.
  void ShowTwoButtons() {
    ShowObjects(R"(<Panel>
      <Sprite.Button Name="Wanted" Position="-200,0" SpriteName="Common/Row" Width="160" Height="90"/>
      <Sprite.Button Name="Other" Position="200,0" SpriteName="Common/Row" Width="160" Height="90"/></Panel>)");
  }
  static void Point(const std::string& name, bool covering) {
    Common::ShowUIPointer(Hand::Find(name)->Get<Button>(), {.Mask = covering});
    Run(1);
  }
  // Two opposite corners are enough, because both the hand's area and the screen are upright
  // rectangles. The hand must not be inside a scroll view either, which could clip it although it
  // is on the screen.
  static bool IsHandFullyVisible() {
    const SceneObject& hand = *Hand::Find("UISpriteHand");
    const Rect area = hand.WorldPlacement().Around(hand.Get<Sprite>()->Bounds());
    const Rect screen{0, 0, Screen::Pixels().x, Screen::Pixels().y};
    return screen.Contains(Camera::ToPixels({area.x, area.y, 0})) &&
           screen.Contains(Camera::ToPixels({area.x + area.width, area.y + area.height, 0})) &&
           !hand.GetAbove<ScrollView>();
  }

  std::string Clicked;

 private:
  Listener m_listener;
};

TEST_F(GuideHand, FreesTheScreenWhenItsButtonIsHiddenDisabledOrGone) {
  const std::function<void(SceneObject&)> changes[] = {
      [](SceneObject& button) { button.Show(false); },
      [](SceneObject& button) { SetEnabled(button.Get<Button>(), false); },
      [](SceneObject& button) { button.Destroy(); }};
  // Each round needs its own panel, because the change spoils the button for the next one.
  for (const auto& change : changes) {
    ShowTwoButtons();
    Point("Wanted", true);
    // A text that is not empty means that the tap did not get through to the button.
    EXPECT_NE(Hand::Click("Other"), "");
    change(*Hand::Find("Wanted"));
    Run(0.1f);
    EXPECT_FALSE(Common::IsPointerCovering);
    Click("Other");
    // Finds the panel through the other button, since the wanted one may be destroyed by now.
    Hand::Find("Other")->Parent()->Destroy();
    Frame();
  }
}

TEST_F(GuideHand, DisappearsWhenItsButtonHidesItselfOnTheTap) {
  ShowTwoButtons();
  SceneObject& button = *Hand::Find("Wanted");
  Listener listener;
  // Comes in addition to the handler from ShowObjects, so the button is hidden while its own click
  // is being handled.
  listener.Listen(button.Get<Button>()->OnClick, [&button] { button.Show(false); });
  Point("Wanted", false);
  Hand::Touch("Fingertip");
  Frame();
  EXPECT_FALSE(Common::CurIndicator());
}

TEST_F(GuideHand, CoversItsLastButtonWhenItPointsAtAnother) {
  ShowTwoButtons();
  Point("Wanted", true);
  // The first hand is not closed before this, so the cover has to move from one button to the
  // other.
  Point("Other", true);
  EXPECT_NE(Hand::Click("Wanted"), "");
  Hand::Touch("Fingertip");
  EXPECT_EQ(Clicked, "Other");
}

// The guide hand has to stay on the screen and on its button: in corners, on a button that is half hidden in a list,
// and after the player has scrolled that list.
TEST_F(GuideHand, IsFullyVisibleAndOnItsTargetInCornersAndScrolledLists) {
  for (const int width : {1024, 1792}) {
    Screen::Open({.Width = width, .Height = 768, .OpensWindow = false});
    // The origin is the centre of the screen. A button of 72 units reaches 36 from its middle,
    // which leaves 4 units to each edge of its corner.
    const Vec2 corner = Screen::Units() * 0.5f - Vec2{40, 40};
    // In a centred clip area, x from -150 to 150 is visible. HalfSeen reaches from 75 to 265, so
    // 75 of its 190 units show, and Last gives the list something to scroll.
    ShowObjects(FormatText(R"(<Panel Name="Board">
      <Sprite.Button Name="Low" Position="{0},-{1}" SpriteName="Common/Row" Width="72" Height="72"/>
      <Sprite.Button Name="High" Position="-{0},{1}" SpriteName="Common/Row" Width="72" Height="72"/>
      <ScrollView.Panel Name="List" ClipSize="300,100" Axis="Horizontal">
        <Sprite.Button Name="First" Position="-50,0" SpriteName="Common/Row" Width="190" Height="90"/>
        <Sprite.Button Name="HalfSeen" Position="170,0" SpriteName="Common/Row" Width="190" Height="90"/>
        <Sprite.Button Name="Last" Position="390,0" SpriteName="Common/Row" Width="190" Height="90"/>
      </ScrollView.Panel></Panel>)",
                           ToInt(corner.x), ToInt(corner.y)));
    for (const std::string target : {"Low", "High", "HalfSeen"}) {
      for (const bool covering : {true, false}) {
        Point(target, covering);
        // Scrolls only under a hand that does not cover, as the other kind would block the drag.
        // This is the last case for a width, so no other case meets the moved list.
        if (target == "HalfSeen" && !covering) {
          Drag("First", {-60, 0});
          Run(2);
        }
        EXPECT_TRUE(IsHandFullyVisible()) << target << " in " << width;
        // Otherwise the name from the round before could pass for a click in this one.
        Clicked.clear();
        Hand::Touch("Fingertip");
        EXPECT_EQ(Clicked, target) << width;
        Frame();
        EXPECT_FALSE(Common::CurIndicator());
      }
    }
    Hand::Find("Board")->Destroy();
    Frame();
  }
}

TEST_F(GuideHand, OfAFocusMaskTapsForThePlayerUnlessThePlayerHasToDrag) {
  ShowTwoButtons();
  // The drag mask comes first: Clicked is still empty then, and would keep "Wanted" if the order
  // were reversed.
  for (const bool is_drag : {true, false}) {
    UIMask* mask = UIManager::Replace<UIMask>({.Template = "UIMaskFocus"}, "Want", true);
    mask->IsDragMask = is_drag;
    Run(2);
    EXPECT_EQ(Clicked, is_drag ? "" : "Wanted");
    EXPECT_NE(Hand::Click("Other"), "");
  }
  UIManager::Close<UIMask>();
  Frame();
  Click("Other");
  // The mask must not leave its button enlarged or shrunk.
  EXPECT_EQ(Hand::Find("Wanted")->Scale.x, 1);
}

TEST_F(GuideHand, OfADragHintRepeatsItsMovementUntilThePlayerTouchesTheWorld) {
  const Ref<SceneObject> hint = Common::ShowDragIndicator(Common::Instance->UILayer(), {-100, 0, 0}, {100, 0, 0});
  const SceneObject& hand = hint->GetBelow<TweenPosition>()->Object();
  int slides = 0;
  for (float time = 0, last = -100; time < 6; time += 0.05f) {
    Frame(0.05f);
    // Counts the frames in which the hand passes the middle from left to right. A step from -5 to
    // 10 counts, but one from 10 to 25 does not, nor does the way back to -100.
    slides += std::exchange(last, hand.Position.x) <= 0 && hand.Position.x > 0;
  }
  EXPECT_GE(slides, 2);
  DragController::OnDragControlClick(nullptr);
  Frame();
  EXPECT_FALSE(hint);
}

using TheGuide = OnMission;

TEST_F(TheGuide, TheBackKeyDoesNothingWhileACoveringHandIsShown) {
  Enter("young");
  Click("BtnOption");
  Run(0.5f);
  Common::ShowUIPointer(Hand::Find("UIBtnSound")->Get<Button>(), {.Mask = true});
  AwaitHand();
  Back();
  Run(0.5f);
  EXPECT_TRUE(IsShown("UIBtnSound"));
  Common::CloseUIPointer();
  Click("UIBtnClose");
  Run(1);

  // Now without an open panel: before, the key must not close the options, and here it must not
  // open anything with a close button.
  Common::ShowUIPointer(Hand::Find("BtnOption")->Get<Button>(), {.Mask = true});
  AwaitHand();
  Back();
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIBtnClose"));
}

TEST_F(TheGuide, ShowsNoHandAboveGradeTen) {
  Enter("grown");
  EXPECT_FALSE(Common::ShowUIPointer(Hand::Find("BtnMap")->Get<Button>(), {.Mask = true}));
  Run(1);
  // Also shows that no invisible cover was left behind.
  Click("BtnOption");
}

TEST_F(TheGuide, ADialogNamesTheChiefAndATapCompletesTheLineBeforeTheNextOne) {
  Enter("young");
  // Has to be set before the dialog opens, because its first line contains the name.
  Tribe().MasterAvatarInst()->Name = "浪花";
  Common::ShowGodDialog(201);
  Run(0.4f);
  EXPECT_FALSE(IsShown("UIGodDialog/UILabelTips"));
  Hand::Touch("UIGodDialog/UILabelWords");
  Frame();
  Snap("Dialog");
  EXPECT_EQ(Read("UIGodDialog/UILabelWords"), "赢啦！浪花，大家都说要跟着你重建部落。 ");
  EXPECT_TRUE(IsShown("UIGodDialog/UILabelTips"));
  Hand::Touch("UIGodDialog/UILabelWords");
  // Long enough for the second line to be written out, so that the next touch closes the dialog
  // instead of completing the line.
  Run(3);
  EXPECT_TRUE(Read("UIGodDialog/UILabelWords").starts_with("先把伐木场"));
  Hand::Touch("UIGodDialog/UILabelWords");
  Frame();
  EXPECT_FALSE(IsShown("UIGodDialog"));
}

}  // namespace
