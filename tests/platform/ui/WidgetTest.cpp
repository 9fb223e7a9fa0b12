/*
 * Checks the widgets of the interface by building objects from markup, then touching, typing or
 * playing frames, and comparing what was drawn, shown or counted. Two components registered for
 * use in markup help with that: Mark writes its name to a static list when it is drawn, which
 * Draw() collects for one frame, and Counter is a target for event bindings. Clicks counts events
 * for listeners attached in code. Touches, typing and the clipboard are reached through static
 * calls, so each step of a test builds on the state that the steps before it left.
 */
#include <cmath>
#include <limits>

#include "platform/draw/Screen.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/HandClock.h"
#include "tests/support/Play.h"

using Lines = std::vector<std::string>;

// A drawable object that records its name when it is drawn. If its opacity is not 100 %, it records that, too.
class Mark : public Drawable {
 public:
  // Shared by all marks and filled by any frame, so tests read it through Draw(), which empties it
  // before and after.
  static inline Lines Drawn;
  // 0 stands for no order of its own: the mark then gets the one that Drawable derives from its
  // panel.
  int Order = 0;

  int DrawOrder(const Panel* panel) const override { return Order ? Order : Drawable::DrawOrder(panel); }
  Rect Bounds() const override { return {-5, -5, 10, 10}; }

 private:
  void Draw(Canvas&, const Placement&, const Paint& paint) const override {
    // Rounded, because an opacity from a colour byte is not exact: 0x80 is 128/255, and half of
    // that is 0.25098, recorded as 25%.
    const int percent = static_cast<int>(std::lround(paint.Multiply.a * 100));
    Drawn.push_back(Object().Name() + (percent == 100 ? "" : " " + std::to_string(percent) + "%"));
  }
  FIELDS(Mark, Order)
};
COMPONENT(Mark)

class Counter : public Component {
 public:
  int Clicks = 0, Presses = 0;

 private:
  // Adds 1 if the sender is the object named "Buy" and 0 otherwise, so the count also proves that
  // the right sender was passed.
  void OnClick(SceneObject* sender) { Clicks += sender->Name() == "Buy"; }
  void OnPress(bool pressed) { Presses += pressed; }
  OPERATIONS(Counter, OnClick, OnPress)
};
COMPONENT(Counter)

