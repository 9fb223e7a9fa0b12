#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Math.h"

enum class TextAlign { Left, Center, Right };

// Measures are UI units.
struct TextStyle {
  float Size = 26;
  bool Bold = false;
  float Outline = 0;  // width of the rim around each letter
  Color OutlineColor{0.231f, 0.165f, 0.102f, 1};
  TextAlign Align = TextAlign::Left;
  float Width = 0;     // lines are broken to fit into it; 0: as wide as the text
  bool Markup = true;  // "[rrggbb]" colours what follows, "[-]" ends that
  bool operator==(const TextStyle&) const = default;
};

// A text laid out in lines, measured with the real font, the same with and without a display. It stands in a rectangle
// of Size() whose lower left corner is (0, 0).
class TextLayout {
 public:
  TextLayout() = default;
  explicit TextLayout(std::string_view text, const TextStyle& style = {});

  Vec2 Size() const { return m_size; }
  int LetterCount() const { return static_cast<int>(m_letters.size()); }  // without markup and line breaks

  // For text fields: the caret before the byte of that offset, at the foot of its line, and the offset nearest to a
  // point.
  Vec2 CaretAt(std::size_t offset) const;
  std::size_t OffsetAt(Vec2 point) const;

 private:
  friend class Canvas;
  struct Letter {
    int Glyph = 0;
    Vec2 Place;
  };

  std::vector<Letter> m_letters;
  Vec2 m_size;
};
