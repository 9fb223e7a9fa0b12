#pragma once

#include "platform/scene/Component.h"

// Makes the board behind a row of buttons as wide as the row. The buttons are siblings of the board, or lie in its
// siblings.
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
