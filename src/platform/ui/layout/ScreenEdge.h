#pragma once

#include "platform/ui/widgets/Widget.h"

// Keeps its object at an edge or in a corner of the screen. Measures from the parent, which must be in the middle of
// the screen.
class ScreenEdge : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Created() override { Step(0); }
  void Step(float seconds) override;

  Anchor m_side;
  FIELDS(ScreenEdge, m_side)
};
