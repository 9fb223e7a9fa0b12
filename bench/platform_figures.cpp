// Draws the animations ("clips") of a model, each in a row of its own, to check how they look:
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

// Returns the names of all clips that the model can play.
std::vector<std::string> ClipsOf(const ClipPlayer& player) {
  std::vector<std::string> clips;
  for (const std::string& set : player.Sets) {
    for (const Clip clip : Clip::LoadSet(set)) {
      if (std::ranges::find(clips, clip->Name) == clips.end()) clips.push_back(clip->Name);
    }
  }
  return clips;
}

// Adds a row with copies of the model, which all start to play the clip. Each copy plays it faster than the copy to its
// left. So after `seconds`, the row shows the clip from its beginning (left) almost to its end (right).
void AddRow(const SceneObject& model, const std::string& clip, float y, float seconds) {
  Row& row = SceneObject::Create("Row", nullptr)->Add<Row>();
  row.Clip = clip;
  row.Object().Position.y = y;
  for (int column = 0; column < Columns; ++column) {
    const auto place = static_cast<float>(column);
    SceneObject* copy = CreateFrom(&model, &row.Object());
    copy->Position = {(place - Columns / 2.0f + 0.5f) * Width, Ground, 0};
    const ClipPlayer::Playing run = copy->Get<ClipPlayer>()->Play(clip);
    // The 0.001 keeps the speed of the first copy above 0.
    if (run) run->Speed = run->Clip->Length / seconds * (place + 0.001f) / Columns;
  }
}

}  // namespace

// Saves a picture with a row for each clip of a model. The arguments are the picture's file, the model's template and
// the names of the clips. Without names, the picture shows all clips.
int main(int count, char** arguments) {
  const SceneObject* model = count < 3 ? nullptr : Templates::Find(arguments[2]);
  const ClipPlayer* player = model ? model->Get<ClipPlayer>() : nullptr;
  if (!player) return 1;
  std::vector<std::string> clips(arguments + 3, arguments + count);
  if (clips.empty()) clips = ClipsOf(*player);

  const int rows = static_cast<int>(clips.size());
  Screen::Open(
      {.Width = Columns * static_cast<int>(Width), .Height = rows * static_cast<int>(Height), .OpensWindow = false});
  Engine::Root().Scale = {Screen::UnitsPerPixel(), Screen::UnitsPerPixel(), 1};
  Engine::Draw = Stage::Draw;

  constexpr float Seconds = 0.2f;
  float y = static_cast<float>(rows) / 2 * Height;
  for (const std::string& clip : clips) {
    y -= Height;
    AddRow(*model, clip, y, Seconds);
  }
  Engine::Frame(0);
  Engine::Frame(Seconds);
  return Screen::SaveImage(Stage::LastFrame(), arguments[1]) ? 0 : 1;
}
