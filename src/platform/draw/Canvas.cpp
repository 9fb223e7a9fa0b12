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

constexpr Rect Whole{0, 0, 1, 1};

std::uint32_t ToByte(float part) { return static_cast<std::uint32_t>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f); }

// The colour as quads have it, with its parts multiplied by the opacity.
std::uint32_t Pack(const Color& color, float opacity) {
  return ToByte(color.r * opacity) | ToByte(color.g * opacity) << 8 | ToByte(color.b * opacity) << 16 |
         ToByte(opacity) << 24;
}
std::uint32_t PackLight(const Color& color, float opacity) { return Pack(color, opacity) & 0xFFFFFF; }

float Lightness(const Color& color) { return color.r * 0.3f + color.g * 0.59f + color.b * 0.11f; }

Color Greyed(const Color& color) {
  const float grey = Lightness(color);
  return {grey, grey, grey, color.a};
}

// The colours of markup are made for light text. Within dark text they are deepened until they are read as well.
Color Deepened(const Color& color) {
  constexpr float Readable = 0.5f;
  const float rate = Readable / std::max(Lightness(color), Readable);
  return {color.r * rate, color.g * rate, color.b * rate, color.a};
}

// A picture shown larger than this is made anew at twice the size; a pressed button is still within it, and
// so is a backdrop of 16:9 that covers a screen of 2:1.
constexpr float LargestStretch = 1.15f;
int LevelFor(float enlarged) {
  int level = 0;
  for (; enlarged > LargestStretch && level < 2; enlarged /= 2) ++level;
  for (; !(enlarged * 2 > LargestStretch) && level > -3; enlarged *= 2) --level;
  return level;
}

Rect PartOf(const Rect& all, const Rect& part) {
  return {all.x + all.width * part.x, all.y + all.height * part.y, all.width * part.width, all.height * part.height};
}

}  // namespace

Canvas::Canvas(Vec2 units) : m_units(units), m_is_screen(false) { Clear(); }

void Canvas::Clear() {
  if (m_is_screen) m_units = Screen::Units();
  m_sharpness = 1 / Screen::UnitsPerPixel();
  m_quads.Clear();
  const auto pixels = [&](float units) {
    return std::clamp(static_cast<int>(std::lround(units * m_sharpness)), 1, 8192);
  };
  m_quads.Width = pixels(m_units.x);
  m_quads.Height = pixels(m_units.y);
  m_clips = {{0, 0, static_cast<float>(m_quads.Width), static_cast<float>(m_quads.Height)}};
}

Placement Canvas::ToPixels(const Placement& place) const {
  const float k = m_sharpness;
  const Vec2 middle{static_cast<float>(m_quads.Width) / 2, static_cast<float>(m_quads.Height) / 2};
  return Placement{middle, {k, 0}, {0, -k}} * place;
}

Canvas::Ink Canvas::Prepare(const Picture& picture, float enlarged, const Paint& paint) const {
  const int level = LevelFor(enlarged);
  const Color& color = paint.Multiply;
  Ink ink{&picture.m_source->Find(paint.Grey ? Tone::Grey : Tone::Natural, level), Pack(color, color.a)};
  const std::uint32_t light = PackLight(paint.Add, color.a);
  if (light != 0) ink.Light = &picture.m_source->Find(Tone::White, level), ink.LightColor = light;
  return ink;
}

bool Canvas::IsOutside(Rect where, const Placement& pixels) const {
  const Area& clip = m_clips.back();
  const Vec2 middle = pixels({where.x + where.width / 2, where.y + where.height / 2});
  const float half_width = (std::abs(pixels.Right.x * where.width) + std::abs(pixels.Up.x * where.height)) / 2;
  const float half_height = (std::abs(pixels.Right.y * where.width) + std::abs(pixels.Up.y * where.height)) / 2;
  // Written so that what is not a number is outside.
  return !(middle.x - half_width < clip.Right && middle.x + half_width > clip.Left &&
           middle.y - half_height < clip.Bottom && middle.y + half_height > clip.Top);
}

