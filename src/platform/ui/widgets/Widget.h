#pragma once

#include "platform/base/Enum.h"
#include "platform/ui/Drawable.h"

ENUM(Anchor, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)

// A rectangle that shows something: a text, a picture. Its pivot stands on its object's place.
class Widget : public Drawable {
 public:
  // In whole units: a fraction is dropped, and less than nothing is 0. Until it is set, the natural size holds.
  virtual int Width() const;
  virtual int Height() const;
  void SetWidth(float width);
  void SetHeight(float height);
  void SetSize(float width, float height);
  // That of what it shows.
  virtual Vec2 NaturalSize() const { return {}; }
  void TakeNaturalSize();

  Anchor Pivot() const { return m_pivot; }
  // The widget stays where it is, its object moves.
  void SetPivot(Anchor pivot);

  int Depth() const override { return m_depth; }
  void SetDepth(int depth) { m_depth = depth; }

  const ::Color& Color() const { return m_color; }
  void SetColor(const ::Color& color) { m_color = color; }
  // All below the widget's object fades with it.
  float Alpha() const { return m_color.a; }
  void SetAlpha(float alpha) { m_color.a = alpha; }

  Rect Bounds() const override;
  // What all shown widgets on the object and below it cover together, in its measure.
  static Rect BoundsOf(const SceneObject& object);

 protected:
  void AddToStage(Stage& stage) override;

  int m_width = -1, m_height = -1;  // below 0 until they are set
  Anchor m_pivot = Anchor::Center;
  int m_depth = 0;
  ::Color m_color;

  FIELDS(Widget, m_width, m_height, m_pivot, m_depth, m_color)
};
