#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

// An image in memory. Each pixel is 0xAARRGGBB with premultiplied colours. Row 0 is the top one, and a new image is
// transparent.
class Pixels {
 public:
  Pixels() = default;
  Pixels(int width, int height);

  int Width() const { return m_width; }
  int Height() const { return m_height; }
  explicit operator bool() const { return m_data != nullptr; }
  std::uint32_t* Row(int y) { return m_data.get() + std::ptrdiff_t{y} * m_width; }
  const std::uint32_t* Row(int y) const { return m_data.get() + std::ptrdiff_t{y} * m_width; }

  // Copies the source to the place (x, y). Leaves out the parts of it that do not fit.
  void Write(int x, int y, const Pixels& source);

  // Draws an SVG file, scaled to the size of the image. Returns what is wrong with it, or "".
  std::string DrawSvg(std::string_view svg);
  // Returns an empty image if the content is not a valid PNG file.
  static Pixels ReadPng(std::string_view content);
  std::string ToPng() const;

  Pixels Scaled(int width, int height) const;
  void MakeGrey();
  void MakeWhite();   // keeps only the opacity of each pixel
  void MakeOpaque();  // puts black behind transparent pixels

 private:
  std::string DrawSvgRows(std::string_view svg, int top, int bottom);

  struct Free {
    std::size_t Bytes;
    void operator()(std::uint32_t* data) const;
  };
  int m_width = 0, m_height = 0;
  std::unique_ptr<std::uint32_t[], Free> m_data;
};
