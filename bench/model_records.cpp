// Measures how long it takes to find a record by its id, to list the avatars of a tribe, and to raise the event for a
// changed tribe if nobody listens. There are 2,000 tribes, each with 40 buildings and 60 avatars.

#include <benchmark/benchmark.h>

#include <random>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInfo.h"

namespace {

constexpr int Tribes = 2000, BuildingsEach = 40, AvatarsEach = 60;

template <class Record>
Record* Add(int id, int tribe, int proto_id) {
  Record* record = Create<Record>();
  record->ID = id;
  record->TribeInstID = tribe;
  record->ProtoID = proto_id;
  Record::Collection::UpdateInst(*record);
  return record;
}

// Creates the tribes with their buildings and avatars, unless an earlier benchmark has created them.
void CreateRecords() {
  const bool exist_already = TribeInfo::GetInst(1) != nullptr;
  if (exist_already) return;
  constexpr int TribeRow = 1, AvatarRow = 301, FirstBuildingRow = 500;
  DataBank().AvatarDB.FindOrAdd(AvatarRow);  // creates the row, because the tables are not loaded
  for (int tribe = 1; tribe <= Tribes; ++tribe) {
    Add<TribeInst>(tribe, tribe, TribeRow);
    for (int i = 0; i < BuildingsEach; ++i) Add<BuildingInst>(tribe * BuildingsEach + i, tribe, FirstBuildingRow + i);
    for (int i = 0; i < AvatarsEach; ++i) Add<AvatarInst>(tribe * AvatarsEach + i, tribe, AvatarRow);
  }
  FreeRecords();  // deletes only records without an owner; the new ones are owned by their collections
}

void LookUpById(benchmark::State& state) {
  CreateRecords();
  std::minstd_rand random;
  for (auto _ : state) {
    benchmark::DoNotOptimize(AvatarInfo::GetInst(AvatarsEach + static_cast<int>(random() % (Tribes * AvatarsEach))));
  }
}
BENCHMARK(LookUpById);

void ListAvatars(benchmark::State& state) {
  CreateRecords();
  std::minstd_rand random;
  for (auto _ : state) {
    const TribeInst* tribe = TribeInfo::GetInst(1 + static_cast<int>(random() % Tribes));
    benchmark::DoNotOptimize(tribe->AvatarInstList());
  }
  state.SetItemsProcessed(state.iterations() * AvatarsEach);
}
BENCHMARK(ListAvatars);

void PublishUnheard(benchmark::State& state) {
  CreateRecords();
  TribeInst* tribe = TribeInfo::GetInst(1);
  for (auto _ : state) tribe->UpdateToDB();
}
BENCHMARK(PublishUnheard);

}  // namespace

BENCHMARK_MAIN();
