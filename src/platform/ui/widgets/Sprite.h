#pragma once

#include <string>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/ui/widgets/Widget.h"

// Simple and Sliced mean the same: both stretch the picture, but not its border. Filled shows a part of the picture, as
// for a progress bar.
ENUM(SpriteType, Simple, Sliced, Filled, Tiled)
// How a sprite of the type Filled grows: from the left, from the bottom, or clockwise from the top. The field
// m_fill_backwards reverses that.
ENUM(SpriteFill, Horizontal, Vertical, Radial)
ENUM(SpriteFlip, None, Horizontal, Vertical, Both)

// Shows a picture of an atlas, which is a folder of content/Pictures. If there is no picture of that name, it shows
// nothing.
class Sprite : public Widget {
 public:
  const std::string& SpriteName() const { return m_sprite_name; }
  // Shows another picture. The sprite takes the size of this picture, unless a size was set for the sprite.
  void SetSprite(std::string_view name) { m_sprite_name = name; }
  const std::string& AtlasName() const { return m_atlas_name; }
  void SetAtlas(std::string_view folder) { m_atlas_name = folder; }

  SpriteType Type() const { return m_type; }
  void SetType(SpriteType type) { m_type = type; }
  // The part of the picture that is shown if the type is Filled, from 0 to 1.
  float Fill() const { return m_fill; }
  void SetFill(float part);
  SpriteFlip Flip() const { return m_flip; }
  void SetFlip(SpriteFlip flip) { m_flip = flip; }
  // Shows only the shape of the picture, filled with the sprite's colour.
  void SetSilhouette(bool on) { m_is_silhouette = on; }

  Vec2 NaturalSize() const override { return Shown().Size(); }
  // The smallest size at which the picture's borders are not shrunk.
  Vec2 SmallestSize() const;

 private:
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  const Picture& Shown() const;

  std::string m_sprite_name;
  std::string m_atlas_name;
  SpriteType m_type = SpriteType::Simple;
  float m_fill = 1;
  SpriteFill m_fill_direction = SpriteFill::Horizontal;
  bool m_fill_backwards = false;
  SpriteFlip m_flip = SpriteFlip::None;
  bool m_grey = false;  // shows the picture in shades of grey
  bool m_is_silhouette = false;

  mutable Picture m_picture;                            // loaded when it is first needed
  mutable std::string m_picture_name, m_picture_atlas;  // the names under which m_picture was loaded

  FIELDS(Sprite, m_sprite_name, m_atlas_name, m_type, m_fill, m_fill_direction, m_fill_backwards, m_flip, m_grey)
};

// Shows a picture from a file, such as a logo, or one that code has made, such as the view of a camera.
class FreePicture : public Widget {
 public:
  const ::Picture& Picture() const;
  void SetPicture(const ::Picture& picture);
  std::string_view PictureName() const { return Picture().Name(); }

  // The part of the picture that fills the widget. {0, 0, 1, 1} is the whole picture, (0, 0) its lower left corner. A
  // larger part repeats the picture.
  const Rect& Part() const { return m_part; }
  void SetPart(const Rect& part) { m_part = part; }

  Vec2 NaturalSize() const override { return Picture().Size(); }

 private:
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  std::string m_picture_name;         // with its folder, as for Picture::Load
  mutable std::string m_loaded_name;  // the name under which m_picture was loaded
  mutable ::Picture m_picture;
  Rect m_part{0, 0, 1, 1};

  FIELDS(FreePicture, m_picture_name, m_part)
};

// Shows several pictures on the sprite, one after the other. Their names are the prefix with a number, such as IconPK1
// and IconPK2.
class SpriteAnimation : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  std::string Prefix;
  float FramesPerSecond = 30;
  bool Loop = true;

  // Starts with the first picture.
  void Restart();
  bool IsPlaying() const { return IsOn(); }

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
  void FindFrames(const Sprite& sprite);

  float m_time = 0;
  std::vector<std::string> m_frames;
  std::string m_frames_prefix;  // the prefix for which m_frames was found
  FIELDS(SpriteAnimation, Prefix, FramesPerSecond, Loop)
};
