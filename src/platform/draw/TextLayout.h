#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Math.h"

struct LetterImage;

enum class TextAlign { Left, Center, Right };

// How a text is written. Sizes and widths are UI units.
struct TextStyle {
  float Size = 26;  // the font size
  bool Bold = false;
  float Outline = 0;  // the width of the outline around each letter
  Color OutlineColor{0.231f, 0.165f, 0.102f, 1};
  TextAlign Align = TextAlign::Left;
  float Width = 0;  // wraps the lines at this width; 0: does not wrap them
  // The largest number of lines. A longer text ends with "…". 0: one line if MaxWidth is set, otherwise no limit.
  int MaxLines = 0;
  float MaxWidth = 0;    // how wide the last allowed line may be; 0: as wide as the other lines
  bool Shrinks = false;  // reduces the font size to fit into MaxWidth, instead of cutting the text
  bool Markup = true;    // "[rrggbb]" colours the letters up to "[-]"; false shows these marks as letters
  bool operator==(const TextStyle&) const = default;
};

// A text arranged in lines. It fills a rectangle of Size() whose lower left corner is (0, 0).
class TextLayout {
 public:
  TextLayout() = default;
  explicit TextLayout(std::string_view text, const TextStyle& style = {});

  // For texts that players have typed: changes what looks like markup, so that it is shown as it was typed.
  static std::string WithoutMarkup(std::string_view text);

  Vec2 Size() const { return m_size; }
  int LetterCount() const { return static_cast<int>(m_letters.size()); }  // markup does not count
  std::string Letters() const;                                            // the text as the player reads it

  // For the caret of a text field. Offsets count the bytes of the text, and CaretAt returns the lower end of the caret.
  Vec2 CaretAt(std::size_t offset) const;
  std::size_t OffsetAt(Vec2 point) const;

 private:
  friend class Canvas;

  struct Letter {
    char32_t Code = 0;
    std::uint32_t Glyph = 0;
    std::uint32_t Color = 0;  // 0xFFrrggbb if markup colours the letter, else 0
    std::size_t Offset = 0;   // the index of its first byte in the text
    float Width = 0;
    Vec2 Place;  // the left end of the letter, on its baseline
  };
  struct Line {
    std::size_t Begin, End;  // indices of the first letter, and of the one after the last
    float Width;
  };
  void ReadLetters(std::string_view text);
  bool MayBreakBefore(std::size_t letter) const;
  std::size_t FindLineEnd(std::size_t begin) const;
  std::size_t FirstLetterBeyond(std::size_t line_begin, float width) const;
  void Shorten();
  void Shrink();
  std::vector<Line> SplitIntoLines();
  void ArrangeLines();
  void PrepareImages(float pixels_per_unit) const;

  TextStyle m_style;
  std::vector<Letter> m_letters;
  std::size_t m_length = 0;  // the length of the text in bytes
  Vec2 m_end;                // the place of a caret behind the last letter, on the baseline
  Vec2 m_size;

  // The images of the letters for a font size of m_image_size pixels.
  mutable std::vector<const LetterImage*> m_letter_images, m_outline_images;
  mutable float m_image_size = 0;
  // The images are only valid while TexturePages::Generation() returns this number.
  mutable unsigned m_generation = 0;
};
