#include "platform/draw/TextLayout.h"

#include <utf8proc.h>

#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/draw/Font.h"

namespace {

constexpr float LineHeight = 1.2f;  // the distance between two lines, as a multiple of the font size
constexpr float Descent = 0.22f;    // from the lower edge of a line to its baseline, as a multiple of the font size

bool IsBlank(char32_t letter) { return letter == ' ' || letter == '\n' || letter == '\t' || letter == U'　'; }

// Whether the letter belongs to a script whose lines wrap without blanks, such as Chinese.
bool IsWideScript(char32_t letter) { return letter >= 0x2E80 && letter < 0xE0000; }

bool IsInvisible(char32_t letter) {
  return (letter < ' ' && letter != '\n' && letter != '\t') || (letter >= 0x200B && letter <= 0x200F) ||
         letter == 0x2060 || (letter >= 0xFE00 && letter <= 0xFE0F) || letter == 0xFEFF;
}

// A line should not begin with one of these marks.
constexpr std::u32string_view Closing = U"!%),.:;?]}·’”…、。〉》」』】〕！％），．：；？］｝～";
// A line should not end with one of these marks.
constexpr std::u32string_view Opening = U"([{‘“〈《「『【〔（［｛";

constexpr std::uint32_t EndOfColor = 0;  // no colour has this value, because colours are 0xFFrrggbb

struct Markup {
  std::size_t Length;   // how many bytes of the text the markup takes up
  std::uint32_t Color;  // 0xFFrrggbb, or EndOfColor for "[-]"
};

// In a text, "[rrggbb]" begins a colour, and "[-]" ends it. Reads such a mark from the beginning of the text. Returns
// nothing if the text begins with anything else.
std::optional<Markup> ReadMarkup(std::string_view text) {
  if (text.starts_with("[-]")) return Markup{.Length = 3, .Color = EndOfColor};
  constexpr std::size_t LengthOfColor = 8;  // "[rrggbb]"
  if (text.size() < LengthOfColor || text[0] != '[' || text[7] != ']') return std::nullopt;
  std::uint32_t color = 0xFF;  // the alpha value of an opaque colour; the loop appends the six digits
  for (char digit : text.substr(1, 6)) {
    const char lower_case = static_cast<char>(digit | 0x20);  // this bit makes a capital letter small
    const bool is_letter = lower_case >= 'a' && lower_case <= 'f';
    if (!is_letter && (digit < '0' || digit > '9')) return std::nullopt;
    color = color << 4 | static_cast<std::uint32_t>(is_letter ? lower_case - 'a' + 10 : digit - '0');
  }
  return Markup{LengthOfColor, color};
}

struct DecodedLetter {
  char32_t Code;
  std::size_t Length;  // in bytes
};

// Reads the first letter of a UTF-8 text. A byte that is not valid becomes U+FFFD.
DecodedLetter ReadLetter(std::string_view text) {
  utf8proc_int32_t code = 0;
  const auto length = utf8proc_iterate(reinterpret_cast<const utf8proc_uint8_t*>(text.data()),
                                       static_cast<utf8proc_ssize_t>(text.size()), &code);
  if (length <= 0) return {0xFFFD, 1};
  return {static_cast<char32_t>(code), static_cast<std::size_t>(length)};
}

}  // namespace

std::string TextLayout::WithoutMarkup(std::string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    result += text[i];
    // An invisible character after the "[" keeps the text from being read as markup.
    if (ReadMarkup(text.substr(i))) result += "\u2060";
  }
  return result;
}

// Joins the letters to a UTF-8 text again.
std::string TextLayout::Letters() const {
  std::string letters;
  for (const Letter& each : m_letters) {
    utf8proc_uint8_t bytes[4];
    const auto length = utf8proc_encode_char(static_cast<utf8proc_int32_t>(each.Code), bytes);
    letters.append(reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(length));
  }
  return letters;
}

TextLayout::TextLayout(std::string_view text, const TextStyle& style) : m_style(style), m_length(text.size()) {
  ReadLetters(text);
  if (style.Shrinks) {
    Shrink();
  } else if (style.MaxLines > 0 || style.MaxWidth > 0) {
    Shorten();
  }
  ArrangeLines();
}

