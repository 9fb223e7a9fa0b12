/*
 * Checks the byte layout of the client's packets and what the client does with replies. The
 * fixture connects the client to a Node on the loopback address. Exchange submits a request there
 * and returns after the reply has been handled, while Push hands a packet to the client without
 * the connection. Watched events write their arguments into one string, which both functions
 * return and empty, so a test compares the events together with their order. Most checks are rows
 * of tables, which run one after the other on the same tribe and records, so what one row leaves
 * behind is there for the next.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <functional>

#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/FriendInst.h"
#include "model/social/GroupInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Texts.h"
#include "platform/ui/widgets/Label.h"
#include "sandbox/Node.h"
#include "tests/net/protocol/Net.h"
#include "tests/net/protocol/RecordsTest.h"

// Other tests send the client's requests to the sandbox, the small server that comes with the game. It shares the
// client's code for reading and writing packets. If this code had a wrong order of fields, client and sandbox would
// still understand each other. So the tests in this file create bytes without that code (see Payload). They compare the
// client's requests with such bytes, and let the client read such bytes as replies.

namespace {

// The player has the tribe of WholeTribe, with 12 diamonds. The function Exchange sends a request to a server that
// belongs to the test. This server answers the first request of each call of Exchange with the fields that the test has
// chosen, and any further requests with an empty reply.
class WireFormat : public Records, protected Listener {
 protected:
  // Binds `tribe` to the tribe in the client's model, so a test sees what a reply changes there. A
  // handler is registered for every id that has a name, because the handler of a reply may send
  // further requests, and Exchange needs an answer to its own marker request.
  WireFormat() : tribe(ReadWholeTribe()) {
    for (const EnumName& each : NetProtocol::Names()) {
      server.On(NetProtocol(each.Value), [this](Call& call) {
        // Leaves out the head of the packet, so that a test compares the fields alone. The bytes
        // are copied, because the span merely refers to the data of the request.
        const auto payload = call.Request.GetData().subspan(QoNwkPacket::HeadSize);
        received.push_back({call.Request.GetPacketID(), {payload.begin(), payload.end()}});
        // The request was added just before, so the first one sees the size 1. When Exchange
        // submits a request and then sends its marker, these see 1 and 2, and the marker gets an
        // empty reply.
        if (received.size() == 1) call.Reply.WriteData(reply.Bytes());
      });
    }
    EXPECT_TRUE(server.Open(0));
    // Reads the member at the time of the question, so a test can change is_at_home between two
    // requests.
    Requests::IsOwnTribeShown = [this] { return is_at_home; };
    // GameLink outlives the fixture, so the destructor has to disconnect it.
    Net::GameLink.Connect("127.0.0.1", server.Port());
    WorkUntil([] { return Net::GameLink.IsConnected(); });
  }
  ~WireFormat() override {
    // These hooks outlive the fixture, while the function set in the constructor refers to it.
    // Without the reset, a later question would read a destroyed object. IsInBattle is cleared
    // too, because one of the tests sets it.
    Requests::IsOwnTribeShown = Requests::IsInBattle = nullptr;
    Net::GameLink.Disconnect();
    // Otherwise the next test would find the cached calls for help, and
    // PublicCallsForHelpAreCachedForHalfAMinute expects to start without a valid list.
    Net::ForgetWorldShares();
    server.Close();
    inbox.Work(std::chrono::milliseconds(0));
  }

  // Lets the server work and then the client, up to 30,000 times, until the condition holds. If it
  // holds from the start, no round is needed. ASSERT_TRUE returns from this function alone, so
  // after a timeout the caller goes on with a recorded failure.
  void WorkUntil(const std::function<bool()>& condition) {
    for (int tries = 0; tries < 30'000 && !condition(); ++tries) {
      inbox.Work(std::chrono::milliseconds(1));
      Requests::Dispatch();
    }
    ASSERT_TRUE(condition());
  }

  // Sends a request, lets the server reply with these fields, and returns the watched events that the reply has raised.
  std::string Exchange(const std::function<PendingRequest()>& submit, const std::string& fields) {
    // This and the next line must come before the request is submitted: the handlers look at
    // `received` to find the first request, and they send `reply` as it is when the request
    // arrives.
    received.clear();
    reply = Payload().Fields(1, fields);
    submit();
    // A second round, because the handler of the reply may send another request.
    for (int round = 0; round < 2; ++round) {
      // Serves as a marker. The connection keeps the order of packets, so once this request has
      // its answer, the reply to the one before it has been handled. The marker needs no more than
      // the connection to the game server, so it also goes out when the client holds back `submit`
      // because the player's own tribe is not shown.
      const PendingRequest last = Requests::Send(Guard::Game, NetProtocol::EVENT_MGS_CLIENT_ON_PAUSE);
      WorkUntil([&last] { return !last; });
    }
    // Hands over the text and leaves an empty string, so the next call starts without old events.
    return std::exchange(raised_events, {});
  }
  // Gives the client a packet as if the server `from` had sent it. HandlePacket is called
  // directly, so there is nothing to wait for, and the events it raises are in the text when it
  // returns.
  std::string Push(std::uint32_t id, const std::string& fields, Requests::Server from = Requests::Server::Game) {
    QoNwkPacket message = Payload().Fields(1, fields).Packet(id);
    Requests::HandlePacket(from, message);
    return std::exchange(raised_events, {});
  }

  // Lets the event add its arguments to raised_events, in brackets. A record is written as #id, and 50 pieces of
  // product 4 as 4x50.
  template <class... Arguments>
  void Watch(Event<Arguments...>& event) {
    // Puts a blank in front of each argument and cuts off the first blank afterwards: 71 and 75
    // become "(71 75)". An event without arguments gives "()". The name of the event is not in the
    // text, so two events with equal arguments look the same.
    Listen(event, [this](const Arguments&... arguments) {
      std::string list;
      ((list += " " + Text(arguments)), ...);
      raised_events += "(" + list.substr(list.empty() ? 0 : 1) + ")";
    });
  }
  // The order of the events here has no effect on the text, which follows the order in which they
  // are raised.
  template <class... Events>
  void WatchAll(Events&... events) {
    (Watch(events), ...);
  }
  static std::string Text(int number) { return std::to_string(number); }
  // Writes 1 for PayWith::Goods and 0 for any other value: the comparison gives a bool, which goes
  // to the overload for int.
  static std::string Text(PayWith pay_with) { return Text(pay_with == PayWith::Goods); }
  static std::string Text(const std::string& text) { return text; }
  static std::string Text(const BaseInst& record) { return "#" + Text(record.ID); }
  // A null pointer becomes "none", which keeps a missing record apart from one with the id 0,
  // written as #0.
  static std::string Text(const BaseInst* record) { return record ? Text(*record) : "none"; }
  static std::string Text(const ProductStack& stack) { return Text(stack.ProtoID) + "x" + Text(stack.Count); }
  static std::string Text(const std::optional<ProductStack>& stack) { return stack ? Text(*stack) : "none"; }
  // Writes one line of a ranking, such as 2/3/4/5/6 for the tribe 2 with the name "3", rank 4,
  // star 5 and grade 6.
  static std::string Text(const TribeRankInfo& line) {
    return FormatText("{0}/{1}/{2}/{3}/{4}", line.TribeInstID, line.Name, line.Rank, line.Star, line.Grade);
  }
  // Calls Text for each element, so lists may be nested: two lists with 50 pieces of product 4
  // become "[[4x50],[4x50]]". An empty list becomes "[]".
  template <class Item>
  static std::string Text(const std::vector<Item>& list) {
    std::string text;
    for (const Item& each : list) text += (text.empty() ? "" : ",") + Text(each);
    return "[" + text + "]";
  }

  // Owns a copy of the fields without the head of the packet, so a test can look at it after the
  // request is gone.
  struct ReceivedRequest {
    std::uint32_t Id;
    std::vector<std::uint8_t> Bytes;
  };
  TribeInst& tribe;
  Inbox inbox;
  // Has to be declared after `inbox`, which it takes at construction: members are created in this
  // order and destroyed in the reverse one.
  Node server{inbox, NetworkDefine::GameServer};
  bool is_at_home = true;
  // What the handlers send for the first request. They refer to this member, so a new value takes
  // effect without registering them again.
  Payload reply;
  std::vector<ReceivedRequest> received;
  std::string raised_events;
};

// For example, SUBMIT(DoCheckIn()) is a function that calls Net::SubmitDoCheckIn().
#define SUBMIT(call) [] { return Net::Submit##call; }

// Each row of `requests` has a function that sends a request, the condition for sending it, its id and its fields. The
// condition `Game` means that the client must be connected to the game server. `Home` means that the screen must also
// show the player's own tribe. The fields are in the notation of the class Payload: "i b" is a number and a flag.
TEST_F(WireFormat, RequestsHaveTheirIdsGuardsAndFields) {
  enum Needs { Game, Home };
  // Some rows cover values that the client changes before it sends them. The 13 characters given
  // to TribeNameChange and TribeUseGiftCard are cut to 12, and CreateRole cuts "abcdefg" to six.
  // GetRandomPKTribes sends a first number of 2 as it is, but 1 as 10. PayWith::Goods is sent as a
  // true flag, whereas in SkipTaskLevel it is PayWith::GoodsAndDiamonds that is sent as true.
  const struct {
    // A function rather than a finished request, because the loop below submits each row twice,
    // once with the player's own tribe on the screen and once without.
    std::function<PendingRequest()> Submit;
    Needs Guard;
    std::uint32_t Id;
    // A number without a value stands for its position among the fields. CombatInstFin(1, 2, true,
    // 4, 5) is therefore "i f b i i": 1, 2, the flag, 4 and 5. Since the numbers differ, two of
    // them in the wrong order would not match the expected bytes. A flag without a value is true.
    // A list starts with its length, so GatherStorage2Tribe(1, ProductStacks({{3, 4}, {5, 6}}))
    // gives 1, then the length 2, then 3, 4, 5 and 6.
    const char* Fields;
  } requests[] = {
      {SUBMIT(BuildingUpgradeNow(1)), Home, 60000, "i"},
      {SUBMIT(FactorNow(1, 2)), Home, 60001, "i i"},
      {SUBMIT(CreateBuilding(1, 2, PayWith::Goods)), Home, 0x64000004, "i i b"},
      {SUBMIT(GetBuildingByID(1)), Game, 0x64000008, "i"},
      {SUBMIT(CreateFarm(1, 2, PayWith::Goods)), Home, 0x6400002b, "i i b"},
      {SUBMIT(CreateChildTribe(1, 2)), Home, 0x6400002d, "i i"},
      {SUBMIT(CancelBuilding(1)), Home, 0x6400002e, "i"},
      {SUBMIT(BuildingFinishNow(1)), Home, 0x6400002f, "i"},
      {SUBMIT(BuildingSwap(1, 2)), Home, 0x64000030, "i i"},
      {SUBMIT(BuildingStartUpgrade(1, PayWith::Goods)), Home, 0x64000031, "i b"},
      {SUBMIT(BuildingUpgradeFinNow(1)), Home, 0x64000032, "i"},
      {SUBMIT(BuildingInstUpgradeByDiamond(1)), Home, 0x64000099, "i"},
      {SUBMIT(BuildingChangeMakeup(1, 2)), Home, 0x64000033, "i i"},
      {SUBMIT(BuildingAddStorage(1, 2, 3)), Home, 0x6400003d, "i i i"},
      {SUBMIT(BuildingChangeState(1, BuildingInstState::InBuild)), Home, 0x6400003e, "i i=99"},
      {SUBMIT(BuildingChangeFrighter(1, 2)), Home, 0x6400003f, "i i"},
      {SUBMIT(BuildingChangeProductID(1, 2)), Home, 0x64000043, "i i"},
      {SUBMIT(BuildingAddProductSlot(1, 2, PayWith::Goods)), Home, 0x64000044, "i i b"},
      {SUBMIT(BuildingAddWarriorSlot(1, 2, 3, PayWith::Goods)), Home, 0x64000045, "i i i b"},
      {SUBMIT(BuildingStartWorking(1, true)), Home, 0x64000046, "i b"},
      {SUBMIT(BuildingFinishWork(1, true, false)), Home, 0x64000047, "i b b=0"},
      {SUBMIT(BuildingTryMine(1)), Home, 0x64000048, "i"},
      {SUBMIT(GatherStorage2Tribe(1, ProductStacks({{3, 4}, {5, 6}}))), Home, 0x6400004a, "i i i i i i"},
      {SUBMIT(UseBuildingStorage(1, 2, 3)), Home, 0x64000050, "i i i"},
      {SUBMIT(RemoveProductQueue(1, 2, true)), Home, 0x64000051, "i i b"},
      {SUBMIT(WarriorProduceCount(1)), Home, 0x64000052, "i"},
      {SUBMIT(FarmInstWeeds(1, PayWith::Goods)), Home, 0x64000062, "i b"},
      {SUBMIT(CreateOrder(1, 2)), Home, 0x64000066, "i i"},
      {SUBMIT(GetOrderByID(1)), Game, 0x64000067, "i"},
      {SUBMIT(RemoveOrderByID(1, true)), Home, 0x64000068, "i b"},
      {SUBMIT(ChangeOrderByID(1, OrderState::Rejected)), Home, 0x64000069, "i i=3"},
      {SUBMIT(FinishOrder(1, PayWith::Goods, 3)), Home, 0x64000080, "i b i"},
      {SUBMIT(PopUpGrade(1)), Home, 0x64000081, "i"},
      {SUBMIT(RebuildAllWayPoint(1, 2)), Home, 0x64000084, "i i"},
      {SUBMIT(GetPopGradeRewards(1, 2)), Home, 0x64000085, "i i"},
      {SUBMIT(RecyleBuldingBindBoss(1)), Home, 0x64000096, "i"},
      {SUBMIT(RecycleBuilding(1)), Game, 0x640000db, "i"},
      {SUBMIT(RecycleStorage(1, 2, 3)), Game, 0x640000dc, "i i i"},
      {SUBMIT(MakeNewItem(1)), Game, 0x640000f6, "i"},
      {SUBMIT(SellProduct(1, 2, true)), Game, 0x640000f9, "i i b"},
      {SUBMIT(GatherThroneRewards(1)), Game, 0x640000ff, "i"},
      {SUBMIT(RefreshMarket(1, true, false)), Game, 0x6400006d, "i b b=0"},

      {SUBMIT(GetFeedCount()), Home, 70001, ""},
      {SUBMIT(GetAdCount()), Home, 20006, ""},
      {SUBMIT(BuyGoodsCode(2, "c")), Home, 0x640000a2, "i i s= s=c s="},
      {SUBMIT(BuyGoodsCode2(2, "c")), Home, 60005, "i i s= s=c s="},
      {SUBMIT(BuyGoodsCode3(2, "c")), Home, 60006, "i i s=c"},
      {SUBMIT(TribeNameChange(1, "a b4567890123")), Home, 0x64000058, "i s=a?b456789012"},
      {SUBMIT(AddTribeExpByType(1, 2, 3)), Home, 0x64000094, "i i i"},
      {SUBMIT(TribeUseGiftCard(1, "abc4567890123")), Home, 80002, "i s=abc456789012"},
      {SUBMIT(DoCheckIn()), Home, 0x640000b2, ""},
      {SUBMIT(RefreshTribePower(1)), Game, 0x640000f3, "i"},
      {SUBMIT(BuyPowerByAD()), Game, 20000, ""},
      {SUBMIT(ADStart()), Game, 20005, ""},
      {SUBMIT(GetADReward(1)), Game, 20003, "i"},
      {SUBMIT(BuyPowerByDiamonds()), Game, 0x640000f4, ""},
      {SUBMIT(GetMonthlyCardDiamonds()), Game, 0x640000fa, ""},
      {SUBMIT(GetVipDailyRewards()), Game, 0x640000fb, ""},
      {SUBMIT(GetReturnRewards()), Game, 0x640000fc, ""},

      {SUBMIT(CombatInstCreate(CombatType::Act, 1, 2, 5, true)), Game, 0x64000053, "i i d=46091.5 i=10 i b"},
      {SUBMIT(CombatInstFin(1, 2, true, 4, 5)), Home, 0x64000054, "i f b i i"},
      {SUBMIT(CombatInstGet(1)), Game, 0x64000055, "i"},
      {SUBMIT(ActionInstCreate(1, 2, ActionType::AvatarDeath, 5, 6, 7, 8, 3, 10, 11, 12, 9)), Game, 0x64000056,
       "i i f i i i i i i f f f"},
      {SUBMIT(ActionInstGet(1)), Game, 0x64000057, "i"},
      {SUBMIT(GetPKTribeInstByTaskID(1)), Home, 0x64000073, "i"},
      {SUBMIT(GetPkTribeByBoxInstID(1)), Home, 0x64000079, "i"},
      {SUBMIT(GetCombatInstDefenceRewards(1)), Home, 0x64000093, "i"},
      {SUBMIT(GetTribeInstIdListByRank(TribeRankType::Grade, 2)), Game, 0x64000097, "i=5 i"},
      {SUBMIT(GetRandomPKTribes(2, 7, 3)), Game, 0x640000ef, "i=2 i=7 i"},
      {SUBMIT(GetRandomPKTribes(1, 2, 3)), Game, 0x640000ef, "i=10 i i"},
      {SUBMIT(ResetPKRankCD()), Game, 0x640000f2, ""},
      {SUBMIT(GetTribeInstCurRankByStar(TribeRankType::Star, 1)), Game, 0x64000098, "i i"},
      {SUBMIT(DoCheckCombatInfo(1)), Home, 0x640000a9, "i"},
      {SUBMIT(GetRankReward(1, 2)), Game, 0x640000ac, "i i"},
      {SUBMIT(CheckTribePKValidate(1, 2)), Game, 0x640000af, "i i"},
      {SUBMIT(GetTribeStarAndRank(1)), Game, 0x640000b1, "i"},
      {SUBMIT(GetCombatRelayDatas(1)), Game, 0x640000b5, "i"},
      {SUBMIT(ReduceCombatPoint(1, 2)), Game, 0x640000e0, "i i"},

      {SUBMIT(CreateRole(1, 2, 3, "abcdefg")), Game, 0x64000011, "i i i s=abcdef"},
      {SUBMIT(GetRoleByID(1)), Game, 0x64000012, "i"},
      {SUBMIT(RecruitAvatarInst(1, PayWith::Goods)), Home, 0x64000095, "i b"},
      {SUBMIT(CreateEquip(1, 2, 3)), Home, 0x64000014, "i i i"},
      {SUBMIT(GetEquipbyID(1)), Game, 0x64000015, "i"},
      {SUBMIT(AvatarStartUp(1, PayWith::Goods)), Home, 0x64000034, "i b"},
      {SUBMIT(AvatarUpFinNow(1, true)), Home, 0x64000035, "i b"},
      {SUBMIT(CancelAvatarInstUpgrading(1)), Game, 0x640000ce, "i"},
      {SUBMIT(AvatarInstStartEvolution(1, PayWith::Goods)), Home, 0x640000b3, "i b"},
      {SUBMIT(AvatarFinishEvolutionNow(1, true)), Home, 0x640000e4, "i b"},
      {SUBMIT(CancelAvatarInstEvoluting(1)), Game, 0x640000cf, "i"},
      {SUBMIT(AvatarInstPlusStar(1)), Home, 0x640000f7, "i"},
      {SUBMIT(AvatarUseExpWater(9, ProductStacks({{3, 4}}))), Game, 0x640000d0, "i=9 i=1 i i"},
      {SUBMIT(FeedAvatarByProduct(1, 2)), Game, 0x640000f8, "i i"},
      {SUBMIT(EquipUp(1, PayWith::Goods, false)), Home, 0x64000036, "i b b=0"},
      {SUBMIT(EquipUp2(1, 2)), Home, 80001, "i i"},
      {SUBMIT(EquipEvolution(1, PayWith::Goods)), Home, 0x64000037, "i b"},
      {SUBMIT(AvatarChangeSkill(1, 2, 3)), Home, 0x64000063, "i i i"},
      {SUBMIT(UpAvatarInstUpgradeSkill(1, 2, PayWith::Goods)), Home, 0x64000086, "i i b"},
      {SUBMIT(AvatarInstEvolutionSkill(1, 2, PayWith::Goods)), Home, 0x6400009a, "i i b"},
      {SUBMIT(UseWarriorItem(1, 2, true, 4)), Game, 0x640000f5, "i i b i"},
      {SUBMIT(AddAvatarInstPower(1, PayWith::Goods)), Home, 0x64000091, "i b"},
      {SUBMIT(AddAllAvatarPower(1, PayWith::Goods)), Game, 0x640000e3, "i b"},
      {SUBMIT(UseAvatarInstInBattle(1, 2, 3)), Home, 0x64000092, "i i i"},
      {SUBMIT(AvatarInstChangePosition(1, 2, 3)), Home, 0x640000ee, "i i i"},
      {SUBMIT(ChangeAvatarGroup(1)), Home, 0x640000c3, "i"},
      {SUBMIT(BuyHorseByTH(1, 2, PayWith::Goods)), Home, 0x6400007a, "i i b"},
      {SUBMIT(SetCurHorse(1, 2)), Home, 0x6400007b, "i i"},

      {SUBMIT(TaskInstFin(1, 2, 3, 4)), Home, 0x6400005b, "i i i i"},
      {SUBMIT(GetTaskInstByID(1)), Game, 0x6400005c, "i"},
      {SUBMIT(TaskInstByTribeInstandProto(1, 2)), Home, 0x6400009e, "i i"},
      {SUBMIT(ResetTaskLevel(1)), Game, 0x640000f1, "i"},
      {SUBMIT(SkipTaskLevel(1, 2, PayWith::GoodsAndDiamonds)), Game, 0x640000f0, "i i b"},
      {SUBMIT(RefreshTribeInstTaskBattles()), Home, 0x64000090, ""},
      {SUBMIT(TaskInstForwardBoat(1, PayWith::Goods)), Game, 0x6400008b, "i b"},
      {SUBMIT(GetIslandInstByInstID(1)), Game, 0x6400008c, "i"},
      {SUBMIT(GetIslandInstByTribeInst(1)), Game, 0x6400009c, "i"},
      {SUBMIT(SearchIslandInstPkTribe(1, IfTooEarly::PayDiamonds)), Home, 0x6400008f, "i b"},
      {SUBMIT(GatherTotalIslandRes(1)), Home, 0x640000c1, "i"},
      {SUBMIT(GetMyBoxInst(1)), Game, 0x6400006a, "i"},
      {SUBMIT(GetBoxByID(1)), Home, 0x6400006b, "i"},
      {SUBMIT(RemoveBoxInstByID(1)), Home, 0x640000e6, "i"},
      {SUBMIT(GetBoxInstRewards(1, PayWith::Goods)), Game, 0x640000a0, "i b"},
      {SUBMIT(ChangeTribeInstLordTribe(1, 2, 3)), Home, 0x6400007e, "i i i"},
      {SUBMIT(StartPortEvent(1, 2, PayWith::Goods)), Game, 0x640000d3, "i i b"},
      {SUBMIT(GoPortEvent(1, 2, 3, PayWith::Goods)), Game, 0x640000d4, "i i i b"},
      {SUBMIT(TryAchievePortEvent(1, true)), Game, 0x640000d5, "i b"},
      {SUBMIT(TryFinishPortEvent(1)), Game, 0x640000d6, "i"},
      {SUBMIT(GetMissionInstByProtoID(1)), Game, 0x6400005e, "i"},
      {SUBMIT(MissionAddFinCount(1, 2)), Game, 0x6400005f, "i i"},
      {SUBMIT(MissionChangeSteps(1, MissionStep::Achieve, true)), Home, 0x64000060, "i i=3 b"},
      {SUBMIT(MissionGetReward(1, true)), Home, 0x64000061, "i b"},

      {SUBMIT(GetTribeMailList(1)), Game, 0x640000b6, "i"},
      {SUBMIT(ReadMail(1, true)), Home, 0x640000b7, "i b"},
      {SUBMIT(SendChatMessage(MessageType::Personal, 2, "a-b")), Game, 0x640000c4, "i=3 i s=a?b"},
      {SUBMIT(AddFriend(1)), Game, 0x640000c6, "i"},
      {SUBMIT(RemoveFriend(1)), Game, 0x640000c7, "i"},
      {SUBMIT(GetFriendList()), Game, 0x640000c8, ""},
      {SUBMIT(GetFansList()), Game, 0x640000c9, ""},
      {SUBMIT(SendFriendGift(1)), Game, 0x6400012d, "i"},
      {SUBMIT(GetFansGift(1)), Game, 0x6400012e, "i"},
      {SUBMIT(SearchTribeInstsByName(true, "a-b", 3)), Game, 0x640000e5, "b s=a-b i"},
      {SUBMIT(SyncSNSTime(FriendListType::SNS)), Home, 0x640000eb, "i=3"},
      {SUBMIT(GetShareInstByID(1)), Game, 0x640000e9, "i"},
      {SUBMIT(GetWorldShareInstList(ShareType::PortCarrier)), Game, 0x640000e8, "i=6"},
      {SUBMIT(TryFinishShareInst(1, true)), Game, 0x640000e7, "i b"},
      {SUBMIT(BoxInstHelpMe(true, 2, false)), Game, 0x640000dd, "b i b=0"},
      {SUBMIT(TaskInstHelpMe(true, 2, false)), Game, 0x640000de, "b i b=0"},
      {SUBMIT(CreateGroup(GroupType::Basic, 2, "a-b")), Game, 0x6400010e, "i i s=a-b"},
      {SUBMIT(GetGroupInst(1, true)), Game, 0x64000110, "i b"},
      {SUBMIT(JoinGroupInst(1, 2)), Game, 0x6400010f, "i i"},
      {SUBMIT(QuitGroupInst(1)), Game, 0x64000112, "i"},
      {SUBMIT(GetGroupInstList()), Game, 0x64000111, ""},

      {SUBMIT(GetActivitiesByType(ActivityType::World, true)), Home, 0x640000bc, "i b"},
      {SUBMIT(GetLastActivityInst(ActivityType::World, ActivityState::Finished, 3)), Game, 0x640000ec, "i i=9 i"},
      {SUBMIT(GetActivityInst(1)), Home, 0x640000d8, "i"},
      {SUBMIT(FinishActivity(1)), Game, 0x640000d9, "i"},
      {SUBMIT(GetFriendsActivities(1)), Game, 0x640000da, "i"},
      {SUBMIT(GetLastPlayerInstByTribe(1, ActivityType::BossTask)), Game, 0x640000e2, "i i"},
      {SUBMIT(CreateNewPlayer(1)), Home, 0x640000bd, "i"},
      {SUBMIT(DoPlayerAction(1, PlayerAction::Death, 3)), Home, 0x640000be, "i i i"},
      {SUBMIT(DoBreakEgg(1, true, false)), Home, 0x640000c2, "i b b=0"},
      {SUBMIT(DoBreakEgg2(1, true, false)), Home, 80003, "i b b=0"},
      {SUBMIT(DoBreakEgg3(1, true, false)), Home, 80004, "i b b=0"},
      {SUBMIT(StartFishing(1, PayWith::Goods)), Game, 0x640000ca, "i b"},
  };
  for (const auto& [submit, guard, id, fields] : requests) {
    SCOPED_TRACE(NetProtocol(static_cast<int>(id)).Name());
    // The row before has left false here, and with that a `Home` request would not go out.
    is_at_home = true;
    Exchange(submit, "");
    // If the client had sent nothing, the marker of Exchange would be the first request, and its
    // id would differ.
    EXPECT_EQ(received.at(0).Id, id);
    EXPECT_EQ(received.at(0).Bytes, Payload().Fields(1, fields).Bytes());
    is_at_home = false;
    Exchange(submit, "");
    // Away from home, a `Game` request is still the first to arrive. A `Home` request is held
    // back, so the marker comes first: for BuildingUpgradeNow the id is then not 60000, and both
    // sides of the comparison are false.
    EXPECT_EQ(received.at(0).Id == id, guard == Game);
  }
}

// The fields of some records, in the notation of the class Payload. Each record begins with its id. The letters stand
// for a 32-bit number (i), a flag (b), a float (f), a double (d), a text (s) and an empty list (L).
const std::string Granary = " i=71 i=101 i=7 i i=1 i i=3 i i i i b d d d i f i f=-1 i L L L i i f f d i L ";
// The strings of the records begin and end with a blank, so that rows can join them to other
// fields, as in "b" + Hero + "i=30 i=40". Hero is avatar 75 of the player's tribe 7, and the name
// Ana appears again in a message that the test about avatars expects.
const std::string Hero =
    " i=75 i=901 i=7 i=1 i s=Ana i i i i f i i i d d b=0 d b=0 d f i i f f f f f f f f f f f f i i f=-1 i f=0 L L L L "
    "L L ";
const std::string FirstTask = " i=80 i=1000 i=7 i i i d i d i d d i i i i f=-1 i i i i i i d i=0 L ";
const std::string Parcel = " i=82 i=1 i=7 i i i=1 i i i i=80 d i f=0 f L L i f ";
const std::string Isle = " i=85 i=1 i=7 i=2 i i i d f=0 L L i i f=0 ";
const std::string Rival = " i=8 i=1 i=8 i i i i=0 i s i i i i i i b i i i d i d d i d i i d L L L b=0 ";
// The first twelve fields of Rival. The reply to GetCombatRelayDatas holds this short form, the
// reply to CombatInstCreate the long one. Mixing them up would shift the fields that follow.
const std::string RivalInShort = " i=8 i=1 i=8 i i i i=0 i s i i i ";
const std::string CallForHelp = " i=88 i=1 i=8 i=6 i=1 d i i i f=600 f=600 b s L L ";
const std::string Hunt = " i=89 i=1 i=7 i=1 i=0 d i i i b d i f=0 f i i L L ";
// Contains 89, the id of Hunt, besides its own id 90.
const std::string Hunter = " i=90 i=1 i=7 i i i=89 s i i b i d d b ";
// Battle 79 with a type chosen by the caller. In the replies to CombatInstCreate, the type decides
// what becomes of the avatars sent along: with 2 the event gets an empty list, with 5 it gets the
// avatar 75.
std::string Battle(int type) {
  return " i=79 i=1 i=7 i i i=8 d f b i i=" + std::to_string(type) + " b=0 s s i i d b=0 L L L L ";
}
// Puts the product into the second field and the count into the seventh. A list needs its length
// in front: "i=2" + Reward(1, 5) + Reward(5, 9) is a list of two rewards, which Text shows as
// [1x5,5x9].
std::string Reward(int product, int count) {
  return FormatText(" i=0 i={0} i=0 i i i=0 i={1} i b=0 b=0 ", product, count);
}
const std::string Gold50 = " i=1" + Reward(4, 50);  // a list with one reward: 50 gold coins, which are product 4

// A request, the server's reply to it, and the events that this reply raises.
struct ReplyCase {
  std::function<PendingRequest()> Submit;
  std::string Fields;  // the fields of the reply, in the notation of Payload: "b i=75" is `true` and the number 75
  std::string Events;  // the arguments of each event in brackets: "(#75 1)" is the record 75 and the number 1
  // The default equals the value that Check sets before a row, so a row without this number says
  // that the reply leaves the diamonds as they are, or that they do not change in total.
  int Diamonds = 12;   // the diamonds of the tribe after the reply
};

// Adds a check that is driven by a table. A test first watches the events it needs and then calls
// Check once with its rows. A second call would listen to the two events in Check again and write
// their arguments twice.
class RepliesInWireFormat : public WireFormat {
 protected:
  // Sends each request, lets the server send the reply, and compares the events and the diamonds of the tribe.
  void Check(const std::vector<ReplyCase>& cases) {
    WatchAll(Net::OnWarning, Net::OnRewards);
    for (const auto& [submit, fields, events, diamonds] : cases) {
      // A row thus begins with 12 diamonds, whatever the row before has done. Other state, such as
      // ReturnDiamonds, Power and the records, is kept from row to row, and the tests look at it
      // after the table.
      tribe.Diamond = 12;
      const std::string raised = Exchange(submit, fields);
      // Comes after Exchange, because the name is taken from the request that the server has
      // received.
      SCOPED_TRACE(std::string(NetProtocol(static_cast<int>(received.at(0).Id)).Name()) + ": " + fields);
      EXPECT_EQ(raised, events);
      EXPECT_EQ(tribe.Diamond, diamonds);
    }
  }
};

// The rows of BuildingUpgradeNow show the optional end of a reply: 30 after the building becomes
// the number of diamonds, while -1, or a reply that ends with the building, leaves the 12. The two
// rows of RemoveOrderByID have equal replies, but the 30 counts only if the request was sent with
// true. So the handler depends on the arguments of the request as well as on the reply.
TEST_F(RepliesInWireFormat, AboutBuildings) {
  WatchAll(Net::OnBuildingStartUpgradeData, Net::OnBuildStepEnded, Net::OnBuildingFinishUpgradeData,
           Net::OnCreateNewBuildingData, Net::OnAddNewTribeData, Net::OnBuildingChangeFighterData,
           Net::OnProductMadeNow, BuildingInst::OnBuldingInstAddQueueNum, BuildingInst::OnBuldingInstFinishProduce,
           Net::OnBuildingFinishProduceData, Net::OnGatherBuildingStorageData, Net::OnFinishOrderData,
           Net::OnRecycleStorageData, Net::OnSellProductData, Net::OnGatherThroneRewardsData, Net::OnRefreshMarketData);
  // In BuildingFinishWork, "i=1 i=3001 i=2" is a list with one entry, 2 pieces of product 3001. It
  // raises "(#71 3001 2)" before "(71 1 1)", and with an empty list the second event comes alone.
  // A refused FactorNow raises a warning: 还差谷子6 says that 6 grain are lacking, and 资源不足 that the
  // resources are insufficient.
  Check({
      {SUBMIT(BuildingUpgradeNow(71)), "b" + Granary + "i=30 i i i", "(#71 1)(71)", 30},
      {SUBMIT(BuildingUpgradeNow(71)), "b" + Granary + "i=-1 i i i", "(#71 1)(71)"},
      {SUBMIT(BuildingUpgradeNow(71)), "b" + Granary, "(#71 1)(71)"},
      {SUBMIT(BuildingUpgradeNow(71)), "b=0", "(" + Texts::Get("UpgradeFailed") + ")(#71 0)"},
      {SUBMIT(BuildingUpgradeFinNow(71)), "b" + Granary + "i=30 i=40", "(#71)", 30},
      {SUBMIT(CreateBuilding(7, 101, PayWith::Goods)), Granary + Hero + "i=31 i=41 i", "(#71)", 31},
      {SUBMIT(CreateBuilding(7, 101, PayWith::Goods)), "i=0", ""},
      {SUBMIT(CreateChildTribe(7, 2)), Rival, "(7 #8)"},
      {SUBMIT(BuildingChangeFrighter(71, 75)), "b", "(71 75)"},
      {SUBMIT(FactorNow(71, 9)), "b i=3001 i", "([3001x1])(3001)"},
      {SUBMIT(FactorNow(71, 9)), "b=0 i=3001", "(还差谷子6)"},
      {SUBMIT(FactorNow(71, 9)), "b=0 i=1", "(资源不足)"},
      {SUBMIT(BuildingAddProductSlot(71, 3001, PayWith::Goods)), "b b=0" + Granary, "(#71 3001 0)"},
      {SUBMIT(BuildingFinishWork(71, true, false)), "b i=1 i=3001 i=2" + Granary + "i=30", "(#71 3001 2)(71 1 1)", 30},
      {SUBMIT(BuildingFinishWork(71, false, true)), "b L" + Granary + "i=30", "(71 0 1)"},
      {SUBMIT(BuildingFinishWork(5, true, true)), "b L" + Granary + "i=30", "(5 1 1)"},
      {SUBMIT(GatherStorage2Tribe(71, ProductStacks({{5, 9}}))), "i=0 f", "(71 [5x9])"},
      {SUBMIT(RemoveOrderByID(5, true)), "b i=30", "", 30},
      {SUBMIT(RemoveOrderByID(5, false)), "b i=30", ""},
      {SUBMIT(FinishOrder(5, PayWith::Goods, 0)), "b" + Gold50, "(5 1 [4x50])"},
      {SUBMIT(RecycleStorage(71, 9, 1)), "b" + Gold50, "(71 9 1 [4x50])"},
      {SUBMIT(SellProduct(9, 3, false)), "b" + Gold50, "(9 3 1 [4x50])"},
      {SUBMIT(GatherThroneRewards(81)), Gold50 + "d=46000", "([4x50])(81 1)"},
      {SUBMIT(GatherThroneRewards(81)), "L", "(81 0)"},
      {SUBMIT(RefreshMarket(71, true, false)), "b L", "(71)"},
  });
  // BuildingUpgradeFinNow has stored 40 and CreateBuilding then 41. The rows after it leave the
  // number alone.
  EXPECT_EQ(tribe.ReturnDiamonds, 41);

  BuildingInst& building = *BuildingInfo::GetInst(71);
  Exchange(SUBMIT(BuildingTryMine(71)), "b d=46090");
  EXPECT_EQ(building.StartWorkTimeOA, 46090);
  building.State = BuildingInstState::InBuild;
  // The first reply has 1 in front and sets the remaining time to 7. The second has 0 in front, so
  // its 9 must be ignored.
  Exchange(SUBMIT(GatherStorage2Tribe(71, {})), "i=1 f=7");
  Exchange(SUBMIT(GatherStorage2Tribe(71, {})), "i=0 f=9");
  EXPECT_NEAR(building.RemainTime(), 7, 0.01);
}

// Product 1 is credited as diamonds: a gift of 1x5 raises the tribe's 12 to 17, and the 1x120 of
// the monthly card raises them to 132. BuyPowerByDiamonds differs, since its reply holds the new
// total of 30 and not an amount to add.
TEST_F(RepliesInWireFormat, AboutTheStore) {
  WatchAll(Net::OnGetGiftCardData, Net::OnGetCheckInGiftData, Net::OnGetMonthlyCardDiamondData, Net::OnRewardVideoDue,
           Net::OnSendPurchaseOrderCompleteData, TribeInst::OnTribeNameChange);
  tribe.Grade = 10;
  tribe.ReturnDiamonds = 20;
  Check({
      {SUBMIT(GetReturnRewards()), "i=15", "([1x15])", 27},
      {SUBMIT(GetReturnRewards()), "i=0", ""},
      {SUBMIT(TribeUseGiftCard(7, "a")), "i=2" + Reward(1, 5) + Reward(5, 9) + "d=46100", "([1x5,5x9])([1x5,5x9])", 17},
      {SUBMIT(DoCheckIn()), "i=6" + Gold50, "([4x50])([4x50] 6)"},
      {SUBMIT(GetADReward(0)), "b i=2 i=1 i=5 i=4 i=9", "([1x5,4x9])", 17},
      {SUBMIT(GetMonthlyCardDiamonds()), "b d=46091", "([1x120])(1)", 132},
      {SUBMIT(GetMonthlyCardDiamonds()), "b=0", "(0)"},
      {SUBMIT(BuyGoodsCode3(7, "a")), "b", "()"},
      {SUBMIT(TribeNameChange(7, "a")), "b s=b", "(#7)"},
      {SUBMIT(BuyPowerByDiamonds()), "b=0 i=70 i=2 i=30", "", 30},
      {SUBMIT(BuyPowerByAD()), "b=0", ""},
      {SUBMIT(GetFeedCount()), "i i i d", ""},
      {SUBMIT(GetAdCount()), "i i i i d d=46200", ""},
  });
  // From the reply "b=0 i=70 i=2 i=30" to BuyPowerByDiamonds: 70 is the power and 2 the number of
  // purchases today. They are stored although the flag is 0, and the later "b=0" for BuyPowerByAD
  // leaves them alone.
  EXPECT_EQ(std::pair(tribe.Power, tribe.BuyPowerCountToday), std::pair(70, 2));
  // The reply "i i i d" to GetFeedCount holds 1, 2, 3 and 4, so the members must have these values
  // in this order.
  ExpectNumbers(1, tribe.OrderFinishCountToday2, tribe.FeedCount, tribe.FeedAdCount, tribe.LastFinishOrderTimeOA2);
  ExpectNumbers(1, AccountInfo::SeeADCount, AccountInfo::SeeADCount2, AccountInfo::SeeADMax, AccountInfo::SeeADMax2);
  EXPECT_EQ(AccountInfo::ADVipDate.ToOA(), 46200);
  Exchange(SUBMIT(RefreshTribePower(7)), "i d");
  ExpectNumbers(1, tribe.Power, tribe.LastUpdatePowerTimeOA);

  // The player's tribe has the id 7. The message for tribe 8 raises the event without goods, and
  // the same message for tribe 7 raises it with 60 pieces of product 1.
  EXPECT_EQ(Push(0x640000a5, "i=3 i=8 s=d60 b"), "(3 d60 none)");
  EXPECT_EQ(Push(0x640000a5, "i=3 i=7 s=d60 b"), "(3 d60 1x60)");
  // The battle has to come first. The message outside a battle leaves grade 11 and Exp 33 behind,
  // and after that the test could no longer tell whether a message was ignored. During the battle,
  // the tribe does not take over these values.
  for (const bool is_in_battle : {true, false}) {
    Requests::IsInBattle = [is_in_battle] { return is_in_battle; };
    Push(0x64000023, "i=7 i=11 i=33");
    EXPECT_EQ(tribe.Grade == 11 && tribe.Exp == 33, !is_in_battle);
  }
}

TEST_F(RepliesInWireFormat, AboutBattles) {
  WatchAll(Net::OnCreateCombatInstData, Net::OnFinishCombatData, Net::OnGetPlayerActionData, Net::OnGetRankListData,
           Net::OnGetRankByTribeData, Net::OnGetTribeStarAndRankData, Net::OnCheckTribePKValiabelData,
           Net::OnGetCombatReplayDatas, Net::OnReduceCombatPointData, Net::OnGetPKTribeListData, Net::OnAttackEnded,
           Net::OnGetActivityInstData);
  // A list with one building, followed by a list with one avatar.
  const std::string islanders = "i=1" + Granary + "i=1" + Hero;
  // A 0 in place of the battle means that there is none, and the number after it selects the
  // warning: 2 gives InPKCD, while 0 and 77 both give BattleNotStarted. In the reply for the
  // ranking, "i=1 i s i i i" is a list with one line, whose fields have their positions as values:
  // 2, "3", 4, 5 and 6. An empty ranking raises no event.
  Check({
      {SUBMIT(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), Battle(2) + Rival + islanders, "(#79 #8 [])"},
      {SUBMIT(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), Battle(5) + Rival + islanders, "(#79 #8 [#75])"},
      {SUBMIT(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), "i=0 i=2",
       "(" + Texts::Get("InPKCD") + ")(none none [])"},
      {SUBMIT(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), "i=0 i=0",
       "(" + Texts::Get("BattleNotStarted") + ")(none none [])"},
      {SUBMIT(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), "i=0 i=77",
       "(" + Texts::Get("BattleNotStarted") + ")(none none [])"},
      {SUBMIT(CombatInstFin(79, 0, false, 0, 0)),
       "i=79 f=9 b i=3 i=4" + Gold50 + "i=2 i=0" + FirstTask + "i=2" + Isle + "i=0" + Hunt, "(#89)(79 [4x50])"},
      {SUBMIT(ActionInstCreate(1, 2, ActionType::HeroRespawn, 5, 6, 7, 8, 3, 10, 11, 12, 9)), "b", "(6 5)"},
      {SUBMIT(ActionInstCreate(1, 2, ActionType::UseSkill, 5, 6, 7, 8, 3, 10, 11, 12, 9)), "b", ""},
      {SUBMIT(GetTribeInstIdListByRank(TribeRankType::Island, 9)), "i=1 i s i i i", "(4 [2/3/4/5/6])"},
      {SUBMIT(GetTribeInstIdListByRank(TribeRankType::Island, 9)), "L", ""},
      {SUBMIT(GetTribeInstCurRankByStar(TribeRankType::PK, 1)), "i=7 i=2 i=33", "(7 33 2)"},
      {SUBMIT(GetTribeStarAndRank(7)), "i=40 i=50", "(7 40 50)"},
      {SUBMIT(CheckTribePKValidate(85, 8)), "b", "(85 8 1)"},
      {SUBMIT(ReduceCombatPoint(79, 5)), "i=44", "(79 44)"},
      {SUBMIT(ReduceCombatPoint(79, 5)), "", ""},
      {SUBMIT(GetRandomPKTribes(5, 5, 5)), "L", ""},
      {SUBMIT(GetCombatRelayDatas(79)),
       Battle(5) + "i=0" + RivalInShort + islanders + "i=1 i=104 i i=7 i i i=79 f i i i i i f f f",
       "(79 none #8 [#104])"},
      {SUBMIT(GetCombatRelayDatas(79)), "i=0", "(0 none none [])"},
  });
  // The message brings a whole tribe, but the event it raises has no arguments.
  EXPECT_EQ(Push(0x640000b0, Rival), "()");
}

// An event may get its id from the reply or from the request. AvatarInstStartEvolution(5) reports
// 75 if the reply contains Hero, and 5 if the reply is a refusal. The reply to
// AvatarFinishEvolutionNow(5) contains no record, and the client finds no avatar 5, so the event
// gets "none".
TEST_F(RepliesInWireFormat, AboutAvatars) {
  WatchAll(Net::OnRecruitAvatarInstData, Net::OnAvatarStartUpgradeData, Net::OnAvatarInstFinishUpgradeData,
           Net::OnAvatarInstStartEvolutionData, Net::OnAvatarInstFinishEvolutionData, Net::OnAvatarInstPlusStarData,
           Net::OnAvatarChangeSkillData, Net::OnUseWarriorItemData, Net::OnAddAvatarToPositionData, Net::OnRandomAtt);
  // The first reply to FeedAvatarByProduct ends with a list of two pairs, 25 with 3 and 5 with 6.
  // The warning begins with the avatar's name and shows both amounts, +3 and +6. In the next row,
  // 洗练失败 reports that the attempt has failed.
  Check({
      {SUBMIT(CreateRole(901, 7, 1, "a")), Hero, "(1 #75)"},
      {SUBMIT(RecruitAvatarInst(901, PayWith::Goods)), "i=0", "(0 none)"},
      {SUBMIT(AvatarStartUp(5, PayWith::GoodsAndDiamonds)), "b" + Hero + "i=30 i=40", "(#75 0 1)", 30},
      {SUBMIT(AvatarUpFinNow(75, true)), "b i=30 i=40", "(1 #75 1)", 30},
      {SUBMIT(AvatarUpFinNow(75, false)), "b i=30 i=50", "(1 #75 0)"},
      {SUBMIT(AvatarInstStartEvolution(5, PayWith::Goods)), "b" + Hero, "(75 1)"},
      {SUBMIT(AvatarInstStartEvolution(5, PayWith::Goods)), "b=0", "(5 0)"},
      {SUBMIT(AvatarFinishEvolutionNow(5, true)), "b i=30", "(1 none 1)", 30},
      {SUBMIT(AvatarFinishEvolutionNow(75, false)), "b i=30", "(1 #75 0)"},
      {SUBMIT(AvatarInstPlusStar(75)), "b=0", "(none 0)"},
      {SUBMIT(AvatarChangeSkill(75, 2, 9012)), "b", "(75 9012 1)"},
      {SUBMIT(UseWarriorItem(75, 2, false, 9)), "i=44", "(75 2 44)"},
      {SUBMIT(AvatarInstChangePosition(1, 75, 3)), "i=78 i i=7 i i i i i", "(1 75 3 #78)"},
      {SUBMIT(FeedAvatarByProduct(75, 1)), "b" + Hero + "i=2 i=25 i=3 i=5 i=6", "(Ana 获得 破甲 +3， +6)(#75)"},
      {SUBMIT(FeedAvatarByProduct(75, 1)), "b=0", "(洗练失败)"},
      {SUBMIT(EquipUp2(75, 0)), "b", ""},  // has no effect, because the avatar does not have all six pieces
      {SUBMIT(EquipUp2(75, 0)), "b=0", "([ffffff]装备升级失败[-])"},
      {SUBMIT(AddAllAvatarPower(7, PayWith::Goods)), "b i=2 i=5 i=11 f i=75 i=22 f", ""},
  });
  // AvatarUpFinNow(75, true) has stored 40. The same request with false gets a 50, which must not
  // be taken over.
  EXPECT_EQ(tribe.ReturnDiamonds, 40);
  // The list in the reply to AddAllAvatarPower has two entries, avatar 5 with 11 and avatar 75
  // with 22. The entry for avatar 5, which the client does not have, must not keep it from reading
  // the next one.
  EXPECT_EQ(AvatarInfo::GetInst(75)->Power, 22);
  EXPECT_NE(tribe.MasterInstID, 75);  // the tribe already has a chief

  // Unlike Hero, this avatar has a full set of equipment, so the replies to EquipUp2 take effect.
  AvatarInst& warrior = *AvatarInfo::GenerateAvatarInst(100500, 7, 1, "", true, false);
  EquipInst& piece = *warrior.PieceInSlot(5);
  const int row = piece.ProtoID;
  piece.Grade = 99;
  // The six slots run from 0 to 5, so the replies for -1 and 6 must change nothing. The two
  // replies for slot 5 raise the grade from 99 to 100 and then to 101, and on the way ProtoID
  // moves on by one.
  for (const int slot : {-1, 5, 6, 5}) Exchange([&] { return Net::SubmitEquipUp2(warrior.ID, slot); }, "b");
  EXPECT_EQ(std::pair(piece.Grade, piece.ProtoID), std::pair(101, row + 1));
}

// The first reply to SkipTaskLevel has a list of rewards for each of 3 levels. The middle one is
// empty and is left out, so the event shows the number 3 but two lists. The 44 is the new power,
// which raises "(#7)" first. The -1 in the next row leaves the power at 44, as the end of the test
// confirms.
TEST_F(RepliesInWireFormat, AboutTheSeaMap) {
  WatchAll(Net::OnFinshTaskInstData, Net::OnSkipTaskLevelData, Net::OnRefreshTribePowerData,
           Net::OnTaskBoatGoForwardData, Net::OnSearchIslandTribeData, Net::OnGatherTotalIslandTributeData,
           Net::OnBoxInstGetRewardData, Net::OnStartPortEventData, Net::OnGoPortEventData, Net::OnAchievePortEventData,
           Net::OnFinishPortEventData);
  // TaskInstForwardBoat raises nothing for task 5, although the reply is complete, because the
  // client has no such task. StartPortEvent reports task 80 from the reply if it succeeds, and
  // task 5 from the request if it fails. The second reply to TryFinishPortEvent contains no task,
  // so the event gets the id 0.
  Check({
      {SUBMIT(TaskInstFin(7, 1000, 3, 0)), FirstTask + "L", "(#80 [])"},
      {SUBMIT(SkipTaskLevel(80, 3, PayWith::Goods)), "b i=44 i=3" + Gold50 + "L" + Gold50 + FirstTask,
       "(#7)(#80 3 [[4x50],[4x50]])"},
      {SUBMIT(SkipTaskLevel(80, 3, PayWith::Goods)), "b i=-1 L" + FirstTask, "(#80 0 [])"},
      {SUBMIT(SkipTaskLevel(80, 3, PayWith::Goods)), "b", ""},
      {SUBMIT(TaskInstForwardBoat(80, PayWith::Goods)), "b" + Isle + Parcel + "i=1 i=0", "(#80 #85 #82)"},
      {SUBMIT(TaskInstForwardBoat(80, PayWith::Goods)), "b i=0" + Parcel + "L", "(#80 none #82)"},
      {SUBMIT(TaskInstForwardBoat(5, PayWith::Goods)), "b" + Isle + Parcel + "L", ""},
      {SUBMIT(SearchIslandInstPkTribe(5, IfTooEarly::PayDiamonds)), Rival + Isle + "i=30", "(85 #8)", 30},
      {SUBMIT(GatherTotalIslandRes(4)), "i=60 i=1" + Isle, "(4 60)"},
      {SUBMIT(GetBoxInstRewards(82, PayWith::Goods)), Gold50, "(82 [4x50])"},
      {SUBMIT(StartPortEvent(5, 6, PayWith::Goods)), "b" + FirstTask + "i=1" + FirstTask + "i=30", "(80 6 1)", 30},
      {SUBMIT(StartPortEvent(5, 6, PayWith::Goods)), "b=0 i=9 L i=30", "(5 6 0)"},
      {SUBMIT(GoPortEvent(7, 80, 82, PayWith::Goods)), "b f=9" + Gold50 + "i=1" + Parcel, "([4x50])(80 82 1 [4x50])"},
      {SUBMIT(GoPortEvent(7, 80, 82, PayWith::Goods)), "b=0 f=9", "(80 82 0 [])"},
      {SUBMIT(TryAchievePortEvent(80, true)), "b i=30", "(80 1 1)", 30},
      {SUBMIT(TryAchievePortEvent(80, false)), "b i=30", "(80 1 0)"},
      {SUBMIT(TryFinishPortEvent(5)), "b" + Gold50 + FirstTask, "([4x50])(80 1 [4x50])"},
      {SUBMIT(TryFinishPortEvent(5)), "b L i=0", "(0 1 [])"},
  });
  EXPECT_EQ(tribe.Power, 44);
}

// The last argument of BoxInstHelpMe decides about the diamonds: with true the 30 is taken over,
// with false the tribe keeps its 12. TaskInstHelpMe leaves them alone even with true. RemoveFriend
// raises an event if the number after the flag is 1, but not if it is 2.
TEST_F(RepliesInWireFormat, AboutOtherPlayers) {
  WatchAll(Net::OnReadMailData, Net::OnAddOrUnFriendResult, Net::OnBoxInstDoHelpMe, Net::OnTaskHelpMeData,
           Net::OnTryFinishShareInstData, Net::OnCreateNewPlayerData, Net::OnPlayerActionData,
           Net::OnFinishActivityData, Net::OnDoBreakEggData, Net::OnGetPushActivityData, Net::OnGetPushMessageData,
           Net::OnJoinGroupInstData, Net::OnQuitGroupInstData);
  // The reply to QuitGroupInst is just a flag. The 101 in its event is the group that the client
  // has stored from the row above, so these two rows must stay in this order.
  Check({
      {SUBMIT(ReadMail(91, true)), "i=1" + Reward(1, 5), "(91 1 [1x5])", 17},
      {SUBMIT(AddFriend(5)), "i=86 i=8 i=7 i i d s i d", "(#86 8 1 1)"},
      {SUBMIT(RemoveFriend(5)), "b i=2 i=8", ""},
      {SUBMIT(RemoveFriend(5)), "b i=1 i=8", "(none 8 1 0)"},
      {SUBMIT(BoxInstHelpMe(false, 82, true)), "b" + CallForHelp + "i=30", "(82 1)", 30},
      {SUBMIT(BoxInstHelpMe(true, 82, false)), "b i=0 i=30", "(82 1)"},
      {SUBMIT(BoxInstHelpMe(true, 82, false)), "b=0", "(82 0)"},
      {SUBMIT(TaskInstHelpMe(true, 80, true)), "b" + CallForHelp + "i=30", "(80 1)"},
      {SUBMIT(TaskInstHelpMe(true, 80, true)), "b=0", ""},
      {SUBMIT(TryFinishShareInst(5, false)), "b" + Gold50, "([4x50])(5 1)"},
      {SUBMIT(CreateNewPlayer(89)), Hunter + Rival, "(89 #90)"},
      {SUBMIT(DoPlayerAction(89, PlayerAction::Respawn, 1)), "b", "(89 3 1)"},
      {SUBMIT(FinishActivity(5)), "b" + Hunt + Gold50, "(#89 1 [4x50])"},
      {SUBMIT(FinishActivity(89)), "b=0", "(#89 0 [])"},
      {SUBMIT(DoBreakEgg2(61, true, true)), Gold50 + "i=3 f=0 f=0", "(61 1 [4x50] 10)"},
      {SUBMIT(DoBreakEgg(61, true, true)), "L i=4 f f", ""},
      {SUBMIT(JoinGroupInst(5, 7)), "b i=101 i i=7 i i s i d L i=102 i i=7 i i i=101 d", "(101 7)"},
      {SUBMIT(QuitGroupInst(7)), "b", "(101 7)"},
  });
  // DoBreakEgg2 has stored 3. The reply to DoBreakEgg has an empty list of rewards, and its 4 must
  // not be taken over.
  EXPECT_EQ(tribe.FreeBombCountToday, 3);
  // The box and the task both refer to the call for help 88. The second reply for the box has 0 in
  // place of a record, and this must not remove the link.
  EXPECT_EQ(std::pair(BoxInfo::GetInst(82)->BindTargetID, TaskInfo::GetInst(80)->BindTribeInstID), std::pair(88, 88));

  // After the activity 89 and the number 500 comes a list with one action: tribe 8, the name Bo, a
  // 1 and the value 25. The client keeps the action in WaitToSyncActions, where the next lines
  // look it up.
  EXPECT_EQ(Push(0x640000bb, "i=89 i=500 i=1 i=8 s=Bo i=1 i=25"), "(#89 500)");
  const ActivityInst& hunt = *ActivityInfo::GetInst(89);
  const ActivityInst::SyncData& blow = hunt.WaitToSyncActions.at(0);
  EXPECT_EQ(std::tuple(hunt.TargetTribeInstID, blow.TribeInstID, blow.Name, blow.Value), std::tuple(8, 8, "Bo", 25));
  // The number after i=8 decides what is raised: with 1 the event gets the text of the message,
  // with 2 in the next message it gets the record.
  EXPECT_EQ(Push(0x640000c5, "i=103 i i=8 i=1 i d i s s s=Storm i i"), "(Storm)");
  EXPECT_EQ(Push(0x640000c5, "i=104 i i=8 i=2 i d i s s s=Hello i i"), "(#104)");
  // In a label, [ff0000] is markup for a color. EscapeMarkup makes the warning show these
  // characters as a part of the name instead of coloring the text.
  EXPECT_EQ(Push(0x640000cd, "i=105 i=7 i=8 i i d s=[ff0000]Bo i d"),
            "(" + FormatText(Texts::Get("NewFans"), EscapeMarkup("[ff0000]Bo")) + ")");
}

// The client does not read these replies. A server may send 0 in them, which means "no error".
TEST_F(WireFormat, AZeroInAnUnusedReplyIsNoRefusal) {
  int refused = 0;
  Listen(Requests::OnRequestFailed, [&refused] { ++refused; });
  // The first element names its type, and the others stand in braces. Each lambda has a type of
  // its own, so without this the compiler could not find one element type for the list.
  for (const std::function<PendingRequest()>& submit :
       {std::function<PendingRequest()>(SUBMIT(BuildingChangeState(71, BuildingInstState::Idle))),
        {SUBMIT(GetPopGradeRewards(7, 2))},
        {SUBMIT(GetCombatInstDefenceRewards(79))},
        {SUBMIT(EquipUp(76, PayWith::Goods, false))},
        {SUBMIT(EquipEvolution(76, PayWith::Goods))},
        {SUBMIT(UpAvatarInstUpgradeSkill(75, 1, PayWith::Goods))},
        {SUBMIT(GetFansGift(8))}}) {
    Exchange(submit, "i=0");
    // Resets the counter, so that a refusal counts against one request and not against those after
    // it.
    EXPECT_EQ(std::exchange(refused, 0), 0) << NetProtocol(static_cast<int>(received.at(0).Id)).Name();
  }
}

// A fan is recognized by his tribe and not by the id of the record: tribe 8 comes with the records
// 105, 106 and 107 and still remains one fan.
TEST_F(WireFormat, EachFanIsListedOnceUntilHeLeaves) {
  // Joins the tribe and the name of each fan in the order of the list, so a fan who is listed
  // twice would appear twice.
  const auto fans = [this] {
    std::string ids;
    for (const FansInst* each : tribe.FansInstList()) ids += FormatText("{0} {1};", each->ProtoID, each->TheName);
    return ids;
  };
  // These records lack their own id, which the lists below put in front. Here the fan's tribe 8
  // comes before the player's tribe 7, while the message about a new fan has 7 before 8. Both must
  // give the same fan.
  const std::string bo = " i=8 i=7 i i d s=Bo i d d", cy = " i=9 i=7 i i d s=Cy i d d";
  // An empty list clears the fans, so the test knows where it starts.
  Push(0x640000c9, "L");
  // The message about a new fan (PUSH_NEW_FANS) is enough: the client needs no new list of all fans.
  Push(0x640000cd, "i=105 i=7 i=8 i i d s=Bo i d");
  EXPECT_EQ(fans(), "8 Bo;");
  Push(0x640000cd, "i=106 i=7 i=8 i i d s=Bo i d");  // the same tribe is a fan again, with a new record
  EXPECT_EQ(fans(), "8 Bo;");
  Push(0x640000c9, "i=2 i=107" + bo + " i=108" + cy);
  EXPECT_EQ(fans(), "8 Bo;9 Cy;");
  // A full list replaces the old one, so Bo, who is missing in it, is no longer a fan.
  Push(0x640000c9, "i=1 i=108" + cy);
  EXPECT_EQ(fans(), "9 Cy;");
  Push(0x640000c9, "L");
  EXPECT_EQ(fans(), "");
}

TEST_F(WireFormat, PublicCallsForHelpAreCachedForHalfAMinute) {
  const auto ask = SUBMIT(GetWorldShareInstList(ShareType::PortCarrier));
  EXPECT_FALSE(Net::CheckWorldShareListValid(ShareType::PortCarrier));
  Exchange(ask, "i=1" + CallForHelp);
  Clock::Set(Clock::LocalNow().AddSeconds(29));
  Exchange(ask, "L");  // after an empty reply, the client keeps the old list, which still expires after 30 seconds
  EXPECT_TRUE(Net::CheckWorldShareListValid(ShareType::PortCarrier));
  // The time is kept for each type, so a fresh list of one type does not count for another.
  EXPECT_FALSE(Net::CheckWorldShareListValid(ShareType::IslandExplorer));
  // Now 30.5 seconds have passed since the first reply. If the empty reply had started the time
  // anew, the list would still be valid.
  Clock::Set(Clock::LocalNow().AddSeconds(1.5));
  EXPECT_FALSE(Net::CheckWorldShareListValid(ShareType::PortCarrier));
  // Expiry changes the answer of CheckWorldShareListValid, but the list itself stays available.
  EXPECT_EQ(Net::GetWorldShareInstList(ShareType::PortCarrier).size(), 1u);
}

TEST_F(WireFormat, IgnoresRepliesOfTheWrongServerOrWithoutARequest) {
  WatchAll(Net::OnGetTribeInstData, Net::OnMakeNewItemData);
  // The server that a packet comes from matters as well as its id: the same tribe is dropped if
  // the login server sends it, and raises an event if the game server does.
  EXPECT_EQ(Push(0x64000003, Rival, Requests::Server::Login), "");
  EXPECT_EQ(Push(0x64000003, Rival), "(#8 0)");
  EXPECT_EQ(Push(0x640000f6, "b"), "");  // raises no event, because the client has not sent this request
  AccountInfo::CacheAccountInfo("anna", "secret");
  // A packet of the login server that answers no request must leave the cached name alone, even if
  // it has no fields.
  Push(0x65000003, "", Requests::Server::Login);
  EXPECT_EQ(AccountInfo::CacheName, "anna");
}

#undef SUBMIT

}  // namespace
