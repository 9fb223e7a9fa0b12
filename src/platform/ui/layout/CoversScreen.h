#pragma once

#include "platform/scene/Component.h"

// Makes the widget on its object cover the whole screen, for backgrounds and masks. The object must be in the middle of
// the screen.
class CoversScreen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Created() override { Step(0); }
  void Step(float seconds) override;
  // Runs after the tweens, because the widget's size depends on the scale that they set.
  int StepOrder() const override { return MotionOrder + 1; }
};
