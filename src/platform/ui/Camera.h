#pragma once

#include <vector>

#include "platform/base/Placement.h"
#include "platform/scene/Component.h"

class FreePicture;

// The position from which the player sees the scene, including its panels. Panels whose objects are descendants of the
// camera's object move with the camera, so they stay in their place on the screen. Without a camera, the scene's (0, 0)
// is in the middle of the screen.
class Camera : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // The camera that shows the scene on the screen; null if there is none.
  static Camera* Main();

  // Half the height of the visible part of the scene, in the coordinates of the scene. If 0, the scene appears as large
  // as it would without a camera.
  float Size = 0;
  Color Tint{0, 0, 0, 0};  // a colour that covers everything the camera shows

  // If this is set, the camera draws into the picture instead of on the screen, and leaves out all panels.
  Ref<FreePicture> Into;

  // Returns a placement that converts a position in the scene into the place where the camera shows it, on the screen
  // or in the picture `Into`. `height` is the height of the screen, in UI units, or of that picture. The point (0, 0)
  // is the middle of the screen or of the picture.
  Placement View(float height) const;

  // Convert between coordinates of the scene and pixels from the lower left corner of the screen.
  static Vec2 ToPixels(const Vec3& place);
  static Vec3 FromPixels(Vec2 pixels);

 private:
  friend class Stage;
  friend class Touches;
  void Enabled() override;
  static std::vector<Camera*> Shown();
  static Placement ScreenView();  // from coordinates of the scene to UI units on the screen

  static inline std::vector<Ref<Camera>> s_cameras;  // in the order in which they were last enabled

  FIELDS(Camera, Size, Tint)
  OPTIONAL_FIELDS(Camera, Into)
};