// Splits the text into letters, and finds the width and the colour of each. Leaves out the markup for the colours.
void TextLayout::ReadLetters(std::string_view text) {
  Font& font = Font::Get(m_style.Bold);
  // "[rrggbb]" in the text adds a colour to this list, and "[-]" removes the last one. 0 is the text's own colour.
  std::vector<std::uint32_t> colors{0};
  m_letters.reserve(text.size());
  for (std::size_t at = 0; at < text.size();) {
    const std::optional<Markup> markup = m_style.Markup ? ReadMarkup(text.substr(at)) : std::nullopt;
    if (markup) {
      const bool begins_color = markup->Color != EndOfColor;
      if (begins_color) {
        colors.push_back(markup->Color);
      } else if (colors.size() > 1) {
        colors.pop_back();
      }
      at += markup->Length;
      continue;
    }
    const auto [code, length] = ReadLetter(text.substr(at));
    Letter letter{.Code = code, .Color = colors.back(), .Offset = at};
    at += length;
    if (IsInvisible(code)) continue;
    const Font::Glyph glyph = font.Find(code < ' ' ? ' ' : code);  // a tab or a line break looks like a blank
    letter.Glyph = glyph.Index;
    letter.Width = code == '\n' ? 0 : glyph.Width * m_style.Size;
    m_letters.push_back(letter);
  }
}

// Whether a line may be wrapped before this letter.
bool TextLayout::MayBreakBefore(std::size_t letter) const {
  const char32_t before = m_letters[letter - 1].Code, after = m_letters[letter].Code;
  if (IsBlank(before)) return !IsBlank(after);
  if (Closing.find(after) != Closing.npos || Opening.find(before) != Opening.npos) return false;
  return IsWideScript(before) || IsWideScript(after);
}

// Returns the index after the last letter of the line that begins at this index.
std::size_t TextLayout::FindLineEnd(std::size_t begin) const {
  std::size_t last_break = begin;  // the last place where the line may be wrapped; `begin` if there is none yet
  float width = 0;
  for (std::size_t i = begin; i < m_letters.size(); ++i) {
    if (m_letters[i].Code == '\n') return i + 1;
    if (i > begin && MayBreakBefore(i)) last_break = i;
    width += m_letters[i].Width;
    // Blanks at the end of a line may exceed its width. The 0.01 allows for rounding errors.
    const bool is_full = m_style.Width > 0 && width > m_style.Width + 0.01f && !IsBlank(m_letters[i].Code);
    if (is_full && i > begin) {
      const bool has_break = last_break > begin;
      // If the line can be wrapped nowhere, a single word is longer than the line. Then the word is cut at this letter.
      return has_break ? last_break : i;
    }
  }
  return m_letters.size();
}

// Finds where to cut a line that must not be wrapped. Returns the index after the last letter that fits into the width.
std::size_t TextLayout::FirstLetterBeyond(std::size_t line_begin, float width) const {
  constexpr float RoundingError = 0.01f;
  std::size_t end = line_begin;
  while (end < m_letters.size() && m_letters[end].Code != '\n') {
    width -= m_letters[end].Width;
    const bool fits = width > -RoundingError;
    if (!fits) break;
    ++end;
  }
  return end;
}

// Cuts a text that has more lines than allowed, or whose last allowed line is too long. The last line that is left then
// ends with "…".
void TextLayout::Shorten() {
  std::size_t last_line = 0;  // the index of the first letter in the last allowed line
  for (int line = 1; line < m_style.MaxLines && last_line < m_letters.size(); ++line)
    last_line = FindLineEnd(last_line);
  float last_line_width = INFINITY;
  if (m_style.Width > 0) last_line_width = m_style.Width;
  if (m_style.MaxWidth > 0) last_line_width = m_style.MaxWidth;
  const bool fits = FirstLetterBeyond(last_line, last_line_width) == m_letters.size();
  if (fits) return;

  const Font::Glyph dots = Font::Get(m_style.Bold).Find(U'…');
  const float dots_width = dots.Width * m_style.Size;
  // Keeps the letters that fit beside the "…", and one more, which becomes the "…".
  m_letters.resize(FirstLetterBeyond(last_line, last_line_width - dots_width) + 1);
  Letter& last = m_letters.back();
  last = {.Code = U'…', .Glyph = dots.Index, .Color = last.Color, .Offset = last.Offset, .Width = dots_width};
}

