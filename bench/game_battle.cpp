// Measures a frame of a battle without drawing, for different sizes of the armies and different speeds of the game.
// With 2,000 units on each side, a frame has to take less than 22 ms (45 frames per second), and at most about ten
// times as long as with 250 units.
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

// The units of each army begin in a column, spread over a distance of 3,000.
void March(benchmark::State& state) { Fight(state, 3000); }
BENCHMARK(March)->Apply(InEachSize);

// All units of an army begin in one place, so many of them fight at the same time.
void Crush(benchmark::State& state) { Fight(state, 0); }
BENCHMARK(Crush)->Apply(InEachSize);

}  // namespace

BENCHMARK_MAIN();
