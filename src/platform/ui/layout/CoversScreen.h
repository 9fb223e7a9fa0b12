#pragma once

#include "platform/scene/Component.h"

// Makes the widget on its object cover the whole screen, for backgrounds and masks. A FreePicture keeps its
// proportions, and so may reach beyond the screen. The object must be in the middle of the screen.
class CoversScreen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Created() override { Step(0); }
  void Step(float seconds) override;
  // The tweens get their Step before this component does, because they may scale the panel that contains this object,
  // and the Step of this component needs the new scale.
  int StepOrder() const override { return MotionOrder + 1; }
};
