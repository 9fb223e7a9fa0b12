#include "platform/ui/touch/BoxCollider.h"

#include <algorithm>
#include <limits>

#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/Widget.h"

COMPONENT(BoxCollider)

// The rectangle in which the object can be touched, in the coordinates of the object.
Rect BoxCollider::Bounds() const {
  if (Size.x > 0 && Size.y > 0) return {Center.x - Size.x / 2, Center.y - Size.y / 2, Size.x, Size.y};
  const Widget* widget = Get<Widget>();
  const Panel* panel = Get<Panel>();
  const Rect area = panel && panel->IsClipping() ? panel->View()
                    : widget                     ? widget->Bounds()
                                                 : Widget::BoundsOf(Object());
  return {area.x + Center.x, area.y + Center.y, area.width, area.height};
}

// If several colliders in a panel overlap, a touch hits the one with the highest depth.
int BoxCollider::Depth() const {
  constexpr int BelowAll = std::numeric_limits<int>::min(), AboveAll = std::numeric_limits<int>::max();
  if (const Widget* widget = Get<Widget>()) return widget->Depth();
  const Panel* panel = Get<Panel>();
  if (panel && panel->IsClipping()) return BelowAll;  // behind everything in the panel, such as the rows of a list
  int lowest = AboveAll;
  for (const Widget* each : Object().AllBelow<Widget>()) {
    if (each->IsActive()) lowest = std::min(lowest, each->Depth());
  }
  const bool has_widgets = lowest != AboveAll;
  return has_widgets ? lowest : 0;
}

void BoxCollider::Disabled() { Touches::End(Object()); }

void BoxCollider::AddToStage(Stage& stage) {
  if (stage.IsForTouches()) stage.Add(*this);
}
