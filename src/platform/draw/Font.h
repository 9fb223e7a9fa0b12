#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "platform/draw/TexturePages.h"

struct FT_FaceRec_;
struct FT_StrokerRec_;

// The image of a letter, and the rectangle that it fills. The rectangle is relative to the letter's origin on the
// baseline, in pixels, with y pointing down.
struct LetterImage {
  Region Where;  // the pixels on a texture page
  float Left = 0, Top = 0, Width = 0, Height = 0;
};

// The game's font, or the most similar one on the machine. If there is no font, texts take up space, but are invisible.
class Font {
 public:
  static Font& Get(bool bold);

  struct Glyph {
    std::uint32_t Index = 0;  // the number of the letter's shape in the font, for Draw
    float Width = 0;          // the width for a font size of 1
  };
  Glyph Find(char32_t letter);

  // Returns the image of a letter. The font size and the width of the outline around the letter are in pixels. The
  // result is valid until TexturePages::Generation changes.
  const LetterImage& Draw(std::uint32_t glyph, float size, float outline);

 private:
  explicit Font(bool bold);
  void DropOldImages();

  FT_FaceRec_* m_face = nullptr;
  FT_StrokerRec_* m_stroker = nullptr;
  std::unordered_map<char32_t, Glyph> m_glyphs;
  std::unordered_map<std::uint64_t, LetterImage> m_images;
  unsigned m_generation = 0;  // TexturePages::Generation of the images
};
