#include "platform/draw/Screen.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "tests/support/Play.h"
#include "tests/support/Touchscreen.h"

using Lines = std::vector<std::string>;

std::vector<std::string> touch_log;

// Records what happens to its object, such as "a clicked" if its Word is "a". Accepts drags only if TakesDrags is set.
class Probe : public Component {
 public:
  std::string Word;
  bool TakesDrags = false;
  std::function<void()> OnRelease, OnClick;

 private:
  void Pressed(bool pressed) override {
    touch_log.push_back(Word + (pressed ? " pressed" : " released"));
    if (!pressed && OnRelease) OnRelease();
  }
  void Dragged(Vec2 pixels) override {
    if (!TakesDrags) return DeclineDrag();
    touch_log.push_back(Word + " dragged " + std::to_string(static_cast<int>(pixels.x)));
  }
  void Clicked() override {
    touch_log.push_back(Word + " clicked");
    if (OnClick) OnClick();
  }

  FIELDS(Probe, Word, TakesDrags)
};
COMPONENT(Probe)

namespace {

class Touch : public Play {
 protected:
  Touch() { touch_log.clear(); }
  static Lines TakeTouchLog() { return std::exchange(touch_log, {}); }
  static Probe& Find(std::string_view name) { return *Hand::Find(name)->Get<Probe>(); }

  // Sends an event of a finger. The place is given in pixels from the middle of the screen.
  static void Finger(InputEvent::Kind what, Vec2 place, int number = 0) {
    Touches::Handle({.What = what, .Finger = number, .Position = Screen::Pixels() * 0.5f + place});
  }
  static void Down(Vec2 place, int number = 0) { Finger(InputEvent::Kind::Press, place, number); }
  static void Move(Vec2 place, int number = 0) { Finger(InputEvent::Kind::Move, place, number); }
  static void Up(Vec2 place, int number = 0) { Finger(InputEvent::Kind::Release, place, number); }
};

TEST_F(Touch, EachComponentOfAnObjectGetsPressReleaseAndClickInOrder) {
  Build(
      "<Object><Probe.BoxCollider Name='Box' Word='a' Size='100,100'><Component Class='Probe' Word='b'/>"
      "</Probe.BoxCollider></Object>");
  Down({10, 10});
  Move({16, 10});
  Up({16, 10});
  EXPECT_EQ(TakeTouchLog(), Lines({"a pressed", "b pressed", "a released", "b released", "a clicked", "b clicked"}));
  Down({10, 10});
  Up({200, 10});
  EXPECT_EQ(TakeTouchLog(), Lines({"a pressed", "b pressed", "a released", "b released"})) << "lifted elsewhere";
}

TEST_F(Touch, AMovementIsADragOnlyOnObjectsThatAcceptDrags) {
  Build(
      "<Object><Probe.BoxCollider Word='still' Size='100,100'/>"
      "<Probe.BoxCollider Position='200,0' TakesDrags='true' Word='moving' Size='100,100'/></Object>");
  Down({0, 0});
  Move({20, 0});
  Up({20, 0});
  EXPECT_EQ(TakeTouchLog(), Lines({"still pressed", "still released", "still clicked"})) << "a shaky finger";
  Down({200, 0});
  Move({205, 0});
  Move({210, 0});
  Move({211, 0});
  Up({211, 0});
  EXPECT_EQ(TakeTouchLog(), Lines({"moving pressed", "moving dragged 10", "moving dragged 1", "moving released"}));
}

TEST_F(Touch, APressEndsWithoutAClickWhenItsObjectGoesAway) {
  const std::string tree = "<Object><Probe.BoxCollider Name='Box' Word='a' Size='100,100'/></Object>";
  struct {
    const char* What;
    void (*Do)(SceneObject& box);
  } const cases[] = {
      {"hidden", [](SceneObject& box) { box.Show(false); }},
      {"hidden with its parent", [](SceneObject& box) { box.Parent()->Show(false); }},
      {"destroyed", [](SceneObject& box) { box.Destroy(); }},
      {"switched off", [](SceneObject& box) { box.Get<Probe>()->SetOn(false); }},
      {"its collider switched off", [](SceneObject& box) { box.Get<BoxCollider>()->SetOn(false); }},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.What);
    SceneObject& built = Build(tree);
    Down({0, 0});
    each.Do(*built.Child("Box"));
    EXPECT_EQ(TakeTouchLog(), Lines({"a pressed", "a released"}));
    Up({0, 0});
    EXPECT_EQ(TakeTouchLog(), Lines());
    built.Destroy();
    Frame();
  }
}

TEST_F(Touch, AReleaseHandlerCanPreventTheClick) {
  Build("<Probe.BoxCollider Name='Box' Word='a' Size='100,100'/>");
  Find("Box").OnRelease = [] { Hand::Find("Box")->Destroy(); };
  Click("Box");
  EXPECT_EQ(TakeTouchLog(), Lines({"a pressed", "a released"}));
}

TEST_F(Touch, TwoFingersWorkIndependently) {
  Build(
      "<Object><Probe.BoxCollider Word='map' TakesDrags='true' Size='100,100'/>"
      "<Probe.BoxCollider Word='skill' Position='200,0' Size='100,100'/></Object>");
  Down({0, 0}, 0);
  Down({200, 0}, 1);
  EXPECT_EQ(Touches::Count(), 2);
  Move({30, 0}, 0);
  Up({200, 0}, 1);
  Up({30, 0}, 0);
  EXPECT_EQ(TakeTouchLog(), Lines({"map pressed", "skill pressed", "map dragged 30", "skill released", "skill clicked",
                                   "map released"}));
  EXPECT_EQ(Touches::Position(), Screen::Pixels() * 0.5f + Vec2(30, 0));
}

