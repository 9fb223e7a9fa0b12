/*
 * Checks things that change over time by stepping through frames: tweens, springs, a typewriter, a
 * sprite animation and scroll views. A test builds its objects, lets time pass with Run or Frame,
 * and compares the state or the number of events with values worked out from duration and speed.
 * Some end events come only with the next frame, so the order of steps and checks matters.
 * Scrolling adds a list that its constructor builds, and its tests mostly read how far that list
 * has moved.
 */
#include "platform/draw/Screen.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/Play.h"

namespace {

class Motion : public Play {
 protected:
  struct Ends : Listener {  // counts how often an event such as OnEnd is raised
    int Count = 0;
    void Add() { ++Count; }
  };
  static SceneObject& Stone() { return *SceneObject::Create("Stone", nullptr); }
};

TEST_F(Motion, ATweenThatIsOnPlaysWhenItsObjectIsFirstShown) {
  SceneObject& built = Build(
      "<Object><TweenPosition Name='On' From='-100,0' To='0,0' Duration='1' Delay='0.5' Curve='Linear'/>"
      "<TweenPosition Name='Off' On='false' From='-100,0' To='0,0' Position='7,0'/></Object>");
  const Vec3 &on = built.Child("On")->Position, &off = built.Child("Off")->Position;
  EXPECT_EQ(on.x, -100) << "before it is first drawn";
  // This is still within the delay of 0.5 s. After 1.0 s the tween has used half of its duration
  // and is near -50, and after 1.6 s it is past its end at 1.5 s.
  Run(0.4f);
  EXPECT_EQ(on.x, -100);
  Run(0.6f);
  EXPECT_NEAR(on.x, -50, 6);
  Run(0.6f);
  EXPECT_EQ(on.x, 0);
  EXPECT_EQ(off.x, 7);
}

TEST_F(Motion, ATweenRaisesOnEndAtEitherEndButNotBeforeTheNextFrame) {
  SceneObject& stone = Stone();
  TweenScale& tween = TweenScale::Begin(stone, 0.2f, {0, 0, 1}, {1, 1, 1});
  Ends lasting, once;
  lasting.Listen(tween.OnEnd, [&] {
    lasting.Add();
    EXPECT_EQ(Tween::Current(), &tween);
    EXPECT_FALSE(tween.IsPlaying());
  });
  once.ListenOnce(tween.OnEnd, &Ends::Add);
  EXPECT_EQ(stone.Scale, Vec3(0, 0, 1)) << "the start value is set at once";
  Run(0.3f);
  EXPECT_EQ(stone.Scale, Vec3(1, 1, 1));
  EXPECT_EQ(lasting.Count, 1);
  tween.PlayForward();
  EXPECT_EQ(lasting.Count, 1);
  Frame();
  EXPECT_EQ(lasting.Count, 2) << "it was at its end already";
  tween.PlayReverse();
  // The tween goes back for half of its 0.2 s, so the way forward takes 0.1 s and fits into the
  // next 0.15 s. It never reaches its start, so only one more OnEnd is due.
  Run(0.1f);
  tween.PlayForward();
  Run(0.15f);
  EXPECT_EQ(lasting.Count, 3) << "it turned round halfway";
  EXPECT_EQ(once.Count, 1);
  tween.Reset();
  EXPECT_EQ(stone.Scale, Vec3(0, 0, 1));
  EXPECT_FALSE(tween.IsPlaying());
}

TEST_F(Motion, AHandlerOfOnEndMayRestartTheTweenOrDestroyItsObject) {
  SceneObject& stone = Stone();
  TweenPosition& tween = TweenPosition::Begin(stone, 0.1f, {10, 0, 0});
  Ends ends;
  // Two restarts make three runs of 0.1 s, well within the second below. The last call destroys
  // the object, so the checks after it use the count and the name, not the references.
  ends.Listen(tween.OnEnd, [&] {
    if (++ends.Count < 3) return tween.Restart();
    tween.Object().Destroy();
  });
  Run(1);
  EXPECT_EQ(ends.Count, 3);
  EXPECT_FALSE(IsShown("Stone"));
}

TEST_F(Motion, APingPongTweenGoesBackAndForthForEver) {
  SceneObject& built = Build("<TweenRotation To='90' Duration='1' Style='PingPong' Curve='Linear'/>");
  // One way takes 1 s: at 1.5 s the rotation is halfway back, at 2.5 s halfway forth again, and at
  // 3 s at 90.
  Run(1.5f);
  EXPECT_NEAR(built.Rotation, 45, 6);
  Run(1);
  EXPECT_NEAR(built.Rotation, 45, 6);
  Run(0.5f);
  EXPECT_NEAR(built.Rotation, 90, 6);
}

TEST_F(Motion, ATweenPathMovesAtAConstantSpeed) {
  SceneObject& stone = Stone();
  // From the origin the path is 100 + 300 = 400 units long, so the speed is 100 units a second.
  // After 2 s the stone is 100 units up the second part. With equal time for both parts, it would
  // only be at the corner.
  TweenPath::Begin(stone, 4, {{100, 0, 0}, {100, 300, 0}});
  Frame(0);
  for (int i = 0; i < 8; ++i) Frame(0.25f);
  EXPECT_NEAR(stone.Position.y, 100, 1);
  Run(2.1f);
  EXPECT_EQ(stone.Position, Vec3(100, 300, 0));
}

TEST_F(Motion, ASpringMovesInRealTimeAndANewTargetReplacesTheOld) {
  SceneObject& stone = Stone();
  Engine::TimeScale = 0;
  Ends first, second;
  // With a time scale of 0, only a movement in real time gets anywhere.
  first.Listen(Spring::Begin(stone, {500, 0, 0}, 9).OnEnd, &Ends::Add);
  Run(0.1f);
  const float before = stone.Position.x;
  EXPECT_GT(before, 100);
  second.Listen(Spring::Begin(stone, {-100, 50, 0}, 9).OnEnd, &Ends::Add);
  Run(3);
  EXPECT_EQ(stone.Position, Vec3(-100, 50, 0));
  EXPECT_EQ(first.Count, 0) << "the first target was never reached";
  EXPECT_EQ(second.Count, 1);
  // The stone is at this target already, yet OnEnd waits for the next frame, so a listener added
  // after Begin still hears it.
  second.Listen(Spring::Begin(stone, stone.Position).OnEnd, &Ends::Add);
  EXPECT_EQ(second.Count, 1);
  Frame();
  EXPECT_EQ(second.Count, 2);
}

TEST_F(Motion, ATypewriterShowsLetterByLetter) {
  SceneObject& built = Build("<Label.Typewriter Text='[d9553f]你好[-]，勇士' LettersPerSecond='10'/>");
  Typewriter& typewriter = *built.Get<Typewriter>();
  Ends ends;
  ends.Listen(typewriter.OnEnd, &Ends::Add);
  // Five letters are visible, which take 0.5 s. The colour codes in brackets must not count as
  // letters, or typing would still go on after 0.6 s.
  Run(0.3f);
  EXPECT_TRUE(typewriter.IsTyping());
  Run(0.3f);
  EXPECT_FALSE(typewriter.IsTyping());
  typewriter.Restart();
  Frame();
  typewriter.Finish();
  EXPECT_FALSE(typewriter.IsTyping());
  EXPECT_EQ(ends.Count, 2);
}

TEST_F(Motion, ASpriteAnimationShowsItsFramesInTurn) {
  SceneObject& built = Build("<Sprite.SpriteAnimation Prefix='Common/FogMask' FramesPerSecond='10' Loop='false'/>");
  const Sprite& sprite = *built.Get<Sprite>();
  Frame();
  EXPECT_EQ(sprite.SpriteName(), "Common/FogMask0");
  Run(0.5f);
  EXPECT_EQ(sprite.SpriteName(), "Common/FogMask5");
  // Without a loop, the animation stops at its last frame, 14, instead of starting again at 0.
  Run(2);
  EXPECT_EQ(sprite.SpriteName(), "Common/FogMask14");
  EXPECT_FALSE(built.Get<SpriteAnimation>()->IsPlaying());
}

// A view that is 200 units high, with ten rows of 50 units.
class Scrolling : public Motion {
 protected:
  Scrolling() : View(MakeView()) {}
  static SceneObject& MakeView() {
    Screen::Open({.OpensWindow = false});  // opens a screen on which a pixel is as large as a unit
    std::string rows;
    for (int i = 0; i < 10; ++i) {
      // The first row is centred at 75 and ends at 100, the upper edge of the view. The rows are
      // 500 units high in all, so the view can scroll by 500 - 200 = 300.
      rows += "<Sprite.Button Name='Row" + std::to_string(i) + "' Width='300' Height='50' Position='0," +
              std::to_string(75 - 50 * i) + "'/>";
    }
    // Centering starts switched off, so that it does not pull the view to a row after the drags of
    // other tests.
    return Build(
        "<ScrollView.Panel Name='View' ClipSize='300,200' OnDragFinished=''><Centering Name='Rows' On='false'>" + rows +
        "</Centering></ScrollView.Panel>");
  }
  SceneObject& Row(int index) { return *View.FindBelow("Row" + std::to_string(index)); }
  float Offset() { return View.Position.y; }

