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
  // Step comes after that of the tweens: they may scale the panel that contains this object, and Step needs the new
  // scale.
  int StepOrder() const override { return MotionOrder + 1; }
};
