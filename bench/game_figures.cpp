#include <benchmark/benchmark.h>

#include "platform/base/Log.h"
#include "platform/model/ClipPlayer.h"
#include "platform/ui/Stage.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "tests/support/BareBattle.h"

// A frame with walking figures should take at most 1.5 times as long as a frame with only their walking models, which
// have no game logic and no health bars. Taking a figure from the object pool should take at most a quarter of the time
// that creating a new figure takes.

namespace {

constexpr int Crowd = 60;
constexpr float OneFrame = 1.0f / 45;

Vec3 PlaceOf(int index) { return {static_cast<float>(100 + index * 10), static_cast<float>(index * 37 % 100), 0}; }

// Measures frames with walking models that have no game logic, for comparison with WalkingFigures.
void WalkingModels(benchmark::State& state) {
  const BareBattle battle;
  for (int i = 0; i < Crowd; ++i) {
    SceneObject* model = CreateFrom(Templates::Find("Model/Spearman"), Avatar::AvatarRoot());
    model->Position = PlaceOf(i) + Vec3{0, 0, PlaceOf(i).y * WorldManager::PosZtoY};
    model->Get<ClipPlayer>()->Play("Walk");
  }
  for (auto _ : state) Engine::Frame(OneFrame);
}
BENCHMARK(WalkingModels)->Unit(benchmark::kMicrosecond);

// Measures frames with walking figures, which have their game logic and a health bar.
void WalkingFigures(benchmark::State& state) {
  const BareBattle battle;
  const int record_id = battle->BattleRecord(BareBattle::Spearman, /*grade=*/1)->ID;
  for (int i = 0; i < Crowd; ++i) {
    Avatar* figure = AvatarManager::CreateAvatar(record_id, {.HasAI = true, .StartPos = PlaceOf(i)});
    figure->SetCurHP(figure->MaxHP / 2);  // so that it shows its health bar
    figure->CurMoveSpeed = 0.1f;          // so that it does not leave the screen
  }
  Engine::Run(1);
  for (auto _ : state) Engine::Frame(OneFrame);
}
BENCHMARK(WalkingFigures)->Unit(benchmark::kMicrosecond);

// Measures creating a warrior, new or from the object pool. Only CreateAvatar counts, not the removal and the frame
// after it.
void Warrior(benchmark::State& state, bool pooled) {
  const BareBattle battle;
  const int record_id = battle->BattleRecord(BareBattle::Spearman, /*grade=*/1)->ID;
  for (auto _ : state) {
    const double start = Clock::SecondsSinceStart();
    Avatar* warrior = AvatarManager::CreateAvatar(record_id, {.Pooled = pooled, .HasAI = true});
    state.SetIterationTime(Clock::SecondsSinceStart() - start);
    warrior->RemoveAvatar(/*delay_remove=*/false);
    battle->TotalAvatarList[AttackingTeam].Sort(0);  // drops the empty places of removed units
    Engine::Frame(OneFrame);
  }
}
BENCHMARK_CAPTURE(Warrior, New, false)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Warrior, FromThePool, true)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int count, char** arguments) {
  Log::CurrentLevel = LogLevel::Warning;
  Engine::Draw = Stage::Draw;
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}
