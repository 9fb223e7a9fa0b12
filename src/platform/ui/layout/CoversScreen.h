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
  int StepOrder() const override { return MotionOrder + 1; }  // after the tweens, which may scale the panel around it
};
