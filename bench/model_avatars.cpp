#include <benchmark/benchmark.h>

#include "data/LocalDataManager.h"
#include "model/avatars/AvatarInst.h"

namespace {

constexpr int Spearman = 100500;
constexpr int EquipmentRows[] = {94001, 94002, 94011, 94012, 94021, 94022};

// Creates spearmen who wear six pieces of equipment in addition to those that each new spearman has.
std::vector<AvatarInst*> MakeAvatars(int count) {
  constexpr int GradeOfAvatar = 10, GradeOfEquipment = 5, NoTribe = 0;
  LocalDataManager::Instance().LoadData();
  std::vector<AvatarInst*> avatars;
  for (int i = 0; i < count; ++i) {
    AvatarInst* avatar = AvatarInfo::GenerateTemporary(Spearman, GradeOfAvatar);
    for (const int row_id : EquipmentRows) {
      EquipInst* piece = EquipInfo::GenerateEquipInst(row_id, NoTribe, avatar->ID);
      piece->Grade = GradeOfEquipment;
    }
    avatars.push_back(avatar);
  }
  return avatars;
}

// Measures computing the battle points of 200 avatars. A list of avatars needs the points of each of them.
void BattlePointOf200Avatars(benchmark::State& state) {
  static const std::vector<AvatarInst*> avatars = MakeAvatars(200);
  for (auto _ : state) {
    int points = 0;
    for (const AvatarInst* avatar : avatars) points += avatar->TotalBattlePoint();
    benchmark::DoNotOptimize(points);
  }
}
BENCHMARK(BattlePointOf200Avatars)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
