#include "platform/ui/widgets/Sprite.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/base/Number.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(Sprite)
COMPONENT(FreePicture)
COMPONENT(SpriteAnimation)

namespace {

FillKind KindOf(SpriteFill direction) {
  if (direction == SpriteFill::Horizontal) return FillKind::Horizontal;
  if (direction == SpriteFill::Vertical) return FillKind::Vertical;
  return FillKind::Radial;
}

std::string PathOf(const std::string& atlas, const std::string& name) {
  return atlas.empty() || name.empty() ? name : atlas + "/" + name;
}

// Changes the placement so that what is drawn there is mirrored around the middle of the area.
Placement Mirrored(const Placement& place, const Rect& area, SpriteFlip flip) {
  const Vec2 middle{area.x + area.width / 2, area.y + area.height / 2};
  const bool flips_x = flip == SpriteFlip::Horizontal || flip == SpriteFlip::Both;
  const bool flips_y = flip == SpriteFlip::Vertical || flip == SpriteFlip::Both;
  Placement mirrored = place;
  if (flips_x) mirrored = mirrored * Placement{{2 * middle.x, 0}, {-1, 0}, {0, 1}};
  if (flips_y) mirrored = mirrored * Placement{{0, 2 * middle.y}, {1, 0}, {0, -1}};
  return mirrored;
}

// Fills the shape of the picture with the colour that would otherwise only tint it.
void MakeSilhouette(Paint& paint) {
  paint.Add = paint.Multiply;
  paint.Multiply = {0, 0, 0, paint.Multiply.a};  // makes the picture black, before the colour is added
}

}  // namespace

void Sprite::SetFill(float part) { m_fill = std::isnan(part) ? 0 : std::clamp(part, 0.0f, 1.0f); }

// Loads the picture when it is first needed, and again when its name or atlas has changed.
const Picture& Sprite::Shown() const {
  if (m_picture_name != m_sprite_name || m_picture_atlas != m_atlas_name) {
    m_picture = Picture::Load(PathOf(m_atlas_name, m_sprite_name));
    m_picture_name = m_sprite_name;
    m_picture_atlas = m_atlas_name;
  }
  return m_picture;
}

Vec2 Sprite::SmallestSize() const {
  const PictureBorder border = Shown().Border();
  return {border.Left + border.Right, border.Top + border.Bottom};
}

// Draws the picture in the colour of the sprite. m_type decides whether it is stretched, repeated or only partly shown.
void Sprite::Draw(Canvas& canvas, const Placement& place, const Paint& paint) const {
  const Picture& picture = Shown();
  const Rect area = Bounds();
  Paint own_paint = Tinted(paint, Color());
  own_paint.Grey |= m_grey;
  if (m_is_silhouette) MakeSilhouette(own_paint);
  const Placement flipped = Mirrored(place, area, m_flip);
  switch (m_type) {
    case SpriteType::Simple:  // means the same as Sliced
    case SpriteType::Sliced:
      canvas.DrawSliced(picture, area, flipped, own_paint);
      break;
    case SpriteType::Filled:
      canvas.DrawFilled(picture, area, flipped, KindOf(m_fill_direction), m_fill, m_fill_backwards, own_paint);
      break;
    case SpriteType::Tiled: {
      const Vec2 size = picture.Size();
      if (size.x <= 0) break;
      const Rect part{0, 0, area.width / size.x, area.height / size.y};  // a width of 2 shows the picture twice
      canvas.Draw(picture, area, flipped, own_paint, part);
      break;
    }
  }
}

const ::Picture& FreePicture::Picture() const {
  if (m_loaded_name != m_picture_name) {
    m_picture = ::Picture::Load(m_picture_name);
    m_loaded_name = m_picture_name;
  }
  return m_picture;
}

void FreePicture::SetPicture(const ::Picture& picture) {
  m_picture = picture;
  m_picture_name.clear();
  m_loaded_name.clear();
}

void FreePicture::Draw(Canvas& canvas, const Placement& place, const Paint& paint) const {
  canvas.Draw(Picture(), Bounds(), place, Tinted(paint, Color()), m_part);
}

void SpriteAnimation::Restart() {
  m_time = 0;
  m_frames_prefix.clear();
  SetOn(true);
}

// Collects the names of the pictures for the animation, such as IconPK1 and IconPK2 for the prefix "IconPK".
void SpriteAnimation::FindFrames(const Sprite& sprite) {
  m_frames.clear();
  m_frames_prefix = Prefix;
  const std::string path = PathOf(sprite.AtlasName(), Prefix);
  // A path without a '/' counts as the name of a folder. If there is no such folder, no frames are found.
  const std::size_t folder_end = std::min(path.rfind('/'), path.size());
  const Atlas* atlas = Atlas::Find(std::string_view(path).substr(0, folder_end));
  if (!atlas) return;
  const std::string prefix_in_atlas = path.substr(folder_end + 1);
  // The pictures are numbered from 0 or 1. Numbers below 10 may have a leading zero.
  for (const char* leading_zero : {"", "0"}) {
    const auto number_text = [&](int number) { return (number < 10 ? leading_zero : "") + std::to_string(number); };
    const auto exists = [&](int number) { return atlas->Has(prefix_in_atlas + number_text(number)); };
    const int first = exists(0) ? 0 : 1;
    for (int number = first; exists(number); ++number) m_frames.push_back(Prefix + number_text(number));
    if (!m_frames.empty()) return;
  }
}

// Shows the picture for the present time. Without Loop, the animation ends with the last picture, which stays visible.
void SpriteAnimation::Step(float seconds) {
  Sprite* sprite = Get<Sprite>();
  if (!sprite) return;
  if (m_frames_prefix != Prefix) FindFrames(*sprite);
  if (m_frames.empty()) return;
  const int count = static_cast<int>(m_frames.size());
  int frame = FloorToInt(m_time * FramesPerSecond);
  m_time += seconds;
  if (Loop) {
    frame %= count;
  } else if (frame >= count - 1) {
    frame = count - 1;
    SetOn(false);
  }
  sprite->SetSprite(m_frames[static_cast<std::size_t>(frame)]);
}

// Shows a placeholder for a sprite that no template describes. Backgrounds, whose names end with "BG", get no picture.
Rect Sprite::BuildDefaultLook(std::string_view name, const DefaultParts&) {
  m_atlas_name = "Common";
  if (name.ends_with("BG")) {
    m_depth = -1;  // below the other widgets
    return {};     // covers no area
  }
  m_sprite_name = "Placeholder";
  SetSize(72, 72);
  return Bounds();
}

Rect FreePicture::BuildDefaultLook(std::string_view, const DefaultParts&) {
  m_picture_name = "Common/Placeholder";
  SetSize(120, 120);
  return Bounds();
}
