/*
 * Checks the village as a strip that the camera moves along: dragging, layers at different speeds,
 * the places of buildings, and the darkening and colouring of the scene. Most tests change a
 * camera position, a record or a finger's position, let frames run, and then measure where things
 * stand. Places are compared as differences from values measured earlier in the same test, so they
 * do not depend on the exact layout. Changed building records take effect only after the village
 * is loaded again.
 */
#include "platform/draw/Screen.h"
#include "platform/ui/touch/Touches.h"
#include "scene/avatars/Avatar.h"
#include "tests/world/InVillage.h"
#include "world/scenery/ScreenEffects.h"

namespace {

// Takes x in units of the layout, but touches come in pixels. At 0.5 units per pixel, 700 becomes
// pixel 1400.
void Finger(InputEvent::Kind what, float x) {
  Touches::Handle({.What = what, .Position = Vec2{x, 480} * (1 / Screen::UnitsPerPixel())});
}

// The part of the layer's picture that is on the screen, in fractions of the picture: x is 0 at
// its left end, and x + width is 1 at its right end.
Rect LayerPart(int number) { return Hand::Find("WorldLayer" + std::to_string(number))->Get<FreePicture>()->Part(); }

}  // namespace

class OnTheStrip : public InVillage {
 protected:
  // Moves a finger in six steps of this length, one in each frame, and rests before lifting it.
  static void Swipe(float step, float rest) {
    Finger(InputEvent::Kind::Press, 700);
    for (float i = 1; i <= 6; ++i) {
      Finger(InputEvent::Kind::Move, 700 + step * i);
      Frame();
    }
    Run(rest);
    // Lifts the finger where the last step left it, so that the release adds no movement of its
    // own.
    Finger(InputEvent::Kind::Release, 700 + step * 6);
  }
};

// After a drag, the camera stops at once if the finger has rested, or else moves on for a while.
TEST_F(OnTheStrip, TheCameraFollowsADragCoastsAndStopsAtTheEnds) {
  Enter("young");
  EXPECT_NEAR(CameraX(), Standing(GreatHouse).CurWorldPos().x, 5);
  Snap("Home");

  const float start = CameraX();
  // The finger goes left, so the camera goes right: six steps of 40, of which five count, make
  // 200.
  Swipe(-40, 0.3f);
  Run(1);
  EXPECT_FLOAT_EQ(CameraX(), start + 5 * 40)
      << "the first step only begins the drag, and a finger at rest leaves it so";

  Swipe(-40, 0);
  // Measured right after the finger is lifted, so that the difference below is the coasting alone.
  const float lifted = CameraX();
  Run(2);
  EXPECT_NEAR(CameraX() - lifted, 311, 5);

  // Drags to the right end with negative steps, then to the left end with positive ones. Further
  // swipes must not move the picture past its edge.
  for (const float step : {-100.0f, 100.0f}) {
    for (int i = 0; i < 8; ++i) {
      Swipe(step, 0);
      Run(0.5f);
    }
    const Rect ground = LayerPart(1);
    EXPECT_NEAR(step < 0 ? ground.x + ground.width : ground.x, step < 0 ? 1 : 0, 0.001);
  }
}

TEST_F(OnTheStrip, DistantLayersMoveMoreSlowlyInAnyWindow) {
  Enter("young");
  for (const Vec2 pixels : {Vec2{1920, 1080}, Vec2{1024, 768}, Vec2{700, 800}, Vec2{2400, 800}}) {
    Screen::Open({.Width = static_cast<int>(pixels.x), .Height = static_cast<int>(pixels.y), .OpensWindow = false});
    World().UpdateCameraPos({2000, 0, 0}, true);
    Run(0.1f);
    Snap("Home" + std::to_string(static_cast<int>(pixels.x)));
    const Widget& ground = *Hand::Find("WorldLayer1")->Get<Widget>();
    // The ground must fill wide and tall windows alike, or a gap would show at an edge.
    EXPECT_GE(ground.Width(), Screen::Units().x);
    EXPECT_GE(ground.Height(), Screen::Units().y);

    // Turns the fraction into units on the screen. With x = 0.25, width = 0.2 and a screen of 1000
    // units, the layer has moved by 1250.
    const auto shift = [](int layer) { return LayerPart(layer).x / LayerPart(layer).width * Screen::Units().x; };
    const auto cloud = [] { return Hand::Find("CloudObj")->Position.x; };
    // Indexes 0 to 2 hold the layers 1 to 3, and index 3 holds the cloud. The camera then moves by
    // 100.
    const float before[] = {shift(1), shift(2), shift(3), cloud()};
    World().UpdateCameraPos({2100, 0, 0}, true);
    EXPECT_NEAR(shift(1) - before[0], 100, 0.1) << "the ground goes with the buildings";
    EXPECT_LT(shift(2) - before[1], 100);
    EXPECT_LT(shift(3) - before[2], shift(2) - before[1]);
    EXPECT_GT(shift(3), before[2]);
    // The cloud is measured by its own position, which falls as the camera goes right, while the
    // parts of the layers rise.
    EXPECT_LT(cloud(), before[3]);
  }
}

