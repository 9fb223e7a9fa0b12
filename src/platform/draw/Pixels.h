#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

// A block of pixels: 0xAARRGGBB, the colours already multiplied by the opacity; the first row is the top one.
// It starts out clear, and costs memory only where it has been written.
class Pixels {
 public:
  Pixels() = default;
  Pixels(int width, int height);

  int Width() const { return m_width; }
  int Height() const { return m_height; }
  explicit operator bool() const { return m_data != nullptr; }
  std::uint32_t* Row(int y) { return m_data.get() + std::ptrdiff_t{y} * m_width; }
  const std::uint32_t* Row(int y) const { return m_data.get() + std::ptrdiff_t{y} * m_width; }

  void Write(int x, int y, const Pixels& source);  // what lies outside is left out

  // Draws an SVG text into the whole block; an error text when it cannot be read.
  std::string DrawSvg(std::string_view svg);
  // None for what is no PNG.
  static Pixels ReadPng(std::string_view content);
  std::string ToPng() const;

  // Smaller or larger; each new pixel is the mean of those it covers.
  Pixels Scaled(int width, int height) const;
  void MakeGrey();
  void MakeWhite();   // keeps the opacity only
  void MakeOpaque();  // puts black behind it

 private:
  std::string DrawSvgRows(std::string_view svg, int top, int bottom);

  struct Free {
    std::size_t Bytes;
    void operator()(std::uint32_t* data) const;
  };
  int m_width = 0, m_height = 0;
  std::unique_ptr<std::uint32_t[], Free> m_data;
};
