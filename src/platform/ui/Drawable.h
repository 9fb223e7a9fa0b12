#pragma once

#include "platform/base/Math.h"
#include "platform/draw/Canvas.h"
#include "platform/scene/Component.h"

class Panel;
class Stage;

// A component with a place in the order of drawing, such as a widget. What is drawn later covers what was drawn before.
// The order depends on these values, of which each only counts if those before it are equal:
//
//   1. DrawOrder, lower ones first
//   2. the z coordinate, higher ones first; does not count for widgets in a panel
//   3. Depth, lower ones first
//   4. DrawNumber, lower ones first
class Drawable : public Component {
 public:
  static constexpr int FirstDrawOrder = 3000;

  virtual int DrawOrder(const Panel* panel) const;
  virtual int Depth() const { return 0; }
  virtual long DrawNumber() const { return CreationNumber(); }
  // The area that the component covers, in coordinates of its object. While the area is off the screen, Draw is not
  // called.
  virtual Rect Bounds() const = 0;

 protected:
  void AddToStage(Stage& stage) override;

 private:
  friend class Stage;
  // `place` is the position of the object on the canvas. `paint` has the opacity and colour effects that come from its
  // ancestors and from the other components of the object.
  virtual void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const = 0;
};

// Returns the paint with its colour multiplied by another one.
Paint Tinted(Paint paint, const Color& color);