namespace {

class Widgets : public Play {
 protected:
  // Plays a frame and returns the names of the marks in the order in which they were drawn.
  static Lines Draw() {
    // Frames played since the last call, for example by a click, may have left names here.
    Mark::Drawn.clear();
    Frame();
    return std::exchange(Mark::Drawn, {});
  }
};

TEST_F(Widgets, AreDrawnInTheOrderOfPanelsDistanceAndDepth) {
  SceneObject& built = Build(R"(
    <Object>
      <Panel Name="Top" Depth="7"><Mark Name="top"/><Panel><Mark Name="in top"/></Panel></Panel>
      <Panel Name="Bottom" Depth="-1"><Mark Name="bottom"/></Panel>
      <Mark Name="model behind" Order="2800"/>
      <Mark Name="near" Position="0,0,-5"/><Mark Name="far" Position="0,0,5"/>
      <Mark Name="model between" Order="3002"/>
      <Mark Name="off screen" Position="2000,0"/><Mark Name="hidden" Shown="false"/><Mark Name="off" On="false"/>
    </Object>)");
  // The last three marks of the template must be missing: one is out of view, one is not shown and
  // one is switched off.
  EXPECT_EQ(Draw(), Lines({"model behind", "far", "near", "bottom", "model between", "top", "in top"}));
  Panel& top = *built.Child("Top")->Get<Panel>();
  Panel& bottom = *built.Child("Bottom")->Get<Panel>();
  EXPECT_EQ(bottom.DrawOrder(), 3001);
  EXPECT_EQ(top.DrawOrder(), 3005);
  // Both depths are now 7. Draw orders follow the rank of a panel, not its depth as a number:
  // "top" falls below 3002 and is drawn before "model between", while the panel inside it stays
  // above.
  bottom.SetDepth(7);
  EXPECT_EQ(Draw(), Lines({"model behind", "far", "near", "top", "model between", "in top", "bottom"})) << "the newer";
  bottom.PlaceBelow(top);
  EXPECT_EQ(Draw(), Lines({"model behind", "far", "near", "bottom", "model between", "top", "in top"}));
}

TEST_F(Widgets, TheOpacityOfAWidgetOrPanelAffectsAllBelow) {
  SceneObject& built = Build(R"(
    <Panel Alpha="0.5">
      <Sprite.Mark Name="card" Width="10" Height="10" Color="#ffffff80"><Mark Name="icon"/></Sprite.Mark>
      <Mark Name="other"/>
    </Panel>)");
  // The sprite's own opacity applies to its children, not to the mark on the same object: "card"
  // has the panel's 0.5, "icon" has 0.5 * 128/255.
  EXPECT_EQ(Draw(), Lines({"card 50%", "icon 25%", "other 50%"}));
  // At zero opacity the child is skipped altogether rather than drawn with 0%.
  built.Child("card")->Get<Sprite>()->SetAlpha(0);
  EXPECT_EQ(Draw(), Lines({"card 50%", "other 50%"}));
}

TEST_F(Widgets, OutsideOfAnyClipAreaAreNotDrawn) {
  // The areas are centred on their panels and reach 50 to each side. The last mark is at 40 + 30 =
  // 70 from the outer centre: within the inner area, which ends at 90, but beyond the outer one. A
  // nested panel must therefore respect the areas above it, too.
  Build(R"(
    <Panel ClipSize="100,100">
      <Mark Name="inside"/><Mark Name="outside" Position="80,0"/>
      <Panel Position="40,0" ClipSize="100,100"><Mark Name="outside both" Position="30,0"/></Panel>
    </Panel>)");
  EXPECT_EQ(Draw(), Lines({"inside"}));
}

TEST_F(Widgets, ALabelIsMeasuredAsSoonAsItsTextIsSet) {
  Label& label = *Build("<Label Text='部落'/>").Get<Label>();
  const int width = label.Width(), height = label.Height();
  // No frame is played between setting a text and reading its size, so the measuring can't wait
  // for the next one.
  label.SetText("部落部落");
  EXPECT_NEAR(label.Width(), 2 * width, 2);
  // Colour tags take no space and are not among the letters.
  label.SetText("[d9553f]部落[-]");
  EXPECT_EQ(label.Width(), width);
  EXPECT_EQ(label.Letters(), "部落");
  label.SetText("{0}/{1} {2}", 3, 2.5f, "箱");
  EXPECT_EQ(label.Text(), "3/2.5 箱");
  // The outer brackets belong to the format, the inner tags to the argument. Escaped, they remain
  // visible letters instead of colouring the text.
  label.SetText("来自[{0}]", EscapeMarkup("[ff0000]坏人[-]"));
  EXPECT_EQ(label.Letters(), "来自[[ff0000]坏人[-]]");
  // This width has room for four letters, so six need a second line. A width of 0 removes the
  // limit, and the same text fits on one line again.
  label.SetWidth(static_cast<float>(2 * width));
  label.SetText("部落部落部落");
  EXPECT_EQ(label.Width(), 2 * width);
  EXPECT_NEAR(label.Height(), 2 * height, 2);
  label.SetWidth(0);
  EXPECT_NEAR(label.Height(), height, 1);
}

TEST_F(Widgets, ALabelShowsTheTextOfItsKeyUntilItGetsAnother) {
  Label& label = *Build("<Label Key='LoadingScene'/>").Get<Label>();
  EXPECT_EQ(Read("Built"), "正在加载");
  label.SetText(5);
  EXPECT_EQ(Read("Built"), "5");
}

TEST_F(Widgets, SizesAreWholeAndNeverNegative) {
  Sprite& sprite = *Build("<Sprite AtlasName='Common' SpriteName='White'/>").Get<Sprite>();
  EXPECT_EQ(sprite.Width(), 8) << "the width of the picture, until another is set";
  // Fractions are cut off, not rounded. NaN needs its own case because it fails every comparison
  // with a limit, and converting it to int is undefined.
  constexpr struct {
    float Set;
    int Holds;
  } Cases[] = {{10.9f, 10}, {0, 0}, {-3, 0}, {std::numeric_limits<float>::quiet_NaN(), 0}};
  for (const auto& each : Cases) {
    sprite.SetWidth(each.Set);
    EXPECT_EQ(sprite.Width(), each.Holds);
  }
  sprite.SetSprite("Nothing");
  sprite.TakeNaturalSize();
  EXPECT_EQ(sprite.Height(), 0);
  // Nothing is compared here: the frame just has to get by with a sprite that has no picture.
  Frame();
}

TEST_F(Widgets, ANewPivotLeavesTheWidgetWhereItIs) {
  SceneObject& object =
      *Build("<Object><Sprite Position='100,50' Scale='2' Width='30' Height='20'/></Object>").Child(std::size_t{0});
  // Scaled by 2, the sprite measures 60 by 40 around (100, 50). Its top right corner is thus at
  // (130, 70) and the middle of its left edge at (70, 50), and the position moves there.
  object.Get<Sprite>()->SetPivot(Anchor::TopRight);
  EXPECT_EQ(object.Position, Vec3(130, 70, 0));
  object.Get<Sprite>()->SetPivot(Anchor::Left);
  EXPECT_EQ(object.Position, Vec3(70, 50, 0));
}

class Clicks : public Listener {
 public:
  int Count = 0;
  void Add() { ++Count; }
};

TEST_F(Widgets, AButtonRaisesOnClickForTheListenersItHas) {
  SceneObject& built = Build("<Sprite.Button Name='Buy' Width='90' Height='40'/>");
  Button& button = *built.Get<Button>();
  Clicks lasting, once, alone;
  lasting.Listen(button.OnClick, &Clicks::Add);
  once.ListenOnce(button.OnClick, &Clicks::Add);
  // Adding the same handler once more must not make it run twice: the count is 1 after two clicks.
  once.ListenOnce(button.OnClick, &Clicks::Add);
  Click("Buy");
  Click("Buy");
  EXPECT_EQ(lasting.Count, 2);
  EXPECT_EQ(once.Count, 1);
  // Removes the handler of "lasting" as well, whose count therefore stays at 2. Current() names
  // the button while its handlers run and is null afterwards.
  alone.ReplaceListeners(button.OnClick, [&] {
    alone.Add();
    EXPECT_EQ(Button::Current(), &button);
  });
  Click("Buy");
  EXPECT_EQ(lasting.Count, 2);
  EXPECT_EQ(alone.Count, 1);
  EXPECT_EQ(Button::Current(), nullptr);
  button.SetOn(false);
  Click("Buy");
  EXPECT_EQ(alone.Count, 1) << "switched off";
}

TEST_F(Widgets, ATemplateBindsEventsToOperationsUntilTheyAreReplaced) {
  SceneObject& built = Build(
      "<Counter><Sprite.Button Name='Buy' Width='90' Height='40' OnClick='OnClick' OnPress='OnPress'/></Counter>");
  const Counter& counter = *built.Get<Counter>();
  Button& button = *built.Child("Buy")->Get<Button>();
  Click("Buy");
  EXPECT_EQ(counter.Clicks, 1);
  EXPECT_EQ(counter.Presses, 1);
  Clicks clicks;
  // Replaces the binding from the template, but for this event alone: OnPress still reaches the
  // counter, whose presses go on to 2.
  clicks.ReplaceListeners(button.OnClick, &Clicks::Add);
  Click("Buy");
  EXPECT_EQ(counter.Clicks, 1);
  EXPECT_EQ(counter.Presses, 2);
  EXPECT_EQ(clicks.Count, 1);
  EXPECT_EQ(Logged(), Lines());
}

TEST_F(Widgets, AButtonShowsThePictureOfItsStateAndThenTheNormalOneAgain) {
  SceneObject& built = Build(
      "<Sprite.Button Name='Buy' AtlasName='Common' SpriteName='Button' PressedSprite='ButtonOn'"
      " DisabledSprite='ButtonGrey'/>");
  const Sprite& sprite = *built.Get<Sprite>();
  Button& button = *built.Get<Button>();
  Press("Buy");
  EXPECT_EQ(sprite.SpriteName(), "ButtonOn");
  // The normal picture is kept apart from the one on display, so that releasing the button can
  // restore it.
  EXPECT_EQ(button.NormalSprite(), "Button");
  Release("Buy");
  EXPECT_EQ(sprite.SpriteName(), "Button");
  button.SetEnabled(false);
  // While the button is disabled, the new picture is merely remembered. It appears when the button
  // is enabled again.
  button.SetNormalSprite("ButtonGold");
  EXPECT_EQ(sprite.SpriteName(), "ButtonGrey");
  button.SetEnabled(true);
  EXPECT_EQ(sprite.SpriteName(), "ButtonGold");
}

TEST_F(Widgets, AProgressBarStaysWithinItsLimits) {
  SceneObject& built = Build("<ProgressBar><Sprite Name='Fill' Width='200' Height='10'/></ProgressBar>");
  ProgressBar& bar = *built.Get<ProgressBar>();
  // The width given in the template, 200, stands for a full bar, so 0.25 makes 50. Values beyond
  // the limits are moved to the nearest one, and NaN counts as 0.
  constexpr struct {
    float Set, Holds;
    int Width;
  } Cases[] = {{0.25f, 0.25f, 50}, {7, 1, 200}, {-1, 0, 0}, {std::numeric_limits<float>::quiet_NaN(), 0, 0}};
  for (const auto& each : Cases) {
    bar.SetValue(each.Set);
    EXPECT_EQ(bar.Value(), each.Holds);
    EXPECT_EQ(bar.FillSprite()->Width(), each.Width);
  }
}

TEST_F(Widgets, ASliderFollowsTheFinger) {
  SceneObject& built =
      Build("<Slider.BoxCollider Name='Volume' Size='200,40'><Object Name='Thumb'/></Slider.BoxCollider>");
  const Slider& slider = *built.Get<Slider>();
  Press("Volume");
  EXPECT_NEAR(slider.Value(), 0.5f, 0.01f);
  Release("Volume");
  // The drag ends 50 to the right of the middle of a 200 wide area: (100 + 50) / 200 = 0.75. The
  // thumb is placed relative to that middle.
  Drag("Volume", {50, 0});
  EXPECT_NEAR(slider.Value(), 0.75f, 0.01f);
  EXPECT_NEAR(built.Child("Thumb")->Position.x, 50, 1);
}

TEST_F(Widgets, AGridArrangesItsShownChildrenInCells) {
  SceneObject& built = Build(
      "<Grid CellWidth='100' CellHeight='50' PerLine='2'><Object/><Object Shown='false'/><Object/><Object/></Grid>");
  Grid& grid = *built.Get<Grid>();
  built.Child(std::size_t{0})->Destroy();
  SceneObject::Create("New", &built);
  grid.Reposition();
  // The destroyed child has already left the list, so index 0 is the hidden one, which takes up no
  // cell. The other three fill a row of two and start the next, 50 further down.
  const std::vector<SceneObject*> children = built.Children();
  EXPECT_EQ(children[1]->Position, Vec3(0, 0, 0));
  EXPECT_EQ(children[2]->Position, Vec3(100, 0, 0));
  EXPECT_EQ(children[3]->Position, Vec3(0, -50, 0));
  // Without Auto, hiding a child leaves the others where they are until Reposition() is called.
  children[1]->Show(false);
  EXPECT_EQ(children[2]->Position, Vec3(100, 0, 0));
  grid.Auto = true;
  // Setting Auto moves nothing in itself. Showing and hiding a child requests a new arrangement,
  // which is in place after the next frame.
  children[0]->Show(true);
  children[0]->Show(false);
  Frame();
  EXPECT_EQ(children[2]->Position, Vec3(0, 0, 0));
}

TEST_F(Widgets, ATextFieldTakesWhatThePlayerTypes) {
  TextInput& field =
      *Build("<TextInput Name='Tribe' Width='300' Height='50' Limit='5' DefaultText='name'/>").Get<TextInput>();
  Clicks changes, submits;
  changes.Listen(field.OnChange, &Clicks::Add);
  submits.Listen(field.OnSubmit, &Clicks::Add);
  EXPECT_EQ(Read("Tribe"), "name");
  const auto key = [](KeyCode code) { Touches::Handle({.What = InputEvent::Kind::Key, .Key = code}); };
  // The line break is dropped. 太, 阳 and 部 take one unit each and the emoji two, which makes five,
  // so 落 no longer fits.
  Type("Tribe", "太阳\n😀部落");
  EXPECT_EQ(field.Value(), "太阳😀部") << "the limit is five UTF-16 units, and one of the letters has two";
  key(KeyCode::Left);
  // Deletes the whole emoji to the left of the caret, not half of its pair of units.
  key(KeyCode::Backspace);
  EXPECT_EQ(field.Value(), "太阳部");
  Touches::Handle({.What = InputEvent::Kind::Compose, .Text = "gu"});
  EXPECT_EQ(Read("Tribe"), "太阳gu部");
  Touches::Handle({.What = InputEvent::Kind::Text, .Text = "谷"});
  EXPECT_EQ(Read("Tribe"), "太阳谷部");
  key(KeyCode::SelectAll);
  key(KeyCode::Cut);
  EXPECT_EQ(field.Value(), "");
  key(KeyCode::Paste);
  // The first paste restores four letters, so the second has room for just one.
  key(KeyCode::Paste);
  EXPECT_EQ(field.Value(), "太阳谷部太");
  key(KeyCode::Enter);
  EXPECT_EQ(submits.Count, 1);
  // One change each for the typed text, the deletion, 谷, the cut and both pastes. Moving the
  // caret, composing and selecting don't count.
  EXPECT_EQ(changes.Count, 6);
  field.SetValue("号");
  // Setting the value it already has raises no event.
  field.SetValue("号");
  EXPECT_EQ(changes.Count, 7);
}

void Compose(std::string_view text) { Touches::Handle({.What = InputEvent::Kind::Compose, .Text = std::string(text)}); }

TEST_F(Widgets, AComposedTextReplacesTheSelectionAndIsKeptWhenTypingEnds) {
  Build(
      "<Object><TextInput Name='Name' Width='300' Height='50' Value='old'/>"
      "<TextInput Name='Other' Width='300' Height='50' Position='0,100'/></Object>");
  TextInput &name = *Hand::Find("Name")->Get<TextInput>(), &other = *Hand::Find("Other")->Get<TextInput>();
  name.SelectAllAndType();
  Compose("ni hao");
  EXPECT_EQ(Read("Name"), "ni hao");
  // Touching another field ends the typing in this one. The composed text is kept, without the
  // space between its syllables.
  Click("Other");
  EXPECT_EQ(name.Value(), "nihao");
  Compose("hao");
  Touches::Handle({.What = InputEvent::Kind::Leave});
  EXPECT_EQ(other.Value(), "hao") << "another window was touched";
  Compose("bu");
  other.Object().Show(false);
  EXPECT_EQ(other.Value(), "hao");
}

TEST_F(Widgets, KeysAndDoubleClicksSelectWords) {
  TextInput& field = *Build("<TextInput Name='Words' Width='300' Height='50' Value='big 海岛, now'/>").Get<TextInput>();
  const auto selected_by = [&field](KeyCode key, bool shift = true) {
    Touches::Handle({.What = InputEvent::Kind::Key, .Key = key, .WithShift = shift});
    // The selection is given in bytes of the UTF-8 value, as substr expects, unlike the limit of a
    // field, which counts UTF-16 units.
    return field.Value().substr(field.SelectionStart(), field.SelectionEnd() - field.SelectionStart());
  };
  field.StartTyping();
  field.Select(4, 4);
  EXPECT_EQ(selected_by(KeyCode::Right), "海");
  EXPECT_EQ(selected_by(KeyCode::WordRight), "海岛");
  EXPECT_EQ(selected_by(KeyCode::WordRight), "海岛, now");
  EXPECT_EQ(selected_by(KeyCode::WordLeft), "海岛, ");
  // The fixed end of the selection is still at 4, so jumping to the start selects what lies before
  // it.
  EXPECT_EQ(selected_by(KeyCode::Home), "big ");
  // Without Shift, the caret goes to the right end of the selection, 4, instead of one letter on
  // from the start.
  EXPECT_EQ(selected_by(KeyCode::Right, false), "");
  EXPECT_EQ(field.SelectionStart(), 4u) << "the end of the selection";
  const HandClock clock;
  Click("Words");
  HandClock::Run(0.35f);
  Click("Words");
  // The key None changes nothing and serves to read what the double click, with 0.35 seconds
  // between its clicks, has selected.
  EXPECT_EQ(selected_by(KeyCode::None), "now");
}

TEST_F(Widgets, TheBackKeyDoesNothingElseThanLeaveAFieldThatWasTouched) {
  TextInput& field = *Build("<TextInput Name='Name' Width='300' Height='50'/>").Get<TextInput>();
  // After a touch, the back key is used up by leaving the field. If the code began the typing, it
  // leaves the field and is reported by WentBack() as well.
  for (const bool touched : {true, false}) {
    touched ? Click("Name") : field.SelectAllAndType();
    Hand::Back();
    Frame();
    EXPECT_EQ(TextInput::Typing(), nullptr);
    EXPECT_EQ(Touches::WentBack(), !touched);
  }
}

TEST_F(Widgets, APasswordIsNeitherShownNorCopied) {
  Build(
      "<Object><TextInput Name='Password' Width='300' Height='50' Masked='true'/>"
      "<TextInput Name='Other' Width='300' Height='50' Position='0,100'/></Object>");
  // A known text, so that a copy would show.
  Screen::SetClipboardText("before");
  Type("Password", "密码1");
  EXPECT_EQ(Read("Password"), "•••");
  Touches::Handle({.What = InputEvent::Kind::Key, .Key = KeyCode::SelectAll});
  Touches::Handle({.What = InputEvent::Kind::Key, .Key = KeyCode::Copy});
  EXPECT_EQ(Screen::ClipboardText(), "before");
  // Moves the typing to the other field, which then receives the "x".
  Touches::Handle({.What = InputEvent::Kind::Key, .Key = KeyCode::Tab});
  Touches::Handle({.What = InputEvent::Kind::Text, .Text = "x"});
  EXPECT_EQ(Read("Other"), "x");
  // Typing() must not keep pointing to a field that is gone.
  Hand::Find("Other")->Destroy();
  Frame();
  EXPECT_EQ(TextInput::Typing(), nullptr);
}

}  // namespace
