#pragma once

#include "platform/ui/Drawable.h"

// The rectangle in which its object can be touched. All active components of the object are notified: see
// Component::Pressed. Buttons and other components for touches add a BoxCollider to their object by themselves.
class BoxCollider : public Drawable {
 public:
  static constexpr bool HasDefaultLook = false;

  // The rectangle, in the coordinates of the object. If Size is not set, the rectangle is as large as the clipping
  // panel or the widget on the same object. If there is neither, it contains all widgets on the object's descendants
  // that are not hidden.
  Vec2 Center, Size;

  // If true, touches in this rectangle have no effect, not even on objects that it covers. But if the object is in a
  // scroll view, a drag still scrolls that view.
  bool IgnoresTouches = false;

  Rect Bounds() const override;
  // If several colliders in a panel overlap, a touch hits the one with the highest depth. Returns the depth of the
  // widget on the same object. If there is no such widget, returns a number that is low enough for buttons on the
  // object's descendants to be touched.
  int Depth() const override;

 private:
  void Disabled() override;
  void AddToStage(Stage& stage) override;
  void Draw(Canvas&, const Placement&, const Paint&) const override {}

  FIELDS(BoxCollider, Center, Size, IgnoresTouches)
};
