// Measures how much time a frame needs for buildings outside the screen. While nothing happens, a frame with 200
// buildings takes at most 3 times as long as with only the six on the screen. The number of allocations shows whether a
// text is laid out again, which must not happen.
#include <benchmark/benchmark.h>

#include "bench/support/Allocations.h"
#include "bench/support/OwnTribe.h"
#include "platform/base/Log.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Stage.h"
#include "tests/support/EndRun.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

// Creates a village with the given number of buildings, side by side. Six of them fill the screen.
void BuildVillage(int buildings) {
  constexpr int RowsOfBuildings[] = {101, 505, 114, 117, 506, 1003};  // in LocalBuildingData.xml
  constexpr float Distance = 290;
  Templates::Declare("Scenes/Strip", R"(
    <HomeManager>
      <WorldManager><Camera Name="MainCamera"/><Object Name="AvatarRoot" Position="-850,-134"/></WorldManager>
    </HomeManager>)");
  Log::CurrentLevel = LogLevel::Warning;
  Common::LoadTablesIfNeeded();
  CreateOwnTribe(/*grade=*/1);
  Engine::LoadScene("Strip");
  Engine::Run(0.1f);
  WorldManager& world = *WorldManager::Instance;
  for (int i = 0; i < buildings; ++i) {
    Building* building = world.CreateLocalBuilding(RowsOfBuildings[i % std::size(RowsOfBuildings)], i);
    building->Object().Position.x = Distance * static_cast<float>(i);
  }
  world.UpdateCameraPos({}, false);
  Engine::Draw = Stage::Draw;
  Engine::Run(2);
}

// Measures a frame in which nothing happens.
void QuietFrame(benchmark::State& state) {
  BuildVillage(static_cast<int>(state.range()));
  const long before = allocations;
  for (auto _ : state) Engine::Frame(1.0f / 45);
  state.counters["allocations"] = {static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations};
  EndRun();
}
BENCHMARK(QuietFrame)->Arg(6)->Arg(200);

}  // namespace

BENCHMARK_MAIN();
