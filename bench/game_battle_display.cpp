// What the display adds to a frame of a battle with 2,000 units a side: at most a tenth. Its star lines hear every hit,
// and its battle line has a marker for every unit.
#include <benchmark/benchmark.h>

#include "battle/UIStarRuleItem.h"
#include "platform/base/Log.h"
#include "tests/support/BareBattle.h"

namespace {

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

void Crush(benchmark::State& state) {
  Log::CurrentLevel = LogLevel::Warning;
  const BareBattle battle(8000);
  if (state.range(0) != 0) AddDisplay();
  EndlessWar war(battle, 2000, 0);
  for (int frame = 0; frame < 45; ++frame) war.Frame();
  for (auto _ : state) war.Frame();
  state.counters["deaths"] = war.Deaths;
}
BENCHMARK(Crush)->ArgName("display")->Arg(0)->Arg(1)->Iterations(15 * 45)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