  SceneObject& View;
};

TEST_F(Scrolling, ADragOnAnyRowScrollsTheViewWithinItsLimits) {
  Ends clicks, drags;
  clicks.Listen(Row(1).Get<Button>()->OnClick, &Ends::Add);
  drags.Listen(View.Get<ScrollView>()->OnDragFinished, &Ends::Add);
  EXPECT_EQ(Hand::Drag("Row1", {30, 80}), "");
  EXPECT_EQ(Offset(), 80);
  EXPECT_EQ(View.Position.x, 0);
  // The clip area moves against the view, so the visible window stays in place while the rows
  // move.
  EXPECT_EQ(View.Get<Panel>()->ClipOffset, Vec2(0, -80));
  EXPECT_EQ(clicks.Count, 0);
  EXPECT_EQ(drags.Count, 1);
  Run(1);
  EXPECT_EQ(drags.Count, 2) << "it has come to rest";
  Drag("Row4", {0, 1000});
  EXPECT_EQ(Offset(), 300) << "no farther than the last row";
  Drag("Row8", {0, -1000});
  EXPECT_EQ(Offset(), 0);
  Drag("Row1", {0, 80});
  View.Get<ScrollView>()->Reset();
  EXPECT_EQ(Offset(), 0);
  EXPECT_EQ(View.Get<Panel>()->ClipOffset, Vec2());
}

TEST_F(Scrolling, AScrollHandleOutsideScrollsTheView) {
  SceneObject& handle = *SceneObject::Create("Handle", nullptr);
  handle.Position = {400, 0, 0};
  handle.Add<BoxCollider>().Size = {50, 50};
  handle.Add<ScrollHandle>().View = View.Get<ScrollView>();
  Drag("Handle", {0, 60});
  EXPECT_EQ(Offset(), 60);
}

TEST_F(Scrolling, AReleasedViewGlidesOn) {
  const auto finger = [](InputEvent::Kind what, float y) {
    // Each event gets its own frame, which spreads the movement over time and gives the view a
    // speed to glide with.
    Touches::Handle({.What = what, .Position = {768, 384 + y}});
    Frame();
  };
  finger(InputEvent::Kind::Press, 0);
  for (float y = 10; y <= 50; y += 10) finger(InputEvent::Kind::Move, y);
  finger(InputEvent::Kind::Release, 50);
  const float released = Offset();
  EXPECT_GE(released, 50);
  Run(1);
  EXPECT_GT(Offset(), released + 20);
}

TEST_F(Scrolling, AnInnerViewOnlyTakesDragsInItsOwnDirection) {
  SceneObject& inner =
      *CreateFrom(Templates::Declare("Inner",
                                     "<ScrollView.Panel ClipSize='300,50' Axis='Horizontal'>"
                                     "<Sprite.Button Name='Card' SpriteName='Common/White' Width='900' Height='50'/>"
                                     "</ScrollView.Panel>"),
                  &Row(0));
  // The larger part of the movement decides: 60 across against 20 up moves the inner view, 60 up
  // against 5 across the outer one.
  Drag("Card", {-60, 20});
  EXPECT_EQ(inner.Position.x, -60);
  EXPECT_EQ(Offset(), 0);
  Drag("Card", {5, 60});
  EXPECT_EQ(inner.Position.x, -60);
  EXPECT_EQ(Offset(), 60);
}

TEST_F(Scrolling, TheMouseWheelScrollsDownOrToTheRight) {
  const auto roll = [](float steps) {
    Touches::Handle({.What = InputEvent::Kind::Scroll, .Position = {768, 384}, .Steps = steps});
  };
  roll(-1);
  EXPECT_EQ(Offset(), 80);
  // Two steps of 80 back from 80 would lead to -80, but the view stops at 0.
  roll(2);
  EXPECT_EQ(Offset(), 0);
  View.Get<ScrollView>()->Axis = ScrollAxis::Horizontal;
  // Makes the content wider than the view, since otherwise there would be nothing to scroll to the
  // right.
  Row(9).Position.x = 500;
  roll(-1);
  EXPECT_EQ(View.Position.x, -80);
}

TEST_F(Scrolling, TheMouseWheelAlsoWorksBetweenTheRows) {
  // These two rows meet in the middle of the view, so hiding them leaves no row under the mouse.
  Row(1).Show(false);
  Row(2).Show(false);
  Touches::Handle({.What = InputEvent::Kind::Scroll, .Position = {768, 384}, .Steps = -1});
  EXPECT_EQ(Offset(), 80);
}

TEST_F(Scrolling, AViewWithRoomForAllRowsDoesNotScroll) {
  // Three rows remain, 150 units high in a view of 200.
  for (int i = 3; i < 10; ++i) Row(i).Destroy();
  Ends clicks;
  clicks.Listen(Row(1).Get<Button>()->OnClick, &Ends::Add);
  Drag("Row1", {0, 15});
  EXPECT_EQ(Offset(), 0);
  EXPECT_EQ(clicks.Count, 1) << "a small movement is still a click";
}

TEST_F(Scrolling, CenteringScrollsARowToTheMiddleOrToAnEdge) {
  Centering& centering = *View.GetBelow<Centering>();
  Ends ends;
  ends.Listen(centering.OnEnd, &Ends::Add);
  // Row 5 is at 75 - 250 = -175, so an offset of 175 brings it to the middle.
  centering.Center(Row(5));
  Run(2);
  EXPECT_NEAR(Offset(), 175, 0.01f);
  EXPECT_EQ(ends.Count, 1);
  // The upper edge of row 3 is at -75 + 25 = -50. It reaches the upper edge of the view, 100, at
  // an offset of 150.
  centering.AlignTop(Row(3), {0, 25, 0});
  Run(2);
  EXPECT_NEAR(Offset(), 150, 0.01f);
  // The lower edge of row 5, -200, meets that of the view, -100, at an offset of 100.
  centering.AlignBottom(Row(5), {0, -25, 0});
  Run(2);
  EXPECT_NEAR(Offset(), 100, 0.01f);
  EXPECT_EQ(ends.Count, 3);
  centering.AlignBottom(Row(5), {0, -25, 0});
  EXPECT_EQ(ends.Count, 3);
  Frame();
  EXPECT_EQ(ends.Count, 4) << "the row was there already";
  centering.SetOn(true);
  // The drag leads to an offset of 140. Row 4, centred at 125, is then nearer than row 5 at 175,
  // so the view settles on row 4.
  Drag("Row4", {0, 40});
  EXPECT_EQ(centering.Centered(), &Row(4));
  Run(2);
  EXPECT_NEAR(Offset(), 125, 0.01f);
}

}  // namespace
