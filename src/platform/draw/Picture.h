#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/base/Math.h"

class Canvas;
struct PictureSource;

// Widths of the four rims that keep their size when a picture is stretched, in UI units.
struct PictureBorder {
  float Left = 0, Top = 0, Right = 0, Bottom = 0;
  bool operator==(const PictureBorder&) const = default;
};

// A picture, or none. Name, size and border are known at once, with and without a display; the pixels are made when it
// is first drawn, as sharp as the screen shows them. Copies are cheap and show the same picture.
class Picture {
 public:
  Picture() = default;

  // content/Pictures/<name>.svg or .png. An unknown name gives none, which draws nothing, and in a debug build a box
  // with the name in it.
  static Picture Load(std::string_view name);

  // An empty picture that is drawn into, of that many UI units.
  static Picture Blank(std::string name, Vec2 size);
  // Replaces what the picture shows. The canvas has the picture's size and (0, 0) in its middle, as a screen has.
  void Redraw(const Canvas& content);

  explicit operator bool() const;
  std::string_view Name() const;  // without its folder
  Vec2 Size() const;              // its natural size in UI units; 0 for none
  PictureBorder Border() const;
  // Where a part of a model hangs on the next, from the picture's lower left corner. Its middle, unless the file says
  // otherwise.
  Vec2 Joint() const;
  bool operator==(const Picture&) const = default;

 private:
  friend class Atlas;
  friend class Canvas;
  explicit Picture(std::shared_ptr<PictureSource> source) : m_source(std::move(source)) {}

  std::shared_ptr<PictureSource> m_source;
};

// The pictures of one folder of content/Pictures, by name. Looking one up is cheap, and so is looking for what is not
// there.
class Atlas {
 public:
  // Null when there is no such folder. Atlases stay until the program ends.
  static const Atlas* Find(std::string_view folder);

  const std::string& Name() const { return m_name; }
  Picture Get(std::string_view name) const;  // as Picture::Load
  bool Has(std::string_view name) const;

 private:
  explicit Atlas(std::string name) : m_name(std::move(name)) {}

  std::string m_name;
  std::map<std::string, Picture, std::less<>> m_pictures;
};
