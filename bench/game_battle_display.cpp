// Measures how much longer a frame of a battle with 2,000 units on each side takes with its display: it must be at most
// a tenth. The display checks at every hit whether it counts for the stars, and has a marker for every unit.
#include <benchmark/benchmark.h>

#include <ctime>

#include "battle/UIStarRuleItem.h"
#include "platform/base/Log.h"
#include "tests/support/BareBattle.h"

namespace {

// Adds panels that a real battle has: both boards, the markers of all units, the counters and the conditions for stars.
void AddDisplay() {
  SceneObject& display = *SceneObject::Copy(Templates::Declare("Bench/Display", R"(
    <UIBattleBoards.Panel PrefabFriendInfo="UI/Battle/OwnBoard" PrefabTargetInfo="UI/Battle/EnemyBoard">
      <BattleLine PrefabUIWarriorSpot="UI/Battle/SpotWarrior" PrefabUIEnermySpot="UI/Battle/SpotEnemy">
        <Object Name="ItemRoot"/>
      </BattleLine>
      <UIBattleTopBar/>
      <Use Template="UI/Battle/Gains"/>
      <Use Template="UI/Battle/AutoButton"/>
    </UIBattleBoards.Panel>)"),
                                            nullptr);
  for (const StarRule rule : {StarRule::KillTarget, StarRule::WarriorKills, StarRule::FighterDeathLessThan}) {
    CreateFrom(Templates::Find("UI/Battle/StarRule"), &display)->Get<UIStarRuleItem>()->Create(rule, 0, 100);
  }
}

// Plays a new battle, and returns the milliseconds of a frame.
double CostOfFrame(bool with_display) {
  constexpr int Frames = 5 * 45;
  const BareBattle battle(8000);
  if (with_display) AddDisplay();
  EndlessWar war(battle, 2000, 0);
  for (int frame = 0; frame < 45; ++frame) war.Frame();
  const std::clock_t start = std::clock();
  for (int frame = 0; frame < Frames; ++frame) war.Frame();
  return 1e3 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / Frames;
}

// Plays the same battle without and with the display, in turn, and compares the times.
void Crush(benchmark::State& state) {
  Log::CurrentLevel = LogLevel::None;
  // Not measured: the first battle of a process is faster than the later ones.
  CostOfFrame(false);
  double without = 0, with = 0;
  for (auto _ : state) {
    without += CostOfFrame(false);
    with += CostOfFrame(true);
  }
  state.counters["ms_without"] = {without, benchmark::Counter::kAvgIterations};
  state.counters["ms_with"] = {with, benchmark::Counter::kAvgIterations};
  state.counters["added_percent"] = 100 * (with / without - 1);
}
BENCHMARK(Crush)->Iterations(6)->Unit(benchmark::kSecond);

}  // namespace

BENCHMARK_MAIN();
