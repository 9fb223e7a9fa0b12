#pragma once

#include <array>
#include <vector>

#include "platform/base/Math.h"
#include "platform/base/Placement.h"
#include "platform/draw/Picture.h"
#include "platform/draw/TextLayout.h"
#include "platform/draw/painters/Painter.h"

struct LetterImage;
struct Region;

// Changes the colours of a picture: first Grey, then Multiply, then Add.
struct Paint {
  bool Grey = false;      // replaces the colours by shades of grey
  Color Multiply;         // a factor for each colour channel; the alpha value is the opacity
  Color Add{0, 0, 0, 0};  // a colour that is added where the picture is opaque; its alpha value has no effect
};

// How a progress bar fills up: from the left, from the bottom, or clockwise from the top.
enum class FillKind { Horizontal, Vertical, Radial };

// Collects what is to be drawn on the screen or into a Picture, as a list of textured quads.
//
// Coordinates are UI units. (0, 0) is the middle of the canvas, and y points up.
class Canvas {
 public:
  Canvas() { Clear(); }         // a canvas as large as the screen
  explicit Canvas(Vec2 units);  // a canvas of any size, for Picture::Redraw

  void Clear();  // removes everything, and adapts the canvas to a new size of the screen

  // `where` is relative to `place`, the position of an object on the canvas.
  // `part` is measured in pictures: {0, 0, 1, 1} is the whole picture, {0, 0, 2, 1} is two pictures side by side.
  void Draw(const Picture& picture, Rect where, const Placement& place, const Paint& paint = {},
            Rect part = {0, 0, 1, 1});
  // Stretches the picture to the size of the rectangle, but its border keeps its width: see PictureBorder.
  void DrawSliced(const Picture& picture, Rect where, const Placement& place, const Paint& paint = {});
  // Draws only a part of the picture, as for a progress bar: an amount of 0 is nothing, 1 the whole picture.
  // With `backwards`, the picture fills up from the right, from the top or anticlockwise, depending on `kind`.
  void DrawFilled(const Picture& picture, Rect where, const Placement& place, FillKind kind, float amount,
                  bool backwards = false, const Paint& paint = {});
  // Draws at most `letters` letters. Their colour is Paint::Multiply, unless markup in the text sets another one.
  void DrawText(const TextLayout& text, Vec2 lower_left, const Placement& place, const Paint& paint = {},
                int letters = 1'000'000);
  void DrawRect(Rect where, const Placement& place, Color color);

  // Between PushClip and PopClip, everything outside this area of the canvas is cut off. If such calls are nested, only
  // what is inside all of their areas is drawn.
  void PushClip(Rect area);
  void PopClip();

  const QuadList& Quads() const { return m_quads; }

 private:
  struct Area {  // in pixels
    float Left, Top, Right, Bottom;
  };
  // `Place` is in pixels on the canvas. `Part` is a position in the picture, from (0, 0) at the upper left to (1, 1)
  // at the lower right.
  struct Corner {
    Vec2 Place, Part;
  };
  // What is needed to draw a picture: its pixels, in a size that suits the scale of the drawing, and the colours.
  struct PreparedPicture {
    const Region* Pixels = nullptr;
    std::uint32_t Color = 0;  // the colours of the pixels are multiplied by this
    // A white silhouette of the picture, tinted with LightColor and added to the picture. Null if LightColor is 0.
    const Region* Light = nullptr;
    std::uint32_t LightColor = 0;
  };

  // How a text is placed on the canvas. LowerLeft and Area are relative to the object that shows the text, in UI units.
  struct TextPlace {
    Placement ToPixels;  // converts the object's coordinates into pixels on the canvas
    Vec2 LowerLeft;      // the lower left corner of the text
    Rect Area;           // contains the whole text, with the outlines of its letters
    // The steps on the canvas from a pixel of a letter's image to the pixel on its right, and to the pixel below.
    Vec2 Right, Down;
    bool RoundsToPixels = false;  // letters are moved to whole pixels, which makes them sharper

    Vec2 Align(Vec2 point) const;
  };

  Placement ToPixels(const Placement& place) const;
  PreparedPicture Prepare(const Picture& picture, float scale, const Paint& paint) const;
  bool IsOutside(Rect where, const Placement& to_pixels) const;
  static std::size_t Clip(const Area& area, std::array<Corner, 8>& corners, std::size_t count);
  void DrawPart(const PreparedPicture& picture, Rect where, Rect part, const Placement& to_pixels);
  void DrawRepeated(const PreparedPicture& picture, Rect where, Rect part, const Placement& to_pixels);
  void DrawSector(const Picture& picture, Rect where, const Placement& place, float turn, bool anticlockwise,
                  const Paint& paint);
  void AddShape(const PreparedPicture& picture, const Corner* corners, std::size_t count);
  void AddShape(const Region& region, std::uint32_t color, const Corner* corners, std::size_t count);
  void AddQuads(const Region& region, std::uint32_t color, const Corner* corners, std::size_t count);
  bool AreLettersOutside(const TextLayout& text, std::size_t first, std::size_t end, const TextPlace& place) const;
  void DrawLetters(const TextLayout& text, const std::vector<const LetterImage*>& images, std::size_t count,
                   const TextPlace& place, auto color_of);
  void DrawMissing(const Picture& picture, Rect where, const Placement& place);

  QuadList m_quads;
  Vec2 m_units;             // the size of the canvas in UI units
  bool m_is_screen = true;  // the canvas takes its size from the screen
  float m_pixels_per_unit = 1;
  std::vector<Area> m_clips;  // first the whole canvas, then one area for each PushClip, cut to the area before it
};
