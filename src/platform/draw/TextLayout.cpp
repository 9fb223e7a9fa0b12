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

// Whether the letter belongs to Chinese or a similar script without blanks, where a line may break at any letter.
bool IsWideScript(char32_t letter) { return letter >= 0x2E80 && letter < 0xE0000; }

bool IsInvisible(char32_t letter) {
  return (letter < ' ' && letter != '\n' && letter != '\t') || (letter >= 0x200B && letter <= 0x200F) ||
         letter == 0x2060 || (letter >= 0xFE00 && letter <= 0xFE0F) || letter == 0xFEFF;
}

// A line must not begin with one of these marks.
constexpr std::u32string_view Closing = U"!%),.:;?]}·’”…、。〉》」』】〕！％），．：；？］｝～";
// A line must not end with one of these marks.
constexpr std::u32string_view Opening = U"([{‘“〈《「『【〔（［｛";

struct Markup {
  std::size_t Length;
  std::uint32_t Color;  // 0 for "[-]", which ends a colour
};

// Reads "[rrggbb]" or "[-]" from the beginning of the text. Returns nothing if it begins with anything else.
std::optional<Markup> ReadMarkup(std::string_view text) {
  if (text.starts_with("[-]")) return Markup{3, 0};
  if (text.size() < 8 || text[0] != '[' || text[7] != ']') return std::nullopt;
  std::uint32_t color = 0xFF;  // the alpha value of an opaque colour; the loop appends the six digits
  for (char digit : text.substr(1, 6)) {
    const char lower_case = static_cast<char>(digit | 0x20);
    const bool is_letter = lower_case >= 'a' && lower_case <= 'f';
    if (!is_letter && (digit < '0' || digit > '9')) return std::nullopt;
    color = color << 4 | static_cast<std::uint32_t>(is_letter ? lower_case - 'a' + 10 : digit - '0');
  }
  return Markup{8, color};
}

}  // namespace

std::string TextLayout::WithoutMarkup(std::string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    result += text[i];
    if (ReadMarkup(text.substr(i))) result += "\u2060";  // An invisible letter behind the "[" makes it an ordinary one.
  }
  return result;
}

// Joins the letters to a UTF-8 text again, now without markup.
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

// Splits the text into letters, with their widths and the colours from the markup.
void TextLayout::ReadLetters(std::string_view text) {
  Font& font = Font::Get(m_style.Bold);
  std::vector<std::uint32_t> colors{0};  // the nested colours; "[-]" removes the last, and 0 is the text's own colour
  m_letters.reserve(text.size());
  for (std::size_t at = 0; at < text.size();) {
    if (const auto markup = m_style.Markup ? ReadMarkup(text.substr(at)) : std::nullopt) {
      if (markup->Color) {
        colors.push_back(markup->Color);
      } else if (colors.size() > 1) {
        colors.pop_back();
      }
      at += markup->Length;
      continue;
    }
    utf8proc_int32_t code = 0;
    const auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data()) + at;
    const auto length = utf8proc_iterate(bytes, static_cast<utf8proc_ssize_t>(text.size() - at), &code);
    Letter letter{.Code = length > 0 ? static_cast<char32_t>(code) : 0xFFFD, .Color = colors.back(), .Offset = at};
    at += length > 0 ? static_cast<std::size_t>(length) : 1;
    if (IsInvisible(letter.Code)) continue;
    const Font::Glyph glyph = font.Find(letter.Code < ' ' ? ' ' : letter.Code);
    letter.Glyph = glyph.Index;
    letter.Width = letter.Code == '\n' ? 0 : glyph.Width * m_style.Size;
    m_letters.push_back(letter);
  }
}

// Whether a line may end before this letter: after blanks, and before or after a letter of Chinese and similar scripts.
bool TextLayout::MayBreakBefore(std::size_t letter) const {
  const char32_t before = m_letters[letter - 1].Code, after = m_letters[letter].Code;
  if (IsBlank(before)) return !IsBlank(after);
  if (Closing.find(after) != Closing.npos || Opening.find(before) != Opening.npos) return false;
  return IsWideScript(before) || IsWideScript(after);
}

