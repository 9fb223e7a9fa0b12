#include "platform/draw/Canvas.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/base/Number.h"
#include "platform/draw/Font.h"
#include "platform/draw/PictureSource.h"
#include "platform/draw/Screen.h"
#include "platform/draw/TexturePages.h"

namespace {

constexpr Rect WholePicture{0, 0, 1, 1};

std::uint32_t ToByte(float channel) { return static_cast<std::uint32_t>(std::clamp(channel, 0.0f, 1.0f) * 255 + 0.5f); }

// Returns the colour in the format of Vertex::Color: 0xAABBGGRR, with the opacity already multiplied in.
std::uint32_t Pack(const Color& color, float opacity) {
  return ToByte(color.r * opacity) | ToByte(color.g * opacity) << 8 | ToByte(color.b * opacity) << 16 |
         ToByte(opacity) << 24;
}
// Like Pack, but with an alpha value of 0, so that the colour is added to the pixels below instead of covering them.
std::uint32_t PackLight(const Color& color, float opacity) { return Pack(color, opacity) & 0xFFFFFF; }

// Converts a colour from the format 0xFFrrggbb. Letters whose colour is set by markup store it in this format.
Color Unpack(std::uint32_t color) {
  const auto channel = [color](int shift) { return static_cast<float>(color >> shift & 255) / 255; };
  return {channel(16), channel(8), channel(0), 1};
}

float Lightness(const Color& color) { return color.r * 0.3f + color.g * 0.59f + color.b * 0.11f; }

Color Greyed(const Color& color) {
  const float grey = Lightness(color);
  return {grey, grey, grey, color.a};
}

// Darkens a light colour from markup, so that it suits a text with dark letters. Most colours in markup are chosen for
// texts with light letters.
Color Darkened(const Color& color) {
  constexpr float MostLightness = 0.5f;
  const float factor = MostLightness / std::max(Lightness(color), MostLightness);
  return {color.r * factor, color.g * factor, color.b * factor, color.a};
}

constexpr float LargestStretch = 1.15f;  // pictures are stretched up to this scale; above it, a larger version is made
// Returns the level of detail for this scale: 0 for the natural size, 1 for twice that size, -1 for half of it.
int LevelFor(float scale) {
  int level = 0;
  for (; scale > LargestStretch && level < 2; scale /= 2) ++level;
  for (; !(scale * 2 > LargestStretch) && level > -3; scale *= 2) --level;
  return level;
}

// Returns a part of the rectangle. `part` is given in fractions of it: {0, 0, 1, 1} is all of it.
Rect PartOf(const Rect& all, const Rect& part) {
  return {all.x + all.width * part.x, all.y + all.height * part.y, all.width * part.width, all.height * part.height};
}

// The edges of a picture's left border, middle and right border, or of its lower border, middle and upper border.
struct SliceEdges {
  std::array<float, 4> InRectangle;  // the coordinates where the edges are drawn, in UI units
  std::array<float, 4> InPicture;    // fractions of the picture's width or height
};

// Returns the edges of a picture that is drawn with this `length`. The borders only shrink if they do not fit, and the
// middle fills the remaining length.
SliceEdges Slice(float start, float length, float natural_length, float near_border, float far_border) {
  const float shrink = std::min(1.0f, length / std::max(near_border + far_border, 1.0f));
  return {{start, start + near_border * shrink, start + length - far_border * shrink, start + length},
          {0, near_border / natural_length, 1 - far_border / natural_length, 1}};
}

// Returns where a line from the middle of a picture meets its edge. `turn` is the direction of the line: 0 is up, 0.25
// is right. The picture reaches from (0, 0) at the lower left to (1, 1) at the upper right.
Vec2 PointOnEdge(float turn) {
  const float angle = turn * 6.2831853f, x = std::sin(angle), y = std::cos(angle);
  const float length = 0.5f / std::max(std::abs(x), std::abs(y));
  return {0.5f + x * length, 0.5f + y * length};
}

}  // namespace

Canvas::Canvas(Vec2 units) : m_units(units), m_is_screen(false) { Clear(); }

