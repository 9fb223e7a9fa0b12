#pragma once

#include "platform/base/Math.h"
#include "platform/draw/Canvas.h"
#include "platform/scene/Component.h"

class Panel;
class Stage;

// A component that is seen: widgets, the parts of figures.
//
// All that is seen has its place in one order, by number. A panel gives its number to the widgets in it; what hangs in
// no panel has number 3000, and any other may name its own. Of equal numbers, what is farther away is drawn first
// (but for a panel's widgets), then what has a lower depth, then what is older.
class Drawable : public Component {
 public:
  static constexpr int FirstDrawOrder = 3000;

  virtual int DrawOrder(const Panel* panel) const;
  virtual int Depth() const { return 0; }
  virtual long DrawNumber() const { return CreationNumber(); }  // tells what is older
  // What it covers, in the measure of its object. It is left out while that is off the screen.
  virtual Rect Bounds() const = 0;

 protected:
  void AddToStage(Stage& stage) override;

 private:
  friend class Stage;
  // The placement leads from the object's measure to the canvas; the paint comes from what the object hangs on.
  virtual void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const = 0;
};

// The paint with a colour of its own.
Paint Tinted(Paint paint, const Color& color);