// A PressPad raises events for the presses and drags of any finger on it.
TEST_F(Touch, APressPadRaisesEventsForPressesAndDrags) {
  SceneObject& built = Build("<PressPad Name='Field'><Sprite Width='200' Height='200'/></PressPad>");
  PressPad& pad = *built.Get<PressPad>();
  struct : Listener {
  } listener;
  const Vec2 middle = Screen::Pixels() * 0.5f;
  const auto record = [&](const std::string& what, Vec2 place) {
    touch_log.push_back(what + " " + std::to_string(static_cast<int>(place.x)));
  };
  listener.Listen(pad.OnPress, [&](bool pressed, Vec2 place) { record(pressed ? "down" : "up", place - middle); });
  listener.Listen(pad.OnDrag, [&](Vec2 pixels) { record("by", pixels); });
  Down({50, 0}, 1);
  Move({80, 0}, 1);
  Up({90, 0}, 1);
  EXPECT_EQ(TakeTouchLog(), Lines({"down 50", "by 30", "up 90"}));
}

TEST_F(Touch, WorldEventsAreRaisedOnlyOutsideOfPanels) {
  Build(
      "<Object><BoxCollider Name='House' Size='100,100'/>"
      "<Panel Position='200,0' Depth='1'><BoxCollider Size='100,100'/></Panel></Object>");
  struct World : Listener {
    void Hear(SceneObject* object) { touch_log.push_back("click " + (object ? object->Name() : "nothing")); }
    void HearDrag(SceneObject* object) { touch_log.push_back("drag " + (object ? object->Name() : "nothing")); }
  } world;
  world.Listen(Touches::OnWorldClick, &World::Hear);
  world.Listen(Touches::OnWorldDrag, &World::HearDrag);
  for (float x : {0.0f, 200.0f, 400.0f}) {
    Down({x, 0});
    Up({x, 0});
  }
  EXPECT_EQ(TakeTouchLog(), Lines({"click House", "click nothing"}));
  Down({0, 0});
  Move({0, 20});
  Up({0, 20});
  EXPECT_EQ(TakeTouchLog(), Lines({"drag House"}));
}

TEST_F(Touch, ATapHitsTheObjectThatIsDrawnLast) {
  Build(R"(
    <Object>
      <Panel Name="High" Depth="5"><Label.BoxCollider Name="InHigh" Text="x" Width="99"/></Panel>
      <Panel Name="Low" Depth="2">
        <Label.BoxCollider Name="Deep" Depth="3" Text="x" Width="99"/>
        <Label.BoxCollider Name="Flat" Depth="1" Text="x" Width="99"/>
      </Panel>
      <Label.BoxCollider Name="Outside" Depth="9" Text="x" Width="99"/>
    </Object>)");
  const auto picked = [] {
    SceneObject* object = Touches::Pick(Screen::Pixels() * 0.5f);
    return object ? object->Name() : "nothing";
  };
  for (const char* name : {"InHigh", "Deep", "Flat", "Outside"}) {
    EXPECT_EQ(picked(), name);
    EXPECT_EQ(Hand::Click(name), "");
    if (Hand::Find("Flat") && std::string_view(name) != "Flat") {
      EXPECT_EQ(Hand::Click("Flat"), std::string(name) + " lies over Flat");
    }
    Hand::Find(name)->Show(false);
  }
  EXPECT_EQ(picked(), "nothing");
  EXPECT_EQ(Hand::Click("Flat"), "there is no Flat");
}

TEST_F(Touch, ADisabledButtonIgnoresTapsAndStillCoversOtherObjects) {
  SceneObject& built = Build(
      "<Object><Probe.BoxCollider Word='behind' Size='500,500'/>"
      "<Button.Probe Name='Buy' Word='button'><Label Text='Buy now'/></Button.Probe></Object>");
  Button& button = *built.Child("Buy")->Get<Button>();
  Down({0, 0});
  button.SetEnabled(false);
  EXPECT_EQ(TakeTouchLog(), Lines({"button pressed", "button released"}));
  Up({0, 0});
  Down({0, 0});
  Up({0, 0});
  EXPECT_EQ(TakeTouchLog(), Lines());
  EXPECT_EQ(Hand::Click("Buy"), "Buy is disabled");
  button.SetEnabled(true);
  Click("Buy");
  EXPECT_EQ(TakeTouchLog(), Lines({"button pressed", "button released", "button clicked"}));
}

// Simulates taps on a touchscreen. The game ignores some of them, because the player cannot have seen yet what is under
// the finger (see EarlyTaps).
class DoubleTap : public Touch {
 protected:
  // Two places on the object in the middle of the screen, too far apart to count as the same.
  static constexpr Vec2 Here{376, 200}, Beside{424, 200};
  static void Tap(Vec2 place) { Touchscreen::Tap(place); }
  static void Rest(float seconds) { Touchscreen::Rest(seconds); }
  // Returns the recorded clicks. Forgets all that was recorded.
  static Lines Clicks() {
    Lines clicks = TakeTouchLog();
    std::erase_if(clicks, [](const std::string& each) { return !each.ends_with("clicked"); });
    return clicks;
  }

 private:
  Touchscreen m_screen{{800, 400}};
};

