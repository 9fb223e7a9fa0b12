#pragma once

#include <vector>

#include "platform/base/Placement.h"
#include "platform/scene/Component.h"

class FreePicture;

// Where the player looks from. One camera draws everything, panels too; they hang on its object, so that they stay in
// view. Without a camera, the scene's (0, 0) is in the middle of the screen.
class Camera : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // The one whose view fills the screen; null without one.
  static Camera* Main();

  float Size = 0;          // half of the view's height, in the scene's measure; 0: a unit of the scene is a UI unit
  Color Tint{0, 0, 0, 0};  // lies over all that the camera sees

  // A camera with a picture draws into that instead of on the screen, and only what hangs in no panel.
  Ref<FreePicture> Into;

  // From places of the scene to a view that is so many units high, with (0, 0) in its middle.
  Placement View(float height) const;

  // Between places of the scene and pixels from the lower left corner of the screen, as the player sees them now.
  static Vec2 ToPixels(const Vec3& place);
  static Vec3 FromPixels(Vec2 pixels);

 private:
  friend class Stage;
  friend class Touches;
  void Enabled() override;
  static std::vector<Camera*> Shown();
  static Placement ScreenView();  // in UI units

  static inline std::vector<Ref<Camera>> s_cameras;  // the last one shown at the end

  FIELDS(Camera, Size, Tint)
  OPTIONAL_FIELDS(Camera, Into)
};
