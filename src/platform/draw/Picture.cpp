#include "platform/draw/Picture.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <tuple>
#include <utility>

#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/base/xml/Xml.h"
#include "platform/draw/Canvas.h"
#include "platform/draw/PictureSource.h"
#include "platform/draw/PixelJobs.h"
#include "platform/draw/Screen.h"
#include "platform/storage/Resources.h"

namespace {

constexpr int LargestSide = 8192;
// Making a picture with more pixels may take longer than a frame, so a smaller preview of it can be made first.
constexpr int MostPixelsWithoutPreview = 300'000;

float Number(const char* text) {
  std::string_view value = text ? text : "";
  if (value.ends_with("px")) value.remove_suffix(2);
  const float number = ParseFloat(value).value_or(0);
  return std::isfinite(number) ? std::clamp(number, 0.0f, 100'000.0f) : 0;
}

// Reads the widths of a picture's four edges: "left,top,right,bottom", or one number for all of them.
PictureBorder ReadBorder(const char* text) {
  if (!text) return {};
  float sides[4] = {};
  const auto numbers = Split(text, ',');
  for (std::size_t i = 0; i < 4; ++i) sides[i] = Number(std::string(numbers[i % numbers.size()]).c_str());
  return {sides[0], sides[1], sides[2], sides[3]};
}

// Reads the point around which a picture turns, by default its middle. In the text "x,y", y is measured from the top,
// in the result from the bottom.
Vec2 ReadJoint(const char* text, Vec2 size) {
  if (!text) return size * 0.5f;
  const auto numbers = Split(text, ',');
  return {Number(std::string(numbers.front()).c_str()), size.y - Number(std::string(numbers.back()).c_str())};
}

// Bytes 16 to 23 of a PNG file are its width and height, in big-endian order.
Vec2 ReadPngSize(std::string_view content) {
  if (content.size() < 24 || !content.starts_with("\x89PNG")) return {};
  const auto number = [&](std::size_t at) {
    int value = 0;
    for (std::size_t i = 0; i < 4; ++i) value = (value & 0xFFFF) << 8 | static_cast<unsigned char>(content[at + i]);
    return static_cast<float>(value);
  };
  return {number(16), number(20)};
}

// Reads a picture from its file and returns it in the given size. Logs an error if that fails.
Pixels ReadPixels(const std::string& file, int width, int height) {
  const std::string content = ReadFile(file).value_or("");
  if (file.ends_with(".svg")) {
    Pixels pixels(width, height);
    const std::string error = pixels.DrawSvg(content);
    if (error.empty()) return pixels;
    Log::Write(LogLevel::Error, file + ": " + error);
    return {};
  }
  Pixels pixels = Pixels::ReadPng(content);
  if (!pixels) Log::Write(LogLevel::Error, file + ": the picture cannot be read");
  if (!pixels || (width == pixels.Width() && height == pixels.Height())) return pixels;
  return pixels.Scaled(width, height);
}

// Logs that there is no picture of this name, at most once for each name.
void ReportMissing(std::string_view name) {
  static std::set<std::string, std::less<>> reported;
  if (name.empty() || reported.size() > 1000 || !reported.emplace(name).second) return;
  Log::Write(LogLevel::Warning, "There is no picture " + std::string(name));
}

}  // namespace

// Reads the picture's size, border and joint from its file. The joint is the point around which the picture turns.
void PictureSource::Measure() {
  if (m_measured || File.empty()) return;
  m_measured = true;
  std::string content = ReadFile(File).value_or("");
  std::string error;
  if (File.ends_with(".svg")) {
    const XmlDocument document(std::move(content));
    const XmlElement root = document.Root();
    error = document.Error();
    if (root) {
      Size = {Number(root.Attribute("width")), Number(root.Attribute("height"))};
      Border = ReadBorder(root.Attribute("data-border"));
      Joint = ReadJoint(root.Attribute("data-joint"), Size);
    }
  } else {
    Size = ReadPngSize(content);
    Joint = Size * 0.5f;
  }
  const bool is_valid = Size.x > 0 && Size.y > 0;
  if (is_valid) return;
  Size = {};
  Log::Write(LogLevel::Error, File + ": " + (error.empty() ? "the picture has no width and height" : error));
}

// Returns the picture's size in pixels at a level of detail. With each level, the width and height double, up to a
// limit.
PictureSource::PixelSize PictureSource::SizeForLevel(int level) const {
  const float pixels_per_unit = std::ldexp(1 / Screen::UnitsPerPixel(), level);
  // The largest side of a picture that fits into a texture together with a border of one pixel on each side.
  const float largest = static_cast<float>(std::min(LargestSide, TexturePages::CurrentPainter().LargestTexture()) - 2);
  float scale = std::min(pixels_per_unit, largest / std::max(Size.x, Size.y));
  if (!File.ends_with(".svg")) scale = std::min(scale, 1.0f);  // More pixels would not make a PNG file any sharper.
  const auto to_pixels = [&](float units) { return std::max(static_cast<int>(std::lround(units * scale)), 1); };
  return {to_pixels(Size.x), to_pixels(Size.y)};
}

// Adds a job that makes the picture's pixels in these colours and at this level of detail.
void PictureSource::MakeVariant(PictureColors colors, int level) {
  const PixelSize size = SizeForLevel(level);
  const int width = size.Width, height = size.Height;
  const bool may_be_late = PixelJobs::MayBeLate();  // whether this frame may be shown before the pixels are ready
  const auto has_colors = [&] { return std::ranges::find(m_variants, colors, &Variant::Colors) != m_variants.end(); };

  // Making a large picture takes long. If no other version in these colours can be shown meanwhile, a smaller one is
  // made first.
  const bool is_large = width * height > MostPixelsWithoutPreview;
  const int smaller_level = level - 2;  // usually has a quarter of the width and height
  if (is_large && may_be_late && !has_colors()) MakeVariant(colors, smaller_level);

  PixelJobs::Result& result = PixelJobs::Add(width, height, [=, file = File] {
    Pixels pixels = ReadPixels(file, width, height);
    if (colors == PictureColors::Grey) pixels.MakeGrey();
    if (colors == PictureColors::White) pixels.MakeWhite();
    return pixels;
  });
  // If the frame can show another size of the picture in these colours, it does not wait for the new pixels.
  const bool can_show_another_size = may_be_late && has_colors();  // such as the preview
  result.IsAwaited = !can_show_another_size;
  m_variants.push_back({colors, level, &result});
}

// Drops all pixels if they were on texture pages that are no longer used.
void PictureSource::DropOldPixels() {
  if (m_generation == TexturePages::Generation()) return;
  m_generation = TexturePages::Generation();
  m_variants.clear();
  m_own_texture = {};
}

// Returns the picture in these colours and at this level of detail. Until it is ready, returns another size of it, or
// transparent pixels.
const Region& PictureSource::Find(PictureColors colors, int level) {
  static const Region none;
  DropOldPixels();
  // A picture without a file has at most one texture, which Redraw fills. This texture is used for all colours and all
  // levels of detail.
  if (File.empty()) return m_own_texture;
  const bool is_file_invalid = Size.x <= 0;
  if (is_file_invalid) return none;

  const auto is_wanted = [&](const Variant& each) { return each.Colors == colors && each.Level == level; };
  if (std::ranges::none_of(m_variants, is_wanted)) MakeVariant(colors, level);
  const PixelJobs::Result& wanted = *std::ranges::find_if(m_variants, is_wanted)->Result;
  const bool will_be_ready = wanted.IsDelivered || !PixelJobs::MayBeLate();  // by the time this frame is shown
  if (will_be_ready) return wanted.Where;

  // Ranks the versions of the picture, because the wanted one may not be ready. The first property in the tuple weighs
  // most.
  const auto rank = [colors](const Variant& each) {
    const PixelJobs::Result& result = *each.Result;
    return std::tuple(each.Colors == colors,                   // has the wanted colours
                      result.IsDelivered,                      // is ready
                      result.IsDelivered || result.IsAwaited,  // probably comes soon, because a frame needs it
                      each.Level);                             // has more pixels
  };
  return std::ranges::max(m_variants, {}, rank).Result->Where;
}

// Draws the content into the picture's own texture, unless that shows the same content already.
void PictureSource::Redraw(const QuadList& content) {
  if (!File.empty()) return;  // a picture from a file cannot be changed
  DropOldPixels();            // also forgets m_own_texture, if all textures were dropped since it was made
  std::shared_ptr<Texture>& target = m_own_texture.Source;
  const std::uint64_t hash = content.Hash();
  const bool shows_content_already = hash == m_content_hash && target;
  m_content_hash = hash;
  if (shows_content_already) return;
  Painter& painter = TexturePages::CurrentPainter();
  if (!target || target->Width != content.Width || target->Height != content.Height) {
    m_own_texture = {painter.MakeTexture(content.Width, content.Height), 0, 0, 1, 1};  // uses the whole texture
  }
  PixelJobs::Deliver();  // because the content may use pictures that are still being made
  painter.DrawInto(*target, content);
}

Picture Picture::Load(std::string_view name) {
  const std::size_t folder = name.rfind('/');
  const Atlas* atlas = Atlas::Find(folder == name.npos ? "" : name.substr(0, folder));
  if (atlas) return atlas->Get(folder == name.npos ? name : name.substr(folder + 1));
  ReportMissing(name);
  return {};
}

Picture Picture::Blank(std::string name, Vec2 size) {
  auto source = std::make_shared<PictureSource>();
  source->Name = std::move(name);
  source->Size = size;
  return Picture(std::move(source));
}

void Picture::Redraw(const Canvas& content) {
  if (m_source) m_source->Redraw(content.Quads());
}

Picture::operator bool() const { return Size().x > 0; }

std::string_view Picture::Name() const { return m_source ? std::string_view(m_source->Name) : ""; }

Vec2 Picture::Size() const {
  if (!m_source) return {};
  m_source->Measure();
  return m_source->Size;
}

PictureBorder Picture::Border() const {
  if (!m_source) return {};
  m_source->Measure();
  return m_source->Border;
}

Vec2 Picture::Joint() const {
  if (!m_source) return {};
  m_source->Measure();
  return m_source->Joint;
}

// Returns the pictures of a folder, or null if it has none. The pictures' files are only read when they are needed.
const Atlas* Atlas::Find(std::string_view folder) {
  static auto* atlases = new std::map<std::string, std::unique_ptr<Atlas>, std::less<>>;
  if (auto found = atlases->find(folder); found != atlases->end()) return found->second.get();
  const std::string path = folder.empty() ? "Pictures" : "Pictures/" + std::string(folder);
  std::unique_ptr<Atlas> atlas(new Atlas(std::string(folder)));
  for (const std::string& name : Resources::List(path)) {
    const std::string file = Resources::Find(path + "/" + name, {".svg", ".png"});
    if (file.empty()) continue;
    auto source = std::make_shared<PictureSource>();
    source->Name = name;
    source->File = file;
    atlas->m_pictures.emplace(name, Picture(std::move(source)));
  }
  if (atlas->m_pictures.empty()) return nullptr;
  return atlases->emplace(folder, std::move(atlas)).first->second.get();
}

// For an unknown name, returns a picture without an image, which only stores the name. In a debug build, Canvas::Draw
// shows this name in place of the picture.
Picture Atlas::Get(std::string_view name) const {
  if (auto found = m_pictures.find(name); found != m_pictures.end()) return found->second;
  if (name.empty()) return {};
  ReportMissing(m_name + "/" + std::string(name));
  auto unknown = std::make_shared<PictureSource>();
  unknown->Name = name;
  return Picture(std::move(unknown));
}

bool Atlas::Has(std::string_view name) const { return m_pictures.contains(name); }