// Returns the index after the last letter of the line that begins at this index.
std::size_t TextLayout::FindLineEnd(std::size_t begin) const {
  std::size_t last_break = begin;
  float width = 0;
  for (std::size_t i = begin; i < m_letters.size(); ++i) {
    if (m_letters[i].Code == '\n') return i + 1;
    if (i > begin && MayBreakBefore(i)) last_break = i;
    width += m_letters[i].Width;
    // Blanks may reach beyond the line. The 0.01 allows for rounding errors.
    const bool is_full = m_style.Width > 0 && width > m_style.Width + 0.01f && !IsBlank(m_letters[i].Code);
    if (is_full && i > begin) return last_break > begin ? last_break : i;
  }
  return m_letters.size();
}

// Cuts a text that is too long within its last allowed line, and ends it with "…".
void TextLayout::Shorten() {
  std::size_t last_line = 0;  // the index of its first letter
  for (int line = 1; line < m_style.MaxLines && last_line < m_letters.size(); ++line)
    last_line = FindLineEnd(last_line);
  float room = INFINITY;
  if (m_style.Width > 0) room = m_style.Width;
  if (m_style.MaxWidth > 0) room = m_style.MaxWidth;
  // Fills the last allowed line up to the given width, without wrapping it. Returns the index after its last letter.
  // The 0.01 allows for rounding errors.
  const auto find_end = [&](float width) {
    std::size_t end = last_line;
    while (end < m_letters.size() && m_letters[end].Code != '\n' && (width -= m_letters[end].Width) > -0.01f) ++end;
    return end;
  };
  if (find_end(room) == m_letters.size()) return;

  const Font::Glyph dots = Font::Get(m_style.Bold).Find(U'…');
  const float width = dots.Width * m_style.Size;
  m_letters.resize(find_end(room - width) + 1);  // leaves one letter more than fits, which becomes the "…"
  Letter& last = m_letters.back();
  last = {.Code = U'…', .Glyph = dots.Index, .Color = last.Color, .Offset = last.Offset, .Width = width};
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

// Sets the places of all letters, and the size of the text.
void TextLayout::ArrangeLines() {
  struct Line {
    std::size_t Begin, End;
    float Width;
  };
  std::vector<Line> lines;
  for (std::size_t begin = 0; begin < m_letters.size();) {
    Line line{begin, FindLineEnd(begin), 0};
    float width = 0;
    for (std::size_t i = line.Begin; i < line.End; ++i) {
      m_letters[i].Place.x = width;
      width += m_letters[i].Width;
      const bool counts = !IsBlank(m_letters[i].Code) || line.End == m_letters.size();
      if (counts) line.Width = width;  // The blanks at the end of a wrapped line do not count.
    }
    lines.push_back(line);
    m_size.x = std::max(m_size.x, line.Width);
    begin = line.End;
  }
  // An empty text has one line, and a line break at the end of a text begins another one.
  if (lines.empty() || m_letters.back().Code == '\n') lines.push_back({m_letters.size(), m_letters.size(), 0});
  if (m_style.Width > 0) m_size.x = m_style.Width;

  const float height = m_style.Size * LineHeight;
  m_size.y = height * static_cast<float>(lines.size());
  float baseline = m_size.y + m_style.Size * Descent;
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

// Gets the images of all letters from the font, unless those from the last drawing still fit.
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

// Returns the lower end of a caret before the letter at this byte, or at the end of the text.
Vec2 TextLayout::CaretAt(std::size_t offset) const {
  const auto letter = std::ranges::lower_bound(m_letters, offset, {}, &Letter::Offset);
  const Vec2 place = letter == m_letters.end() ? m_end : letter->Place;
  return {place.x, place.y - m_style.Size * Descent};
}

// Finds where the caret has to go when the player touches the text: the byte of the letter that begins nearest to the
// point.
std::size_t TextLayout::OffsetAt(Vec2 point) const {
  std::size_t best = m_length;
  const auto distance = [&](Vec2 place) {
    const float lines_away =
        std::abs(point.y - place.y + m_style.Size * (Descent - LineHeight / 2)) / (m_style.Size * LineHeight);
    return std::round(lines_away) * 1e6f + std::abs(point.x - place.x);  // a letter in the same line is always nearer
  };
  float nearest = distance(m_end);
  for (const Letter& letter : m_letters) {
    const float here = distance(letter.Place);
    if (here < nearest) {
      nearest = here;
      best = letter.Offset;
    }
  }
  return best;
}
