#include "platform/ui/layout/ScreenEdge.h"

#include "platform/draw/Screen.h"

COMPONENT(ScreenEdge)

void ScreenEdge::Step(float) {
  // The nine anchors are in reading order, so the column is the remainder by 3 and the row the quotient.
  const Vec2 half = Screen::Units() * 0.5f;
  Object().Position.x = half.x * static_cast<float>(m_side % 3 - 1);
  Object().Position.y = half.y * static_cast<float>(1 - m_side / 3);
}
