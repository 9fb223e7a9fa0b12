#include "platform/draw/Font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <cmath>
#include <string>

#include "platform/base/Log.h"

namespace {

constexpr const char* Family = "Noto Sans CJK SC";

FT_Library Library() {
  static const FT_Library library = [] {
    FT_Library result = nullptr;
    FT_Init_FreeType(&result);
    return result;
  }();
  return library;
}

struct FontFile {
  std::string Path;
  std::string Family = "none";
  int Index = 0;  // the number of the font in the file, which may contain several
};

// Asks the library fontconfig where the game's font is, or the most similar one that the machine has. The path is empty
// if there is no font at all.
FontFile FindFontFile(bool bold) {
  FcPattern* wanted = FcPatternCreate();
  FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(Family));
  FcPatternAddString(wanted, FC_LANG, reinterpret_cast<const FcChar8*>("zh-cn"));
  FcPatternAddInteger(wanted, FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_MEDIUM);
  FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
  FcDefaultSubstitute(wanted);
  FcResult result = FcResultNoMatch;
  FcPattern* found = FcFontMatch(nullptr, wanted, &result);

  FontFile font;
  FcChar8 *path = nullptr, *family = nullptr;
  if (found && FcPatternGetString(found, FC_FILE, 0, &path) == FcResultMatch) {
    font.Path = reinterpret_cast<const char*>(path);
    FcPatternGetInteger(found, FC_INDEX, 0, &font.Index);
    FcPatternGetString(found, FC_FAMILY, 0, &family);
    if (family) font.Family = reinterpret_cast<const char*>(family);
  }
  if (found) FcPatternDestroy(found);
  FcPatternDestroy(wanted);
  return font;
}

// Opens the game's font, or the most similar one. Logs an error if that font has no Chinese letters. Returns null if no
// font can be opened.
FT_Face OpenFace(bool bold) {
  const FontFile font = FindFontFile(bold);
  FT_Face face = nullptr;
  if (!font.Path.empty()) FT_New_Face(Library(), font.Path.c_str(), font.Index, &face);
  constexpr char32_t ChineseLetter = U'中';
  const bool has_chinese_letters = face && FT_Get_Char_Index(face, ChineseLetter) != 0;
  if (!has_chinese_letters) {
    Log::Write(LogLevel::Error,
               std::string("The font ") + Family + " is missing (Debian: fonts-noto-cjk); found " + font.Family);
  }
  return face;
}

FT_F26Dot6 To64ths(float pixels) { return static_cast<FT_F26Dot6>(std::lround(pixels * 64)); }

// Converts the image of a letter from FreeType. Adds a transparent pixel on each side, so that the edges stay smooth
// when the letter is rotated.
Pixels ToPixels(const FT_Bitmap& bitmap) {
  Pixels pixels(static_cast<int>(bitmap.width) + 2, static_cast<int>(bitmap.rows) + 2);
  for (unsigned y = 0; y < bitmap.rows; ++y) {
    const unsigned char* row = bitmap.buffer + std::ptrdiff_t{bitmap.pitch} * y;
    std::uint32_t* target = pixels.Row(static_cast<int>(y) + 1) + 1;
    for (unsigned x = 0; x < bitmap.width; ++x) target[x] = row[x] * 0x01010101u;  // white of this opacity
  }
  return pixels;
}

constexpr FT_F26Dot6 OnePixel = 64;  // FreeType measures in 64ths of a pixel

// Draws a letter onto a texture page. `outline` makes it bolder by that width on each side.
LetterImage DrawLetter(FT_Face face, FT_Stroker stroker, std::uint32_t glyph, FT_F26Dot6 size, FT_F26Dot6 outline) {
  constexpr int PointsPerInch = 72;  // with this resolution, a size in points is the same in pixels
  FT_Set_Char_Size(face, size, size, PointsPerInch, PointsPerInch);
  FT_Glyph shape = nullptr;
  if (FT_Load_Glyph(face, glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0) return {};
  if (FT_Get_Glyph(face->glyph, &shape) != 0) return {};
  if (outline > 0) {
    FT_Stroker_Set(stroker, outline, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&shape, stroker, /*inside=*/false, /*destroy=*/true);
  }
  LetterImage image;
  if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, /*destroy=*/true) == 0) {
    const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(shape);
    if (drawn->bitmap.width > 0 && drawn->bitmap.rows > 0) {
      // ToPixels adds a border of one pixel, so the image begins one pixel farther left and up than the bitmap.
      const Pixels pixels = ToPixels(drawn->bitmap);
      image = {TexturePages::Add(pixels), float(drawn->left - 1), float(-drawn->top - 1), float(pixels.Width()),
               float(pixels.Height())};
    }
  }
  FT_Done_Glyph(shape);
  return image;
}

}  // namespace

Font& Font::Get(bool bold) {
  static auto* fonts = [] {
    auto* both = new Font[2]{Font(false), Font(true)};
    FcFini();  // frees the list of the machine's fonts
    return both;
  }();
  return fonts[bold];
}

Font::Font(bool bold) : m_face(OpenFace(bold)) {
  if (m_face) FT_Stroker_New(Library(), &m_stroker);
}

// Looks a letter up in the font, and remembers the result. If no font could be opened, guesses the letter's width.
Font::Glyph Font::Find(char32_t letter) {
  const auto [found, is_new] = m_glyphs.try_emplace(letter);
  Glyph& glyph = found->second;
  if (!is_new) return glyph;
  const bool has_font = m_face && m_face->units_per_EM != 0;
  if (!has_font) {
    glyph.Width = letter < 0x2E80 ? 0.5f : 1;  // Chinese letters, from 0x2E80 on, are wider than others
  } else {
    glyph.Index = FT_Get_Char_Index(m_face, letter);
    FT_Load_Glyph(m_face, glyph.Index, FT_LOAD_NO_SCALE);
    glyph.Width = static_cast<float>(m_face->glyph->metrics.horiAdvance) / static_cast<float>(m_face->units_per_EM);
  }
  return glyph;
}

// After TexturePages::Forget, drops the letter images of the normal and the bold font. They would keep the old textures
// in memory.
void Font::DropOldImages() {
  if (m_generation == TexturePages::Generation()) return;
  for (bool bold : {false, true}) {
    Get(bold).m_images.clear();
    Get(bold).m_generation = TexturePages::Generation();
  }
}

// Returns the image of a letter from the cache. If it is not there, draws it first.
const LetterImage& Font::Draw(std::uint32_t glyph, float size, float outline) {
  DropOldImages();
  constexpr FT_F26Dot6 LeastSize = OnePixel, GreatestSize = 1000 * OnePixel;
  const FT_F26Dot6 exact_size = std::clamp(To64ths(size), LeastSize, GreatestSize);
  const FT_F26Dot6 exact_outline = std::clamp<FT_F26Dot6>(To64ths(outline), 0, exact_size);
  // The key of the cache joins size, outline and letter to a single number.
  const std::uint64_t key = std::uint64_t(exact_size) << 40 | std::uint64_t(exact_outline) << 20 | glyph;
  const auto [found, is_new] = m_images.try_emplace(key);
  LetterImage& image = found->second;
  if (is_new && m_face) image = DrawLetter(m_face, m_stroker, glyph, exact_size, exact_outline);
  return image;
}
