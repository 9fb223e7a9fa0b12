// Draws a model in all its clips, each in a row of its own, to check how they look:
//   bench_platform_figures FILE.png TEMPLATE [CLIP...]
#include <algorithm>
#include <string>
#include <vector>

#include "platform/draw/Screen.h"
#include "platform/model/ClipPlayer.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Stage.h"

namespace {

constexpr int Columns = 8;
constexpr float Width = 230, Height = 250, Ground = 30;

// The background of a row: the sky, the sand and the name of the clip.
class Row : public Drawable {
 public:
  std::string Clip;
  Rect Bounds() const override { return {-Columns / 2.0f * Width, 0, Columns * Width, Height}; }

 private:
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override {
    const Rect row = Bounds();
    canvas.DrawRect(row, place, {0.62f, 0.85f, 0.90f, 1});
    canvas.DrawRect({row.x, 0, row.width, Ground + 8}, place, {0.902f, 0.796f, 0.596f, 1});
    canvas.DrawText(TextLayout(Clip, {.Size = 18}), {row.x + 6, 4}, place, Tinted(paint, {0.23f, 0.16f, 0.1f, 1}));
  }
};

COMPONENT(Row)

}  // namespace

int main(int count, char** arguments) {
  const SceneObject* model = count < 3 ? nullptr : Templates::Find(arguments[2]);
  const ClipPlayer* player = model ? model->Get<ClipPlayer>() : nullptr;
  if (!player) return 1;
  std::vector<std::string> clips(arguments + 3, arguments + count);
  if (clips.empty()) {
    for (const std::string& set : player->Sets) {
      for (const Clip each : Clip::LoadSet(set)) {
        if (std::ranges::find(clips, each->Name) == clips.end()) clips.push_back(each->Name);
      }
    }
  }

  const int rows = static_cast<int>(clips.size());
  Screen::Open({.Width = Columns * static_cast<int>(Width), .Height = rows * static_cast<int>(Height), .Seen = false});
  Engine::Root().Scale = {Screen::UnitsPerPixel(), Screen::UnitsPerPixel(), 1};
  Engine::Draw = Stage::Draw;

  constexpr float seconds = 0.2f;
  for (int i = 0; i < rows; ++i) {
    Row& row = SceneObject::Create("Row", nullptr)->Add<Row>();
    row.Clip = clips[static_cast<std::size_t>(i)];
    row.Object().Position.y = (static_cast<float>(rows) / 2 - static_cast<float>(i) - 1) * Height;
    for (int column = 0; column < Columns; ++column) {
      SceneObject* copy = CreateFrom(model, &row.Object());
      copy->Position = {(static_cast<float>(column) - Columns / 2.0f + 0.5f) * Width, Ground, 0};
      const ClipPlayer::Playing run = copy->Get<ClipPlayer>()->Play(row.Clip);
      if (run) run->Speed = run->Clip->Length / seconds * (static_cast<float>(column) + 0.001f) / Columns;
    }
  }
  Engine::Frame(0);
  Engine::Frame(seconds);
  return Screen::SaveImage(Stage::LastFrame(), arguments[1]) ? 0 : 1;
}
