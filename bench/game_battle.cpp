// What a frame of a battle costs without drawing, by the size of each army and the speed. At 2,000 a side it has to
// stay below the 22 ms of a frame, and within about ten times its cost at 250.
#include <benchmark/benchmark.h>

#include "platform/base/Log.h"
#include "tests/support/BareBattle.h"

namespace {

constexpr int FramesMeasured = 15 * 45;

void Fight(benchmark::State& state, float depth) {
  Log::CurrentLevel = LogLevel::Warning;
  const BareBattle battle(8000);
  EndlessWar war(battle, static_cast<int>(state.range(0)), depth);
  Engine::TimeScale = static_cast<float>(state.range(1));
  for (int frame = 0; frame < 45; ++frame) war.Frame();
  for (auto _ : state) war.Frame();
  state.counters["deaths"] = war.Deaths;
}

void InEachSize(benchmark::internal::Benchmark* fight) {
  fight->ArgNames({"units", "speed"})->ArgsProduct({{250, 2000}, {1, 4}});
  fight->Iterations(FramesMeasured)->Unit(benchmark::kMillisecond);
}

// The armies come up in long columns.
void March(benchmark::State& state) { Fight(state, 3000); }
BENCHMARK(March)->Apply(InEachSize);

// All of each army stand on one spot, and all fight at once.
void Crush(benchmark::State& state) { Fight(state, 0); }
BENCHMARK(Crush)->Apply(InEachSize);

}  // namespace

BENCHMARK_MAIN();
