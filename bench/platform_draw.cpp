/*
 * Measures three steps of 2D drawing separately: collecting quads in a canvas, turning them into
 * pixels with a software painter, and laying out a paragraph. The first two use the same kind of
 * scene, which loads its pictures and lays out its labels once, before the timed loop. Drawing
 * that scene clears the canvas first, so anything extra for a frame has to be added afterwards.
 */
#include <benchmark/benchmark.h>

#include "platform/draw/Canvas.h"
#include "platform/draw/PixelJobs.h"
#include "platform/draw/Screen.h"
#include "platform/draw/painters/SoftwarePainter.h"
#include "platform/storage/Resources.h"

namespace {

// 5,000 sprites with the pictures of all goods, and 500 labels among them.
struct Scene {
  std::vector<Picture> Pictures;
  std::vector<TextLayout> Labels;

  Scene() {
    for (const std::string& name : Resources::List("Pictures/Product"))
      Pictures.push_back(Picture::Load("Product/" + name));
    for (int i = 0; i < 500; ++i) {
      Labels.emplace_back("部落 " + std::to_string(i) + " / 500",
                          TextStyle{.Size = i % 2 ? 22.0f : 26.0f, .Outline = 2});
    }
  }

  void Draw(Canvas& canvas, float shift = 0) const {
    canvas.Clear();
    for (int i = 0; i < 5000; ++i) {
      // The sprites form 100 columns and 50 rows, 15 units apart. For i = 250 the column is 50 and
      // the row is 2, so without a shift x is 0 and y is -345.
      const Placement place{{static_cast<float>(i % 100) * 15 - 750 + shift, static_cast<float>(i / 100) * 15 - 375}};
      canvas.Draw(Pictures[static_cast<std::size_t>(i) % Pictures.size()], {0, 0, 48, 48}, place);
      // i / 10 runs from 0 to 499 here, so each label is drawn once.
      if (i % 10 == 0) canvas.DrawText(Labels[static_cast<std::size_t>(i / 10)], {0, 0}, place);
    }
  }
};

void CollectManySpritesAndLabels(benchmark::State& state) {
  const Scene scene;
  Canvas canvas;
  for (auto _ : state) scene.Draw(canvas);
  state.counters["draw calls"] = static_cast<double>(canvas.Quads().Batches.size());
  state.counters["quads"] = static_cast<double>(canvas.Quads().Quads.size());
}
BENCHMARK(CollectManySpritesAndLabels)->Unit(benchmark::kMicrosecond);

enum Moving { Nothing, OneSprite, Everything };

// Measures drawing the pixels of a frame without a GPU. The argument says what has moved since the last frame.
void ShowWithoutGpu(benchmark::State& state) {
  const auto moving = static_cast<Moving>(state.range(0));
  const Scene scene;
  Canvas canvas;
  SoftwarePainter painter([](const Pixels&, std::span<const PixelArea>) {});
  float shift = 0;
  for (auto _ : state) {
    state.PauseTiming();
    // Switches between 7 and 0, so that whatever moves has a new position in each frame. This and
    // collecting the quads stay outside the measured time.
    shift = shift == 0 ? 7 : 0;
    scene.Draw(canvas, moving == Everything ? shift : 0);
    if (moving == OneSprite) canvas.Draw(scene.Pictures[0], {shift, 0, 100, 100}, {});
    state.ResumeTiming();
    PixelJobs::Deliver();  // copies new pictures to the textures, as the game does before it shows a frame
    painter.Show(canvas.Quads());
  }
}
BENCHMARK(ShowWithoutGpu)
    ->DenseRange(Nothing, Everything)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMicrosecond);

void LayOutParagraph(benchmark::State& state) {
  const std::string text = "部落的勇士们，今天我们要去“大海”的另一边！Take 3 [F2B134]gold coins[-] to the island.";
  for (auto _ : state) benchmark::DoNotOptimize(TextLayout(text, {.Width = 400}).Size());
}
BENCHMARK(LayOutParagraph)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
