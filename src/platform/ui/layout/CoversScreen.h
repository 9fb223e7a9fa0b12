#pragma once

#include "platform/scene/Component.h"

// Lets the widget on its object cover the screen, whatever shape that has. A free picture keeps its own shape. The
// object hangs where the middle of the screen is.
class CoversScreen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Created() override { Step(0); }
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 1; }  // a panel that grows in changes its measure
};
