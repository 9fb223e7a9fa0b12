#pragma once

#include "platform/scene/Component.h"

// Draws the widgets of its object and the object's descendants as one group, which covers panels with a lower depth.
class Panel : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  int Depth() const;
  void SetDepth(int depth) { m_depth = depth; }
  // Puts this panel directly behind the other one. For a mask that covers everything farther back.
  void PlaceBelow(const Panel& other);

  float Alpha() const { return m_alpha; }
  void SetAlpha(float alpha) { m_alpha = alpha; }

  // The panel's place in the order of drawing, as of the last frame. Panels with a higher number cover this panel.
  int DrawOrder() const { return m_draw_order; }

  // If ClipSize is set, the panel is only seen and touched within a rectangle of this size. The middle of the rectangle
  // is at ClipCenter + ClipOffset. Scrolling changes ClipOffset.
  Vec2 ClipCenter, ClipSize, ClipOffset;
  bool IsClipping() const { return ClipSize.x > 0 && ClipSize.y > 0; }
  // The visible area: the clip area or, without one, an area of the size of the screen.
  Rect View() const;

 private:
  friend class Stage;
  void Created() override { m_rank = static_cast<double>(CreationNumber()); }
  void AddToStage(Stage& stage) override;

  int m_depth = 0;
  float m_alpha = 1;
  double m_rank = 0;  // of two panels with equal depth, the one with the higher rank is on top
  mutable int m_draw_order = 0;

  FIELDS(Panel, m_depth, m_alpha, ClipCenter, ClipSize)
};
