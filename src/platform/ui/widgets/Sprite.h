#pragma once

#include <string>
#include <vector>

#include "platform/draw/Picture.h"
#include "platform/ui/widgets/Widget.h"

// A picture with rims is stretched only in its middle; Sliced says so, and Simple does it, too. Tiled: it is repeated.
ENUM(SpriteType, Simple, Sliced, Filled, Tiled)
ENUM(SpriteFill, Horizontal, Vertical, Radial)  // from the left, from the bottom, clockwise from the top
ENUM(SpriteFlip, None, Horizontal, Vertical, Both)

// A picture of an atlas, by its name. A name that the atlas does not have shows nothing.
class Sprite : public Widget {
 public:
  const std::string& SpriteName() const { return m_sprite_name; }
  // Keeps the size.
  void SetSprite(std::string_view name) { m_sprite_name = name; }
  const std::string& AtlasName() const { return m_atlas_name; }
  void SetAtlas(std::string_view folder) { m_atlas_name = folder; }

  SpriteType Type() const { return m_type; }
  void SetType(SpriteType type) { m_type = type; }
  // How much of a filled sprite is seen, from 0 to 1.
  float Fill() const { return m_fill; }
  void SetFill(float part);
  SpriteFlip Flip() const { return m_flip; }
  void SetFlip(SpriteFlip flip) { m_flip = flip; }
  // Shows only its shape, in its colour.
  void SetSilhouette(bool on) { m_is_silhouette = on; }

  Vec2 NaturalSize() const override { return Shown().Size(); }
  // The rims of a sliced picture need as much.
  Vec2 SmallestSize() const;

 private:
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  const Picture& Shown() const;

  std::string m_sprite_name;
  std::string m_atlas_name;  // a folder of content/Pictures
  SpriteType m_type = SpriteType::Simple;
  float m_fill = 1;
  SpriteFill m_fill_direction = SpriteFill::Horizontal;
  bool m_fill_backwards = false;
  SpriteFlip m_flip = SpriteFlip::None;
  bool m_grey = false;  // turns the colours to grey
  bool m_is_silhouette = false;

  mutable Picture m_picture;
  mutable std::string m_picture_name, m_picture_atlas;  // whose picture that is

  FIELDS(Sprite, m_sprite_name, m_atlas_name, m_type, m_fill, m_fill_direction, m_fill_backwards, m_flip, m_grey)
};

// Any picture: a background, a photo, what a camera sees.
class FreePicture : public Widget {
 public:
  const ::Picture& Picture() const;
  void SetPicture(const ::Picture& picture);
  std::string_view PictureName() const { return Picture().Name(); }

  // The part of the picture that fills the widget, from its lower left corner; {0, 0, 1, 1} is all of it, and what lies
  // beyond repeats the picture.
  const Rect& Part() const { return m_part; }
  void SetPart(const Rect& part) { m_part = part; }

  Vec2 NaturalSize() const override { return Picture().Size(); }

 private:
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  std::string m_picture_name;  // with its folder, as Picture::Load takes it
  mutable std::string m_loaded_name;
  mutable ::Picture m_picture;
  Rect m_part{0, 0, 1, 1};

  FIELDS(FreePicture, m_picture_name, m_part)
};

// Shows the pictures of its sprite's atlas whose names are the prefix and a number, one after the other.
class SpriteAnimation : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  std::string Prefix;
  float FramesPerSecond = 30;
  bool Loop = true;

  // Begins with the first picture. Switched off, it stands still.
  void Restart();
  bool IsPlaying() const { return IsOn(); }

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
  void FindFrames(const Sprite& sprite);

  float m_time = 0;
  std::vector<std::string> m_frames;
  std::string m_frames_prefix;  // that they were found for
  FIELDS(SpriteAnimation, Prefix, FramesPerSecond, Loop)
};
