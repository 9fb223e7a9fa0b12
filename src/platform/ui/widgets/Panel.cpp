/*
 * Decides how panels stack and what area they show, and multiplies in their alpha.
 */
#include "platform/ui/widgets/Panel.h"

#include <algorithm>

#include "platform/draw/Screen.h"
#include "platform/ui/Stage.h"

COMPONENT(Panel)

int Panel::Depth() const {
  const SceneObject* parent = Object().Parent();
  const Panel* outer = parent ? parent->GetAbove<Panel>() : nullptr;
  // Depth 2 inside an outer panel of depth 5 counts as 5.
  return outer ? std::max(m_depth, outer->Depth()) : m_depth;
}

void Panel::PlaceBelow(const Panel& other) {
  m_depth = other.Depth();
  // Ranks start as creation numbers, so half less fits in between.
  m_rank = other.m_rank - 0.5;
}

Rect Panel::View() const {
  const Vec2 size = IsClipping() ? ClipSize : Screen::Units();
  const Vec2 corner = ClipCenter + ClipOffset - size * 0.5f;
  return {corner.x, corner.y, size.x, size.y};
}

void Panel::AddToStage(Stage& stage) {
  stage.Enter(*this);
  stage.Look.Multiply.a *= m_alpha;
}