void Canvas::Draw(const Picture& picture, Rect where, const Placement& place, const Paint& paint, Rect part) {
  if (!picture) return DrawUnknown(picture, where, place);
  const Placement pixels = ToPixels(place);
  if (paint.Multiply.a <= 0 || IsOutside(where, pixels)) return;
  const Vec2 natural{picture.Size().x * std::abs(part.width) * m_sharpness,
                     picture.Size().y * std::abs(part.height) * m_sharpness};
  const float enlarged = std::min(pixels.Right.Length() * std::abs(where.width) / natural.x,
                                  pixels.Up.Length() * std::abs(where.height) / natural.y);
  const Ink ink = Prepare(picture, enlarged, paint);
  if (part == Whole) return DrawPart(ink, where, part, pixels);

  // Each repetition of the picture that the part reaches into, with what it fills of the rectangle.
  constexpr int most = 200;
  const int first_column = FloorToInt(part.x), first_row = FloorToInt(part.y);
  const int end_column = std::min(CeilToInt(part.x + part.width), first_column + most);
  const int end_row = std::min(CeilToInt(part.y + part.height), first_row + most);
  for (int row = first_row; row < end_row; ++row) {
    const float low = std::max(part.y, float(row)), high = std::min(part.y + part.height, float(row + 1));
    for (int column = first_column; column < end_column; ++column) {
      const float left = std::max(part.x, float(column)), right = std::min(part.x + part.width, float(column + 1));
      const Rect filled{(left - part.x) / part.width, (low - part.y) / part.height, (right - left) / part.width,
                        (high - low) / part.height};
      DrawPart(ink, PartOf(where, filled), {left - float(column), low - float(row), right - left, high - low}, pixels);
    }
  }
}

void Canvas::DrawSliced(const Picture& picture, Rect where, const Placement& place, const Paint& paint) {
  const PictureBorder border = picture.Border();
  if (border == PictureBorder()) return Draw(picture, where, place, paint);
  const Placement pixels = ToPixels(place);
  if (paint.Multiply.a <= 0 || IsOutside(where, pixels)) return;
  const Ink ink = Prepare(picture, std::min(pixels.Right.Length(), pixels.Up.Length()) / m_sharpness, paint);

  // The four lines of a direction, in the rectangle and in the picture; rims that do not fit shrink together.
  struct Lines {
    std::array<float, 4> Where, Part;
  };
  const auto lines = [](float start, float length, float natural, float rim, float far_rim) {
    const float shrink = std::min(1.0f, length / std::max(rim + far_rim, 1.0f));
    return Lines{{start, start + rim * shrink, start + length - far_rim * shrink, start + length},
                 {0, rim / natural, 1 - far_rim / natural, 1}};
  };
  const Lines x = lines(where.x, where.width, picture.Size().x, border.Left, border.Right);
  const Lines y = lines(where.y, where.height, picture.Size().y, border.Bottom, border.Top);
  for (std::size_t row = 0; row < 3; ++row) {
    for (std::size_t column = 0; column < 3; ++column) {
      const auto cell = [&](const std::array<float, 4>& of_x, const std::array<float, 4>& of_y) {
        return Rect{of_x[column], of_y[row], of_x[column + 1] - of_x[column], of_y[row + 1] - of_y[row]};
      };
      const Rect area = cell(x.Where, y.Where);
      if (area.width > 0 && area.height > 0) DrawPart(ink, area, cell(x.Part, y.Part), pixels);
    }
  }
}

void Canvas::DrawFilled(const Picture& picture, Rect where, const Placement& place, FillKind kind, float amount,
                        bool backwards, const Paint& paint) {
  amount = amount > 0 ? std::min(amount, 1.0f) : 0;  // 0 for what is not a number
  if (amount == 0) return;
  if (amount == 1) return Draw(picture, where, place, paint);
  const float start = backwards ? 1 - amount : 0;
  if (kind == FillKind::Horizontal || kind == FillKind::Vertical) {
    const Rect part = kind == FillKind::Horizontal ? Rect{start, 0, amount, 1} : Rect{0, start, 1, amount};
    return Draw(picture, PartOf(where, part), place, paint, part);
  }

  const Placement pixels = ToPixels(place);
  if (!picture || paint.Multiply.a <= 0 || IsOutside(where, pixels)) return;
  const Ink ink = Prepare(picture, pixels.Right.Length() * where.width / (picture.Size().x * m_sharpness), paint);
  // The point of the rim that a hand reaches after a part of its round, and its quarters one after the other.
  const auto corner = [&](Vec2 at) {
    const float x = backwards ? 1 - at.x : at.x;
    return Corner{pixels({where.x + where.width * x, where.y + where.height * at.y}), {x, 1 - at.y}};
  };
  const auto rim = [](float round) {
    const float angle = round * 6.2831853f, x = std::sin(angle), y = std::cos(angle);
    const float reach = 0.5f / std::max(std::abs(x), std::abs(y));
    return Vec2{0.5f + x * reach, 0.5f + y * reach};
  };
  for (int quarter = 0; quarter < 4; ++quarter) {
    const float from = static_cast<float>(quarter) / 4, to = std::min(amount, from + 0.25f), middle = from + 0.125f;
    if (to <= from) break;
    const std::array<Corner, 4> corners{corner({0.5f, 0.5f}), corner(rim(from)), corner(rim(std::min(to, middle))),
                                        corner(rim(to))};
    AddShape(ink, corners.data(), corners.size());
  }
}