TEST_F(OnTheStrip, EveryBuildingHasItsTitleAndPeopleWalkAbout) {
  Enter("grown");
  for (const BuildingInst* each : Tribe().BuildingInstList()) {
    const Building* building = World().FindBuildingByInstID(each->ID);
    // Ends the test at a missing building or title, since the next line uses both.
    ASSERT_TRUE(building && building->TitleItem()) << each->ProtoID;
    EXPECT_EQ(Hand::Read(*building->TitleItem()->FindBelow("UILabelName")), each->MyData()->Name);
  }
  const std::vector<Avatar*> people = World().AvatarRoot->AllBelow<Avatar>();
  // One person away from the starting place is enough, as others may be standing still.
  Await([&] {
    return std::ranges::any_of(people, [](Avatar* each) { return each->CurPos().x != each->StartPosition().x; });
  });
  for (int i = 0; i < 5; ++i) {
    // Takes five views along the strip, at 768, 2218, 3668, 5118 and 6568.
    World().UpdateCameraPos({768 + 1450.0f * static_cast<float>(i), 0, 0}, true);
    Frame();
    Snap("Village" + std::to_string(i));
  }
}

TEST_F(OnTheStrip, AdditionalBuildingsGetNewPlotsAndMakeTheStripLonger) {
  Enter("young");
  const auto middle = [](const Building& each) { return each.Object().Position.x + each.BodyRect.x / 2; };
  const float plot = middle(Standing(Plot)), end = World().MarginRight();
  // The distance between neighbours, taken from the last building to the empty plot behind it.
  const float pitch = plot - middle(Standing(Arena));
  const BuildingInst& last = RecordOf(Arena);
  for (int i = 1; i <= 2; ++i) {
    // Takes the two positions after the last building. If the plot is at 3400 and the pitch is
    // 400, the new yards stand at 3400 and 3800, and the plot moves to 4200.
    BuildingInfo::PlaceBuildingInst(Tribe().ID, Lumberyard, last.Position + i, 1, BuildingInstState::Idle, true);
  }
  Reload();
  const std::vector<Building*> yards = World().FindBuildingsByID(Lumberyard);
  ASSERT_EQ(yards.size(), 3u);
  EXPECT_EQ(yards[0]->MyInst, &RecordOf(Lumberyard)) << "the first is the one that everybody means";
  EXPECT_FLOAT_EQ(middle(*yards[1]), plot);
  EXPECT_FLOAT_EQ(middle(*yards[2]), plot + pitch);
  EXPECT_FLOAT_EQ(middle(Standing(Plot)), plot + 2 * pitch);
  EXPECT_FLOAT_EQ(World().MarginRight(), end + 2 * pitch);
  World().UpdateCameraPos({99999, 0, 0}, true);
  Run(1);
  Snap("FurtherPlots");
}

TEST_F(OnTheStrip, ABuildingWithoutRowOrTemplateIsLeftOut) {
  Enter("young");
  const std::size_t all = World().BuildingList().size();
  // Replaces the bakery's template by an empty object, which has no building in it.
  Templates::Declare("Building/Bakery", "<Object/>");
  BuildingInst& stranger = RecordOf(Warehouse);
  BuildingInfo::RemoveInst(RecordOf(Arena), false);
  Reload();
  // Two are gone: the bakery for want of a template, the arena for want of a record.
  EXPECT_EQ(World().BuildingList().size(), all - 2);
  EXPECT_TRUE(World().FindBuildingsByID(Bakery).empty());
  EXPECT_FALSE(World().CreateBuilding(&stranger, 0)) << "it stands already";
  EXPECT_FALSE(World().CreateLocalBuilding(424242, 0));
  // Drops the empty template, so that it does not stay in use after this test.
  Templates::ForgetAll();
}

TEST_F(OnTheStrip, TheSceneryIsDarkUntilTheLastFullScreenSkillHasEnded) {
  Enter("young");
  const auto light = [] { return Hand::Find("WorldLayer1")->Get<Widget>()->Color().r; };
  World().StartFullScreenSkillEffect(nullptr);
  World().StartFullScreenSkillEffect(nullptr);
  // Two effects have begun and one ends, so the scene must stay dark. The run is longer than the
  // 0.1 given here, so a light that came back too early would be seen.
  World().FinishFullScreenSkillEffect(nullptr, 0.1f);
  Run(0.3f);
  EXPECT_EQ(light(), 0.5f);
  World().FinishFullScreenSkillEffect(nullptr, 0.1f);
  Run(0.3f);
  EXPECT_EQ(light(), 1);
}

TEST_F(Play, AColorFilterKeepsItsValuesWithinTheirRanges) {
  // Needs no village: a manager with just the filter below it is enough.
  WorldManager& world = *Build(R"(<WorldManager><BravoX Name="MainColorFilter"/></WorldManager>)").Get<WorldManager>();
  const ColorGrading& grading = world.GetBelow<BravoX>()->Grading;
  // Goes beyond the limits on purpose: a saturation of 7 is cut to 5 in red and to 4 in alpha, the
  // balances of 2 and -2 to 0.5 and -0.5, and the bias of -3 to -1.
  world.ChangeColorFilterEffect({7, 1, 1, 7}, {2, 0, 0, 0}, {-2, 0, 0, 0}, 9, -3, 0, 0);
  EXPECT_EQ(grading.Saturation, (Color{5, 1, 1, 4}));
  EXPECT_EQ(grading.BalanceLight.r, 0.5f);
  EXPECT_EQ(grading.BalanceDark.r, -0.5f);
  EXPECT_EQ(grading.BrightBiasLight, -1);
  world.ResetColorFilterEffect();
  EXPECT_EQ(grading.MasterBrightness, 1);
}
