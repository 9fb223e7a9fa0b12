#pragma once

#include "platform/ui/Drawable.h"

// Makes its object feel touches, in a rectangle. Every component of the object hears them: see Component::Pressed.
// Buttons and other widgets that are pressed bring their own.
class BoxCollider : public Drawable {
 public:
  static constexpr bool HasDefaultLook = false;

  // In the measure of the object. Without a size it covers what a panel on its object shows, the widget there, or else
  // all widgets below.
  Vec2 Center, Size;

  // Touches end here, but nobody hears them.
  bool IgnoresTouches = false;

  Rect Bounds() const override;
  // That of the widget on its object, or the lowest below it.
  int Depth() const override;

 private:
  void Disabled() override;
  void AddToStage(Stage& stage) override;
  void Draw(Canvas&, const Placement&, const Paint&) const override {}

  FIELDS(BoxCollider, Center, Size, IgnoresTouches)
};