void Canvas::DrawRect(Rect where, const Placement& place, Color color) {
  const Placement pixels = ToPixels(place);
  if (color.a <= 0 || IsOutside(where, pixels)) return;
  DrawPart({&TexturePages::White(), Pack(color, color.a)}, where, {0.5f, 0.5f, 0, 0}, pixels);
}

void Canvas::DrawUnknown([[maybe_unused]] const Picture& picture, [[maybe_unused]] Rect where,
                         [[maybe_unused]] const Placement& place) {
#ifndef NDEBUG
  if (picture.Name().empty()) return;
  DrawRect(where, place, {0.85f, 0.33f, 0.25f, 0.4f});
  const TextLayout name(picture.Name(), {.Size = 14, .Width = std::max(where.width, 1.0f), .Markup = false});
  DrawText(name, {where.x, where.y}, place, {.Multiply = {0, 0, 0, 1}});
#endif
}

void Canvas::DrawText(const TextLayout& text, Vec2 lower_left, const Placement& place, const Paint& paint,
                      int letters) {
  const Placement pixels = ToPixels(place);
  const float rim = text.m_style.Outline;
  const Rect area{lower_left.x - rim, lower_left.y - rim, text.m_size.x + 2 * rim, text.m_size.y + 2 * rim};
  if (paint.Multiply.a <= 0 || text.m_letters.empty() || IsOutside(area, pixels)) return;

  const float enlarged = pixels.Up.Length() / m_sharpness;
  const float sharpness = std::ldexp(m_sharpness, LevelFor(enlarged));  // of the letters' pixels
  const float size = text.m_style.Size * sharpness;
  if (text.m_life != TexturePages::Life() || text.m_drawn_size != size) {
    Font& font = Font::Get(text.m_style.Bold);
    text.m_faces.clear();
    text.m_rims.clear();
    for (const auto& letter : text.m_letters) {
      text.m_faces.push_back(&font.Draw(letter.Glyph, size, 0));
      if (rim > 0) text.m_rims.push_back(&font.Draw(letter.Glyph, size, rim * sharpness));
    }
    text.m_life = TexturePages::Life();
    text.m_drawn_size = size;
  }

  // Letters that stand upright in their own size are put on whole pixels, all of them by the same way.
  const bool is_upright = pixels.Right.y == 0 && pixels.Up.x == 0 && std::abs(enlarged - 1) < 0.001f;
  const auto on_pixel = [&](Vec2 point) { return is_upright ? Vec2{std::round(point.x), std::round(point.y)} : point; };
  const Vec2 origin = on_pixel(pixels(lower_left)), right = pixels.Right * (1 / sharpness);
  const Vec2 down = pixels.Up * (-1 / sharpness);
  const auto count = std::min(text.m_letters.size(), static_cast<std::size_t>(std::max(letters, 0)));
  // Of a long text in a list, most lines lie outside: they are passed over many letters at a time.
  constexpr std::size_t Stretch = 256;
  const auto is_stretch_outside = [&](std::size_t first) {
    const float top = text.m_letters[first].Place.y + text.m_style.Size + rim;
    const float bottom = text.m_letters[std::min(first + Stretch, count) - 1].Place.y - text.m_style.Size;
    return IsOutside({area.x, lower_left.y + bottom, area.width, top - bottom}, pixels);
  };
  const auto draw = [&](const std::vector<const LetterImage*>& images, auto color_of) {
    for (std::size_t i = 0; i < count; ++i) {
      if (count > Stretch && i % Stretch == 0 && is_stretch_outside(i)) {
        i += Stretch - 1;
        continue;
      }
      const LetterImage& image = *images[i];
      if (!image.Where.Source) continue;
      const Vec2 place_of_letter = text.m_letters[i].Place;
      const Vec2 at = origin + on_pixel(pixels.Right * place_of_letter.x + pixels.Up * place_of_letter.y) +
                      right * image.Left + down * image.Top;
      const Vec2 across = right * image.Width, along = down * image.Height;
      const Corner corners[4] = {
          {at, {0, 0}}, {at + across, {1, 0}}, {at + across + along, {1, 1}}, {at + along, {0, 1}}};
      AddShape(image.Where, color_of(text.m_letters[i]), corners, 4);
    }
  };
  const auto pack = [&](const Color& color) { return Pack(paint.Grey ? Greyed(color) : color, paint.Multiply.a); };
  if (rim > 0) {
    const std::uint32_t color = pack(text.m_style.OutlineColor);
    draw(text.m_rims, [&](const auto&) { return color; });
  }
  const std::uint32_t own = pack(paint.Multiply);
  const bool is_dark = rim == 0 && Lightness(paint.Multiply) < 0.5f;
  draw(text.m_faces, [&](const auto& letter) {
    if (letter.Color == 0) return own;
    const auto part = [&](int shift) { return static_cast<float>(letter.Color >> shift & 255) / 255; };
    const Color color{part(16), part(8), part(0), 1};
    return pack(is_dark ? Deepened(color) : color);
  });
}

