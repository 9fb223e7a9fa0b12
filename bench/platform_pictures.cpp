// Draws the pictures of a folder side by side, so that you can see whether they go together in style:
//   bench_platform_pictures FILE.png FOLDER [NAME...]
#include <algorithm>
#include <string>
#include <vector>

#include "platform/draw/Canvas.h"
#include "platform/draw/Screen.h"
#include "platform/storage/Resources.h"

namespace {

// All sizes are in pixels. Each picture has a square cell with its name below.
constexpr float Width = 1536, Cell = 148, NameHeight = 20, Margin = 8, MinHeight = 300;
constexpr auto Columns = static_cast<std::size_t>(Width / Cell);

// Fills the left half with the colour of sand, and the right half with that of the sea.
void DrawBackground(Canvas& canvas, const Placement& place) {
  const float height = Screen::Pixels().y;
  canvas.DrawRect({0, 0, Width, height}, place, {0.902f, 0.796f, 0.596f, 1});
  canvas.DrawRect({Width / 2, 0, Width / 2, height}, place, {0.184f, 0.561f, 0.659f, 1});
}

// Draws a picture and its name in a cell. Shrinks the picture if it does not fit. `corner` is the lower left corner of
// the cell.
void DrawCell(Canvas& canvas, const Placement& place, const Picture& picture, const std::string& name, Vec2 corner) {
  constexpr float Space = Cell - 12;
  const float scale = std::min({1.0f, Space / picture.Size().x, Space / picture.Size().y});
  const Vec2 size = picture.Size() * scale;
  const Vec2 position{corner.x + (Cell - size.x) / 2, corner.y + NameHeight + (Cell - size.y) / 2};
  canvas.Draw(picture, {position.x, position.y, size.x, size.y}, place);
  const TextLayout label(name, {.Size = 15, .Align = TextAlign::Center, .Width = Cell, .Markup = false});
  canvas.DrawText(label, corner, place, {.Multiply = {0.2f, 0.14f, 0.08f, 1}});
}

}  // namespace

// Saves an image that shows the pictures of a folder with their names. The arguments are the image's file, the folder
// and the names of the pictures. Without names, the image shows all pictures of the folder.
int main(int argc, char** argv) {
  if (argc < 3) return 1;
  const std::string image_file = argv[1], folder = argv[2];
  std::vector<std::string> names(argv + 3, argv + argc);
  if (names.empty()) names = Resources::List("Pictures/" + folder);

  const std::size_t rows = (names.size() + Columns - 1) / Columns;
  const float height = static_cast<float>(rows) * (Cell + NameHeight) + 2 * Margin;
  Screen::Open({.Width = static_cast<int>(Width),
                .Height = static_cast<int>(std::max(height, MinHeight)),
                .OpensWindow = false});
  const float unit = Screen::UnitsPerPixel();
  // Coordinates are in pixels, from the lower left corner.
  const Placement place{Screen::Units() * -0.5f, {unit, 0}, {0, unit}};

  Canvas canvas;
  DrawBackground(canvas, place);
  for (std::size_t i = 0; i < names.size(); ++i) {
    const Picture picture = Picture::Load(folder + "/" + names[i]);
    if (!picture) continue;
    const auto column = static_cast<float>(i % Columns), row = static_cast<float>(i / Columns);
    const float top = Screen::Pixels().y - Margin;
    DrawCell(canvas, place, picture, names[i], {Margin + column * Cell, top - (row + 1) * (Cell + NameHeight)});
  }
  return Screen::SaveImage(canvas, image_file) ? 0 : 1;
}
