#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/base/Math.h"

class Canvas;
struct PictureSource;

// The widths of a picture's four edges, in UI units. They stay the same when the middle of the picture is stretched.
struct PictureBorder {
  float Left = 0, Top = 0, Right = 0, Bottom = 0;
  bool operator==(const PictureBorder&) const = default;
};

// A picture, which may be empty. Its pixels are only made when it is drawn, and copies share them.
class Picture {
 public:
  Picture() = default;

  // Finds content/Pictures/<name>.svg or .png. If there is no such file, the result draws nothing, except that a debug
  // build may draw its name.
  static Picture Load(std::string_view name);

  // Creates an empty picture of the given size in UI units, to be filled by Redraw.
  static Picture Blank(std::string name, Vec2 size);
  // Replaces the content of a picture that was created with Blank(). The canvas must have the size of the picture, and
  // the point (0, 0) of the canvas is its middle.
  void Redraw(const Canvas& content);

  explicit operator bool() const;
  std::string_view Name() const;  // without its folder
  Vec2 Size() const;              // the natural size in UI units; 0 if there is no picture
  PictureBorder Border() const;
  Vec2 Joint() const;  // the point around which the picture turns, measured from its lower left corner
  bool operator==(const Picture&) const = default;

 private:
  friend class Atlas;
  friend class Canvas;
  explicit Picture(std::shared_ptr<PictureSource> source) : m_source(std::move(source)) {}

  std::shared_ptr<PictureSource> m_source;
};

// The pictures of one folder in content/Pictures, by name.
class Atlas {
 public:
  // Returns null if there is no such folder, or no picture in it. An atlas stays in memory until the program ends.
  static const Atlas* Find(std::string_view folder);

  const std::string& Name() const { return m_name; }
  Picture Get(std::string_view name) const;
  bool Has(std::string_view name) const;

 private:
  explicit Atlas(std::string name) : m_name(std::move(name)) {}

  std::string m_name;
  std::map<std::string, Picture, std::less<>> m_pictures;
};
