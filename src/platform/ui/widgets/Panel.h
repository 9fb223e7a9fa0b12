#pragma once

#include "platform/scene/Component.h"

// Holds the widgets below its object together: all of them are drawn over, and touched before, those of panels of lower
// depth. Of equal depths the newer panel is on top. A panel is never below the one it hangs in.
class Panel : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  int Depth() const;
  void SetDepth(int depth) { m_depth = depth; }
  // Directly below the other panel, which stays where it is. For the mask behind a panel.
  void StandBelow(const Panel& other);

  float Alpha() const { return m_alpha; }
  void SetAlpha(float alpha) { m_alpha = alpha; }

  // Where its widgets stood in the order of the last drawing. The next three numbers are free, for models among panels.
  int DrawOrder() const { return m_draw_order; }

  // Once there is a size, only what lies in this area is seen and touched. In the measure of the panel's object; the
  // offset moves it, as a scroll view does.
  Vec2 ClipCenter, ClipSize, ClipOffset;
  bool IsClipping() const { return ClipSize.x > 0 && ClipSize.y > 0; }
  // The clipped area where it is now, or else the screen.
  Rect View() const;

 private:
  friend class Stage;
  void Created() override { m_rank = static_cast<double>(CreationNumber()); }
  void AddToStage(Stage& stage) override;

  int m_depth = 0;
  float m_alpha = 1;
  double m_rank = 0;  // among panels of equal depth
  mutable int m_draw_order = 0;

  FIELDS(Panel, m_depth, m_alpha, ClipCenter, ClipSize)
};
