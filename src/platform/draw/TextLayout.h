#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Math.h"

struct LetterImage;

enum class TextAlign { Left, Center, Right };

// Measures are UI units.
struct TextStyle {
  float Size = 26;
  bool Bold = false;
  float Outline = 0;  // width of the rim around each letter
  Color OutlineColor{0.231f, 0.165f, 0.102f, 1};
  TextAlign Align = TextAlign::Left;
  float Width = 0;       // lines are broken to fit into it; 0: as wide as the text
  int MaxLines = 0;      // what has no room in so many lines of that width gives way to "…"; 0: no limit
  float MaxWidth = 0;    // the same for one line, which is as wide as its text
  bool Shrinks = false;  // it is written smaller instead
  bool Markup = true;    // "[rrggbb]" colours what follows, "[-]" ends that; false shows them as they are
  bool operator==(const TextStyle&) const = default;
};

// A text laid out in lines, measured with the real font, the same with and without a display. It stands in a rectangle
// of Size() whose lower left corner is (0, 0).
class TextLayout {
 public:
  TextLayout() = default;
  explicit TextLayout(std::string_view text, const TextStyle& style = {});

  // The text so that it holds no markup: for what players typed, within a text that has some.
  static std::string WithoutMarkup(std::string_view text);

  Vec2 Size() const { return m_size; }
  int LetterCount() const { return static_cast<int>(m_letters.size()); }  // without markup
  std::string Letters() const;                                            // what a player reads

  // For text fields: where the caret before a byte of the text stands, at the foot of its line, and the byte that the
  // caret nearest to a point stands before.
  Vec2 CaretAt(std::size_t offset) const;
  std::size_t OffsetAt(Vec2 point) const;

 private:
  friend class Canvas;

  struct Letter {
    char32_t Code = 0;
    std::uint32_t Glyph = 0;
    std::uint32_t Color = 0;  // 0xFFrrggbb of markup, 0 for the text's own
    std::size_t Offset = 0;   // in the text, in bytes
    float Width = 0;
    Vec2 Place;  // on the line that letters stand on
  };
  void Read(std::string_view text);
  bool MayBreakBefore(std::size_t letter) const;
  std::size_t FindLineEnd(std::size_t begin) const;
  void Shorten();
  void Shrink();
  void Place();

  TextStyle m_style;
  std::vector<Letter> m_letters;
  std::size_t m_length = 0;
  Vec2 m_end;
  Vec2 m_size;

  // The letters' pixels, as last drawn.
  mutable std::vector<const LetterImage*> m_faces, m_rims;
  mutable float m_drawn_size = 0;
  mutable unsigned m_life = 0;
};