// The object "a" covers "b". The first tap removes "a", so that the next tap can hit "b". But the second tap of a
// double tap must not click "b", unless "a" and "b" are two rows of one list.
TEST_F(DoubleTap, TheSecondTapDoesNotClickAnObjectThatTheFirstHasUncovered) {
  const struct {
    const char *What,  // describes the case
        *Tree;         // contains "b", and "a" in front of it; a click on "a" removes "a"
    bool IsHeard;      // whether the second tap clicks "b"
  } cases[] = {
      {"the next row of the list",
       "<Panel><Probe.BoxCollider Name='Dish12' Word='b' Size='99,99'/>"
       "<Probe.BoxCollider Name='Dish7' Word='a' Size='99,99'/></Panel>",
       true},
      {"another button of the panel",
       "<Panel><Probe.BoxCollider Name='Home' Word='b' Size='99,99'/>"
       "<Probe.BoxCollider Name='Map' Word='a' Size='99,99'/></Panel>",
       false},
      {"the same button of another panel",
       "<Object><Panel><Probe.BoxCollider Name='Close' Word='b' Size='99,99'/></Panel>"
       "<Panel><Probe.BoxCollider Name='Close' Word='a' Size='99,99'/></Panel></Object>",
       false},
      {"the world behind a panel",
       "<Object><Probe.BoxCollider Name='House' Word='b' Size='99,99'/>"
       "<Panel><Probe.BoxCollider Name='Mask' Word='a' Size='99,99'/></Panel></Object>",
       false},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.What);
    SceneObject& built = Build(each.Tree);
    for (Probe* probe : built.AllBelow<Probe>()) {
      if (probe->Word == "a") probe->OnClick = [probe] { probe->Object().Destroy(); };
    }
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines({"a clicked"}));
    Tap(Here);
    EXPECT_EQ(Clicks(), each.IsHeard ? Lines({"b clicked"}) : Lines());
    Tap(Beside);
    EXPECT_EQ(Clicks(), Lines({"b clicked"})) << "a tap of its own";
    built.Destroy();
    Frame();
  }
}

// The player taps a question, which covers a button. Then the Back key closes the question. A quick second tap at the
// same place must not click the button.
TEST_F(DoubleTap, TheSecondTapDoesNotClickAButtonThatTheBackKeyHasUncovered) {
  Build(
      "<Panel><Probe.BoxCollider Name='Map' Word='b' Size='99,99'/>"
      "<Probe.BoxCollider Name='Question' Word='a' Size='99,99'/></Panel>");
  Tap(Here);
  Hand::Back();
  Find("Question").Object().Destroy();
  Frame();
  Tap(Here);
  EXPECT_EQ(Clicks(), Lines({"a clicked"}));
}

TEST_F(DoubleTap, ALateSecondTapCountsAsANewTap) {
  Build(
      "<Panel><Probe.BoxCollider Name='Home' Word='b' Size='99,99'/>"
      "<Probe.BoxCollider Name='Map' Word='a' Size='99,99'/></Panel>");
  Find("Map").OnClick = [] { Find("Map").Object().Destroy(); };
  Tap(Here);
  Rest(EarlyTaps::DoubleTap);
  Tap(Here);
  EXPECT_EQ(Clicks(), Lines({"a clicked", "b clicked"}));
}

// The first tap closes a question, and the player can then type into a text field. A tap beside this text field would
// end the typing. But if the player simply goes on tapping where the question was, these taps are ignored for up to two
// seconds: in a panel, they count as parts of one slow double tap.
TEST_F(DoubleTap, SlowTapsInAPanelCountAsOneDoubleTapForTwoSeconds) {
  constexpr float Pause = 0.3f, LongestSeries = 2;
  Build(
      "<Panel><Panel><TextInput Name='Field' Position='0,150' Width='99' Height='30'/></Panel>"
      "<Panel Name='Question'><Probe.BoxCollider Name='Close' Word='a' Size='99,99'/></Panel></Panel>");
  Find("Close").OnClick = [] {
    Hand::Find("Question")->Destroy();
    Hand::Find("Field")->Get<TextInput>()->StartTyping();
  };
  Listener world;
  world.Listen(Touches::OnWorldPress, [](SceneObject*, bool pressed) { touch_log.push_back(pressed ? "down" : "up"); });
  world.Listen(Touches::OnWorldDrag, [](SceneObject*, Vec2) { touch_log.push_back("drag"); });
  Tap(Here);
  EXPECT_EQ(TakeTouchLog(), Lines({"a pressed", "a released", "a clicked"}));
  float seconds = 0;
  for (; TextInput::Typing() && seconds < 2 * LongestSeries; seconds += Pause) {
    EXPECT_EQ(TakeTouchLog(), Lines());
    Rest(Pause);
    Tap(Here);
  }
  EXPECT_EQ(TakeTouchLog(), Lines({"down", "up"})) << "a hand that taps on is heard at last";
  EXPECT_GT(seconds, LongestSeries);
}

// The player taps one place every 0.25 s. The first tap removes "a", which covers "b". "a" costs something (it has the
// component Terms):
// - If "a" is the price in front of a house in the village, the second tap already clicks the house.
// - If "a" and "b" are in panels of the user interface, the second tap is ignored, but the third one clicks "b".
TEST_F(DoubleTap, ASlowSecondTapCountsAfterThePriceOfAHouseButNotAfterAButtonWithTerms) {
  constexpr float Pause = 0.25f;
  const struct {
    const char *What, *Tree;
    int MostTaps;  // after the first tap, one of this many taps must click "b"
  } cases[] = {
      {"the house behind its price",
       "<Object><Probe.BoxCollider Name='House' Word='b' Size='99,99'/>"
       "<Panel><Probe.BoxCollider.Terms Name='FinishNow' Word='a' Size='99,99'/></Panel></Object>",
       1},
      {"what ends the news of the deed, so that the next can follow",
       "<Panel><Panel><Probe.BoxCollider Name='Done' Word='b' Size='99,99'/></Panel>"
       "<Panel><Probe.BoxCollider.Terms Name='Sweep' Word='a' Size='99,99'/></Panel></Panel>",
       2},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.What);
    SceneObject& built = Build(each.Tree);
    for (Probe* probe : built.AllBelow<Probe>()) {
      if (probe->Word != "a") continue;
      probe->OnClick = [probe] { probe->Object().Destroy(); };
    }
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines({"a clicked"}));
    Lines heard;
    for (int i = 0; i < each.MostTaps && heard.empty(); ++i) {
      Rest(Pause);
      Tap(Here);
      heard = Clicks();
    }
    EXPECT_EQ(heard, Lines({"b clicked"}));
    built.Destroy();
    Frame();
    Touches::Reset();
  }
}

