/*
 * Tests how a camera turns places in the scene into pixels and back, and what a touch at a pixel
 * hits. Without an active camera, the scene's origin lies in the middle of the screen.
 */
#include "platform/draw/Screen.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/Play.h"

namespace {

void ExpectNear(Vec2 a, Vec2 b) {
  EXPECT_NEAR(a.x, b.x, 0.01f);
  EXPECT_NEAR(a.y, b.y, 0.01f);
}

TEST_F(Play, TheCameraDecidesWhatIsSeenAndTouched) {
  Screen::Open({.OpensWindow = false});  // opens a screen on which a pixel is as large as a unit
  const Vec2 middle = Screen::Pixels() * 0.5f;
  ExpectNear(Camera::ToPixels({100, 20, 0}), middle + Vec2(100, 20));
  SceneObject& world = Build(R"(
    <Object>
      <BoxCollider Name="House" Position="1000,0" Size="100,100"/>
      <Camera Name="Eye" Position="900,50"><Panel><Label.BoxCollider Name="Menu" Position="0,300" Text="Menu"/></Panel></Camera>
    </Object>)");
  // The camera stands at (900, 50), so the house at (1000, 0) appears 100 to the right of the
  // middle and 50 below it.
  ExpectNear(Camera::ToPixels({1000, 0, 0}), middle + Vec2(100, -50));
  const Vec3 place = Camera::FromPixels(middle + Vec2(100, -50));
  ExpectNear({place.x, place.y}, {1000, 0});
  EXPECT_EQ(Touches::Pick(middle + Vec2(100, -50)), world.Child("House"));
  world.Child("Eye")->Position.x = 500;
  // The menu lies below the camera in the tree and moves with it, so it keeps its pixel.
  EXPECT_EQ(Touches::Pick(middle + Vec2(0, 300)), Hand::Find("Menu")) << "panels stay in view";
  world.Child("Eye")->Get<Camera>()->SetOn(false);
  ExpectNear(Camera::ToPixels({0, 0, 0}), middle);
}

TEST_F(Play, TheSizeOfACameraScalesTheScene) {
  SceneObject& world =
      Build("<Object><Object Name='Root' Scale='0.0026041667'><Camera Position='10,0' Size='1'/></Object></Object>");
  const Vec3 place = [&] {
    SceneObject* object = SceneObject::Create("Thing", world.Child("Root"));
    object->Position = {110, 40, 0};
    return object->WorldPosition();
  }();
  // The thing is (100, 40) from the camera in the units of Root, whose scale is about 1/384. Size
  // 1 must therefore show 384 pixels for one unit of the scene.
  ExpectNear(Camera::ToPixels(place), Screen::Pixels() * 0.5f + Vec2(100, 40));
}

}  // namespace
