// Measures how much time the engine takes to step components, to create panels and to draw.
#include <benchmark/benchmark.h>

#include <vector>

#include "platform/draw/PixelJobs.h"
#include "platform/draw/TexturePages.h"
#include "platform/draw/painters/SoftwarePainter.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Stage.h"
#include "platform/ui/Ui.h"

class Stepper : public Component {
 public:
  float Time = 0;
  void StepNow(float seconds) { Step(seconds); }

 private:
  void Step(float seconds) override { Time += seconds; }
};
COMPONENT(Stepper)

namespace {

constexpr int Components = 10'000;

std::vector<Stepper*> MakeSteppers() {
  std::vector<Stepper*> steppers;
  for (int i = 0; i < Components; ++i) steppers.push_back(&SceneObject::Create("Stepper", nullptr)->Add<Stepper>());
  Engine::Frame(0.01f);
  return steppers;
}

// Measures stepping all components without the engine, for comparison with StepInAFrame.
void StepInAPlainLoop(benchmark::State& state) {
  const std::vector<Stepper*> steppers = MakeSteppers();
  for (auto _ : state) {
    for (Stepper* each : steppers) each->StepNow(0.01f);
    benchmark::ClobberMemory();
  }
  Engine::Shutdown();
}
BENCHMARK(StepInAPlainLoop);

// Measures a frame in which the engine steps all components. It takes at most 3 times as long as StepInAPlainLoop.
void StepInAFrame(benchmark::State& state) {
  MakeSteppers();
  for (auto _ : state) Engine::Frame(0.01f);
  Engine::Shutdown();
}
BENCHMARK(StepInAFrame);

constexpr int Rows = 12;  // Each has three objects below it.

// Measures creating a panel with code, for comparison with BuildFromATemplate.
void BuildByHand(benchmark::State& state) {
  for (auto _ : state) {
    SceneObject& panel = *SceneObject::Create("Panel", &Engine::Root());
    panel.Add<Panel>().SetDepth(3);
    for (int i = 0; i < Rows; ++i) {
      SceneObject& row = *SceneObject::Create("Row", &panel);
      row.Position = {0, -80.0f * static_cast<float>(i), 0};
      Sprite& back = row.Add<Sprite>();
      back.SetAtlas("Common");
      back.SetSprite("Row");
      back.SetSize(600, 72);
      Sprite& icon = SceneObject::Create("Icon", &row)->Add<Sprite>();
      icon.SetAtlas("Common");
      icon.SetSprite("Check");
      SceneObject::Create("Name", &row)->Add<Label>().SetText("Name");
      SceneObject::Create("Count", &row)->Add<Label>().SetText("12");
    }
    panel.Destroy();
    Engine::Frame(0);
  }
}
BENCHMARK(BuildByHand);

// Measures creating the panel of BuildByHand from a template. This should take at most 5 times as long as BuildByHand.
void BuildFromATemplate(benchmark::State& state) {
  std::string text = "<Panel Depth='3'>";
  for (int i = 0; i < Rows; ++i) {
    text +=
        "<Sprite Name='Row' AtlasName='Common' SpriteName='Row' Width='600' Height='72'>"
        "<Sprite Name='Icon' AtlasName='Common' SpriteName='Check'/>"
        "<Label Name='Name' Text='Name'/><Label Name='Count' Text='12'/></Sprite>";
  }
  const SceneObject* original = Templates::Declare("Rows", text + "</Panel>");
  for (auto _ : state) {
    CreateFrom(original, &Engine::Root())->Destroy();
    Engine::Frame(0);
  }
}
BENCHMARK(BuildFromATemplate);

// Measures frames with 5,000 sprites and 500 labels that do not move. The reported number of draw calls should be at
// most 20.
void DrawAFullScreen(benchmark::State& state) {
  constexpr int Objects = 5500, ObjectsPerLabel = 11, Columns = 100;
  Engine::Draw = Stage::Draw;
  SceneObject& panel = *SceneObject::Create("Panel", &Engine::Root());
  panel.Add<Panel>();
  for (int i = 0; i < Objects; ++i) {
    SceneObject& object = *SceneObject::Create("Object", &panel);
    const int column = i % Columns, row = i / Columns;
    object.Position = {static_cast<float>(column) * 15 - 750, static_cast<float>(row) * 13 - 350, 0};
    if (i % ObjectsPerLabel == 0) {
      object.Add<Label>().SetText(i);
    } else {
      Sprite& sprite = object.Add<Sprite>();
      sprite.SetAtlas("Common");
      sprite.SetSprite(i % 2 ? "Check" : "Row");
      sprite.SetSize(14, 14);
    }
  }
  Engine::Frame(0.01f);  // not measured, because it creates the pictures
  for (auto _ : state) Engine::Frame(0.01f);
  state.counters["draw calls"] = static_cast<double>(Stage::LastFrame().Quads().Batches.size());
  Engine::Draw = nullptr;
  Engine::Shutdown();
}
BENCHMARK(DrawAFullScreen)->Unit(benchmark::kMillisecond);

// Draws an island with three idle figures and a few numbers, without a GPU. A frame takes at most 1.1 ms, which is 5 %
// of a processor core at 45 frames per second.
void IdleAtHome(benchmark::State& state) {
  SoftwarePainter painter([](const Pixels&, std::span<const PixelArea>) {});
  TexturePages::Use(&painter);
  Engine::Draw = [&painter] {
    Stage::Draw();
    PixelJobs::Deliver();
    painter.Show(Stage::LastFrame().Quads());
  };
  SceneObject::Copy(Templates::FindScene("startup"), nullptr);
  const SceneObject* numbers = Templates::Declare("Numbers", R"(
    <Panel>
      <Sprite SpriteName="Common/Badge" Position="-700,340"/><Label Text="12/40" Position="-640,340" Outline="2"/>
      <Sprite SpriteName="Common/Badge" Position="-500,340"/><Label Text="1250" Position="-440,340" Outline="2"/>
      <Sprite.Button SpriteName="Common/ButtonGold" Position="600,-300" Width="200" Height="76"/>
    </Panel>)");
  CreateFrom(numbers, &Engine::Root());
  Engine::Run(1);
  for (auto _ : state) Engine::Frame(1.0f / 45);
  Engine::Draw = nullptr;
  Engine::Shutdown();
  TexturePages::Use(nullptr);
}
BENCHMARK(IdleAtHome)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