// Removes everything from the canvas, and adapts its resolution to the screen. A canvas for the screen also gets the
// screen's size.
void Canvas::Clear() {
  if (m_is_screen) m_units = Screen::Units();
  m_pixels_per_unit = 1 / Screen::UnitsPerPixel();
  m_quads.Clear();
  const auto to_pixels = [&](float units) {
    constexpr int MostPixels = 8192;
    return std::clamp(static_cast<int>(std::lround(units * m_pixels_per_unit)), 1, MostPixels);
  };
  m_quads.Width = to_pixels(m_units.x);
  m_quads.Height = to_pixels(m_units.y);
  const Area whole_canvas{0, 0, static_cast<float>(m_quads.Width), static_cast<float>(m_quads.Height)};
  m_clips = {whole_canvas};
}

// Converts a placement from UI units, measured from the middle of the canvas, to pixels, measured from the upper left
// corner of the canvas.
Placement Canvas::ToPixels(const Placement& place) const {
  const float k = m_pixels_per_unit;
  const Vec2 middle{static_cast<float>(m_quads.Width) / 2, static_cast<float>(m_quads.Height) / 2};
  return Placement{middle, {k, 0}, {0, -k}} * place;
}

// Finds the pixels and colours for drawing the picture at this scale.
Canvas::PreparedPicture Canvas::Prepare(const Picture& picture, float scale, const Paint& paint) const {
  const int level = LevelFor(scale);
  const Color& color = paint.Multiply;
  PreparedPicture prepared{&picture.m_source->Find(paint.Grey ? PictureColors::Grey : PictureColors::Own, level),
                           Pack(color, color.a)};
  prepared.LightColor = PackLight(paint.Add, color.a);
  if (prepared.LightColor != 0) prepared.Light = &picture.m_source->Find(PictureColors::White, level);
  return prepared;
}

// Whether the rectangle certainly lies outside of the clip area, so that it need not be drawn. May return false for a
// rotated rectangle that lies just outside.
bool Canvas::IsOutside(Rect where, const Placement& to_pixels) const {
  const Area& clip = m_clips.back();
  const Vec2 middle = to_pixels({where.x + where.width / 2, where.y + where.height / 2});
  const float half_width = (std::abs(to_pixels.Right.x * where.width) + std::abs(to_pixels.Up.x * where.height)) / 2;
  const float half_height = (std::abs(to_pixels.Right.y * where.width) + std::abs(to_pixels.Up.y * where.height)) / 2;
  const bool touches_clip = middle.x - half_width < clip.Right && middle.x + half_width > clip.Left &&
                            middle.y - half_height < clip.Bottom && middle.y + half_height > clip.Top;
  return !touches_clip;  // A rectangle with a NaN counts as outside, too.
}

// Draws a part of a picture into a rectangle. A `part` of {0, 0, 1, 1} is the whole picture, {0, 0, 2, 1} shows the
// picture twice, side by side.
void Canvas::Draw(const Picture& picture, Rect where, const Placement& place, const Paint& paint, Rect part) {
  if (!picture) return DrawMissing(picture, where, place);
  const Placement to_pixels = ToPixels(place);
  if (paint.Multiply.a <= 0 || IsOutside(where, to_pixels)) return;  // invisible
  const Vec2 natural_size{picture.Size().x * std::abs(part.width) * m_pixels_per_unit,
                          picture.Size().y * std::abs(part.height) * m_pixels_per_unit};
  // The enlargement of the picture decides how many pixels it needs.
  const float scale = std::min(to_pixels.Right.Length() * std::abs(where.width) / natural_size.x,
                               to_pixels.Up.Length() * std::abs(where.height) / natural_size.y);
  const PreparedPicture prepared = Prepare(picture, scale, paint);
  if (part == WholePicture) {
    DrawPart(prepared, where, part, to_pixels);
  } else {
    DrawRepeated(prepared, where, part, to_pixels);
  }
}