// The second tap comes 0.3 s after the first. A button that adds one more of something accepts it. A switch ignores it.
// In a panel, the second tap is also ignored if the first tap has removed an object and now another object is there.
TEST_F(DoubleTap, ASlowSecondTapCountsOnAPlusButtonButNotOnASwitch) {
  constexpr float Pause = 0.3f;
  const struct {
    const char *What, *Buttons;
    Lines Heard;
    bool IsInPanel = true;
  } cases[] = {
      {"one more of something",
       "<Button.Probe.BoxCollider Name='Plus' Word='a' Size='99,99'/>",
       {"a clicked", "a clicked"}},
      {"a switch", "<Button.Probe.BoxCollider Name='More' IsSwitch='true' Word='a' Size='99,99'/>", {"a clicked"}},
      {"a switch beside a fight",
       "<Button.Probe.BoxCollider Name='Auto' IsSwitch='true' Word='a' Size='99,99'/>",
       {"a clicked"},
       false},
      {"a page that turns",
       "<Probe.BoxCollider Name='Good' Word='b' Size='99,99'/><Probe.BoxCollider Name='Page' Word='a' Size='99,99'/>",
       {"a clicked"}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.What);
    Touches::Reset();
    const std::string panel = "<Panel>" + std::string(each.Buttons) + "</Panel>";
    SceneObject& built = Build(each.IsInPanel ? "<Panel>" + panel + "</Panel>" : panel);
    if (Hand::Find("Page")) Find("Page").OnClick = [] { Find("Page").Object().Destroy(); };
    Tap(Here);
    Rest(Pause);
    Tap(Here);
    EXPECT_EQ(Clicks(), each.Heard);
    built.Destroy();
    Frame();
    TakeTouchLog();
  }
}

// The second touch of a double tap does not click, but it may drag the map that the first tap has uncovered.
TEST_F(DoubleTap, TheSecondTouchCanDragTheUncoveredMap) {
  Build(
      "<Object><Panel><Probe.BoxCollider Word='map' TakesDrags='true' Size='300,300'/></Panel>"
      "<Panel Name='Question'><Probe.BoxCollider Name='Close' Word='a' Size='99,99'/></Panel></Object>");
  Find("Close").OnClick = [] { Hand::Find("Question")->Destroy(); };
  Tap(Here);
  TakeTouchLog();
  Touchscreen::Finger(SDL_FINGERDOWN, Here);
  Frame();
  EXPECT_EQ(TakeTouchLog(), Lines());
  Touchscreen::Finger(SDL_FINGERMOTION, Here + Vec2(50, 0));
  Touchscreen::Finger(SDL_FINGERUP, Here + Vec2(50, 0));
  Frame();
  EXPECT_EQ(TakeTouchLog().size(), 3u) << "pressed, dragged and released";
}

// The player taps, and then something new appears that the player has not seen yet.
class EarlyTap : public DoubleTap {
 protected:
  // Taps an empty place, and then creates the objects that the XML text describes. Without this tap, the player would
  // be pausing when the objects appear, and the objects would accept taps earlier.
  SceneObject& BuildAfterATap(std::string xml) {
    Tap({20, 20});
    return Build(std::move(xml));
  }
  // Taps a place this number of times. A brief tap begins and ends in one frame, as on a touchpad.
  static void TapOn(Vec2 place, int taps, bool briefly) {
    for (int i = 0; i < taps; ++i) {
      briefly ? Touchscreen::TapBriefly(place) : Tap(place);
      Run(0.15f);
    }
  }
};

// The panel has opened by itself while the player taps, so it ignores taps until the player has paused for 1.6 s.
// Shorter pauses do not count, because players make them even during a fight.
TEST_F(EarlyTap, APanelThatOpensByItselfIgnoresTapsUntilThePlayerPauses) {
  for (const bool briefly : {false, true}) {
    const Vec2 place = briefly ? Beside : Here;
    SCOPED_TRACE(briefly ? "taps of a touchpad" : "taps of a finger");
    SceneObject& panel = BuildAfterATap(
        "<Panel.WaitsUntilSeen><Button.Probe.BoxCollider Name='Quit' Word='a' Size='99,99'/></Panel.WaitsUntilSeen>");
    TapOn(place, 8, briefly);
    EXPECT_EQ(TakeTouchLog(), Lines());
    Run(1.4f);
    TapOn(place, 1, briefly);
    EXPECT_EQ(TakeTouchLog(), Lines()) << "so long rests a hand that plays";
    Run(1.6f);
    TapOn(place, 1, briefly);
    EXPECT_EQ(Clicks(), Lines({"a clicked"}));
    panel.Destroy();
    Frame();
  }
  Build("<Panel.WaitsUntilSeen><Button.Probe.BoxCollider Name='Quit' Word='a' Size='99,99'/></Panel.WaitsUntilSeen>");
  Click("Quit");
  EXPECT_EQ(Clicks(), Lines({"a clicked"})) << "what a script touches is meant";
}

// The first tap removes the button "Close", which covers another button. If the uncovered button costs nothing, it
// accepts the next taps. If it costs something (it has the component Terms), it ignores taps until the player has
// paused.
TEST_F(EarlyTap, ANewButtonThatCostsSomethingIgnoresTapsUntilThePlayerPauses) {
  const struct {
    const char *What,  // describes the case
        *Next;         // the button that the first tap uncovers
    Lines Heard;       // the clicks that this button reports when the player taps it three times
    float Rest = 0;    // how many seconds the player then has to pause before the button accepts taps
  } cases[] = {
      {"what is free",
       "<Button.Probe.BoxCollider Name='House' Word='b' Size='99,99'/>",
       {"b clicked", "b clicked", "b clicked"}},
      {"what costs something", "<Button.Probe.BoxCollider.Terms Name='Buy' Word='b' Size='99,99'/>", {}, 1.6f},
      {"the next row, at the same price",
       "<Button.Probe.BoxCollider.Terms Name='Close2' Word='b' Size='99,99'/>",
       {},
       1.6f},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.What);
    Touches::Reset();
    SceneObject& built =
        Build("<Panel>" + std::string(each.Next) + "<Probe.BoxCollider Name='Close' Word='a' Size='99,99'/></Panel>");
    Find("Close").OnClick = [] { Find("Close").Object().Destroy(); };
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines({"a clicked"}));
    for (int i = 0; i < 3; ++i) {
      Rest(0.25f);
      Tap(Here);
    }
    EXPECT_EQ(Clicks(), each.Heard);
    if (each.Rest > 0) {
      Tap(Beside);
      EXPECT_EQ(Clicks(), Lines()) << "it is dark as a whole";
      Rest(each.Rest);
    }
    Tap(Beside);
    EXPECT_EQ(Clicks(), Lines({"b clicked"})) << "in any other place a tap is meant";
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines({"b clicked"})) << "and so is one that comes back";
    built.Destroy();
    Frame();
  }
}

