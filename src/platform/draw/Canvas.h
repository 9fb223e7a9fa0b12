#pragma once

#include <cstdint>
#include <vector>

#include "platform/base/Math.h"
#include "platform/base/Placement.h"
#include "platform/draw/Picture.h"
#include "platform/draw/TextLayout.h"

// How the colours of a picture are changed, in this order.
struct Paint {
  bool Grey = false;
  Color Multiply;         // its a is the opacity
  Color Add{0, 0, 0, 0};  // where the picture is opaque
};

enum class FillKind { Horizontal, Vertical, Radial };  // from the left, from the bottom, clockwise from the top

// Collects what a frame shows, in the order in which it is drawn. Neighbours that share a page of pixels, as nearly all
// pictures and letters do, go to the GPU together.
//
// Measures are UI units; (0, 0) is the middle of the screen, x points right and y up. Rectangles are those of the
// object that `place` puts on the screen. What lies outside the screen or the clip area is left out at once.
class Canvas {
 public:
  Canvas();                     // of the screen's size
  explicit Canvas(Vec2 units);  // for Picture::Redraw

  void Clear();  // for the next frame; keeps its memory, and takes the screen's size as it is now

  // `part` is the part of the picture that fills the rectangle, from its lower left corner: {0, 0, 1, 1} is all of it,
  // and what lies beyond repeats the picture.
  void Draw(const Picture& picture, Rect where, const Placement& place, const Paint& paint = {},
            Rect part = {0, 0, 1, 1});
  // Stretches the middle only, the rims of the picture's border keep their size.
  void DrawSliced(const Picture& picture, Rect where, const Placement& place, const Paint& paint = {});
  // The part of the picture that an amount from 0 to 1 uncovers. Backwards: from the other side.
  void DrawFilled(const Picture& picture, Rect where, const Placement& place, FillKind kind, float amount,
                  bool backwards = false, const Paint& paint = {});
  // Paint.Multiply is the text's colour; what markup colours keeps its own, and takes only the opacity.
  void DrawText(const TextLayout& text, Vec2 lower_left, const Placement& place, const Paint& paint = {},
                int letters = 1'000'000);
  void DrawRect(Rect where, const Placement& place, Color color);

  // Until the matching call, only what lies within the area, and within those around it, is drawn.
  void PushClip(Rect area);
  void PopClip();

 private:
  Vec2 m_units;
};
