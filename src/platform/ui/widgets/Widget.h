#pragma once

#include "platform/base/Enum.h"
#include "platform/ui/Drawable.h"

ENUM(Anchor, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)

// A rectangle that shows something, such as a text or a picture. Its pivot, such as the centre, lies at the position of
// its object.
class Widget : public Drawable {
 public:
  // The size in whole units: the natural size until another is set. The height of a Label always follows from its text.
  virtual int Width() const;
  virtual int Height() const;
  void SetWidth(float width);
  void SetHeight(float height);
  void SetSize(float width, float height);
  // The size of the text or picture that the widget shows.
  virtual Vec2 NaturalSize() const { return {}; }
  void TakeNaturalSize();

  Anchor Pivot() const { return m_pivot; }
  // Changes the pivot. Also changes the position of the object, so that the widget does not move on the screen.
  void SetPivot(Anchor pivot);

  int Depth() const override { return m_depth; }
  void SetDepth(int depth) { m_depth = depth; }

  const ::Color& Color() const { return m_color; }
  void SetColor(const ::Color& color) { m_color = color; }
  // The opacity of the widget. It also applies to all descendants of the widget's object.
  float Alpha() const { return m_color.a; }
  void SetAlpha(float alpha) { m_color.a = alpha; }

  Rect Bounds() const override;
  // The area that the object's own widgets and those of its descendants cover together, in coordinates of the object.
  // Hidden descendants do not count.
  static Rect BoundsOf(const SceneObject& object);

 protected:
  void AddToStage(Stage& stage) override;

  int m_width = -1, m_height = -1;  // below 0 until they are set
  Anchor m_pivot = Anchor::Center;
  int m_depth = 0;
  ::Color m_color;

  FIELDS(Widget, m_width, m_height, m_pivot, m_depth, m_color)
};