// After the player has dragged a list, its buttons accept the next tap at once: the player has looked at the list while
// moving it.
TEST_F(EarlyTap, AfterADragTheButtonsOfAListAcceptTheNextTap) {
  const std::string row =
      "<Sprite.Probe.BoxCollider.Terms Name='Buy{0}' Position='0,{1}' Width='99' Height='99' Size='99,99' "
      "Word='{0}'/>";
  Build("<ScrollView.Panel ClipSize='300,100'>" + FormatText(row, 1, 0) + FormatText(row, 2, -100) +
        "</ScrollView.Panel>");
  Tap(Here);
  Touchscreen::Finger(SDL_FINGERDOWN, Here);
  for (float way = 0; way <= 100; way += 20) {
    Touchscreen::Finger(SDL_FINGERMOTION, Here + Vec2(0, way));
    Frame();
  }
  Touchscreen::Finger(SDL_FINGERUP, Here + Vec2(0, 100));
  Run(0.5f);
  Tap(Here);
  EXPECT_EQ(Clicks(), Lines({"1 clicked", "2 clicked"}));
}

// If the price of a button has risen since the last tap, the button ignores taps until the player has paused. A button
// that is meant for repeated taps (IsRepeatable) does not need this pause, unless its new price is in another currency.
TEST_F(EarlyTap, AButtonWithARisenPriceIgnoresTapsUntilThePlayerPauses) {
  const std::string price_on_button =
      "<Panel><Button.Probe.BoxCollider.Terms {0} Word='a' Size='99,99'><Label Name='Price' "
      "Text='6 coins'/></Button.Probe.BoxCollider.Terms></Panel>";
  const std::string price_beside_button =
      "<Panel><Label Name='Price' Text='6 coins'/><Button.Probe.BoxCollider.Terms At='Price' "
      "Word='a' Size='99,99'/></Panel>";
  const struct {
    const char* What;
    std::string Tree;
    const char* Price;  // the new price, which appears after the first two taps
    bool IsHeardSoon;   // whether the button accepts a tap soon after the new price, without a pause of the player
  } cases[] = {
      {"on the button", FormatText(price_on_button, ""), "9 coins", false},
      {"beside it", price_beside_button, "9 coins", false},
      {"of the next step", FormatText(price_on_button, "IsRepeatable='true'"), "9 coins", true},
      {"of the next step, in other money", FormatText(price_on_button, "IsRepeatable='true'"), "9 diamonds", false},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.What);
    Touches::Reset();
    SceneObject& built = Build(each.Tree);
    Tap(Here);
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines({"a clicked", "a clicked"})) << "the same again";
    Hand::Find("Price")->Get<Label>()->SetText(each.Price);
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines()) << "a double click";
    Rest(EarlyTaps::DoubleTap);
    Tap(Here);
    EXPECT_EQ(!Clicks().empty(), each.IsHeardSoon);
    Rest(EarlyTaps::TimeToPause);
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines({"a clicked"}));
    built.Destroy();
    Frame();
  }
}

// A button with a price is dark if it appears where the player tapped last. It ignores taps until the player has paused
// for 1.6 s. The same happens when the price rises, but not when it falls.
TEST_F(EarlyTap, ANewButtonWithAPriceIsDarkUntilItAcceptsTaps) {
  const auto hash_of_frame = [] { return Stage::LastFrame().Quads().Hash(); };
  Build(
      "<Panel><Button.Probe.BoxCollider.Terms Name='Buy' Word='b' Size='99,99'><Label Name='Price' Text='80'/>"
      "</Button.Probe.BoxCollider.Terms><Probe.BoxCollider Name='Close' Word='a' Size='99,99'/></Panel>");
  const auto bright = hash_of_frame();
  Find("Close").OnClick = [] { Find("Close").Object().Destroy(); };
  Tap(Here);
  EXPECT_EQ(Clicks(), Lines({"a clicked"}));
  const auto dark = hash_of_frame();
  EXPECT_NE(dark, bright);
  for (const float pause : {0.4f, 1.2f, 1.5f}) {  // after pauses as short as these, the button still ignores taps
    Rest(pause);
    Tap(Beside);
    EXPECT_EQ(Clicks(), Lines());
    EXPECT_EQ(hash_of_frame(), dark);
  }
  Rest(EarlyTaps::TimeToPause);
  Frame();
  EXPECT_EQ(hash_of_frame(), bright);
  Hand::Find("Price")->Get<Label>()->SetText("90");
  Tap(Beside);
  EXPECT_EQ(Clicks(), Lines()) << "it has risen";
  Rest(EarlyTaps::TimeToPause);
  Hand::Find("Price")->Get<Label>()->SetText("89");
  Tap(Beside);
  EXPECT_EQ(Clicks(), Lines({"b clicked"})) << "time goes by";
}

