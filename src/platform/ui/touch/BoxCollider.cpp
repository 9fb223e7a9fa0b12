#include "platform/ui/touch/BoxCollider.h"

#include <algorithm>
#include <limits>

#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/Widget.h"

COMPONENT(BoxCollider)

// Uses the size if one is set, or else that of the panel or the widgets: see the header.
Rect BoxCollider::Bounds() const {
  if (Size.x > 0 && Size.y > 0) return {Center.x - Size.x / 2, Center.y - Size.y / 2, Size.x, Size.y};
  const Widget* widget = Get<Widget>();
  const Panel* panel = Get<Panel>();
  const Rect area = panel && panel->IsClipping() ? panel->View()
                    : widget                     ? widget->Bounds()
                                                 : Widget::BoundsOf(Object());
  return {area.x + Center.x, area.y + Center.y, area.width, area.height};
}

// Returns the depth of the widget on the same object. If there is none, returns one that is not above any widget below
// the object.
int BoxCollider::Depth() const {
  if (const Widget* widget = Get<Widget>()) return widget->Depth();
  // The background of a list must not cover its rows.
  if (const Panel* panel = Get<Panel>(); panel && panel->IsClipping()) return std::numeric_limits<int>::min();
  int lowest = std::numeric_limits<int>::max();
  for (const Widget* each : Object().AllBelow<Widget>()) {
    if (each->IsActive()) lowest = std::min(lowest, each->Depth());
  }
  return lowest == std::numeric_limits<int>::max() ? 0 : lowest;
}

void BoxCollider::Disabled() { Touches::End(Object()); }

void BoxCollider::AddToStage(Stage& stage) {
  if (stage.IsForTouches()) stage.Add(*this);
}
