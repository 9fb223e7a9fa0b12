#include <benchmark/benchmark.h>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "tests/support/Stock.h"
#include "ui/common/cards/UIAvatarItem.h"

// When a warrior reaches a new grade, the cards of all warriors are updated. That should take at most half as long as
// creating the cards.

namespace {

constexpr int CardCount = 60;

// The tribe has enough goods to upgrade each of them, so all cards show a red dot.
const std::vector<AvatarInst*>& Warriors() {
  static const std::vector<AvatarInst*> warriors = [] {
    LocalDataManager::Instance().LoadData();
    TribeInst* tribe = TribeInfo::GenerateTribeInst(1, CommonManager::PlayerTribeProtoID, 15, "Bench", 0,
                                                    CommonManager::ChiefProtoID, true);
    AccountInfo::TribeInstID = tribe->ID;
    PutInStore(*tribe, CommonManager::ExpWaterProductID, 400);
    std::vector<AvatarInst*> made;
    for (const AvatarData* row : DataBank().WarriorDataList()) {
      if (AvatarInst* each = AvatarInfo::GenerateAvatarInst(row->ID, tribe->ID, 5, "", true, false))
        made.push_back(each);
    }
    return made;
  }();
  return warriors;
}

SceneObject& MakeCards() {
  Template<UIAvatarItem> look;
  look.SetPath("UI/UIAvatarItemWide");
  SceneObject& list = *SceneObject::Create("List", &Engine::Root());
  for (std::size_t i = 0; i < CardCount; ++i) {
    look.Create(&list)->Create(nullptr, nullptr, Warriors()[i % Warriors().size()]);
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

void AGradeUpWith60Cards(benchmark::State& state) {
  SceneObject& list = MakeCards();
  AvatarInst& warrior = *Warriors().front();
  for (auto _ : state) {
    warrior.Grade = warrior.Grade % 2 + 4;
    warrior.Upgrade(true);
    Engine::Frame(0);
  }
  list.DestroyNow();
}
BENCHMARK(AGradeUpWith60Cards)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