// A button with a price appears beside the place of the last tap. It accepts a tap on its middle. But it ignores a tap
// close to the last one. It is then drawn dark, which shows the player that it does not accept taps yet.
TEST_F(EarlyTap, ANewButtonBesideTheLastTapAcceptsATapOnItsMiddle) {
  const auto hash_of_frame = [] { return Stage::LastFrame().Quads().Hash(); };
  for (const bool taps_on : {false, true}) {
    SCOPED_TRACE(taps_on);
    Touches::Reset();
    SceneObject& built = Build(
        "<Panel><Button.Probe.BoxCollider.Terms Name='Buy' Word='b' Position='38,0' Size='99,99'><Label Text='80'/>"
        "</Button.Probe.BoxCollider.Terms><Probe.BoxCollider Name='Close' Word='a' Size='99,99'/></Panel>");
    const auto bright = hash_of_frame();
    Find("Close").OnClick = [] { Find("Close").Object().Destroy(); };
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines({"a clicked"}));
    EXPECT_EQ(hash_of_frame(), bright);
    Tap(taps_on ? Here + Vec2(20, 0) : Touchscreen::PlaceOf("Buy"));
    EXPECT_EQ(Clicks(), taps_on ? Lines() : Lines({"b clicked"}));
    Rest(0.2f);
    Frame();
    EXPECT_EQ(hash_of_frame() == bright, !taps_on) << "it shows why";
    built.Destroy();
    Frame();
  }
}

// The finger covers a button that appears below it. So the time in which the player can see the button begins when the
// finger is lifted.
TEST_F(EarlyTap, AButtonUnderAFingerCountsAsUnseenUntilTheFingerIsLifted) {
  Build(
      "<Panel><Button.Probe.BoxCollider.Terms Name='Again' Word='b' Size='99,99'/>"
      "<Probe.BoxCollider Name='Card' Word='a' Size='99,99'/></Panel>");
  Touchscreen::Finger(SDL_FINGERDOWN, Here);
  Frame();
  Find("Card").Object().Destroy();
  Rest(0.2f);
  Frame();
  Rest(EarlyTaps::TimeToPause);
  Touchscreen::Finger(SDL_FINGERUP, Here);
  Frame();
  Tap(Here);
  EXPECT_EQ(Clicks(), Lines());
}

// A tap on the button "Equip" uncovers the button "Evolve", and a tap on "Evolve" shows "Equip" again. Both cost
// something (they have the component Terms). "Evolve" ignores taps when it appears for the first time, but not later.
TEST_F(EarlyTap, ButtonsThatReplaceEachOtherIgnoreTapsOnlyTheFirstTime) {
  Build(
      "<Panel><Button.Probe.BoxCollider.Terms Name='Evolve' Word='b' Size='99,99'/>"
      "<Button.Probe.BoxCollider.Terms Name='Equip' Word='a' Size='99,99'/></Panel>");
  SceneObject& equip = Find("Equip").Object();
  Find("Equip").OnClick = [&equip] { equip.Show(false); };
  Find("Evolve").OnClick = [&equip] { equip.Show(true); };
  Tap(Here);
  Tap(Here);
  EXPECT_EQ(Clicks(), Lines({"a clicked"}));
  Rest(EarlyTaps::TimeToPause);
  for (const char* heard : {"b clicked", "a clicked", "b clicked"}) {
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines({heard}));
    Rest(EarlyTaps::DoubleTap);
  }
}

// New panels with WaitsUntilSeen ignore the first taps. But even if the player never pauses, they accept one in the
// end.
TEST_F(EarlyTap, PanelsAcceptTapsAtLastEvenIfThePlayerNeverPauses) {
  const struct {
    const char *What, *Tree;
    int UntilHeard;  // the number of taps: the first half is ignored, but at least one of the second half is accepted
    Vec2 Place;
    bool IsAskedFor = false;
  } cases[] = {
      {"a story", "<Panel.WaitsUntilSeen><Probe.BoxCollider Word='a' Size='99,99'/></Panel.WaitsUntilSeen>", 20, Here},
      {"a choice", "<Panel.WaitsUntilSeen><Button.Probe.BoxCollider Word='a' Size='99,99'/></Panel.WaitsUntilSeen>", 44,
       Beside},
      {"what was asked for", "<Panel.WaitsUntilSeen><Probe.BoxCollider Word='a' Size='99,99'/></Panel.WaitsUntilSeen>",
       4, Here, true},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.What);
    Touches::Reset();
    SceneObject& panel = BuildAfterATap(each.Tree);
    panel.Get<WaitsUntilSeen>()->IsAskedFor = each.IsAskedFor;
    TapOn(each.Place, each.UntilHeard / 2, false);
    EXPECT_EQ(Clicks(), Lines());
    TapOn(each.Place, each.UntilHeard / 2, false);
    EXPECT_NE(Clicks(), Lines());
    panel.Destroy();
    Frame();
  }
}

// While a panel ignores taps, its buttons are dark, and the text "Tap" (a TapHint) is hidden.
TEST_F(EarlyTap, ButtonsAreDarkWhileTheirPanelIgnoresTaps) {
  const auto hash_of_frame = [] { return Stage::LastFrame().Quads().Hash(); };
  BuildAfterATap(
      "<Panel.WaitsUntilSeen><Sprite.Button Name='Go' SpriteName='Common/White' Width='99' Height='99'/>"
      "<Label.TapHint Name='Tips' Position='0,150' Text='Tap'/></Panel.WaitsUntilSeen>");
  TapOn(Here, 16, false);
  const auto dark = hash_of_frame();
  EXPECT_FALSE(Stage::LastFrame().Quads().Quads.empty());
  Hand::Find("Tips")->Destroy();
  Frame();
  EXPECT_EQ(hash_of_frame(), dark) << "it invites nobody yet";
  Run(1.8f);
  EXPECT_NE(hash_of_frame(), dark);
  Tap({20, 20});
  Hand::Find("Go")->Add<WaitsUntilSeen>();
  Frame();
  EXPECT_EQ(hash_of_frame(), dark) << "it also waits alone";
}

