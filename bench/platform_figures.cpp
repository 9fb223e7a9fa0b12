// Draws a model in all its clips, one row each, to see whether they look right:
//   bench_platform_figures FILE.png TEMPLATE [CLIP...]
#include <algorithm>
#include <string>
#include <vector>

#include "platform/draw/Canvas.h"
#include "platform/draw/Screen.h"
#include "platform/model/ClipPlayer.h"
#include "platform/scene/Engine.h"

int main(int count, char** arguments) {
  if (count < 3) return 1;
  constexpr int columns = 8;
  constexpr float width = 230, height = 250, ground = 30;
  const SceneObject* model = Templates::Find(arguments[2]);
  if (!model) return 1;
  std::vector<std::string> clips(arguments + 3, arguments + count);
  if (clips.empty()) {
    for (const Clip each : Clip::LoadSet(model->Get<ClipPlayer>()->Sets[0])) clips.push_back(each->Name);
  }

  const float rows = static_cast<float>(clips.size());
  Screen::Open({.Width = static_cast<int>(columns * width), .Height = static_cast<int>(rows * height), .Seen = false});
  const float unit = Screen::UnitsPerPixel();
  Engine::Root().Scale = {unit, unit, 1};

  constexpr float seconds = 0.2f;
  for (std::size_t row = 0; row < clips.size(); ++row) {
    for (int column = 0; column < columns; ++column) {
      SceneObject* copy = CreateFrom(model, &Engine::Root());
      copy->Position = {(static_cast<float>(column) - columns / 2.0f + 0.5f) * width,
                        (rows / 2 - static_cast<float>(row) - 1) * height + ground, 0};
      const auto run = copy->Get<ClipPlayer>()->Play(clips[row]);
      if (run) run->Speed = run->What->Length / seconds * (static_cast<float>(column) + 0.001f) / columns;
    }
  }
  Engine::Frame(0);
  Engine::Frame(seconds);

  Canvas canvas;
  const Placement place = Engine::Root().WorldPlacement();
  canvas.DrawRect({-5000, -5000, 10000, 10000}, place, {0.62f, 0.85f, 0.90f, 1});
  for (std::size_t row = 0; row < clips.size(); ++row) {
    const float y = (rows / 2 - static_cast<float>(row) - 1) * height;
    canvas.DrawRect({-5000, y, 10000, ground + 8}, place, {0.902f, 0.796f, 0.596f, 1});
    canvas.DrawText(TextLayout(clips[row], {.Size = 18}), {-columns / 2.0f * width + 6, y + 4}, place,
                    {.Multiply = {0.23f, 0.16f, 0.1f, 1}});
  }
  for (const Renderer* each : Engine::Root().AllBelow<Renderer>()) each->Draw(canvas);
  return Screen::SaveImage(canvas, arguments[1]) ? 0 : 1;
}
