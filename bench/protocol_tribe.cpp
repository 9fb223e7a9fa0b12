// Measures how long it takes to decode a login reply that contains a large tribe, compared with only reading its bytes.

#include <benchmark/benchmark.h>

#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/StorageInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/records/RecordWire.h"
#include "platform/base/Log.h"

namespace {

constexpr int Buildings = 100, Avatars = 200, Tasks = 500;
constexpr int TribeID = 1;

// The new record is not in its collection yet. The caller passes it to UpdateInst, after setting
// any further fields.
template <class Record>
Record* Add(int id, int proto_id) {
  Record* record = Create<Record>();
  record->ID = id;
  record->TribeInstID = TribeID;
  record->ProtoID = proto_id;
  return record;
}

void AddBuilding(int id) {
  constexpr int Kinds = 9, ProductsEach = 5;
  BuildingInfo::UpdateInst(*Add<BuildingInst>(id, 501 + id % Kinds));
  for (int product = 1; product <= ProductsEach; ++product) {
    // Each building has ten ids for its five stacks, so they cannot collide: building 7 gets 71 to
    // 75, and building 8 starts at 81.
    StorageInst* stack = Add<StorageInst>(10 * id + product, 3000 + product);
    stack->BuildingInstID = id;
    StorageInfo::UpdateInst(*stack);
  }
}

void AddAvatar(int id) {
  constexpr int Kinds = 2, PiecesOfEquipment = 4, Attributes = 4, RowOfEquipment = 94001;
  AvatarInst* avatar = Add<AvatarInst>(id, 100500 + id % Kinds);
  avatar->Name = "勇士 " + std::to_string(id);  // "warrior"
  avatar->MySkillIDs = avatar->CurSkillIDs = avatar->SkillGrades = {11, 1001, 12};
  AvatarInfo::UpdateInst(*avatar);
  for (int i = 0; i < PiecesOfEquipment; ++i) EquipInfo::GenerateEquipInst(RowOfEquipment, TribeID, id);
  for (int type = 1; type <= Attributes; ++type) avatar->AddAttribInstValueByOrder(AttribType(type), 2.5f);
}

// Returns a reply that contains a very large tribe.
QoNetwork::QoNwkPacket MakeReply() {
  Log::Watch([](LogLevel, const std::string&) {});
  LocalDataManager::Instance().LoadData();
  TribeInst* tribe = Add<TribeInst>(TribeID, CommonManager::PlayerTribeProtoID);
  tribe->TotalDatas = true;
  TribeInfo::UpdateInst(*tribe);
  for (int id = 1; id <= Buildings; ++id) AddBuilding(id);
  for (int id = 1; id <= Avatars; ++id) AddAvatar(id);
  for (int id = 1; id <= Tasks; ++id) TaskInfo::UpdateInst(*Add<TaskInst>(id, 110101 + id % 5));

  QoNetwork::QoNwkPacket reply(QoNetwork::QoNwkPacket::NPT_ACK);
  // This is the only write, so everything that the reply should contain has to be created before
  // it.
  RecordWriter(reply).Write(*tribe);
  return reply;
}

// Builds the reply at the first call and reuses it afterwards. Each call moves the read position
// back to the start of the data, because reading moves it forward.
QoNetwork::QoNwkPacket& Reply() {
  static QoNetwork::QoNwkPacket reply = MakeReply();
  reply.SetReadOffset(reply.GetDataPos());
  return reply;
}

// Measures decoding the reply at the first login, when there are no records yet.
void FirstDecoding(benchmark::State& state) {
  QoNetwork::QoNwkPacket& reply = Reply();
  for (auto _ : state) {
    state.PauseTiming();
    AccountInfo::TribeInstID = 0;
    // This has to come before FreeRecords, which deletes only records without an owner. Records
    // that a collection still owns would stay.
    CommonManager::ClearAllInsts();
    FreeRecords();
    // The reply was fetched once, before the loop, so it has to be rewound here for each
    // iteration.
    reply.SetReadOffset(reply.GetDataPos());
    state.ResumeTiming();
    RecordReader(reply).Read<TribeInst>();
  }
  state.counters["KB"] = reply.GetRealDataSize() / 1024;
}
BENCHMARK(FirstDecoding)->Unit(benchmark::kMillisecond);

// Measures decoding the reply after a reconnection, when the same records exist already.
void SecondDecoding(benchmark::State& state) {
  for (auto _ : state) {
    // The records exist even if this benchmark runs alone, because the first call of Reply creates
    // them in MakeReply.
    RecordReader(Reply()).Read<TribeInst>();
    FreeRecords();
  }
}
BENCHMARK(SecondDecoding)->Unit(benchmark::kMillisecond);

// Gives the time for merely reading the bytes, as a base for the two benchmarks above. It reads
// four bytes at a time and stops when fewer are left, so up to three bytes stay unread.
void PlainWalk(benchmark::State& state) {
  for (auto _ : state) {
    QoNetwork::QoNwkPacket& reply = Reply();
    while (reply.GetUnreadSize() >= 4) benchmark::DoNotOptimize(reply.ReadInt32());
  }
}
BENCHMARK(PlainWalk)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
