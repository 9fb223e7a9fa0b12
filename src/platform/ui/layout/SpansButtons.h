#pragma once

#include "platform/scene/Component.h"

// Fits the width of a board to the row of buttons in front of it, which can be folded. The board is the widget on the
// same object. The buttons are siblings of this object, or descendants of these siblings. Hidden buttons do not count,
// nor do those that a TweenPosition is moving relative to the board.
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
