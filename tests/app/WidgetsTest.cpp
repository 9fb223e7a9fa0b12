/*
 * Builds small widget trees from markup, changes them through their methods or by clicks, and
 * compares the sprites, labels and positions that result. Several tests apply a series of values
 * to one widget, so a step also checks what the steps before it left behind. Where a widget
 * animates, frames must run before the result can be read.
 */
#include "app/panels/UIButtonBase.h"
#include "app/widgets/ProgressBars.h"
#include "app/widgets/UICover.h"
#include "app/widgets/UIFlip.h"
#include "app/widgets/UIPriceItem.h"
#include "tests/support/OnScene.h"

namespace {

// Is a Listener itself, so that a test can subscribe to a widget's events with a plain call of
// Listen.
class WidgetsTest : public OnScene, public Listener {};

TEST_F(WidgetsTest, ABadgeGrowsWithItsNumber) {
  UINums& badge = *Build(R"(<UINums><Sprite Name="UISpriteBG" SpriteName="Common/Badge" Width="30"/>
                                    <Label Name="UILabelNUms"/></UINums>)")
                       .Get<UINums>();
  const Sprite& back = *badge.Object().Child("UISpriteBG")->Get<Sprite>();
  EXPECT_FALSE(IsShown("UILabelNUms"));
  // The order matters, as all rows use the same badge. 12 widens it from 30 to 44, and it stays at
  // 44 when 0 hides the label and when 7 needs less room again.
  const std::pair<int, int> widths[] = {{7, 30}, {12, 44}, {0, 44}, {7, 44}, {123, 64}};
  for (const auto& [nums, width] : widths) {
    badge.UpdateNums(nums);
    EXPECT_EQ(Read("UILabelNUms"), nums > 0 ? std::to_string(nums) : "(hidden)");
    EXPECT_EQ(back.Width(), width);
  }
}

TEST_F(WidgetsTest, PricesShowMissingGoodsInRed) {
  Common::LoadTablesIfNeeded();
  UIPriceItem& item = *Build(R"(<UIPriceItem><Sprite Name="UISpriteIcon"/><Label Name="UILabelNums"/></UIPriceItem>)")
                           .Get<UIPriceItem>();
  // If `currents` is below `needs`, the red covers the current number when that is shown,
  // otherwise the needed one. A current number of -1 turns the comparison off, and a need of -1
  // gives question marks.
  const struct {
    int needs, currents;
    bool show_current;
    const char* text;
  } cases[] = {{10, 3, true, "[ff8080]3[-]/10"},
               {10, 12, true, "12/10"},
               {10, 3, false, "[ff8080]10[-]"},
               {10, -1, false, "10"},
               {-1, 3, true, "???"}};
  for (const auto& each : cases) {
    item.Create({4, each.needs}, {.Currents = each.currents, .ShowCurrent = each.show_current});
    EXPECT_EQ(SceneObject::Find("UILabelNums")->Get<Label>()->Text(), each.text);
  }
  EXPECT_EQ(SceneObject::Find("UISpriteIcon")->Get<Sprite>()->SpriteName(), "Money");
}

TEST_F(WidgetsTest, APointBarDrawsOnePointForEachUnitOfItsValue) {
  Templates::Declare("UI/Point", R"(<Sprite SpriteName="Common/White" Width="10" Height="10"/>)");
  ProgressBarAddPoint& bar = *Build(R"(
    <ProgressBarAddPoint max="5" SpriteFgLeft="UI/Point" PrefabFg="UI/Point" SpriteFgRight="UI/Point"
                         colorStart="#000000" colorEnd="#ffffff" BackGround=""/>)")
                                  .Get<ProgressBarAddPoint>();
  const auto count = [&] {
    Frame();
    return bar.Object().ChildCount();
  };
  // The maximum is 5, so 6 is out of range and draws no points at all, rather than a full bar. The
  // 2 after it shows that the bar recovers.
  for (const auto& [value, points] : {std::pair{5, 5}, {6, 0}, {2, 2}, {0, 0}}) {
    bar.SetMyValue(value);
    EXPECT_EQ(count(), points);
  }
  // Two red points and one green one make three, although the maximum is 6. The last has index 2
  // and stands at x = 20, after two points of width 10.
  bar.CreateMode2({{1, 0, 0}, {0, 1, 0}}, {2, 1}, 6);
  EXPECT_EQ(count(), 3u);
  EXPECT_EQ(bar.Object().Child(2)->Get<Sprite>()->Color(), (Color{0, 1, 0}));
  EXPECT_EQ(bar.Object().Child(2)->Position.x, 20);
}

TEST_F(WidgetsTest, AFlippedObjectIsMirroredButItsTextStaysReadable) {
  UIFlip& flip = *Build(R"(
    <UIFlip Position="100,0"><Sprite Name="Back" SpriteName="Common/Bubble" Width="60" Height="40" Pivot="Left" Position="10,0"/>
      <Label Name="Words" Text="hello" Width="50" Pivot="Left" Position="20,0"/></UIFlip>)")
                      .Get<UIFlip>();
  const SceneObject &back = *SceneObject::Find("Back"), &words = *SceneObject::Find("Words");
  // The second round shows that setting the same flip again does not mirror the object back. The
  // sprite spans 10 to 70 from its left pivot, so its mirror image spans -70 to -10, measured from
  // the flipped object.
  for (int i = 0; i < 2; ++i) {
    flip.SetFlip(true);
    EXPECT_EQ(flip.Object().Position.x, -100);
    const Rect area = Widget::BoundsOf(flip.Object());
    EXPECT_EQ(area.x, -70);
    EXPECT_EQ(area.width, 60);
    EXPECT_EQ(back.Scale.x, -1);
    EXPECT_EQ(words.Scale.x, 1);
  }
  flip.SetFlip(false);
  EXPECT_EQ(flip.Object().Position.x, 100);
  // Turning the flip off moves the object back, but the sprite keeps its mirrored scale.
  EXPECT_EQ(back.Scale.x, -1);
}

TEST_F(WidgetsTest, ADisabledButtonStillReportsClicks) {
  UIButtonCheckbox& button = *Build(R"(
    <UIButtonCheckbox.Sprite.Button SpriteName="Common/Slot" CheckedSpriteName="Common/SlotOn" Width="80" Height="80"/>)")
                                  .Get<UIButtonCheckbox>();
  int presses = 0;
  Listen(button.OnPressButton, [&] { ++presses; });
  button.SetEnable(false);
  Click("Built");
  // A single click raises the event twice, yet toggles the checkbox only once.
  EXPECT_EQ(presses, 2);
  EXPECT_TRUE(button.Checked);
  EXPECT_EQ(button.Get<Sprite>()->SpriteName(), "Common/SlotOn");
  Click("Built");
  EXPECT_EQ(button.Get<Sprite>()->SpriteName(), "Common/Slot");
}

TEST_F(WidgetsTest, ACoverIsDestroyedAfterFadingOut) {
  // The Ref becomes false when the cover is destroyed. A plain reference would dangle by the last
  // check.
  const Ref<UICover> cover = Build(R"(
    <UICover TweenAlphaBG="Back"><Sprite.TweenAlpha Name="Back" SpriteName="Common/Mask"/></UICover>)")
                                 .Get<UICover>();
  int finished = 0;
  Listen(cover->OnBGFinished, [&] { ++finished; });
  cover->FadeIn();
  Run(0.6f);
  EXPECT_EQ(finished, 1);
  cover->FadeOut();
  Run(0.7f);
  // Both fades report through the same event, and the one that fades out does so before the cover
  // is gone.
  EXPECT_EQ(finished, 2);
  EXPECT_FALSE(cover);
}

TEST_F(WidgetsTest, ALowBarBlinks) {
  SceneObject& object = Build(R"(
    <ProgressBar.SliderColorGradient StartColor="#ff0000" EndColor="#00ff00">
      <Sprite Name="Fill" SpriteName="Common/BarFill" Width="100" Height="20"/></ProgressBar.SliderColorGradient>)");
  const Sprite& fill = *object.GetBelow<Sprite>();
  object.Get<ProgressBar>()->SetValue(0.2f);
  int white = 0;
  // In whole numbers, this is 63 frames. The gradient from red to green contains no blue, so a
  // white fill can only come from the blinking.
  for (int frame = 0; frame < 45 * 7 / 5; ++frame) {
    Frame();
    white += fill.Color() == Color();
  }
  EXPECT_EQ(white, 2);
  object.Get<ProgressBar>()->SetValue(1);
  Frame();
  EXPECT_EQ(fill.Color(), (Color{0, 1, 0}));
}

}  // namespace