// Taps the three buttons of a new panel one after the other, again and again, without a pause. At first the panel
// ignores all taps. After some seconds it accepts taps on "go on", which costs nothing, and on "pay", which is urgent.
// The button "begin anew" ignores taps until the player has paused.
TEST_F(EarlyTap, WithoutAPauseOnlyFreeAndUrgentButtonsAcceptTaps) {
  BuildAfterATap(
      "<Panel.WaitsUntilSeen><Button.Probe.BoxCollider Word='go on' Size='99,99'/>"
      "<Button.Probe.BoxCollider.Terms Position='150,0' Word='begin anew' Size='99,99'/>"
      "<Button.Probe.BoxCollider.Terms Position='300,0' IsUrgent='true' Word='pay' "
      "Size='99,99'/></Panel.WaitsUntilSeen>");
  const Vec2 next{78, 0}, places[] = {Here, Here + next, Here + next + next};
  const auto tap_by_turns = [&places] {
    for (const Vec2 place : places) TapOn(place, 1, false);
    return Clicks();
  };
  Run(0.5f);
  for (int i = 0; i < 8; ++i) EXPECT_EQ(tap_by_turns(), Lines());
  for (int i = 0; i < 4; ++i) tap_by_turns();
  EXPECT_EQ(tap_by_turns(), Lines({"go on clicked", "pay clicked"}));
  Run(1.6f);
  EXPECT_EQ(tap_by_turns(), Lines({"go on clicked", "begin anew clicked", "pay clicked"}));
}

// If the player taps one place of a button again and again, and the button ignores these taps, it accepts one after
// five seconds. The taps may be a few pixels apart. But if the player taps the left and the right part of the button in
// turn, the button still ignores the taps after five seconds.
TEST_F(EarlyTap, AButtonAcceptsATapAfterFiveSecondsOfTapsInOnePlace) {
  constexpr float Pause = 0.5f;
  const auto tap_on = [](Vec2 place, Vec2 next) {
    for (float seconds = 0; seconds <= EarlyTaps::Patience; seconds += Pause, std::swap(place, next)) {
      Rest(Pause);
      Tap(place);
    }
    return Clicks().size();
  };
  const char* trees[] = {
      "<Panel.WaitsUntilSeen><Button.Probe.BoxCollider.Terms Word='begin' Size='299,99'/></Panel.WaitsUntilSeen>",
      "<Panel><Button.Probe.BoxCollider.Terms Name='Unfollow' Word='a' Size='299,99'/>"
      "<Button.Probe.BoxCollider.Terms Name='Follow' Word='b' Size='299,99'/></Panel>"};
  for (const char* tree : trees) {
    SCOPED_TRACE(tree);
    Touches::Reset();
    SceneObject& panel = BuildAfterATap(tree);
    if (SceneObject* follow = panel.Child("Follow")) {
      follow->Get<Probe>()->OnClick = [follow] { follow->Show(false); };
      Find("Unfollow").OnClick = [follow] { follow->Show(true); };
      Tap(Here);
      TakeTouchLog();
    }
    EXPECT_EQ(tap_on(Here, Beside), 0u) << "he still plays two cards";
    for (int i = 0; i < 3; ++i) EXPECT_EQ(tap_on(Here, Here + Vec2(12, 8)), 1u);
    panel.Destroy();
    Frame();
  }
}

// A button with NeedsSecondTap ignores the first tap on it, and accepts the second one. But the second tap is ignored,
// too, if it follows as quickly as in a double tap, or if the player has tapped something else between the two taps. If
// the player has paused since the button appeared, it accepts the first tap.
TEST_F(EarlyTap, AnExpensiveButtonNeedsASecondTapOrAPause) {
  const SceneObject& panel = Build(
      "<Panel><Button.Probe.BoxCollider Position='-200,0' Word='go on' Size='99,99'/>"
      "<Button.Probe.BoxCollider.Terms Name='Dear' NeedsSecondTap='true' Word='pay' Size='99,99'/></Panel>");
  const auto come_again = [&panel] {
    panel.Child("Dear")->Show(false);
    Rest(2);  // the player does nothing for two seconds
    panel.Child("Dear")->Show(true);
    Rest(0.5f);
  };
  const auto tap = [](std::initializer_list<Vec2> places, float pause) {
    for (const Vec2 place : places) {
      Tap(place);
      Rest(pause);
    }
    return Clicks();
  };
  const Vec2 free = Here - Vec2(104, 0);  // the place of the button "go on"
  for (const float pause : {0.5f, 0.8f, 1.2f}) {
    SCOPED_TRACE(pause);
    come_again();
    EXPECT_EQ(tap({free, Here, free, Here, free}, pause), Lines({"go on clicked", "go on clicked", "go on clicked"}));
    EXPECT_EQ(tap({Here, Here, Here}, pause), Lines({"pay clicked", "pay clicked"})) << "he insists, and goes on";
    come_again();
    EXPECT_EQ(tap({free, Here}, 0.25f), Lines({"go on clicked"}));
    EXPECT_EQ(tap({Here}, 0.25f), Lines()) << "a double click counts once";
    EXPECT_EQ(tap({Here}, pause), Lines({"pay clicked"}));
  }
  come_again();
  Rest(EarlyTaps::TimeToPause);
  EXPECT_EQ(tap({free, Here}, 0.5f), Lines({"go on clicked", "pay clicked"})) << "he has read it";
}

TEST_F(EarlyTap, HoldingAButtonOrASliderIsNoPause) {
  for (const char* held : {"Button", "Slider"}) {
    SCOPED_TRACE(held);
    SceneObject& controls =
        Build(FormatText("<Panel><{0}.BoxCollider Name='Held' Position='-200,0' Size='99,99'/></Panel>", held));
    const Vec2 place = Touchscreen::PlaceOf("Held");
    Touchscreen::Finger(SDL_FINGERDOWN, place);
    Frame();
    SceneObject& panel =
        Build("<Panel.WaitsUntilSeen><Button.Probe.BoxCollider.Terms Word='a' Size='99,99'/></Panel.WaitsUntilSeen>");
    Run(3);
    Touchscreen::Finger(SDL_FINGERUP, place);
    Run(0.1f);
    Tap(Here);
    EXPECT_EQ(Clicks(), Lines());
    controls.Destroy();
    panel.Destroy();
    Frame();
  }
}

