#include <benchmark/benchmark.h>

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/StorageInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordWire.h"
#include "platform/base/Log.h"

// The tribe of a player who has played for years: 100 buildings, 200 avatars, 500 tasks, 200 KB. It has to be there
// within 5 ms, beside which stands what merely walking over its bytes takes.

namespace {

template <class Record>
Record* Add(TribeInst& tribe, int id, int proto_id) {
  Record* record = Create<Record>();
  record->ID = id;
  record->ProtoID = proto_id;
  record->TribeInstID = tribe.ID;
  return record;
}

QoNwkPacket WriteTribe() {
  Log::CurrentLevel = LogLevel::Error;
  LocalDataManager::Instance().LoadData();
  TribeInst* tribe = Create<TribeInst>();
  tribe->ID = 7;
  tribe->ProtoID = CommonManager::PlayerTribeProtoID;
  tribe->TotalDatas = true;
  TribeInfo::UpdateInst(*tribe);
  int id = 1000;
  for (int i = 0; i < 100; ++i) {
    auto* building = Add<BuildingInst>(*tribe, ++id, CommonManager::StoreProtoID);
    building->State = BuildingInstState::Idle;
    BuildingInfo::UpdateInst(*building);
    for (int product = 0; product < 30; ++product) {
      auto* stack = Add<StorageInst>(*tribe, ++id, CommonManager::MoneyProductID);
      stack->BuildingInstID = building->ID;
      StorageInfo::UpdateInst(*stack);
    }
  }
  for (int i = 0; i < 200; ++i) {
    auto* avatar = Add<AvatarInst>(*tribe, ++id, 301);
    avatar->Name = "长矛手";
    AvatarInfo::UpdateInst(*avatar);
    for (int piece = 0; piece < 5; ++piece) {
      auto* equip = Add<EquipInst>(*tribe, ++id, 94001);
      equip->RoleInstID = avatar->ID;
      EquipInfo::UpdateInst(*equip);
    }
  }
  for (int i = 0; i < 500; ++i) TaskInfo::UpdateInst(*Add<TaskInst>(*tribe, ++id, CommonManager::FirstTaskProtoID));

  QoNwkPacket packet(QoNwkPacket::NPT_MESSAGE);
  RecordWriter(packet).Write(*tribe);
  CommonManager::ClearAllInsts();
  FreeRecords();
  return packet;
}

QoNwkPacket& Tribe() {
  static QoNwkPacket packet = WriteTribe();
  packet.SetReadOffset(packet.GetDataPos());
  return packet;
}

// After a login: every record is new.
void DecodeTribe(benchmark::State& state) {
  for (auto _ : state) {
    RecordReader(Tribe()).Read<TribeInst>();
    state.PauseTiming();
    CommonManager::ClearAllInsts();
    FreeRecords();
    state.ResumeTiming();
  }
  state.counters["bytes"] = Tribe().GetRealDataSize();
}
BENCHMARK(DecodeTribe)->Unit(benchmark::kMillisecond);

// After a lost connection: every record is there already.
void DecodeTribeAgain(benchmark::State& state) {
  for (auto _ : state) {
    RecordReader(Tribe()).Read<TribeInst>();
    FreeRecords();
  }
}
BENCHMARK(DecodeTribeAgain)->Unit(benchmark::kMillisecond);

void WalkOverBytes(benchmark::State& state) {
  for (auto _ : state) {
    QoNwkPacket& packet = Tribe();
    std::uint32_t sum = 0;
    while (packet.GetUnreadSize() >= 4) sum += packet.ReadUInt32();
    benchmark::DoNotOptimize(sum);
  }
}
BENCHMARK(WalkOverBytes)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
