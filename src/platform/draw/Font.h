#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "platform/draw/TexturePages.h"

struct FT_FaceRec_;
struct FT_StrokerRec_;

// The pixels of a letter, and where they lie from the point where the letter stands on its line; y points down.
struct LetterImage {
  Region Where;
  float Left = 0, Top = 0, Width = 0, Height = 0;
};

// The game's font. When the machine has none, that is one line in the log: texts keep a plausible size and show
// nothing.
class Font {
 public:
  static Font& Get(bool bold);

  struct Glyph {
    std::uint32_t Index = 0;
    float Width = 0;  // at a font size of 1
  };
  Glyph Find(char32_t letter);

  // Made at the first call. The size and the rim around the letter are in pixels. Valid until TexturePages::Life
  // changes.
  const LetterImage& Draw(std::uint32_t glyph, float size, float rim);

 private:
  explicit Font(bool bold);

  FT_FaceRec_* m_face = nullptr;
  FT_StrokerRec_* m_stroker = nullptr;
  std::unordered_map<char32_t, Glyph> m_glyphs;
  std::unordered_map<std::uint64_t, LetterImage> m_images;
  unsigned m_life = 0;
};
