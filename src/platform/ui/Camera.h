#pragma once

#include <vector>

#include "platform/base/Placement.h"
#include "platform/scene/Component.h"

class FreePicture;

// The position from which the player sees the scene. A panel on a child of the camera's object keeps its place on the
// screen when the camera moves.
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

  // Returns the conversion from positions in the scene to positions in the camera's image. The image has the given
  // height, and (0, 0) is in its middle.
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
