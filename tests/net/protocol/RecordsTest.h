#pragma once

#include <gtest/gtest.h>

#include <stdexcept>
#include <string_view>

#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/QueueInst.h"
#include "model/buildings/StorageInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/missions/PlayerInst.h"
#include "model/missions/TemplateInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordWire.h"
#include "platform/base/Text.h"
#include "tests/net/protocol/Payload.h"
#include "tests/platform/LogWatch.h"

// The bytes of tribe 7 with a record of each kind that servers send together with a tribe, in the order in which they
// send them.
inline Payload WholeTribe() {
  Payload tribe;
  tribe.Record(7, "i=1 i=7 i i i i=0 i s i i i i i i b i i i d i d d i d i i d");
  // buildings, with a stack, an entry of the queue and a box
  tribe.Count(1).Record(71, "i=101 i=7 i i=1 i i i i i i b d d d i f i f=-1 i").Fields(1, "i=2 i=1001 i=1002");
  tribe.Count(1).Record(72, "i=4 i=7 i i i=71 i i b b=0");
  tribe.Count(1).Record(73, "i=5 i=7 i i i=71 i b");
  tribe.Fields(23, "i i f f d i");
  tribe.Count(1).Record(74, "i=1 i=7 i i i=2 i i i i=71 d i f=0 f i=1 i=8 i=1 i=9 i f");
  // avatars, with equipment and an attribute
  tribe.Count(1).Record(
      75, "i=901 i=7 i=1 i s i i i i f i i i d d b=0 d b=0 d f i i f f f f f f f f f f f f i i f=-1 i f=0");
  tribe.Fields(1, "i=1 i=11 i=1 i=12 i=1 i=13 i=1 i=14");
  tribe.Count(1).Record(76, "i=1 i=7 i i i i=75");
  tribe.Count(1).Record(77, "i=1 i=7 i i i=75 f");
  // positions
  tribe.Count(1).Record(78, "i=1 i=7 i i i i=75 i");
  // TotalDatas, and then the fields and records that servers send only if it is set
  tribe.Fields(31, "b d d i i d=46000 i i d i f=-1 i i d d d d d i d i i i i d");
  tribe.Count(1)
      .Record(79, "i=1 i=7 i i i=8 d f b i i=2 b=0 s s i i d b=0 i=1 i=18 i=1 i=19 i=1 i=20 i=1 i=21")
      .Count(0)
      .Count(0);
  tribe.Count(1).Record(80, "i=1000 i=7 i i i d i d i d d i i i i f=-1 i i i i i i d i=81");
  tribe.Fields(1, "i=1 i=8 i i d i s i d");  // the fields of a throne; its id is the 81 in the line above
  tribe.Count(1).Record(82, "i=1 i=7 i i i=1 i i i i=80 d i f=0 f i=1 i=8 i=1 i=9 i f");
  tribe.Count(1).Record(83, "i=5001 i=7 i i i i d=46091.5 i i i i=0 i i i i i i i i i i d d");
  tribe.Count(1).Record(84, "i=1 i=7 i=2 i=0 i d f=0 i=1 i=8 i=1 i=9 i=1 i=10 i=1 i=11 s i");
  tribe.Fields(1, "i=1 i=62 i=1 i=63");  // lists with a horse and a reward
  tribe.Count(1).Record(85, "i=1 i=7 i=4 i i i d f=0 i=1 i=9 i=1 i=10 i i f=0 s i i");
  tribe.Fields(65, "d b i f=0 f=0 d");
  tribe.Count(1).Record(86, "i=8 i=7 i i d s i d");
  tribe.Count(1).Record(87, "i=9 i=7 i i d s i d d");
  tribe.Count(1).Record(88, "i=1 i=7 i i=0 d i i i f f=0 b=0 s i=1 i=13 i=1 i=14");
  tribe.Count(1).Record(89, "i=1 i=7 i=1 i=0 d i i i b d i f=0 f i i");
  tribe.Count(1).Record(90, "i=1 i=8 i i i=89 s i i b i d d b");
  // The activity's FinishDataList, with one entry: tribe 18, whose name is "finisher". Then an empty list of shares.
  tribe.Fields(1, "i=1 i=18 s=finisher L");
  tribe.Fields(76, "i i i i");
  tribe.Count(1).Record(91, "i=1 i=7 i=1 i=0 d=46000 i s s s i i i=1 i=12 i=1 i=13");
  tribe.Fields(81, "i d i i i i");
  tribe.Count(1).Record(92, "i=1 i=7 i i i=0 i i i i i i i i i i i i i i d d");
  return tribe.Fields(88, "i d i d i");
}

// For tests that read records from packets. They use the tables of the game, and the clock stands still.
class Records : public testing::Test {
 protected:
  Records() {
    if (DataBank().TaskDB.size() == 0) LocalDataManager::Instance().LoadData();
    Clock::Set(DateTime(2026, 3, 10, 12));
  }
  ~Records() override {
    CommonManager::ClearAllInsts();
    FreeRecords();
    AccountInfo::TribeInstID = AccountInfo::AccountID = 0;
    CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
    Clock::UseDeviceTime();
  }

  template <class Record>
  static Record& Read(QoNwkPacket packet) {
    Record* record = RecordReader(packet).Read<Record>();
    EXPECT_EQ(packet.GetUnreadSize(), 0);
    return *record;
  }

  // Reads WholeTribe, and checks that all its records have arrived. If the client reads more or fewer fields of a
  // record than WholeTribe contains, it misreads all records after that. So ExpectAll throws an exception at the first
  // record that is missing, which shows where the mistake is.
  static TribeInst& ReadWholeTribe() {
    TribeInst& tribe = Read<TribeInst>(WholeTribe().Packet());
    ExpectAll<BuildingInst, StorageInst, QueueInst, BoxInst, AvatarInst, EquipInst, AttribInst, PositionInst,
              CombatInst, TaskInst, ThroneInst, BoxInst, MissionInst, OrderInst, IslandInst, FriendInst, FansInst,
              ShareInst, ActivityInst, PlayerInst, MailInst, TemplateInst>(71);
    return tribe;
  }

 private:
  // Expects a record of each of these kinds. The first has the given id, and the ids of the others follow it.
  template <class... Kinds>
  static void ExpectAll(int id) {
    std::string_view before = TribeInst::MyKind.Name();
    const auto expect = [&before](const BaseInst* record, std::string_view kind) {
      if (!record) {
        throw std::runtime_error(FormatText(
            "The {0}, or the tribe itself before its first {1}, is not read as in WholeTribe", before, kind));
      }
      before = kind;
    };
    (expect(Kinds::Collection::GetInst(id++), Kinds::MyKind.Name()), ...);
  }

  const LogWatch m_log;
};