void Canvas::PushClip(Rect area) {
  const Placement pixels = ToPixels({});
  const Vec2 low = pixels({area.x, area.y}), high = pixels({area.x + area.width, area.y + area.height});
  const Area& around = m_clips.back();
  m_clips.push_back({std::max(low.x, around.Left), std::max(high.y, around.Top), std::min(high.x, around.Right),
                     std::min(low.y, around.Bottom)});
}

void Canvas::PopClip() {
  if (m_clips.size() > 1) m_clips.pop_back();
}

void Canvas::DrawPart(const Ink& ink, Rect where, Rect part, const Placement& pixels) {
  const float left = where.x, right = where.x + where.width, low = where.y, high = where.y + where.height;
  const float part_right = part.x + part.width, part_top = 1 - part.y - part.height, part_bottom = 1 - part.y;
  const Corner corners[4] = {{pixels({left, high}), {part.x, part_top}},
                             {pixels({right, high}), {part_right, part_top}},
                             {pixels({right, low}), {part_right, part_bottom}},
                             {pixels({left, low}), {part.x, part_bottom}}};
  AddShape(ink, corners, 4);
}

// Cuts a convex shape at the four sides of the area. Each of them adds at most one corner.
std::size_t Canvas::Clip(const Area& area, std::array<Corner, 8>& corners, std::size_t count) {
  const auto cut = [&](auto inside) {  // how far a point lies inside of a side; negative is outside
    std::array<Corner, 8> kept;
    std::size_t kept_count = 0;
    for (std::size_t i = 0; i < count; ++i) {
      const Corner &from = corners[i], &to = corners[(i + 1) % count];
      const float from_inside = inside(from.Place), to_inside = inside(to.Place);
      if (from_inside >= 0) kept[kept_count++] = from;
      if ((from_inside >= 0) != (to_inside >= 0) && kept_count < kept.size()) {
        const float part = from_inside / (from_inside - to_inside);
        kept[kept_count++] = {Lerp(from.Place, to.Place, part), Lerp(from.Part, to.Part, part)};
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

void Canvas::AddShape(const Ink& ink, const Corner* corners, std::size_t count) {
  AddShape(*ink.Pixels, ink.Color, corners, count);
  if (ink.Light) AddShape(*ink.Light, ink.LightColor, corners, count);
}

void Canvas::AddShape(const Region& region, std::uint32_t color, const Corner* corners, std::size_t count) {
  if (!region.Source) return;
  const Area& area = m_clips.back();
  const auto is_inside = [&](const Corner& corner) {
    return corner.Place.x >= area.Left && corner.Place.x <= area.Right && corner.Place.y >= area.Top &&
           corner.Place.y <= area.Bottom;
  };
  std::array<Corner, 8> clipped;
  if (m_clips.size() > 1 && !std::all_of(corners, corners + count, is_inside)) {
    std::copy_n(corners, count, clipped.begin());
    count = Clip(area, clipped, count);
    corners = clipped.data();
  }
  if (count < 3) return;

  for (std::size_t i = 1; i + 1 < count; i += 2) {
    Quad& quad = m_quads.Add(region.Source);
    const std::size_t chosen[4] = {0, i, i + 1, std::min(i + 2, count - 1)};
    for (std::size_t k = 0; k < 4; ++k) {
      const Corner& corner = corners[chosen[k]];
      quad.Corners[k] = {corner.Place.x, corner.Place.y, color, Lerp(region.Left, region.Right, corner.Part.x),
                         Lerp(region.Top, region.Bottom, corner.Part.y)};
    }
  }
}
