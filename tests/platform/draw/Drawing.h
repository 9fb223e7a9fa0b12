#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/draw/Canvas.h"
#include "platform/draw/PixelJobs.h"
#include "platform/draw/Screen.h"
#include "platform/draw/TexturePages.h"
#include "platform/storage/Resources.h"

// Writes pictures into a temporary folder, which replaces content/, and loads them.
class Drawing {
 public:
  Drawing() {
    std::filesystem::create_directories(m_folder + "/Pictures/" + Folder);
    Resources::SetFolders({m_folder});
    Log::Watch([this](LogLevel, const std::string& line) { Lines.push_back(line); });
  }
  ~Drawing() {
    Log::Watch({});
    Resources::SetFolders({"content"});
    std::filesystem::remove_all(m_folder);
  }

  void Write(const std::string& file, const std::string& content) const {
    std::ofstream(m_folder + "/Pictures/" + Folder + "/" + file) << content;
  }
  void WriteSvg(const std::string& name, const std::string& attributes, const std::string& content) const {
    Write(name + ".svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" " + attributes + ">" + content + "</svg>");
  }

  Picture Load(const std::string& name) const { return Picture::Load(Folder + "/" + name); }

  // The colour at a place on the canvas, as 0xrrggbb. The place is in units from the middle.
  static std::uint32_t ColorAt(const Canvas& canvas, float x, float y) {
    PixelJobs::Deliver();
    const Pixels image = TexturePages::CurrentPainter().Capture(canvas.Quads());
    const float pixels_per_unit = 1 / Screen::UnitsPerPixel();
    const int row = image.Height() / 2 - 1 - FloorToInt(y * pixels_per_unit);
    const int column = image.Width() / 2 + FloorToInt(x * pixels_per_unit);
    return image.Row(row)[column] & 0xFFFFFF;
  }

  // The folder of the pictures. Each test has its own, because an Atlas reads its folder only once.
  const std::string Folder = "Test" + std::to_string(++Count);
  std::vector<std::string> Lines;  // the lines that were logged

 private:
  static inline int Count = 0;
  std::string m_folder = std::filesystem::temp_directory_path() / ("drawing" + std::to_string(getpid()));
};
