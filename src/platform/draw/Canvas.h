#pragma once

#include <array>
#include <vector>

#include "platform/base/Math.h"
#include "platform/base/Placement.h"
#include "platform/draw/Picture.h"
#include "platform/draw/TextLayout.h"
#include "platform/draw/painters/Painter.h"

struct Region;

// Changes the colours of a picture, in the order of the members.
struct Paint {
  bool Grey = false;
  Color Multiply;         // the alpha value is the opacity
  Color Add{0, 0, 0, 0};  // added where the picture is opaque; the alpha value has no effect
};

enum class FillKind { Horizontal, Vertical, Radial };  // from the left, from the bottom, clockwise from the top

// Collects what a frame shows, in the order in which it is drawn, as quads with textures.
//
// Coordinates are UI units; (0, 0) is the middle of the screen, x points right and y up. Rectangles are relative to an
// object, and `place` is the position of that object on the screen. Anything outside the screen or the clip area is
// skipped early.
class Canvas {
 public:
  Canvas() { Clear(); }         // a canvas as large as the screen
  explicit Canvas(Vec2 units);  // a canvas of any size, for Picture::Redraw

  void Clear();  // removes everything, and adapts the canvas to a new size of the screen

  // `part` is the part of the picture that fills the rectangle, from the picture's lower left corner: {0, 0, 1, 1} is
  // the whole picture, and a larger part repeats it.
  void Draw(const Picture& picture, Rect where, const Placement& place, const Paint& paint = {},
            Rect part = {0, 0, 1, 1});
  // Stretches only the middle of the picture. Its edges keep their size: see PictureBorder.
  void DrawSliced(const Picture& picture, Rect where, const Placement& place, const Paint& paint = {});
  // Draws only a part of the picture, as for a progress bar: an amount of 0 is nothing, 1 the whole picture.
  // `backwards` fills it from the opposite side.
  void DrawFilled(const Picture& picture, Rect where, const Placement& place, FillKind kind, float amount,
                  bool backwards = false, const Paint& paint = {});
  // Paint.Multiply is the colour of the text. Letters that are coloured by markup only take its opacity.
  void DrawText(const TextLayout& text, Vec2 lower_left, const Placement& place, const Paint& paint = {},
                int letters = 1'000'000);
  void DrawRect(Rect where, const Placement& place, Color color);

  // Between these calls, only what lies within the area is drawn. If calls are nested, all areas count.
  void PushClip(Rect area);
  void PopClip();

  const QuadList& Quads() const { return m_quads; }

 private:
  struct Area {  // in pixels
    float Left, Top, Right, Bottom;
  };
  // The corner of a shape: its place on the screen in pixels, and its place in the picture, where (0, 0) is the upper
  // left corner and (1, 1) the lower right one.
  struct Corner {
    Vec2 Place, Part;
  };
  // The pixels of a picture with the colours in which they are drawn.
  struct Ink {
    const Region* Pixels = nullptr;
    std::uint32_t Color = 0;
    const Region* Light = nullptr;  // the silhouette for Paint.Add, drawn on top; null if nothing is added
    std::uint32_t LightColor = 0;
  };

  Placement ToPixels(const Placement& place) const;
  Ink Prepare(const Picture& picture, float scale, const Paint& paint) const;
  bool IsOutside(Rect where, const Placement& pixels) const;
  static std::size_t Clip(const Area& area, std::array<Corner, 8>& corners, std::size_t count);
  void DrawPart(const Ink& ink, Rect where, Rect part, const Placement& pixels);
  void AddShape(const Ink& ink, const Corner* corners, std::size_t count);
  void AddShape(const Region& region, std::uint32_t color, const Corner* corners, std::size_t count);
  void DrawMissing(const Picture& picture, Rect where, const Placement& place);

  QuadList m_quads;
  Vec2 m_units;  // the size
  bool m_is_screen = true;
  float m_pixels_per_unit = 1;
  std::vector<Area> m_clips;  // the first is the whole canvas; each of the others lies within the one before
};