// A panel that has opened by itself accepts taps once the player has paused, that is, has not used the touchscreen for
// a while. A finger that only rests on the screen does not end this pause, even if it trembles.
TEST_F(EarlyTap, AFingerThatOnlyRestsOnTheScreenDoesNotEndAPause) {
  const Vec2 edge{780, 20};
  Touchscreen::Finger(SDL_FINGERDOWN, edge);
  Frame();
  Build("<Panel.WaitsUntilSeen><Button.Probe.BoxCollider.Terms Word='a' Size='99,99'/></Panel.WaitsUntilSeen>");
  for (int i = 0; i < 18; ++i) {  // moves by 20 pixels once, and then trembles by one pixel
    Touchscreen::Finger(SDL_FINGERMOTION, edge + Vec2(-20, static_cast<float>(i % 2)));
    Run(0.1f);
  }
  Tap(Here);
  EXPECT_EQ(Clicks(), Lines({"a clicked"}));
}

// A panel that has opened by itself accepts taps once the player has not tapped for 1.6 seconds. This time may have
// begun before the panel appeared. But the panel must also have been visible for a second.
TEST_F(EarlyTap, APauseCountsEvenIfItBeganBeforeThePanelOpened) {
  for (const float seen : {0.9f, 1.1f}) {
    Tap({20, 20});
    Run(0.9f);
    SceneObject& panel =
        Build("<Panel.WaitsUntilSeen><Button.Probe.BoxCollider.Terms Word='a' Size='99,99'/></Panel.WaitsUntilSeen>");
    Run(seen);
    Tap(Here);
    EXPECT_EQ(!Clicks().empty(), seen > 1);
    panel.Destroy();
    Frame();
  }
}

// The player has not tapped for 1.6 seconds when a new button appears that costs something. The button then ignores
// taps for one second. This waiting time must not begin again when the player taps too early.
TEST_F(EarlyTap, AfterAPauseEarlyTapsDoNotLengthenTheWait) {
  const struct {
    const char *What, *Tree;
  } cases[] = {
      {"a question",
       "<Panel.WaitsUntilSeen><Button.Probe.BoxCollider.Terms Word='a' Size='99,99'/></Panel.WaitsUntilSeen>"},
      {"what comes where it tapped last", "<Panel><Button.Probe.BoxCollider.Terms Word='a' Size='99,99'/></Panel>"},
      {"what comes just beside that",
       "<Panel><BoxCollider Size='400,400'/>"
       "<Button.Probe.BoxCollider.Terms Position='38,0' Word='a' Size='99,99'/></Panel>"},
  };
  const Vec2 place = Here + Vec2(20, 0);
  for (const auto& each : cases) {
    SCOPED_TRACE(each.What);
    Touches::Reset();
    Tap(Here);
    Rest(EarlyTaps::TimeToPause);
    SceneObject& panel = Build(each.Tree);
    for (const float pause : {0.2f, 0.25f, 0.25f}) {
      Rest(pause);
      Tap(place);
      EXPECT_EQ(Clicks(), Lines());
    }
    Rest(0.3f);
    Tap(place);
    EXPECT_EQ(Clicks(), Lines({"a clicked"}));
    panel.Destroy();
    Frame();
  }
}

// A button with a price appears where the player tapped last. It ignores taps until the player has had the time to see
// it. If its price falls meanwhile, the button does not count as new again, so the player does not have to wait longer.
TEST_F(EarlyTap, AFallingPriceDoesNotLengthenTheWait) {
  Tap(Here);
  Rest(EarlyTaps::TimeToPause);
  Build(
      "<Panel><Button.Probe.BoxCollider.Terms Word='a' Size='99,99'><Label Name='Price' Text='80'/>"
      "</Button.Probe.BoxCollider.Terms></Panel>");
  Tap(Here);
  EXPECT_EQ(Clicks(), Lines());
  Hand::Find("Price")->Get<Label>()->SetText("79");
  Rest(0.2f);  // EarlyTaps searches for changes only ten times a second
  Rest(EarlyTaps::TimeToSee);
  Tap(Here);
  EXPECT_EQ(Clicks(), Lines({"a clicked"}));
}

// Makes a sound as soon as it is shown.
class Chime : public Component {
  void Start() override { Sound::PlayOnce(SoundClip("Sounds/Star")); }
};
COMPONENT(Chime)

// Each click on a button should make a sound. If neither the button nor what it opens plays one, OnUnheardClick is
// raised.
TEST_F(Touch, AClickWithoutASoundIsReported) {
  SceneObject& row = Build(
      "<Panel><Sprite.Button Name='Mute' Width='99' Height='99'/>"
      "<Sprite.Button Name='Loud' Position='100,0' Width='99' Height='99' Sound='Sounds/Select'/>"
      "<Sprite.Button Name='Opener' Position='200,0' Width='99' Height='99'/>"
      "<Probe.BoxCollider Name='Wall' Position='300,0' Size='99,99'/></Panel>");
  int unheard = 0;
  Listener listener;
  listener.Listen(Touches::OnUnheardClick, [&] { ++unheard; });
  listener.Listen(Hand::Find("Opener")->Get<Button>()->OnClick, [&] { row.Add<Chime>(); });
  for (const char* each : {"Loud", "Opener", "Wall"}) {
    Click(each);
    EXPECT_EQ(unheard, 0) << each;
  }
  Click("Mute");
  EXPECT_EQ(unheard, 1);
  Frame();
  EXPECT_EQ(unheard, 1);
}

TEST_F(Touch, TheBackKeyCountsAsPressedForOneFrame) {
  Hand::Back();
  EXPECT_FALSE(Touches::WentBack());
  Frame();
  EXPECT_TRUE(Touches::WentBack());
  Frame();
  EXPECT_FALSE(Touches::WentBack());
}

}  // namespace
