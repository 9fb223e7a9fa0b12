#pragma once

#include "platform/scene/Component.h"

// For the board behind a row of buttons that can be folded: makes the widget on its object just wide enough to reach
// the farthest shown button. Finds the buttons on the siblings of its object and below them. Skips an object, with all
// below it, while a TweenPosition on that object plays.
class SpansButtons : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 1; }

  float Margin = 48;      // from the middle of the last button to the end of the widget
  bool Shortest = false;  // if several siblings have rows of buttons, reaches only to the end of the shortest row
  FIELDS(SpansButtons, Margin, Shortest)
};
