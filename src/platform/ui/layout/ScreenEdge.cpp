#include "platform/ui/layout/ScreenEdge.h"

#include "platform/draw/Screen.h"

COMPONENT(ScreenEdge)

void ScreenEdge::Step(float) {
  // m_side is a number from 0 (upper left corner) to 8 (lower right corner), counted line by line. So the column is the
  // remainder by 3, and the row the quotient.
  const Vec2 half = Screen::Units() * 0.5f;
  Object().Position.x = half.x * static_cast<float>(m_side % 3 - 1);
  Object().Position.y = half.y * static_cast<float>(1 - m_side / 3);
}
