#include "platform/ui/Camera.h"

#include "platform/draw/Screen.h"
#include "platform/ui/widgets/Sprite.h"

COMPONENT(Camera)

namespace {

float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }

Vec2 Unit(Vec2 direction) {
  const float length = direction.Length();
  return length > 0 ? direction * (1 / length) : direction;
}

}  // namespace

std::vector<Camera*> Camera::Shown() {
  std::vector<Camera*> shown;
  for (const Ref<Camera>& each : s_cameras) {
    if (each && each->IsActive()) shown.push_back(each.Get());
  }
  return shown;
}

// Returns the camera that was enabled last, not counting cameras that draw into a picture.
Camera* Camera::Main() {
  Camera* main = nullptr;
  for (Camera* each : Shown()) {
    if (!each->Into) main = each;
  }
  return main;
}

// Moves this camera to the end of the list, because Main returns the camera that was enabled last.
void Camera::Enabled() {
  std::erase_if(s_cameras, [this](const Ref<Camera>& each) { return !each || each.Get() == this; });
  s_cameras.push_back(this);
}

// When the camera's object moves or turns, the scene moves or turns the opposite way on the screen. The scale comes
// from Size, not from the object.
Placement Camera::View(float height) const {
  const Placement place = Object().WorldPlacement();
  const float scale = Size > 0 ? height / 2 / Size : 1;
  const Vec2 right = Unit(place.Right) * scale, up = Unit(place.Up) * scale;
  return {{-Dot(place.Origin, right), -Dot(place.Origin, up)}, {right.x, up.x}, {right.y, up.y}};
}

Placement Camera::ScreenView() {
  const Camera* camera = Main();
  return camera ? camera->View(Screen::Units().y) : Placement();
}

Vec2 Camera::ToPixels(const Vec3& place) {
  return ScreenView()({place.x, place.y}) * (1 / Screen::UnitsPerPixel()) + Screen::Pixels() * 0.5f;
}

Vec3 Camera::FromPixels(Vec2 pixels) {
  const Vec2 place = ScreenView().ToLocal((pixels - Screen::Pixels() * 0.5f) * Screen::UnitsPerPixel());
  return {place.x, place.y, 0};
}
