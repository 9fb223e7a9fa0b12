#pragma once

#include <array>
#include <vector>

#include "platform/base/Math.h"
#include "platform/base/Placement.h"
#include "platform/draw/Picture.h"
#include "platform/draw/TextLayout.h"
#include "platform/draw/painters/Painter.h"

struct Region;

// How the colours of a picture are changed, in this order.
struct Paint {
  bool Grey = false;
  Color Multiply;         // its a is the opacity
  Color Add{0, 0, 0, 0};  // where the picture is opaque; its a has no effect
};

enum class FillKind { Horizontal, Vertical, Radial };  // from the left, from the bottom, clockwise from the top

// Collects what a frame shows, in the order in which it is drawn. Neighbours that share a page of pixels, as nearly all
// pictures and letters do, go to the GPU together.
//
// Measures are UI units; (0, 0) is the middle of the screen, x points right and y up. Rectangles are those of the
// object that `place` puts on the screen. What lies outside the screen or the clip area costs next to nothing.
class Canvas {
 public:
  Canvas() { Clear(); }         // of the screen's size
  explicit Canvas(Vec2 units);  // for Picture::Redraw

  void Clear();  // for the next frame; takes the screen's size as it is now

  // `part` is the part of the picture that fills the rectangle, from its lower left corner: {0, 0, 1, 1} is all of it,
  // and what lies beyond repeats the picture.
  void Draw(const Picture& picture, Rect where, const Placement& place, const Paint& paint = {},
            Rect part = {0, 0, 1, 1});
  // Stretches the middle only; the rims of the picture's border keep their size.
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

  const QuadList& Quads() const { return m_quads; }

 private:
  struct Area {
    float Left, Top, Right, Bottom;
  };
  // A point of the screen in pixels, and of the picture, from 0 to 1 from its upper left corner.
  struct Corner {
    Vec2 Place, Part;
  };
  // A picture's pixels with the colours they are drawn in.
  struct Ink {
    const Region* Pixels = nullptr;
    std::uint32_t Color = 0;
    const Region* Light = nullptr;  // drawn again on top, in the colour that is added
    std::uint32_t LightColor = 0;
  };

  Placement ToPixels(const Placement& place) const;
  Ink Prepare(const Picture& picture, float enlarged, const Paint& paint) const;
  bool IsOutside(Rect where, const Placement& pixels) const;
  static std::size_t Clip(const Area& area, std::array<Corner, 8>& corners, std::size_t count);
  void DrawPart(const Ink& ink, Rect where, Rect part, const Placement& pixels);
  void AddShape(const Ink& ink, const Corner* corners, std::size_t count);
  void AddShape(const Region& region, std::uint32_t color, const Corner* corners, std::size_t count);
  void DrawUnknown(const Picture& picture, Rect where, const Placement& place);

  QuadList m_quads;
  Vec2 m_units;
  bool m_is_screen = true;
  float m_sharpness = 1;      // pixels in a unit
  std::vector<Area> m_clips;  // each within the one before; the first is the whole canvas
};
