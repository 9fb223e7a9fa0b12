#pragma once

#include "platform/scene/Component.h"

// For the board behind a row of buttons that can be folded: makes the widget on its object as wide as is needed to
// reach from its pivot to the farthest shown button. It looks at the siblings of its object, and all below them. A
// button that is still flying in does not count.
class SpansButtons : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 1; }

  float Margin = 48;      // from the middle of the last button to the end of the widget
  bool Shortest = false;  // if several siblings have buttons: reaches only to the end of the shortest
  FIELDS(SpansButtons, Margin, Shortest)
};
