// Measures frames of the village in which nothing happens, with and without the buttons and menus around the screen. If
// frames are not drawn, a frame with the buttons and menus should take at most 1.5 times as long as a frame without
// them. Texts that do not change must not be laid out again in each frame: the number of allocations would show it.
#include <benchmark/benchmark.h>

#include "bench/support/Allocations.h"
#include "bench/support/OwnTribe.h"
#include "platform/base/Log.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Stage.h"
#include "tests/support/EndRun.h"
#include "ui/home/buttons/UIBtnCorner.h"
#include "ui/home/hud/UITribeInfo.h"

namespace {

// Loads the village with all menus unfolded, or without any buttons and menus.
void GoHome(bool with_display) {
  constexpr int Grade = 12;
  Log::CurrentLevel = LogLevel::Warning;
  Common::LoadTablesIfNeeded();
  CreateOwnTribe(Grade, CommonManager::ChiefProtoID);
  Engine::LoadScene("home");
  Engine::Run(0.1f);
  SceneObject::Find("HeartTick")->Destroy();  // It would look for a server.
  UITribeInfo& display = *UITribeInfo::Instance;
  display.ShowBtnDevelop();
  for (UIBtnCorner* menu : display.Object().AllBelow<UIBtnCorner>()) menu->SetShowCornerMenu(true);
  if (!with_display) display.Object().Destroy();
  Engine::Run(5);  // not measured
}

// Measures frames in which nothing happens in the village.
void QuietHome(benchmark::State& state) {
  Engine::Draw = state.range(1) != 0 ? Stage::Draw : nullptr;
  GoHome(state.range(0) != 0);
  const long before = allocations;
  for (auto _ : state) Engine::Frame(1.0f / 45);
  state.counters["allocations"] = {static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations};
  EndRun();
}
BENCHMARK(QuietHome)->ArgNames({"display", "drawn"})->ArgsProduct({{0, 1}, {0, 1}})->Iterations(100 * 45);

}  // namespace

BENCHMARK_MAIN();