// Draws a part of a picture, or repeats the picture: a `part` of {0, 0, 2, 1} is two pictures side by side.
void Canvas::DrawRepeated(const PreparedPicture& picture, Rect where, Rect part, const Placement& to_pixels) {
  constexpr int MostRepetitions = 200;  // in each direction
  const int first_column = FloorToInt(part.x), first_row = FloorToInt(part.y);
  const int end_column = std::min(CeilToInt(part.x + part.width), first_column + MostRepetitions);
  const int end_row = std::min(CeilToInt(part.y + part.height), first_row + MostRepetitions);
  for (int row = first_row; row < end_row; ++row) {
    for (int column = first_column; column < end_column; ++column) {
      const Rect repetition{float(column), float(row), 1, 1};  // in units of the picture's size, like `part`
      const Rect covered = Intersection(part, repetition);
      const Rect fraction_of_where{(covered.x - part.x) / part.width, (covered.y - part.y) / part.height,
                                   covered.width / part.width, covered.height / part.height};
      const Rect part_of_picture{covered.x - repetition.x, covered.y - repetition.y, covered.width, covered.height};
      DrawPart(picture, PartOf(where, fraction_of_where), part_of_picture, to_pixels);
    }
  }
}

// Stretches the picture to fill the rectangle. The border keeps its width if there is enough room.
void Canvas::DrawSliced(const Picture& picture, Rect where, const Placement& place, const Paint& paint) {
  const PictureBorder border = picture.Border();
  if (border == PictureBorder()) return Draw(picture, where, place, paint);
  const Placement to_pixels = ToPixels(place);
  if (paint.Multiply.a <= 0 || IsOutside(where, to_pixels)) return;  // invisible
  // The scale of the border decides how many pixels the picture gets, however much the middle is stretched.
  const float border_scale = std::min(to_pixels.Right.Length(), to_pixels.Up.Length()) / m_pixels_per_unit;
  const PreparedPicture prepared = Prepare(picture, border_scale, paint);

  const SliceEdges x_edges = Slice(where.x, where.width, picture.Size().x, border.Left, border.Right);
  const SliceEdges y_edges = Slice(where.y, where.height, picture.Size().y, border.Bottom, border.Top);
  // Draws nine parts: the four corners, the four edges between them, and the middle.
  for (std::size_t row = 0; row < 3; ++row) {
    for (std::size_t column = 0; column < 3; ++column) {
      const auto cell_between = [&](const std::array<float, 4>& x, const std::array<float, 4>& y) {
        return Rect{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
      };
      const Rect cell = cell_between(x_edges.InRectangle, y_edges.InRectangle);
      const Rect part = cell_between(x_edges.InPicture, y_edges.InPicture);
      if (cell.width > 0 && cell.height > 0) DrawPart(prepared, cell, part, to_pixels);
    }
  }
}

// Draws a part of the picture, as a progress bar shows it: nothing for an amount of 0, everything for 1.
void Canvas::DrawFilled(const Picture& picture, Rect where, const Placement& place, FillKind kind, float amount,
                        bool backwards, const Paint& paint) {
  amount = amount > 0 ? std::min(amount, 1.0f) : 0;  // 0 if it is NaN
  if (amount == 0) return;
  if (amount == 1) return Draw(picture, where, place, paint);
  if (kind == FillKind::Radial) return DrawSector(picture, where, place, amount, backwards, paint);
  const float start = backwards ? 1 - amount : 0;
  const Rect part = kind == FillKind::Horizontal ? Rect{start, 0, amount, 1} : Rect{0, start, 1, amount};
  Draw(picture, PartOf(where, part), place, paint, part);
}

// Draws only a sector of the picture, which begins at the top. A `turn` of 0.25 is a quarter of the full circle.
void Canvas::DrawSector(const Picture& picture, Rect where, const Placement& place, float turn, bool anticlockwise,
                        const Paint& paint) {
  const Placement to_pixels = ToPixels(place);
  if (!picture || paint.Multiply.a <= 0 || IsOutside(where, to_pixels)) return;
  const float scale = to_pixels.Right.Length() * where.width / (picture.Size().x * m_pixels_per_unit);
  const PreparedPicture prepared = Prepare(picture, scale, paint);
  // Returns a corner for AddShape. `point` is measured from the picture's lower left corner or, if anticlockwise, from
  // its lower right corner.
  const auto corner_at = [&](Vec2 point) {
    const float x = anticlockwise ? 1 - point.x : point.x;
    const Vec2 part{x, 1 - point.y};  // Corner::Part is measured from the top
    return Corner{to_pixels({where.x + where.width * x, where.y + where.height * point.y}), part};
  };
  constexpr Vec2 Middle{0.5f, 0.5f};
  // Each quarter is a shape of its own, because AddShape only accepts convex shapes.
  for (int quarter = 0; quarter < 4; ++quarter) {
    const float from = static_cast<float>(quarter) / 4, to = std::min(turn, from + 0.25f);
    if (to <= from) break;
    const float turn_at_corner = from + 0.125f;  // the direction of the picture's corner in this quarter
    const std::array<Corner, 4> corners{corner_at(Middle), corner_at(PointOnEdge(from)),
                                        corner_at(PointOnEdge(std::min(to, turn_at_corner))),
                                        corner_at(PointOnEdge(to))};
    AddShape(prepared, corners.data(), corners.size());
  }
}

void Canvas::DrawRect(Rect where, const Placement& place, Color color) {
  const Placement to_pixels = ToPixels(place);
  if (color.a <= 0 || IsOutside(where, to_pixels)) return;
  // A shape needs a texture. For a plain colour, the middle of a white pixel is stretched and tinted.
  DrawPart({&TexturePages::White(), Pack(color, color.a)}, where, {0.5f, 0.5f, 0, 0}, to_pixels);
}

// In a debug build, shows the name of a picture that does not exist.
void Canvas::DrawMissing([[maybe_unused]] const Picture& picture, [[maybe_unused]] Rect where,
                         [[maybe_unused]] const Placement& place) {
#ifndef NDEBUG
  if (picture.Name().empty()) return;
  DrawRect(where, place, {0.85f, 0.33f, 0.25f, 0.4f});
  const TextLayout name(picture.Name(), {.Size = 14, .Width = std::max(where.width, 1.0f), .Markup = false});
  DrawText(name, {where.x, where.y}, place, {.Multiply = {0, 0, 0, 1}});
#endif
}

// Rounds a position to whole pixels, which makes the text sharper. Returns it unchanged if the text is rotated or
// scaled.
Vec2 Canvas::TextPlace::Align(Vec2 point) const {
  return RoundsToPixels ? Vec2{std::round(point.x), std::round(point.y)} : point;
}

// Whether all letters from `first` up to `end` are out of sight.
bool Canvas::AreLettersOutside(const TextLayout& text, std::size_t first, std::size_t end,
                               const TextPlace& place) const {
  const float top = text.m_letters[first].Place.y + text.m_style.Size + text.m_style.Outline;
  const float bottom = text.m_letters[end - 1].Place.y - text.m_style.Size;
  return IsOutside({place.Area.x, place.LowerLeft.y + bottom, place.Area.width, top - bottom}, place.ToPixels);
}

// Draws the images of the first `count` letters, each in the colour that color_of(letter) returns.
void Canvas::DrawLetters(const TextLayout& text, const std::vector<const LetterImage*>& images, std::size_t count,
                         const TextPlace& place, auto color_of) {
  // Rounds the start of the text and each letter's distance from it separately. Rounding their sum would change the
  // gaps between letters while the text moves.
  const Vec2 start_of_text = place.Align(place.ToPixels(place.LowerLeft));
  // Most lines of a long text in a list are out of sight. So blocks of many letters are skipped as a whole.
  constexpr std::size_t BlockSize = 256;
  for (std::size_t i = 0; i < count; ++i) {
    const bool begins_block = count > BlockSize && i % BlockSize == 0;
    if (begins_block && AreLettersOutside(text, i, std::min(i + BlockSize, count), place)) {
      i += BlockSize - 1;
      continue;
    }
    const LetterImage& image = *images[i];
    if (!image.Where.Source) continue;              // a blank
    const Vec2 distance = text.m_letters[i].Place;  // from the lower left corner of the text, in UI units
    // On the canvas, a pixel of the letter's image is place.Right wide and place.Down high.
    const Vec2 upper_left = start_of_text +
                            place.Align(place.ToPixels.Right * distance.x + place.ToPixels.Up * distance.y) +
                            place.Right * image.Left + place.Down * image.Top;
    const Vec2 width = place.Right * image.Width, height = place.Down * image.Height;
    const Corner corners[4] = {{upper_left, {0, 0}},
                               {upper_left + width, {1, 0}},
                               {upper_left + width + height, {1, 1}},
                               {upper_left + height, {0, 1}}};
    AddShape(image.Where, color_of(text.m_letters[i]), corners, 4);
  }
}

// Draws the first `letters` letters of a text. Draws all outlines first and then the letters, so that no outline covers
// a letter.
void Canvas::DrawText(const TextLayout& text, Vec2 lower_left, const Placement& place, const Paint& paint,
                      int letters) {
  const Color& text_color = paint.Multiply;  // its alpha value is the opacity of the whole text
  const Placement to_pixels = ToPixels(place);
  const float outline = text.m_style.Outline;
  const Rect area{lower_left.x - outline, lower_left.y - outline, text.m_size.x + 2 * outline,
                  text.m_size.y + 2 * outline};
  if (text_color.a <= 0 || text.m_letters.empty() || IsOutside(area, to_pixels)) return;  // invisible

  const float scale = to_pixels.Up.Length() / m_pixels_per_unit;  // 1 is the natural size of the text
  // Images of letters are only made in a few sizes: the natural size, half of it, twice as large and so on.
  const float image_pixels_per_unit = std::ldexp(m_pixels_per_unit, LevelFor(scale));
  text.PrepareImages(image_pixels_per_unit);
  const bool is_upright = to_pixels.Right.y == 0 && to_pixels.Up.x == 0;
  const TextPlace text_place{.ToPixels = to_pixels,
                             .LowerLeft = lower_left,
                             .Area = area,
                             .Right = to_pixels.Right * (1 / image_pixels_per_unit),
                             .Down = to_pixels.Up * (-1 / image_pixels_per_unit),
                             .RoundsToPixels = is_upright && std::abs(scale - 1) < 0.001f};
  const auto count = std::min(text.m_letters.size(), static_cast<std::size_t>(std::max(letters, 0)));

  const auto pack = [&](const Color& color) { return Pack(paint.Grey ? Greyed(color) : color, paint.Multiply.a); };
  if (outline > 0) {
    const std::uint32_t color = pack(text.m_style.OutlineColor);
    DrawLetters(text, text.m_outline_images, count, text_place, [&](const auto&) { return color; });
  }
  const std::uint32_t packed_text_color = pack(text_color);
  const bool is_dark_text = outline == 0 && Lightness(text_color) < 0.5f;
  DrawLetters(text, text.m_letter_images, count, text_place, [&](const auto& letter) {
    const bool has_own_color = letter.Color != 0;  // set by markup
    if (!has_own_color) return packed_text_color;
    const Color color = Unpack(letter.Color);
    return pack(is_dark_text ? Darkened(color) : color);
  });
}

// Begins a new clip area: the part of `area` that lies within the present one.
void Canvas::PushClip(Rect area) {
  const Placement to_pixels = ToPixels({});
  const Vec2 low = to_pixels({area.x, area.y}), high = to_pixels({area.x + area.width, area.y + area.height});
  const Area& around = m_clips.back();
  m_clips.push_back({std::max(low.x, around.Left), std::max(high.y, around.Top), std::min(high.x, around.Right),
                     std::min(low.y, around.Bottom)});
}

void Canvas::PopClip() {
  if (m_clips.size() > 1) m_clips.pop_back();
}

// Draws a part of a picture into a rectangle. {0, 0, 1, 1} is the whole picture, and `part` must not exceed it.
void Canvas::DrawPart(const PreparedPicture& picture, Rect where, Rect part, const Placement& to_pixels) {
  const float left = where.x, right = where.x + where.width, low = where.y, high = where.y + where.height;
  const float part_right = part.x + part.width, part_top = 1 - part.y - part.height, part_bottom = 1 - part.y;
  const Corner corners[4] = {{to_pixels({left, high}), {part.x, part_top}},
                             {to_pixels({right, high}), {part_right, part_top}},
                             {to_pixels({right, low}), {part_right, part_bottom}},
                             {to_pixels({left, low}), {part.x, part_bottom}}};
  AddShape(picture, corners, 4);
}

// Cuts a convex shape at the four sides of the area, and returns the new number of corners. Each cut adds at most one
// corner, so a quad gets at most eight.
std::size_t Canvas::Clip(const Area& area, std::array<Corner, 8>& corners, std::size_t count) {
  // Cuts the shape along a line. distance_inside(point) is the distance from this line, and negative on the side that
  // is cut off.
  const auto cut = [&](auto distance_inside) {
    std::array<Corner, 8> kept;
    std::size_t kept_count = 0;
    for (std::size_t i = 0; i < count; ++i) {
      const Corner &corner = corners[i], &next = corners[(i + 1) % count];
      const float distance = distance_inside(corner.Place), next_distance = distance_inside(next.Place);
      if (distance >= 0) kept[kept_count++] = corner;
      const bool crosses_side = (distance >= 0) != (next_distance >= 0);
      const bool has_room = kept_count < kept.size();  // always true for a convex quad
      if (crosses_side && has_room) {
        const float crossing = distance / (distance - next_distance);  // 0 at this corner, 1 at the next
        kept[kept_count++] = {Lerp(corner.Place, next.Place, crossing), Lerp(corner.Part, next.Part, crossing)};
      }
    }
    corners = kept;
    count = kept_count;
  };
  cut([&](Vec2 point) { return point.x - area.Left; });
  cut([&](Vec2 point) { return area.Right - point.x; });
  cut([&](Vec2 point) { return point.y - area.Top; });
  cut([&](Vec2 point) { return area.Bottom - point.y; });
  return count;
}

void Canvas::AddShape(const PreparedPicture& picture, const Corner* corners, std::size_t count) {
  AddShape(*picture.Pixels, picture.Color, corners, count);
  if (picture.Light) AddShape(*picture.Light, picture.LightColor, corners, count);
}

// Adds a convex shape that shows a part of a texture, after cutting off what lies outside the present clip area.
void Canvas::AddShape(const Region& region, std::uint32_t color, const Corner* corners, std::size_t count) {
  if (!region.Source) return;  // there is nothing to draw
  const Area& area = m_clips.back();
  const auto is_inside = [&](const Corner& corner) {
    return corner.Place.x >= area.Left && corner.Place.x <= area.Right && corner.Place.y >= area.Top &&
           corner.Place.y <= area.Bottom;
  };
  std::array<Corner, 8> clipped;  // a shape has up to four corners, and each of the area's four sides can add one
  // The first clip area is the whole canvas. Shapes are not cut at its edges.
  if (m_clips.size() > 1 && !std::all_of(corners, corners + count, is_inside)) {
    std::copy_n(corners, count, clipped.begin());
    count = Clip(area, clipped, count);
    corners = clipped.data();
  }
  AddQuads(region, color, corners, count);
}

// Divides a convex shape into quads that all begin at its first corner. The last one may be a triangle.
void Canvas::AddQuads(const Region& region, std::uint32_t color, const Corner* corners, std::size_t count) {
  for (std::size_t i = 1; i + 1 < count; i += 2) {
    Quad& quad = m_quads.Add(region.Source);
    // If only three corners are left, the quad repeats the last one.
    const std::size_t corners_of_quad[4] = {0, i, i + 1, std::min(i + 2, count - 1)};
    for (std::size_t k = 0; k < 4; ++k) {
      const Corner& corner = corners[corners_of_quad[k]];
      // corner.Part goes from 0 to 1 within the picture, which fills a region of the texture.
      quad.Corners[k] = {corner.Place.x, corner.Place.y, color, Lerp(region.Left, region.Right, corner.Part.x),
                         Lerp(region.Top, region.Bottom, corner.Part.y)};
    }
  }
}
