#include "platform/ui/widgets/Widget.h"

#include <algorithm>
#include <cmath>

#include "platform/base/Number.h"
#include "platform/ui/Stage.h"

namespace {

int WholeUnits(float length) { return std::max(ToInt(length), 0); }

// Returns where the pivot is in a rectangle, from (0, 0) at the lower left to (1, 1). The anchors are numbered row by
// row from the top left.
Vec2 PartOf(Anchor pivot) { return {static_cast<float>(pivot % 3) / 2, 1 - static_cast<float>(pivot / 3) / 2}; }

// Extends `all` by the bounds of all widgets on the object and its visible descendants. `place` converts the object's
// coordinates to those of `all`.
void AddBounds(const SceneObject& object, const Placement& place, Rect& all) {
  for (const Widget* widget : object.All<Widget>()) {
    const Rect area = place.Around(widget->Bounds());
    if (area.width <= 0 || area.height <= 0) continue;
    all = all.width > 0 ? Union(all, area) : area;
  }
  for (const SceneObject* child : object.Children()) {
    if (child->IsShownSelf()) AddBounds(*child, place * child->LocalPlacement(), all);
  }
}

}  // namespace

int Widget::Width() const { return m_width >= 0 ? m_width : CeilToInt(NaturalSize().x); }
int Widget::Height() const { return m_height >= 0 ? m_height : CeilToInt(NaturalSize().y); }
void Widget::SetWidth(float width) { m_width = WholeUnits(width); }
void Widget::SetHeight(float height) { m_height = WholeUnits(height); }
void Widget::SetSize(float width, float height) {
  SetWidth(width);
  SetHeight(height);
}
void Widget::TakeNaturalSize() { SetSize(std::ceil(NaturalSize().x), std::ceil(NaturalSize().y)); }

// Changes the pivot. Also changes the position of the object, so that the widget does not move on the screen.
void Widget::SetPivot(Anchor pivot) {
  const Rect before = Bounds();
  m_pivot = pivot;
  const Rect after = Bounds();
  const Vec2 moved = Object().LocalPlacement()({before.x - after.x, before.y - after.y});
  Object().Position = {moved.x, moved.y, Object().Position.z};
}

Rect Widget::Bounds() const {
  const Vec2 size{static_cast<float>(Width()), static_cast<float>(Height())};
  const Vec2 part = PartOf(m_pivot);
  return {-size.x * part.x, -size.y * part.y, size.x, size.y};
}

// Returns the area that the object's own widgets and those of its descendants cover together, in coordinates of the
// object. Hidden descendants do not count.
Rect Widget::BoundsOf(const SceneObject& object) {
  Rect all;
  AddBounds(object, {}, all);
  return all;
}

void Widget::AddToStage(Stage& stage) {
  if (m_color.a > 0) Drawable::AddToStage(stage);
  stage.AlphaBelow *= m_color.a;
}