// Reduces the font size until the text fits into MaxWidth.
void TextLayout::Shrink() {
  float width = 0;
  for (const Letter& letter : m_letters) width += letter.Width;
  if (width <= m_style.MaxWidth) return;
  const float size = std::floor(m_style.Size * m_style.MaxWidth / width);
  for (Letter& letter : m_letters) letter.Width *= size / m_style.Size;
  m_style.Size = size;
}

// Divides the letters into lines, and sets the x coordinate of each letter as if the lines were aligned to the left.
std::vector<TextLayout::Line> TextLayout::SplitIntoLines() {
  std::vector<Line> lines;
  for (std::size_t begin = 0; begin < m_letters.size();) {
    Line line{begin, FindLineEnd(begin), 0};
    float width = 0;
    for (std::size_t i = line.Begin; i < line.End; ++i) {
      m_letters[i].Place.x = width;
      width += m_letters[i].Width;
      const bool counts = !IsBlank(m_letters[i].Code) || line.End == m_letters.size();
      if (counts) line.Width = width;  // Blanks at the end of a line only count if the text ends there.
    }
    lines.push_back(line);
    begin = line.End;
  }
  // An empty text has one line, and a line break at the end of a text begins another one.
  if (lines.empty() || m_letters.back().Code == '\n') lines.push_back({m_letters.size(), m_letters.size(), 0});
  return lines;
}

// Sets the place of each letter, and the width and height of the whole text.
void TextLayout::ArrangeLines() {
  const std::vector<Line> lines = SplitIntoLines();
  for (const Line& line : lines) m_size.x = std::max(m_size.x, line.Width);
  if (m_style.Width > 0) m_size.x = m_style.Width;

  const float height = m_style.Size * LineHeight;
  m_size.y = height * static_cast<float>(lines.size());
  float baseline = m_size.y + m_style.Size * Descent;  // one line too high, because the loop begins by moving down
  for (const Line& line : lines) {
    baseline -= height;
    const float free_width = m_size.x - line.Width;
    float left = 0;
    if (m_style.Align == TextAlign::Center) left = free_width / 2;
    if (m_style.Align == TextAlign::Right) left = free_width;
    for (std::size_t i = line.Begin; i < line.End; ++i) m_letters[i].Place = {m_letters[i].Place.x + left, baseline};
    m_end = {left + line.Width, baseline};
  }
}

// Gets the images of all letters from the font. Does nothing if the images from the last drawing can be used again.
void TextLayout::PrepareImages(float pixels_per_unit) const {
  const float size = m_style.Size * pixels_per_unit;
  if (m_generation == TexturePages::Generation() && m_image_size == size) return;
  Font& font = Font::Get(m_style.Bold);
  m_letter_images.clear();
  m_outline_images.clear();
  for (const Letter& letter : m_letters) {
    m_letter_images.push_back(&font.Draw(letter.Glyph, size, 0));
    if (m_style.Outline > 0) {
      m_outline_images.push_back(&font.Draw(letter.Glyph, size, m_style.Outline * pixels_per_unit));
    }
  }
  m_generation = TexturePages::Generation();
  m_image_size = size;
}

Vec2 TextLayout::CaretAt(std::size_t offset) const {
  const auto next_letter = std::ranges::lower_bound(m_letters, offset, {}, &Letter::Offset);
  const Vec2 place = next_letter == m_letters.end() ? m_end : next_letter->Place;
  return {place.x, place.y - m_style.Size * Descent};
}

// Finds where the caret has to go when the player touches the text. Returns an offset in bytes.
std::size_t TextLayout::OffsetAt(Vec2 point) const {
  // A letter in the touched line counts as nearer than any letter in another line.
  const auto distance_to = [&](Vec2 place) {
    constexpr float DistanceOfLines = 1e6f;
    const float above_baseline = point.y - place.y;
    // The middle of a line lies above its baseline.
    const float above_middle = above_baseline + m_style.Size * (Descent - LineHeight / 2);
    const float lines_away = std::abs(above_middle) / (m_style.Size * LineHeight);
    return std::round(lines_away) * DistanceOfLines + std::abs(point.x - place.x);
  };
  std::size_t nearest = m_length;
  float least_distance = distance_to(m_end);
  for (const Letter& letter : m_letters) {
    const float distance = distance_to(letter.Place);
    if (distance < least_distance) {
      least_distance = distance;
      nearest = letter.Offset;
    }
  }
  return nearest;
}
