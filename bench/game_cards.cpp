#include <benchmark/benchmark.h>

#include "bench/support/OwnTribe.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "tests/support/Stock.h"
#include "ui/common/cards/UIAvatarItem.h"

// When a warrior reaches a new grade, the cards of all warriors are updated. That should take at most half as long as
// creating the cards.

namespace {

constexpr int CardCount = 60;

// Creates the player's tribe with one warrior of each kind that players can have, and returns the warriors. The tribe
// has enough souls to upgrade each of them, so all cards show a red dot.
std::vector<AvatarInst*> CreateWarriors() {
  constexpr int GradeOfTribe = 15, GradeOfWarriors = 5;
  LocalDataManager::Instance().LoadData();
  TribeInst& tribe = CreateOwnTribe(GradeOfTribe, CommonManager::ChiefProtoID);
  PutInStore(tribe, CommonManager::ExpWaterProductID, 400);
  std::vector<AvatarInst*> warriors;
  for (const AvatarData* row : DataBank().WarriorDataList()) {
    AvatarInst* warrior = AvatarInfo::GenerateAvatarInst(row->ID, tribe.ID, GradeOfWarriors, /*aname=*/"",
                                                         /*permanent=*/true, /*auto_push=*/false);
    if (warrior) warriors.push_back(warrior);
  }
  return warriors;
}

const std::vector<AvatarInst*>& Warriors() {
  static const std::vector<AvatarInst*> warriors = CreateWarriors();
  return warriors;
}

// Creates a list of 60 cards, each of which shows a warrior.
SceneObject& MakeCards() {
  Template<UIAvatarItem> card;
  card.SetPath("UI/UIAvatarItemWide");
  SceneObject& list = *SceneObject::Create("List", &Engine::Root());
  for (std::size_t i = 0; i < CardCount; ++i) {
    AvatarInst* warrior = Warriors()[i % Warriors().size()];
    card.Create(&list)->Create(/*owner=*/nullptr, /*owner_ui=*/nullptr, warrior);
  }
  Engine::Frame(0);  // fills the cards
  return list;
}

void Making60Cards(benchmark::State& state) {
  for (auto _ : state) {
    SceneObject& list = MakeCards();
    state.PauseTiming();
    list.DestroyNow();
    state.ResumeTiming();
  }
}
BENCHMARK(Making60Cards)->Unit(benchmark::kMicrosecond);

// Measures the frame in which a warrior reaches a new grade while 60 cards are shown.
void AGradeUpWith60Cards(benchmark::State& state) {
  SceneObject& list = MakeCards();
  AvatarInst& warrior = *Warriors().front();
  for (auto _ : state) {
    warrior.Grade = 4 + warrior.Grade % 2;  // so that the upgrade brings grade 5 and grade 6 in turn
    warrior.Upgrade(/*convert_attrs=*/true);
    Engine::Frame(0);
  }
  list.DestroyNow();
}
BENCHMARK(AGradeUpWith60Cards)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
