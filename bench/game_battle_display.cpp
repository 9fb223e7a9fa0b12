// Measures how much longer a frame of a battle with 2,000 units on each side takes if its panels are shown: it must be
// at most a tenth. The panels have a marker for each unit, and at each hit they check the conditions for winning stars.
#include <benchmark/benchmark.h>

#include <ctime>

#include "battle/UIStarRuleItem.h"
#include "platform/base/Log.h"
#include "tests/support/BareBattle.h"

namespace {

// Adds panels that a real battle has, such as the markers of all units, and three conditions for winning stars.
void AddPanels() {
  const SceneObject* panels = Templates::Declare("Bench/Display", R"(
    <UIBattleBoards.Panel PrefabFriendInfo="UI/Battle/OwnBoard" PrefabTargetInfo="UI/Battle/EnemyBoard">
      <BattleLine PrefabUIWarriorSpot="UI/Battle/SpotWarrior" PrefabUIEnermySpot="UI/Battle/SpotEnemy">
        <Object Name="ItemRoot"/>
      </BattleLine>
      <UIBattleTopBar/>
      <Use Template="UI/Battle/Gains"/>
      <Use Template="UI/Battle/AutoButton"/>
    </UIBattleBoards.Panel>)");
  SceneObject& display = *SceneObject::Copy(panels, /*parent=*/nullptr);
  constexpr int AnyAvatar = 0, NeededCount = 100;
  // These conditions for stars are checked at each hit.
  for (const StarRule rule : {StarRule::KillTarget, StarRule::WarriorKills, StarRule::FighterDeathLessThan}) {
    SceneObject* line = CreateFrom(Templates::Find("UI/Battle/StarRule"), &display);
    line->Get<UIStarRuleItem>()->Create(rule, AnyAvatar, NeededCount);
  }
}

// Plays a new battle, and returns how many milliseconds of processor time a frame takes.
double CostOfFrame(bool with_panels) {
  constexpr int FramesPerSecond = 45, Frames = 5 * FramesPerSecond, UnitsPerSide = 2000;
  constexpr float LengthOfField = 8000, AllInOnePlace = 0;
  const BareBattle battle(LengthOfField);
  if (with_panels) AddPanels();
  EndlessWar war(battle, UnitsPerSide, AllInOnePlace);
  for (int frame = 0; frame < FramesPerSecond; ++frame) war.Frame();  // not measured
  const std::clock_t start = std::clock();
  for (int frame = 0; frame < Frames; ++frame) war.Frame();
  const double seconds = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
  return 1000 * seconds / Frames;
}

// Plays the same battle without and with its panels, in turn, and compares the times.
void BattleWithAndWithoutPanels(benchmark::State& state) {
  Log::CurrentLevel = LogLevel::None;
  CostOfFrame(/*with_panels=*/false);  // a first battle to warm up, which is not measured
  double without = 0, with = 0;        // milliseconds
  for (auto _ : state) {
    without += CostOfFrame(/*with_panels=*/false);
    with += CostOfFrame(/*with_panels=*/true);
  }
  state.counters["ms_without"] = {without, benchmark::Counter::kAvgIterations};
  state.counters["ms_with"] = {with, benchmark::Counter::kAvgIterations};
  state.counters["added_percent"] = 100 * (with / without - 1);
}
BENCHMARK(BattleWithAndWithoutPanels)->Iterations(6)->Unit(benchmark::kSecond);

}  // namespace

BENCHMARK_MAIN();
