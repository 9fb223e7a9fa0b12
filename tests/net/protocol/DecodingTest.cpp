#include <algorithm>
#include <array>
#include <cstring>
#include <limits>
#include <string>

#include "data/rows/BuildingRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/missions/PlayerInst.h"
#include "model/missions/TemplateInst.h"
#include "model/social/FriendInst.h"
#include "model/social/GroupInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "tests/net/protocol/RecordsTest.h"

namespace {

using Ints = std::vector<int>;

// Returns the packet that a server would send for this record.
template <class Record>
QoNwkPacket WriteRecord(int id) {
  QoNwkPacket packet(QoNwkPacket::NPT_MESSAGE);
  RecordWriter(packet).Write(*Record::Collection::GetInst(id));
  packet.SetReadOffset(packet.GetDataPos());
  return packet;
}

// Before each test, the client reads the player's tribe with all its records (WholeTribe). The tests then let it read
// further packets.
class Decoding : public Records {
 protected:
  Decoding() : player(ReadWholeTribe()) {}

  TribeInst& player;
};

TEST_F(Decoding, WritesTheBytesThatItHasRead) {
  const QoNwkPacket first = WriteRecord<TribeInst>(7);
  CommonManager::ClearAllInsts();
  FreeRecords();
  AccountInfo::TribeInstID = 0;
  Read<TribeInst>(Payload::Packet(0, first.GetData().subspan(QoNwkPacket::HeadSizeForMsg)));
  EXPECT_TRUE(std::ranges::equal(first.GetData(), WriteRecord<TribeInst>(7).GetData()));
}

TEST_F(Decoding, AFanWhomThePlayerHasCalledIsListedOnce) {
  ActivityInst& activity = *ActivityInfo::GetInst(89);
  PlayerInfo::RemoveInst(*PlayerInfo::GetInst(90), true);
  PlayerInfo::GeneratePlayerInst(activity, 8);
  ReadWholeTribe();
  ASSERT_EQ(activity.PlayerInstList().size(), 1u);
  EXPECT_EQ(activity.GetPlayerInstByTribeInstID(8)->ID, 90);
}

TEST_F(Decoding, AttributesOfTheServerReplaceThoseOfTheClient) {
  const AttribInst& reported = *AttribInfo::GetInst(77);
  const AttribType type = reported.MyAttType();
  AvatarInst& warrior = *reported.MyAvatarInst();
  AttribInfo::RemoveInst(*AttribInfo::GetInst(77), true);
  warrior.AddAttribInstValueByOrder(type, 5);
  ReadWholeTribe();
  EXPECT_EQ(warrior.GetAttribInstValue(type), 6);
}

TEST_F(Decoding, KnownRecordsKeepRowAndTribeIfTheNewOnesDoNotExist) {
  const auto check = []<class Record>(Record* record) {
    SCOPED_TRACE(record->Kind().Name());
    const int row = std::exchange(record->ProtoID, 987654), tribe = std::exchange(record->TribeInstID, 876543);
    QoNwkPacket sent = WriteRecord<Record>(record->ID);
    record->ProtoID = row;
    record->TribeInstID = tribe;
    Read<Record>(std::move(sent));
    EXPECT_EQ(record->ProtoID, row);
    EXPECT_EQ(record->TribeInstID, tribe);
    EXPECT_FALSE(record->IsDelete);
  };
  check(player.TaskInstList().at(0));
  check(player.BuildingInstList().at(0));
  check(player.AvatarInstList().at(0));
  check(player.GetRelateObjList<EquipInst>().at(0));
  check(player.MissionInstList().at(0));
  check(&player);
}

TEST_F(Decoding, GroupsContainTheirMembers) {
  Read<GroupInst>(Payload().Record(101, "i i=7 i i s i d").Count(1).Record(102, "i i=7 i i i=101 d").Packet());
  QoNwkPacket written = WriteRecord<GroupInst>(101);
  CommonManager::ClearAllInsts();
  EXPECT_EQ(Read<GroupInst>(std::move(written)).GetMemberInstList().size(), 1u);
}

TEST_F(Decoding, AGroupKeepsItsMembersWhenTheyAreNotSent) {
  const auto group = [](int count) { return Payload().Record(101, "i i=7 i i s i d").Count(count); };
  Read<GroupInst>(group(1).Record(102, "i i=7 i i i=101 d").Packet());
  EXPECT_EQ(Read<GroupInst>(group(-1).Packet()).GetMemberInstList().size(), 1u);
  EXPECT_EQ(Read<GroupInst>(group(0).Packet()).GetMemberInstList().size(), 0u);
}

TEST_F(Decoding, TheFirstTribeWithoutAParentIsThePlayers) {
  EXPECT_EQ(AccountInfo::TribeInstID, 7);
  AccountInfo::TribeInstID = 0;
  player.ParentID = 5;
  Read<TribeInst>(WriteRecord<TribeInst>(7));
  EXPECT_EQ(AccountInfo::TribeInstID, 0);
}

TEST_F(Decoding, ATribeWithoutTotalDatasKeepsItsOtherData) {
  player.TotalDatas = false;
  player.Grade = 3;
  QoNwkPacket sent = WriteRecord<TribeInst>(7);
  player.Grade = 4;
  Read<TribeInst>(std::move(sent));
  EXPECT_EQ(player.Grade, 3);
  EXPECT_EQ(player.InfomationList.size(), 1u);
}

TEST_F(Decoding, ABuildingReplacesItsGoodsQueueAndOffers) {
  BuildingInst& building = *BuildingInfo::GetInst(71);
  building.State = BuildingInstState::Upgrade;
  building.Makeups.clear();
  QoNwkPacket sent = WriteRecord<BuildingInst>(71);
  Read<StorageInst>(Payload().Record(172, "i=3001 i=7 i i i=71 i i b b").Packet());
  Read<QueueInst>(Payload().Record(173, "i=3001 i=7 i i i=71 i b").Packet());
  building.Makeups = {1};

  Read<BuildingInst>(std::move(sent));
  EXPECT_EQ(building.Products(), std::vector{StorageInfo::GetInst(72)});
  EXPECT_EQ(building.ProduceQueueList(), std::vector{QueueInfo::GetInst(73)});
  EXPECT_EQ(building.BoxInstList(), std::vector{BoxInfo::GetInst(74)});
  EXPECT_TRUE(building.Makeups.empty());
  // The server has sent the building as being upgraded. The client makes it idle when it reads the record, and does not
  // wait for the end of the upgrade.
  EXPECT_EQ(building.State, BuildingInstState::Idle);
}

TEST_F(Decoding, RaisesEventsOnlyForNewAndShrinkingStacks) {
  std::vector<std::string> reported;
  Listener listener;
  listener.Listen(TribeInfo::OnTribeProductsAdd,
                  [&](TribeInst&, int, int count) { reported.push_back("+" + std::to_string(count)); });
  listener.Listen(TribeInfo::OnTribeProductsUse,
                  [&](TribeInst&, int, int count) { reported.push_back("-" + std::to_string(count)); });
  const auto send = [](int id, int count) {
    Read<StorageInst>(Payload().Record(id, "i=3001 i=7 i i i=71 i=" + std::to_string(count) + " i b=0 b=0").Packet());
  };
  send(172, 10);
  send(172, 30);
  send(172, 20);
  send(0, 5);  // a record with the id 0 only shows a reward, and is not added to the store
  EXPECT_EQ(reported, (std::vector<std::string>{"+10", "-20", "+5"}));
  EXPECT_EQ(BuildingInfo::GetInst(71)->GetStorageByProductID(3001), 20);
}

// Missions count what the tribe has gained (TakeGains). If the client adds a gain before the server confirms it, the
// gain must not count twice.
TEST_F(Decoding, EachGainIsReportedOnceWhetherClientOrServerHasAddedIt) {
  constexpr int Flatbread = 3001, CoconutCake = 3002;
  const auto send = [](int id, int product, int count) {
    Read<StorageInst>(Payload().Record(id, FormatText("i={0} i=7 i i i=71 i={1} i b=0 b=0", product, count)).Packet());
  };
  const auto add_locally = [this](int product, int count, DiamondEventType reason) {
    player.AddStorage(product, count, reason);
  };
  const auto reported = [this] {
    Ints counts;
    for (const ProductStack& gain : player.TakeGains()) counts.push_back(gain.Count);
    return counts;
  };
  send(172, Flatbread, 10);
  EXPECT_EQ(reported(), Ints{10});
  add_locally(Flatbread, 5, DiamondEventType::OrderFinish);
  send(172, Flatbread, 15);
  send(172, Flatbread, 18);
  EXPECT_EQ(reported(), Ints{8});
  add_locally(CoconutCake, 6, DiamondEventType::OrderFinish);  // the server has not sent the record of this product yet
  send(173, CoconutCake, 6);
  EXPECT_EQ(reported(), Ints{6});

  // The client adds two gains and two costs locally before the server confirms them one after the other.
  for (int i = 0; i < 2; ++i) add_locally(Flatbread, 100, DiamondEventType::OrderFinish);
  for (int i = 0; i < 2; ++i) player.UseStorage(Flatbread, 9, DiamondEventType::BuildingStartProduce);
  for (const int count : {118, 218, 209, 200}) send(172, Flatbread, count);
  EXPECT_EQ(reported(), Ints{200});

  // The client adds 30 pieces to the 200 that it has. The server then sends a total of only 50, because it has also
  // subtracted a cost that the client does not know. The 30 pieces still count as a gain.
  add_locally(Flatbread, 30, DiamondEventType::OrderFinish);
  send(172, Flatbread, 50);
  EXPECT_EQ(reported(), Ints{30});
  send(172, Flatbread, 90);
  send(172, Flatbread, 10);
  EXPECT_EQ(reported(), Ints{40});
  send(172, Flatbread, 200);
  reported();

  send(0, Flatbread, 7);  // a record with the id 0 only shows a reward, and is not added to the store
  add_locally(Flatbread, 4, DiamondEventType::BuildingCancelProduce);
  send(172, Flatbread, 204);
  QoNwkPacket store = WriteRecord<BuildingInst>(71);
  player.UseStorage(Flatbread, 2, DiamondEventType::OrderFinish);
  Read<BuildingInst>(std::move(store));  // the store is fetched again, as after a refused request
  EXPECT_EQ(reported(), Ints());
}

TEST_F(Decoding, ProductsAreMadeAtOnceEvenIfAFactoryHasNoRow) {
  BuildingInst& factory = *BuildingInfo::GetInst(71);
  factory.Type = BuildingType::Factory;
  factory.ProtoID = 987654;
  int made = 0;
  Listener listener;
  listener.Listen(BuildingMessages::OnProductMadeNow, [&made](int product_id) { made = product_id; });
  QoNwkPacket reply = Payload().Fields(1, "b i=3001").Packet();
  reply.SetPacketID(static_cast<std::uint32_t>(NetProtocol::EVENT_MGS_FACKTROR));
  Requests::RunHandler(Requests::Server::Game, reply, nullptr);
  EXPECT_EQ(made, 3001);
}

TEST_F(Decoding, StacksThatAreSentAgainAreNoGain) {
  const auto add = [](int id, int product) {
    Read<StorageInst>(Payload().Record(id, "i=" + std::to_string(product) + " i=7 i i i=71 i=10 i b=0 b=0").Packet());
  };
  add(172, 3001);
  QoNwkPacket store = WriteRecord<BuildingInst>(71);
  add(173, 3002);
  Listener listener;
  listener.Listen(TribeInfo::OnTribeProductsAdd, [](TribeInst&, int product, int) { ADD_FAILURE() << product; });
  Read<BuildingInst>(std::move(store));
  EXPECT_EQ(BuildingInfo::GetInst(71)->GetStorageByProductID(3001), 10);
  EXPECT_EQ(BuildingInfo::GetInst(71)->GetStorageByProductID(3002), 0);
}

TEST_F(Decoding, OnlySomeFieldsAcceptEmptyLists) {
  AvatarInst& avatar = *AvatarInfo::GetInst(75);
  avatar.MySkillIDs = avatar.SkillGrades = avatar.ProductIDs = player.PopGradeRewardLogs = {};
  QoNwkPacket sent = WriteRecord<TribeInst>(7);
  avatar.MySkillIDs = avatar.SkillGrades = avatar.ProductIDs = player.PopGradeRewardLogs = {1, 2};
  Read<TribeInst>(std::move(sent));
  EXPECT_EQ(avatar.MySkillIDs, Ints());
  EXPECT_EQ(avatar.SkillGrades, (Ints{1, 2}));
  EXPECT_EQ(avatar.ProductIDs, (Ints{1, 2}));
  EXPECT_EQ(player.PopGradeRewardLogs, (Ints{1, 2}));
}

TEST_F(Decoding, ATaskTakesItsTimeFromItsNewBoxes) {
  constexpr int TreasurePort = 1202;
  TaskInst& task = *TaskInfo::GetInst(80);
  BoxInst& box = *BoxInfo::GetInst(82);
  task.ProtoID = TreasurePort;
  task.State = TaskState::Running;
  task.CurEnermyTribeID = box.ID;
  box.ProductIDs = {CommonManager::WoodsProductID};
  box.ProductNums = {300};
  task.SetRemainTime(50);
  ASSERT_NEAR(task.RemainTime(), 50, 0.01);
  QoNwkPacket sent = WriteRecord<TaskInst>(80);

  BoxInfo::RemoveInst(box, true);
  Read<BoxInst>(Payload().Record(182, "i i=7 i i i=1 i i i i=80 d i f=0 f L L i f").Packet());
  Read<TaskInst>(std::move(sent));
  EXPECT_EQ(task.BoxInstList(), std::vector{BoxInfo::GetInst(82)});
  EXPECT_NEAR(task.RemainTime(), 50, 0.01);
}

TEST_F(Decoding, OnlyIslandsHeldByOthersContainTheHoldersName) {
  Read<IslandInst>(Payload().Record(185, "i i=7 i=4 i i=5 i d f L L i i f s i i").Packet());
  Read<IslandInst>(Payload().Record(186, "i i=7 i=4 i i=0 i d f L L i i f").Packet());
  Read<IslandInst>(Payload().Record(187, "i i=7 i=2 i i=5 i d f L L i i f").Packet());
}

TEST_F(Decoding, BattlesOfOthersAreNotListedForThePlayer) {
  for (const char* tribes : {"i=8 i=1 i i=9", "i=7 i=1 i i=9", "i=8 i=1 i i=7"}) {
    static int id = 179;
    Read<CombatInst>(
        Payload().Record(++id, "i " + std::string(tribes) + " d f b i i=2 b s s i i d b L L L L").Packet());
  }
  EXPECT_TRUE(CombatInfo::GetInst(180));
  // The player's tribe, which has the id 7, has fought in the last two battles above. A third one is in WholeTribe.
  EXPECT_EQ(player.PKCombatInstList.size(), 3u);
}

TEST_F(Decoding, ThePlayerGetsEachMessageOnce) {
  const auto send = [](int id, const std::string& type, int to) {
    Read<MessageInst>(Payload().Record(id, "i i=8 i=" + type + " i d i=" + std::to_string(to) + " s s s i i").Packet());
  };
  constexpr const char *World = "2", *Personal = "3";
  send(101, World, 0);
  send(102, Personal, 7);
  send(103, Personal, 8);
  send(101, World, 0);
  EXPECT_EQ(player.MessageInstList(), (std::vector{MessageInfo::GetInst(101), MessageInfo::GetInst(102)}));
}

TEST_F(Decoding, KnownFriendsAreUpdatedButKnownMailsAreNot) {
  QoNwkPacket sent = WriteRecord<TribeInst>(7);
  FriendInfo::GetInst(86)->TheGrade = FansInfo::GetInst(87)->TheGrade = 50;
  MailInfo::GetInst(91)->Title = "old";
  Read<TribeInst>(std::move(sent));
  EXPECT_EQ(FriendInfo::GetInst(86)->TheGrade, 7);
  EXPECT_EQ(FansInfo::GetInst(87)->TheGrade, 7);
  EXPECT_EQ(MailInfo::GetInst(91)->Title, "old");
}

TEST_F(Decoding, AnImpossibleGradeDoesNotBlockTheGame) {
  player.MasterInstID = 75;
  player.Grade = std::numeric_limits<int>::max();
  int steps = 0;
  Listener listener;
  listener.Listen(AvatarInfo::OnAvatarInstUpgrade, [&steps] { ++steps; });
  player.DoAddExp(1);
  EXPECT_EQ(AvatarInfo::GetInst(75)->Grade, player.Grade);
  EXPECT_LE(steps, 100);
}

// Replies with invalid data.

// Reads a reply as the first one after a login, when the client has no records yet.
void ReadAsFirst(std::span<const std::uint8_t> bytes) {
  CommonManager::ClearAllInsts();
  FreeRecords();
  AccountInfo::TribeInstID = 0;
  QoNwkPacket packet = Payload::Packet(0, bytes);
  RecordReader(packet).Read<TribeInst>();
}

template <class... Kinds>
bool IsInModel(int id) {
  return (Kinds::Collection::GetInst(id) || ...);
}

TEST_F(Records, AreNotInventedFromRepliesThatAreCutOff) {
  const std::vector<std::uint8_t> whole = WholeTribe().Bytes();
  for (std::size_t end = 0; end < whole.size(); ++end) {
    ReadAsFirst(std::span(whole).first(end));
    // The reply may end within a record. The client must not take the bytes of another field for the id of a record. So
    // this loop looks at all numbers that the last bytes contain, and expects that no record has such a number as its
    // id.
    constexpr std::size_t LongestField = 40;
    for (std::size_t at = end - std::min(end, LongestField); at + sizeof(int) <= end; ++at) {
      int id = 0;
      std::memcpy(&id, &whole[at], sizeof id);
      if (id == 7 || (id >= 71 && id <= 92)) continue;  // WholeTribe really contains records with these ids
      const bool is_known =
          IsInModel<TribeInst, BuildingInst, StorageInst, QueueInst, BoxInst, AvatarInst, EquipInst, AttribInst,
                    PositionInst, CombatInst, TaskInst, MissionInst, OrderInst, IslandInst, FriendInst, FansInst,
                    ShareInst, ActivityInst, PlayerInst, MailInst, TemplateInst, ThroneInst>(id);
      ASSERT_FALSE(is_known) << "record " << id << " of a reply of " << end << " bytes";
    }
  }
}

TEST_F(Records, CanContainAnyNumberWithoutACrash) {
  std::vector<std::uint8_t> bytes = WholeTribe().Bytes();
  for (std::size_t at = 0; at + sizeof(int) <= bytes.size(); ++at) {
    for (const int number : {std::numeric_limits<int>::max(), std::numeric_limits<int>::min(), -1}) {
      std::array<std::uint8_t, sizeof number> sent;
      std::memcpy(sent.data(), &bytes[at], sizeof number);
      std::memcpy(&bytes[at], &number, sizeof number);
      ReadAsFirst(bytes);
      std::memcpy(&bytes[at], sent.data(), sizeof number);
    }
  }
}

}  // namespace
