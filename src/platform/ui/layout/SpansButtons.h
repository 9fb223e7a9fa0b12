#pragma once

#include "platform/scene/Component.h"

// Lets the widget on its object reach from its pivot to the farthest of the buttons that stand beside it or below its
// neighbours: the board under a row that grows and folds. One that is still flying in does not stretch it.
class SpansButtons : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 1; }

  float Margin = 48;      // beyond the middle of the last one
  bool Shortest = false;  // reaches only as far as each of its neighbours that have buttons
  FIELDS(SpansButtons, Margin, Shortest)
};
