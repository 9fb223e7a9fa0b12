// If a tribe has 200 missions, a frame of its village should take at most 1.1 times as long as without missions.
#include <benchmark/benchmark.h>

#include "bench/support/OwnTribe.h"
#include "data/LocalDataManager.h"
#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "platform/base/Log.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Stage.h"
#include "tests/support/EndRun.h"
#include "world/HomeManager.h"

namespace {

// Gives the tribe `count` missions. Repeats the main and daily missions of the table as often as needed.
void GiveMissions(const TribeInst& tribe, std::size_t count) {
  std::vector<MissionData*> rows = *DataBank().GetMissionsByType(MissionType::Main);
  for (MissionData* daily : *DataBank().GetMissionsByType(MissionType::Daily)) rows.push_back(daily);
  for (std::size_t i = 0; i < count; ++i) {
    MissionInfo::GenerateMissionInst(tribe.ID, rows[i % rows.size()]->ID, MissionType::None, 0, 0, {}, 0, 0, 0);
  }
}

// Measures a frame of the village for a tribe with the given number of missions.
void HomeFrame(benchmark::State& state) {
  Log::CurrentLevel = LogLevel::Warning;
  Common::LoadTablesIfNeeded();
  const TribeInst& tribe = CreateOwnTribe(/*grade=*/1);
  GiveMissions(tribe, static_cast<std::size_t>(state.range()));
  Engine::LoadScene("home");
  Engine::Draw = Stage::Draw;
  Engine::Run(4);  // not measured
  for (auto _ : state) Engine::Frame(1.0f / 45);
  state.counters["missions"] = static_cast<double>(MissionManager::Instance->CurMissionList.size());
  EndRun();
}
BENCHMARK(HomeFrame)->Arg(0)->Arg(200)->Iterations(900);

}  // namespace

BENCHMARK_MAIN();
