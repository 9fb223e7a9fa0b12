// Draws the pictures of a folder side by side, to check whether they match:
//   bench_platform_pictures FILE.png FOLDER [NAME...]
#include <algorithm>
#include <string>
#include <vector>

#include "platform/draw/Canvas.h"
#include "platform/draw/Screen.h"
#include "platform/storage/Resources.h"

int main(int argc, char** argv) {
  if (argc < 3) return 1;
  const std::string file = argv[1], folder = argv[2];
  std::vector<std::string> names(argv + 3, argv + argc);
  if (names.empty()) names = Resources::List("Pictures/" + folder);

  constexpr float cell = 148, text = 20, width = 1536;
  const auto columns = static_cast<std::size_t>(width / cell);
  const float height = static_cast<float>((names.size() + columns - 1) / columns) * (cell + text) + 16;
  Screen::Open({.Width = static_cast<int>(width), .Height = static_cast<int>(std::max(height, 300.0f)), .Seen = false});
  const float unit = Screen::UnitsPerPixel();

  Canvas canvas;
  const Placement place{Screen::Units() * -0.5f, {unit, 0}, {0, unit}};  // in pixels from the lower left
  canvas.DrawRect({0, 0, width, Screen::Pixels().y}, place, {0.902f, 0.796f, 0.596f, 1});
  canvas.DrawRect({width / 2, 0, width / 2, Screen::Pixels().y}, place, {0.184f, 0.561f, 0.659f, 1});
  for (std::size_t i = 0; i < names.size(); ++i) {
    const Picture picture = Picture::Load(folder + "/" + names[i]);
    if (!picture) continue;
    const float scale = std::min({1.0f, (cell - 12) / picture.Size().x, (cell - 12) / picture.Size().y});
    const Vec2 size = picture.Size() * scale;
    const float x = 8 + static_cast<float>(i % columns) * cell;
    const float y = Screen::Pixels().y - 8 - static_cast<float>(i / columns + 1) * (cell + text);
    canvas.Draw(picture, {x + (cell - size.x) / 2, y + text + (cell - size.y) / 2, size.x, size.y}, place);
    const TextLayout label(names[i], {.Size = 15, .Align = TextAlign::Center, .Width = cell, .Markup = false});
    canvas.DrawText(label, {x, y}, place, {.Multiply = {0.2f, 0.14f, 0.08f, 1}});
  }
  return Screen::SaveImage(canvas, file) ? 0 : 1;
}
