#pragma once

#include "platform/ui/Drawable.h"

// The rectangle in which its object can be touched. All active components of the object are notified: see
// Component::Pressed. Buttons and other components for touches add a BoxCollider to their object by themselves.
class BoxCollider : public Drawable {
 public:
  static constexpr bool HasDefaultLook = false;

  // In the coordinates of the object. Without a size, the rectangle is that of the clipping panel or the widget on the
  // same object, or else that of all widgets below it.
  Vec2 Center, Size;

  // If true, touches in this rectangle have no effect, not even on objects that it covers. But a drag still moves a
  // scroll view around the object.
  bool IgnoresTouches = false;

  Rect Bounds() const override;
  // The depth of the widget on the same object. Without one, at most the lowest depth that a visible widget in the
  // object's tree has.
  int Depth() const override;

 private:
  void Disabled() override;
  void AddToStage(Stage& stage) override;
  void Draw(Canvas&, const Placement&, const Paint&) const override {}

  FIELDS(BoxCollider, Center, Size, IgnoresTouches)
};
