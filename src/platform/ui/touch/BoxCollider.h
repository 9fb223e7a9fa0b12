#pragma once

#include "platform/ui/Drawable.h"

// The rectangle in which its object can be touched. Buttons, for example, add one by themselves.
class BoxCollider : public Drawable {
 public:
  static constexpr bool HasDefaultLook = false;

  // The area that can be touched, in the object's coordinates. If Size is 0, the area is as large as the object's
  // widgets or clipping panel.
  Vec2 Center, Size;

  // If true, touches in this rectangle have no effect, not even on objects that it covers. But if the object is in a
  // scroll view, a drag still scrolls that view.
  bool IgnoresTouches = false;

  Rect Bounds() const override;
  // If several colliders in a panel overlap, a touch hits the one with the highest depth.
  int Depth() const override;

 private:
  void Disabled() override;
  void AddToStage(Stage& stage) override;
  void Draw(Canvas&, const Placement&, const Paint&) const override {}

  FIELDS(BoxCollider, Center, Size, IgnoresTouches)
};
