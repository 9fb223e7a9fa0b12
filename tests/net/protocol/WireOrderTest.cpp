/*
 * Checks the byte layout of the game's protocol, in both directions, against a server that runs
 * inside the test. A test submits a request through Net, the server keeps the id and payload it
 * got, and the client works on a reply built from a hand-written line of fields. Watched events
 * become text as they are raised, so a case is a request, a reply and the text expected, and some
 * tests also look at the records left behind. Messages that the server sends unasked skip the
 * connection and go straight to the request handler. The link, the hooks and the world shares
 * outlive a test, so the fixture sets them up and clears them again.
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

// Client and sandbox would agree on a wrong order of fields. So here requests and replies are spelled out by hand, with
// their ids as numbers, in the letters of Example.

namespace {

// The player has the tribe of WholeTribe, with 12 diamonds; the server says what it is told to.
class OnTheWire : public Records, protected Listener {
 protected:
  // Every id in NetProtocol::Names() gets the same handler, so a request sent under a wrong but
  // known id still arrives and its id can be compared. The order matters: handlers first, then the
  // port, then the link, which needs the port.
  OnTheWire() : tribe(ReadWholeTribe()) {
    for (const EnumName& each : NetProtocol::Names()) {
      server.On(NetProtocol(each.Value), [this](Call& call) {
        // The packet's head is cut off, so that later comparisons concern the fields alone; the id
        // is kept separately.
        const auto payload = call.Request.GetData().subspan(QoNwkPacket::HeadSize);
        asked.push_back({call.Request.GetPacketID(), {payload.begin(), payload.end()}});
        // Only the first request after asked was cleared gets the prepared reply. Follow-up
        // requests and the pause events of Exchange get an empty one, or the same fields would be
        // read as an answer to them too.
        if (asked.size() == 1) call.Reply.WriteData(reply.Bytes());
      });
    }
    // Port 0 lets the system pick a free port, which server.Port() then reports; a fixed number
    // could be taken already.
    EXPECT_TRUE(server.Open(0));
    // Requests with the guard Home go out only while this hook says true. It reads is_at_home at
    // each call, so a test can change the answer between two requests.
    Requests::IsOwnTribeShown = [this] { return is_at_home; };
    Net::GameLink.Connect("127.0.0.1", server.Port());
    // Connecting needs rounds of the inbox, so the body of a test starts only once the link is up.
    WorkUntil([] { return Net::GameLink.IsConnected(); });
  }
  // The hooks hold lambdas that point into this fixture or a test's loop, so they must go before
  // the fixture does. The world shares are forgotten because the next test expects to start
  // without any.
  ~OnTheWire() override {
    Requests::IsOwnTribeShown = Requests::IsInBattle = nullptr;
    Net::GameLink.Disconnect();
    Net::ForgetWorldShares();
    server.Close();
    // Works off what closing both ends has left in the inbox while the members that its handlers
    // use still exist.
    inbox.Work(std::chrono::milliseconds(0));
  }

  // Turns the inbox, which serves the sandbox server, and the client's own dispatch in the same
  // thread, so neither side can wait for the other. With 30'000 rounds of one millisecond it gives
  // up after about half a minute.
  void WorkUntil(const std::function<bool()>& condition) {
    for (int tries = 0; tries < 30'000 && !condition(); ++tries) {
      inbox.Work(std::chrono::milliseconds(1));
      Requests::Dispatch();
    }
    // A failed ASSERT leaves only this helper, not the test that called it; the caller goes on
    // with whatever has arrived.
    ASSERT_TRUE(condition());
  }

  // Gives the events that the reply has raised, of those that are watched.
  std::string Exchange(const std::function<PendingRequest()>& submit, const std::string& fields) {
    // Both must be set before submit: asked decides which request gets the reply, and reply has to
    // be ready when that request arrives.
    asked.clear();
    reply = Example().Fields(1, fields);
    submit();
    for (int round = 0; round < 2; ++round) {  // a reply may ask for more
      // A pause event is sent behind the request, and once it is settled the answer before it has
      // been handled as well. The second round covers requests which that answer has caused. If
      // the guard holds the tested request back, the pause event is the first to arrive, so asked
      // has an entry in either case.
      const PendingRequest last = Requests::Send(Guard::Game, NetProtocol::EVENT_MGS_CLIENT_ON_PAUSE);
      WorkUntil([&last] { return !last; });
    }
    // Emptying heard here keeps the events of one exchange out of the next.
    return std::exchange(heard, {});
  }
  // Hands the message to the client directly, as if the given server had sent it. Nothing travels,
  // so the events are complete on return and no waiting is needed.
  std::string Push(std::uint32_t id, const std::string& fields, Requests::Server from = Requests::Server::Game) {
    QoNwkPacket message = Example().Fields(1, fields).Packet(id);
    Requests::HandlePacket(from, message);
    return std::exchange(heard, {});
  }

  // An event is written down as its arguments in brackets: records by their id, stacks as 4x50.
  template <class... Arguments>
  void Watch(Event<Arguments...>& event) {
    Listen(event, [this](const Arguments&... arguments) {
      // Each argument is added with a space before it, in the order of the event's parameters.
      // Several events of one exchange are joined in the order raised, as in (#71 1)(71).
      std::string list;
      ((list += " " + Text(arguments)), ...);
      // Drops the leading space. An event without arguments leaves the list empty, where substr(1)
      // would throw, so it starts at 0 and gives ().
      heard += "(" + list.substr(list.empty() ? 0 : 1) + ")";
    });
  }
  template <class... Events>
  void WatchAll(Events&... events) {
    (Watch(events), ...);
  }
  // Takes flags too, since a bool is promoted to int: true is written as 1 and false as 0.
  static std::string Text(int number) { return std::to_string(number); }
  static std::string Text(const std::string& text) { return text; }
  static std::string Text(const BaseInst& record) { return "#" + Text(record.ID); }
  // A null record is a legitimate argument, for instance after a refusal, and is written as none.
  static std::string Text(const BaseInst* record) { return record ? Text(*record) : "none"; }
  static std::string Text(const ProductStack& stack) { return Text(stack.ProtoID) + "x" + Text(stack.Count); }
  static std::string Text(const std::optional<ProductStack>& stack) { return stack ? Text(*stack) : "none"; }
  // Puts all five fields into the text, so that two swapped fields of a rank line show up.
  static std::string Text(const TribeRankInfo& line) {
    return FormatText("{0}/{1}/{2}/{3}/{4}", line.TribeInstID, line.Name, line.Rank, line.Star, line.Grade);
  }
  // Calls Text for each item, so lists may hold stacks, records or further lists: two lists of one
  // stack each give [[4x50],[4x50]], and an empty list gives [].
  template <class Item>
  static std::string Text(const std::vector<Item>& list) {
    std::string text;
    for (const Item& each : list) text += (text.empty() ? "" : ",") + Text(each);
    return "[" + text + "]";
  }

  // A request as the server got it, with Bytes holding the payload without the head.
  struct Asked {
    std::uint32_t Id;
    std::vector<std::uint8_t> Bytes;
  };
  // Refers to the record that ReadWholeTribe gives; the fixture doesn't own it.
  TribeInst& tribe;
  // Must stay above server, which is built with a reference to it and, as members die in reverse
  // order, is destroyed before it.
  Inbox inbox;
  Node server{inbox, NetworkDefine::GameServer};
  bool is_at_home = true;
  Example reply;
  std::vector<Asked> asked;
  std::string heard;
};

// Pastes Submit before the name of the call and wraps it in a lambda, so the request is made when
// the case runs and not when the table is built. The lambda captures nothing, so the arguments
// can't be local variables.
#define ASK(call) [] { return Net::Submit##call; }

TEST_F(OnTheWire, RequestsHaveTheirIdsGuardsAndFields) {
  // Game stands for a request that goes out wherever the player is, Home for one that also needs
  // his own tribe on the screen.
  enum Needs { Game, Home };
  const struct {
    std::function<PendingRequest()> Submit;
    Needs Guard;
    std::uint32_t Id;
    // A letter without a value stands for the number of its place, counted from 1, and a lone b
    // for true. That is why the arguments are mostly 1, 2, 3: swapped fields change the bytes.
    // ActionInstCreate shows it best: its eighth argument, 3, is sent third as f, and its last, 9,
    // is sent ninth. Texts are checked for their limits too: the 13 characters of "a b4567890123"
    // are expected as the 12 of a?b456789012, and a role's name is cut to 6.
    const char* Fields;
  } requests[] = {
      {ASK(BuildingUpgradeNow(1)), Home, 60000, "i"},
      {ASK(FactorNow(1, 2)), Home, 60001, "i i"},
      {ASK(CreateBuilding(1, 2, true)), Home, 0x64000004, "i i b"},
      {ASK(GetBuildingByID(1)), Game, 0x64000008, "i"},
      {ASK(CreateFarm(1, 2, true)), Home, 0x6400002b, "i i b"},
      {ASK(CreateChildTribe(1, 2)), Home, 0x6400002d, "i i"},
      {ASK(CancelBuilding(1)), Home, 0x6400002e, "i"},
      {ASK(BuildingFinishNow(1)), Home, 0x6400002f, "i"},
      {ASK(BuildingSwap(1, 2)), Home, 0x64000030, "i i"},
      {ASK(BuildingStartUpgrade(1, true)), Home, 0x64000031, "i b"},
      {ASK(BuildingUpgradeFinNow(1)), Home, 0x64000032, "i"},
      {ASK(BuildingInstUpgradeByDiamond(1)), Home, 0x64000099, "i"},
      {ASK(BuildingChangeMakeup(1, 2)), Home, 0x64000033, "i i"},
      {ASK(BuildingAddStorage(1, 2, 3)), Home, 0x6400003d, "i i i"},
      {ASK(BuildingChangeState(1, BuildingInstState::InBuild)), Home, 0x6400003e, "i i=99"},
      {ASK(BuildingChangeFrighter(1, 2)), Home, 0x6400003f, "i i"},
      {ASK(BuildingChangeProductID(1, 2)), Home, 0x64000043, "i i"},
      {ASK(BuildingAddProductSlot(1, 2, true)), Home, 0x64000044, "i i b"},
      {ASK(BuildingAddWarriorSlot(1, 2, 3, true)), Home, 0x64000045, "i i i b"},
      {ASK(BuildingStartWorking(1, true)), Home, 0x64000046, "i b"},
      {ASK(BuildingFinishWork(1, true, false)), Home, 0x64000047, "i b b=0"},
      {ASK(BuildingTryMine(1)), Home, 0x64000048, "i"},
      {ASK(GatherStorage2Tribe(1, ProductStacks({{3, 4}, {5, 6}}))), Home, 0x6400004a, "i i i i i i"},
      {ASK(UseBuildingStorage(1, 2, 3)), Home, 0x64000050, "i i i"},
      {ASK(RemoveProductQueue(1, 2, true)), Home, 0x64000051, "i i b"},
      {ASK(WarriorProduceCount(1)), Home, 0x64000052, "i"},
      {ASK(FarmInstWeeds(1, true)), Home, 0x64000062, "i b"},
      {ASK(CreateOrder(1, 2)), Home, 0x64000066, "i i"},
      {ASK(GetOrderByID(1)), Game, 0x64000067, "i"},
      {ASK(RemoveOrderByID(1, true)), Home, 0x64000068, "i b"},
      {ASK(ChangeOrderByID(1, OrderState::Rejected)), Home, 0x64000069, "i i=3"},
      {ASK(FinishOrder(1, true, 3)), Home, 0x64000080, "i b i"},
      {ASK(PopUpGrade(1)), Home, 0x64000081, "i"},
      {ASK(RebuildAllWayPoint(1, 2)), Home, 0x64000084, "i i"},
      {ASK(GetPopGradeRewards(1, 2)), Home, 0x64000085, "i i"},
      {ASK(RecyleBuldingBindBoss(1)), Home, 0x64000096, "i"},
      {ASK(RecycleBuilding(1)), Game, 0x640000db, "i"},
      {ASK(RecycleStorage(1, 2, 3)), Game, 0x640000dc, "i i i"},
      {ASK(MakeNewItem(1)), Game, 0x640000f6, "i"},
      {ASK(SellProduct(1, 2, true)), Game, 0x640000f9, "i i b"},
      {ASK(GatherThroneRewards(1)), Game, 0x640000ff, "i"},
      {ASK(RefreshMarket(1, true, false)), Game, 0x6400006d, "i b b=0"},

      {ASK(GetFeedCount()), Home, 70001, ""},
      {ASK(GetAdCount()), Home, 20006, ""},
      {ASK(BuyGoodsCode(2, "c")), Home, 0x640000a2, "i i s= s=c s="},
      {ASK(BuyGoodsCode2(2, "c")), Home, 60005, "i i s= s=c s="},
      {ASK(BuyGoodsCode3(2, "c")), Home, 60006, "i i s=c"},
      {ASK(TribeNameChange(1, "a b4567890123")), Home, 0x64000058, "i s=a?b456789012"},
      {ASK(AddTribeExpByType(1, 2, 3)), Home, 0x64000094, "i i i"},
      {ASK(TribeUseGiftCard(1, "abc4567890123")), Home, 80002, "i s=abc456789012"},
      {ASK(DoCheckIn()), Home, 0x640000b2, ""},
      {ASK(RefreshTribePower(1)), Game, 0x640000f3, "i"},
      {ASK(BuyPowerByAD()), Game, 20000, ""},
      {ASK(ADStart()), Game, 20005, ""},
      {ASK(GetADReward(1)), Game, 20003, "i"},
      {ASK(BuyPowerByDiamonds()), Game, 0x640000f4, ""},
      {ASK(GetMonthlyCardDiamonds()), Game, 0x640000fa, ""},
      {ASK(GetVipDailyRewards()), Game, 0x640000fb, ""},
      {ASK(GetReturnRewards()), Game, 0x640000fc, ""},

      {ASK(CombatInstCreate(CombatType::Act, 1, 2, 5, true)), Game, 0x64000053, "i i d=46091.5 i=10 i b"},
      {ASK(CombatInstFin(1, 2, true, 4, 5)), Home, 0x64000054, "i f b i i"},
      {ASK(CombatInstGet(1)), Game, 0x64000055, "i"},
      {ASK(ActionInstCreate(1, 2, ActionType::AvatarDeath, 5, 6, 7, 8, 3, 10, 11, 12, 9)), Game, 0x64000056,
       "i i f i i i i i i f f f"},
      {ASK(ActionInstGet(1)), Game, 0x64000057, "i"},
      {ASK(GetPKTribeInstByTaskID(1)), Home, 0x64000073, "i"},
      {ASK(GetPkTribeByBoxInstID(1)), Home, 0x64000079, "i"},
      {ASK(GetCombatInstDefenceRewards(1)), Home, 0x64000093, "i"},
      {ASK(GetTribeInstIdListByRank(TribeRankType::Grade, 2)), Game, 0x64000097, "i=5 i"},
      {ASK(GetRandomPKTribes(2, 7, 3)), Game, 0x640000ef, "i=2 i=7 i"},
      {ASK(GetRandomPKTribes(1, 2, 3)), Game, 0x640000ef, "i=10 i i"},
      {ASK(ResetPKRankCD()), Game, 0x640000f2, ""},
      {ASK(GetTribeInstCurRankByStar(TribeRankType::Star, 1)), Game, 0x64000098, "i i"},
      {ASK(DoCheckCombatInfo(1)), Home, 0x640000a9, "i"},
      {ASK(GetRankReward(1, 2)), Game, 0x640000ac, "i i"},
      {ASK(CheckTribePKValidate(1, 2)), Game, 0x640000af, "i i"},
      {ASK(GetTribeStarAndRank(1)), Game, 0x640000b1, "i"},
      {ASK(GetCombatRelayDatas(1)), Game, 0x640000b5, "i"},
      {ASK(ReduceCombatPoint(1, 2)), Game, 0x640000e0, "i i"},

      {ASK(CreateRole(1, 2, 3, "abcdefg")), Game, 0x64000011, "i i i s=abcdef"},
      {ASK(GetRoleByID(1)), Game, 0x64000012, "i"},
      {ASK(RecruitAvatarInst(1, true)), Home, 0x64000095, "i b"},
      {ASK(CreateEquip(1, 2, 3)), Home, 0x64000014, "i i i"},
      {ASK(GetEquipbyID(1)), Game, 0x64000015, "i"},
      {ASK(AvatarStartUp(1, true)), Home, 0x64000034, "i b"},
      {ASK(AvatarUpFinNow(1, true)), Home, 0x64000035, "i b"},
      {ASK(CancelAvatarInstUpgrading(1)), Game, 0x640000ce, "i"},
      {ASK(AvatarInstStartEvolution(1, true)), Home, 0x640000b3, "i b"},
      {ASK(AvatarFinishEvolutionNow(1, true)), Home, 0x640000e4, "i b"},
      {ASK(CancelAvatarInstEvoluting(1)), Game, 0x640000cf, "i"},
      {ASK(AvatarInstPlusStar(1)), Home, 0x640000f7, "i"},
      {ASK(AvatarUseExpWater(9, ProductStacks({{3, 4}}))), Game, 0x640000d0, "i=9 i=1 i i"},
      {ASK(FeedAvatarByProduct(1, 2)), Game, 0x640000f8, "i i"},
      {ASK(EquipUp(1, true, false)), Home, 0x64000036, "i b b=0"},
      {ASK(EquipUp2(1, 2)), Home, 80001, "i i"},
      {ASK(EquipEvolution(1, true)), Home, 0x64000037, "i b"},
      {ASK(AvatarChangeSkill(1, 2, 3)), Home, 0x64000063, "i i i"},
      {ASK(UpAvatarInstUpgradeSkill(1, 2, true)), Home, 0x64000086, "i i b"},
      {ASK(AvatarInstEvolutionSkill(1, 2, true)), Home, 0x6400009a, "i i b"},
      {ASK(UseWarriorItem(1, 2, true, 4)), Game, 0x640000f5, "i i b i"},
      {ASK(AddAvatarInstPower(1, true)), Home, 0x64000091, "i b"},
      {ASK(AddAllAvatarPower(1, true)), Game, 0x640000e3, "i b"},
      {ASK(UseAvatarInstInBattle(1, 2, 3)), Home, 0x64000092, "i i i"},
      {ASK(AvatarInstChangePosition(1, 2, 3)), Home, 0x640000ee, "i i i"},
      {ASK(ChangeAvatarGroup(1)), Home, 0x640000c3, "i"},
      {ASK(BuyHorseByTH(1, 2, true)), Home, 0x6400007a, "i i b"},
      {ASK(SetCurHorse(1, 2)), Home, 0x6400007b, "i i"},

      {ASK(TaskInstFin(1, 2, 3, 4)), Home, 0x6400005b, "i i i i"},
      {ASK(GetTaskInstByID(1)), Game, 0x6400005c, "i"},
      {ASK(TaskInstByTribeInstandProto(1, 2)), Home, 0x6400009e, "i i"},
      {ASK(ResetTaskLevel(1)), Game, 0x640000f1, "i"},
      {ASK(SkipTaskLevel(1, 2, true)), Game, 0x640000f0, "i i b"},
      {ASK(RefreshTribeInstTaskBattles()), Home, 0x64000090, ""},
      {ASK(TaskInstForwardBoat(1, true)), Game, 0x6400008b, "i b"},
      {ASK(GetIslandInstByInstID(1)), Game, 0x6400008c, "i"},
      {ASK(GetIslandInstByTribeInst(1)), Game, 0x6400009c, "i"},
      {ASK(SearchIslandInstPkTribe(1, true)), Home, 0x6400008f, "i b"},
      {ASK(GatherTotalIslandRes(1)), Home, 0x640000c1, "i"},
      {ASK(GetMyBoxInst(1)), Game, 0x6400006a, "i"},
      {ASK(GetBoxByID(1)), Home, 0x6400006b, "i"},
      {ASK(RemoveBoxInstByID(1)), Home, 0x640000e6, "i"},
      {ASK(GetBoxInstRewards(1, true)), Game, 0x640000a0, "i b"},
      {ASK(ChangeTribeInstLordTribe(1, 2, 3)), Home, 0x6400007e, "i i i"},
      {ASK(StartPortEvent(1, 2, true)), Game, 0x640000d3, "i i b"},
      {ASK(GoPortEvent(1, 2, 3, true)), Game, 0x640000d4, "i i i b"},
      {ASK(TryAchievePortEvent(1, true)), Game, 0x640000d5, "i b"},
      {ASK(TryFinishPortEvent(1)), Game, 0x640000d6, "i"},
      {ASK(GetMissionInstByProtoID(1)), Game, 0x6400005e, "i"},
      {ASK(MissionAddFinCount(1, 2)), Game, 0x6400005f, "i i"},
      {ASK(MissionChangeSteps(1, MissionStep::Achieve, true)), Home, 0x64000060, "i i=3 b"},
      {ASK(MissionGetReward(1, true)), Home, 0x64000061, "i b"},

      {ASK(GetTribeMailList(1)), Game, 0x640000b6, "i"},
      {ASK(ReadMail(1, true)), Home, 0x640000b7, "i b"},
      {ASK(SendChatMessage(MessageType::Personal, 2, "a-b")), Game, 0x640000c4, "i=3 i s=a?b"},
      {ASK(AddFriend(1)), Game, 0x640000c6, "i"},
      {ASK(RemoveFriend(1)), Game, 0x640000c7, "i"},
      {ASK(GetFriendList()), Game, 0x640000c8, ""},
      {ASK(GetFansList()), Game, 0x640000c9, ""},
      {ASK(SendFriendGift(1)), Game, 0x6400012d, "i"},
      {ASK(GetFansGift(1)), Game, 0x6400012e, "i"},
      {ASK(SearchTribeInstsByName(true, "a-b", 3)), Game, 0x640000e5, "b s=a-b i"},
      {ASK(SyncSNSTime(FriendListType::SNS)), Home, 0x640000eb, "i=3"},
      {ASK(GetShareInstByID(1)), Game, 0x640000e9, "i"},
      {ASK(GetWorldShareInstList(ShareType::PortCarrier)), Game, 0x640000e8, "i=6"},
      {ASK(TryFinishShareInst(1, true)), Game, 0x640000e7, "i b"},
      {ASK(BoxInstHelpMe(true, 2, false)), Game, 0x640000dd, "b i b=0"},
      {ASK(TaskInstHelpMe(true, 2, false)), Game, 0x640000de, "b i b=0"},
      {ASK(CreateGroup(GroupType::Basic, 2, "a-b")), Game, 0x6400010e, "i i s=a-b"},
      {ASK(GetGroupInst(1, true)), Game, 0x64000110, "i b"},
      {ASK(JoinGroupInst(1, 2)), Game, 0x6400010f, "i i"},
      {ASK(QuitGroupInst(1)), Game, 0x64000112, "i"},
      {ASK(GetGroupInstList()), Game, 0x64000111, ""},

      {ASK(GetActivitiesByType(ActivityType::World, true)), Home, 0x640000bc, "i b"},
      {ASK(GetLastActivityInst(ActivityType::World, ActivityState::Finished, 3)), Game, 0x640000ec, "i i=9 i"},
      {ASK(GetActivityInst(1)), Home, 0x640000d8, "i"},
      {ASK(FinishActivity(1)), Game, 0x640000d9, "i"},
      {ASK(GetFriendsActivities(1)), Game, 0x640000da, "i"},
      {ASK(GetLastPlayerInstByTribe(1, ActivityType::BossTask)), Game, 0x640000e2, "i i"},
      {ASK(CreateNewPlayer(1)), Home, 0x640000bd, "i"},
      {ASK(DoPlayerAction(1, PlayerAction::Death, 3)), Home, 0x640000be, "i i i"},
      {ASK(DoBreakEgg(1, true, false)), Home, 0x640000c2, "i b b=0"},
      {ASK(DoBreakEgg2(1, true, false)), Home, 80003, "i b b=0"},
      {ASK(DoBreakEgg3(1, true, false)), Home, 80004, "i b b=0"},
      {ASK(StartFishing(1, true)), Game, 0x640000ca, "i b"},
  };
  // Each request is made twice, at home and away. The first run proves id and bytes, the second
  // the guard.
  for (const auto& [submit, guard, id, fields] : requests) {
    // Names the request when a check fails, as the lines of the table are all checked in the same
    // place.
    SCOPED_TRACE(NetProtocol(static_cast<int>(id)).Name());
    is_at_home = true;
    Exchange(submit, "");
    EXPECT_EQ(asked.at(0).Id, id);
    // Compares whole payloads, so a missing, extra or wider field fails as well as a wrong value.
    EXPECT_EQ(asked.at(0).Bytes, Example().Fields(1, fields).Bytes());
    is_at_home = false;
    Exchange(submit, "");
    // Away from home a Home request must not arrive, and then the first id is that of the pause
    // event. The check works both ways: a Game request that is held back fails as well.
    EXPECT_EQ(asked.at(0).Id == id, guard == Game);
  }
}

// Records, each with its id
const std::string Granary = " i=71 i=101 i=7 i i=1 i i=3 i i i i b d d d i f i f=-1 i L L L i i f f d i L ";
const std::string Hero =
    " i=75 i=901 i=7 i=1 i s=Ana i i i i f i i i d d b=0 d b=0 d f i i f f f f f f f f f f f f i i f=-1 i f=0 L L L L "
    "L L ";
const std::string FirstTask = " i=80 i=1000 i=7 i i i d i d i d d i i i i f=-1 i i i i i i d i=0 L ";
const std::string Parcel = " i=82 i=1 i=7 i i i=1 i i i i=80 d i f=0 f L L i f ";
const std::string Isle = " i=85 i=1 i=7 i=2 i i i d f=0 L L i i f=0 ";
const std::string Rival = " i=8 i=1 i=8 i i i i=0 i s i i i i i i b i i i d i d d i d i i d L L L b=0 ";
// The same fields as Rival, broken off after the twelfth; the replay of a battle brings the other
// tribe in this shorter form.
const std::string RivalInShort = " i=8 i=1 i=8 i i i i=0 i s i i i ";
const std::string Plea = " i=88 i=1 i=8 i=6 i=1 d i i i f=600 f=600 b s L L ";
const std::string Hunt = " i=89 i=1 i=7 i=1 i=0 d i i i b d i f=0 f i i L L ";
// The i=89 is the id of Hunt, which ties this player to that activity.
const std::string Hunter = " i=90 i=1 i=7 i i i=89 s i i b i d d b ";
// The type is a parameter because it changes what the client reports: with the same reply, type 5
// passes on the avatars and type 2 an empty list.
std::string Battle(int type) {
  return " i=79 i=1 i=7 i i i=8 d f b i i=" + std::to_string(type) + " b=0 s s i i d b=0 L L L L ";
}
// The product is the second field and the count the seventh. The zeros are written out because a
// bare letter would put the number of its place there.
std::string Reward(int product, int count) {
  return FormatText(" i=0 i={0} i=0 i i i=0 i={1} i b=0 b=0 ", product, count);
}
// The leading 1 is the length of the list. Where a reply is read properly, this shows up in the
// events as [4x50].
const std::string Gold50 = " i=1" + Reward(4, 50);  // a list

struct ReplyCase {
  std::function<PendingRequest()> Submit;
  std::string Fields;
  std::string Events;
  // The default is the balance that Check sets before each case, so a case without this number
  // also claims that the diamonds are left alone.
  int Diamonds = 12;  // afterwards
};

// Runs tables of replies. Only the diamonds are reset between cases; records and other numbers
// carry over, so later cases and the checks after a table may depend on earlier lines and their
// order.
class RepliesOnTheWire : public OnTheWire {
 protected:
  void Check(const std::vector<ReplyCase>& cases) {
    // These two are watched in each table, so a warning or a show of rewards that a case doesn't
    // list makes it fail.
    WatchAll(Net::OnWarning, Net::OnRewards);
    for (const auto& [submit, fields, events, diamonds] : cases) {
      tribe.Diamond = 12;
      const std::string raised = Exchange(submit, fields);
      // Comes after the exchange because the name is looked up from the id that the server has
      // received.
      SCOPED_TRACE(std::string(NetProtocol(static_cast<int>(asked.at(0).Id)).Name()) + ": " + fields);
      EXPECT_EQ(raised, events);
      EXPECT_EQ(tribe.Diamond, diamonds);
    }
  }
};

TEST_F(RepliesOnTheWire, OfBuildings) {
  WatchAll(Net::OnBuildingStartUpgradeData, Net::OnBuildStepEnded, Net::OnBuildingFinishUpgradeData,
           Net::OnCreateNewBuildingData, Net::OnAddNewTribeData, Net::OnBuildingChangeFighterData,
           Net::OnProductMadeNow, BuildingInst::OnBuldingInstAddQueueNum, BuildingInst::OnBuldingInstFinishProduce,
           Net::OnBuildingFinishProduceData, Net::OnGatherBuildingStorageData, Net::OnFinishOrderData,
           Net::OnRecycleStorageData, Net::OnSellProductData, Net::OnGatherThroneRewardsData, Net::OnRefreshMarketData);
  // A balance in the reply is taken over if it is there and not negative: i=30 makes 12 into 30,
  // while i=-1 or a reply that ends early leaves 12. Where the request says whether diamonds are
  // spent, the balance counts only if they are: RemoveOrderByID(5, true) gives 30, with false it
  // stays 12. CreateBuilding answers without a flag, and a building with id 0 means that none was
  // made.
  Check({
      {ASK(BuildingUpgradeNow(71)), "b" + Granary + "i=30 i i i", "(#71 1)(71)", 30},
      {ASK(BuildingUpgradeNow(71)), "b" + Granary + "i=-1 i i i", "(#71 1)(71)"},
      {ASK(BuildingUpgradeNow(71)), "b" + Granary, "(#71 1)(71)"},
      {ASK(BuildingUpgradeNow(71)), "b=0", "(" + Texts::Get("UpgradeFailed") + ")(#71 0)"},
      {ASK(BuildingUpgradeFinNow(71)), "b" + Granary + "i=30 i=40", "(#71)", 30},
      {ASK(CreateBuilding(7, 101, true)), Granary + Hero + "i=31 i=41 i", "(#71)", 31},
      {ASK(CreateBuilding(7, 101, true)), "i=0", ""},
      {ASK(CreateChildTribe(7, 2)), Rival, "(7 #8)"},
      {ASK(BuildingChangeFrighter(71, 75)), "b", "(71 75)"},
      {ASK(FactorNow(71, 9)), "b i=3001 i", "([3001x1])(3001)"},
      {ASK(FactorNow(71, 9)), "b=0 i=3001", "(还差谷子6)"},
      {ASK(FactorNow(71, 9)), "b=0 i=1", "(资源不足)"},
      {ASK(BuildingAddProductSlot(71, 3001, true)), "b b=0" + Granary, "(#71 3001 0)"},
      {ASK(BuildingFinishWork(71, true, false)), "b i=1 i=3001 i=2" + Granary + "i=30", "(#71 3001 2)(71 1 1)", 30},
      {ASK(BuildingFinishWork(71, false, true)), "b L" + Granary + "i=30", "(71 0 1)"},
      {ASK(BuildingFinishWork(5, true, true)), "b L" + Granary + "i=30", "(5 1 1)"},
      {ASK(GatherStorage2Tribe(71, ProductStacks({{5, 9}}))), "i=0 f", "(71 [5x9])"},
      {ASK(RemoveOrderByID(5, true)), "b i=30", "", 30},
      {ASK(RemoveOrderByID(5, false)), "b i=30", ""},
      {ASK(FinishOrder(5, true, 0)), "b" + Gold50, "(5 1 [4x50])"},
      {ASK(RecycleStorage(71, 9, 1)), "b" + Gold50, "(71 9 1 [4x50])"},
      {ASK(SellProduct(9, 3, false)), "b" + Gold50, "(9 3 1 [4x50])"},
      {ASK(GatherThroneRewards(81)), Gold50 + "d=46000", "([4x50])(81 1)"},
      {ASK(GatherThroneRewards(81)), "L", "(81 0)"},
      {ASK(RefreshMarket(71, true, false)), "b L", "(71)"},
  });
  // Set to 40 by BuildingUpgradeFinNow and then to 41 by CreateBuilding, which both send this
  // number right after the balance.
  EXPECT_EQ(tribe.ReturnDiamonds, 41);

  // The building is there because the replies above have stored it, so this part can't be moved
  // before the table.
  BuildingInst& building = *BuildingInfo::GetInst(71);
  Exchange(ASK(BuildingTryMine(71)), "b d=46090");
  EXPECT_EQ(building.StartWorkTimeOA, 46090);
  // Puts the building into a state with a remaining time, which the next two replies are about.
  building.State = BuildingInstState::InBuild;
  // The first number tells whether the time after it counts: i=1 f=7 sets 7 seconds, and i=0 f=9
  // afterwards must not make them 9.
  Exchange(ASK(GatherStorage2Tribe(71, {})), "i=1 f=7");
  Exchange(ASK(GatherStorage2Tribe(71, {})), "i=0 f=9");
  // The clock may move on between the reply and this line, hence the small tolerance.
  EXPECT_NEAR(building.RemainTime(), 7, 0.01);
}

TEST_F(RepliesOnTheWire, OfTheStore) {
  WatchAll(Net::OnGetGiftCardData, Net::OnGetCheckInGiftData, Net::OnGetMonthlyCardDiamondData, Net::OnRewardVideoDue,
           Net::OnSendPurchaseOrderCompleteData, TribeInst::OnTribeNameChange);
  // A grade other than the 11 pushed at the end, so that taking it over can be told from having
  // had it.
  tribe.Grade = 10;
  tribe.ReturnDiamonds = 20;
  // Product 1 is diamonds: a reward of 1x5 makes 12 into 17, and the monthly card's 1x120 makes it
  // 132. BuyPowerByDiamonds takes its numbers even after b=0, unlike BuyPowerByAD, where b=0 ends
  // the matter.
  Check({
      {ASK(GetReturnRewards()), "i=15", "([1x15])", 27},
      {ASK(GetReturnRewards()), "i=0", ""},
      {ASK(TribeUseGiftCard(7, "a")), "i=2" + Reward(1, 5) + Reward(5, 9) + "d=46100", "([1x5,5x9])([1x5,5x9])", 17},
      {ASK(DoCheckIn()), "i=6" + Gold50, "([4x50])([4x50] 6)"},
      {ASK(GetADReward(0)), "b i=2 i=1 i=5 i=4 i=9", "([1x5,4x9])", 17},
      {ASK(GetMonthlyCardDiamonds()), "b d=46091", "([1x120])(1)", 132},
      {ASK(GetMonthlyCardDiamonds()), "b=0", "(0)"},
      {ASK(BuyGoodsCode3(7, "a")), "b", "()"},
      {ASK(TribeNameChange(7, "a")), "b s=b", "(#7)"},
      {ASK(BuyPowerByDiamonds()), "b=0 i=70 i=2 i=30", "", 30},
      {ASK(BuyPowerByAD()), "b=0", ""},
      {ASK(GetFeedCount()), "i i i d", ""},
      {ASK(GetAdCount()), "i i i i d d=46200", ""},
  });
  // Both come from the reply to BuyPowerByDiamonds. This has to be checked before
  // RefreshTribePower below, which overwrites the power with 1.
  EXPECT_EQ(std::pair(tribe.Power, tribe.BuyPowerCountToday), std::pair(70, 2));
  // The reply was all bare letters, so the fields must hold 1, 2, 3 and 4 in just this order.
  ExpectNumbers(1, tribe.OrderFinishCountToday2, tribe.FeedCount, tribe.FeedAdCount, tribe.LastFinishOrderTimeOA2);
  ExpectNumbers(1, AccountInfo::SeeADCount, AccountInfo::SeeADCount2, AccountInfo::SeeADMax, AccountInfo::SeeADMax2);
  EXPECT_EQ(AccountInfo::ADVipDate.ToOA(), 46200);
  Exchange(ASK(RefreshTribePower(7)), "i d");
  ExpectNumbers(1, tribe.Power, tribe.LastUpdatePowerTimeOA);

  // The same order for two tribes: for tribe 8 the event has no goods, for the player's own tribe
  // 7 it brings 60 diamonds.
  EXPECT_EQ(Push(0x640000a5, "i=3 i=8 s=d60 b"), "(3 d60 none)");
  EXPECT_EQ(Push(0x640000a5, "i=3 i=7 s=d60 b"), "(3 d60 1x60)");
  // In battle the new grade and experience must be ignored. That case comes first, since
  // afterwards the values are taken over and would stay.
  for (const bool is_in_battle : {true, false}) {
    Requests::IsInBattle = [is_in_battle] { return is_in_battle; };
    Push(0x64000023, "i=7 i=11 i=33");
    EXPECT_EQ(tribe.Grade == 11 && tribe.Exp == 33, !is_in_battle);
  }
}

TEST_F(RepliesOnTheWire, OfBattles) {
  WatchAll(Net::OnCreateCombatInstData, Net::OnFinishCombatData, Net::OnGetPlayerActionData, Net::OnGetRankListData,
           Net::OnGetRankByTribeData, Net::OnGetTribeStarAndRankData, Net::OnCheckTribePKValiabelData,
           Net::OnGetCombatReplayDatas, Net::OnReduceCombatPointData, Net::OnGetPKTribeListData, Net::OnAttackEnded,
           Net::OnGetActivityInstData);
  // One building and one avatar, each as a list with its length in front, in the order in which
  // the replies about battles carry them.
  const std::string islanders = "i=1" + Granary + "i=1" + Hero;
  // A battle with id 0 is a refusal, and the number after it picks the message: 2 has its own,
  // while 0 and the unknown 77 share another. In CombatInstFin the lists may hold records with id
  // 0, which stand for nothing and are followed by no further fields: i=2 i=0 and FirstTask are
  // two tasks of which one exists. The hunt it brings is reported before the end of the battle.
  Check({
      {ASK(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), Battle(2) + Rival + islanders, "(#79 #8 [])"},
      {ASK(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), Battle(5) + Rival + islanders, "(#79 #8 [#75])"},
      {ASK(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), "i=0 i=2",
       "(" + Texts::Get("InPKCD") + ")(none none [])"},
      {ASK(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), "i=0 i=0",
       "(" + Texts::Get("BattleNotStarted") + ")(none none [])"},
      {ASK(CombatInstCreate(CombatType::PK, 7, 8, 0, false)), "i=0 i=77",
       "(" + Texts::Get("BattleNotStarted") + ")(none none [])"},
      {ASK(CombatInstFin(79, 0, false, 0, 0)),
       "i=79 f=9 b i=3 i=4" + Gold50 + "i=2 i=0" + FirstTask + "i=2" + Isle + "i=0" + Hunt, "(#89)(79 [4x50])"},
      {ASK(ActionInstCreate(1, 2, ActionType::HeroRespawn, 5, 6, 7, 8, 3, 10, 11, 12, 9)), "b", "(6 5)"},
      {ASK(ActionInstCreate(1, 2, ActionType::UseSkill, 5, 6, 7, 8, 3, 10, 11, 12, 9)), "b", ""},
      {ASK(GetTribeInstIdListByRank(TribeRankType::Island, 9)), "i=1 i s i i i", "(4 [2/3/4/5/6])"},
      {ASK(GetTribeInstIdListByRank(TribeRankType::Island, 9)), "L", ""},
      {ASK(GetTribeInstCurRankByStar(TribeRankType::PK, 1)), "i=7 i=2 i=33", "(7 33 2)"},
      {ASK(GetTribeStarAndRank(7)), "i=40 i=50", "(7 40 50)"},
      {ASK(CheckTribePKValidate(85, 8)), "b", "(85 8 1)"},
      {ASK(ReduceCombatPoint(79, 5)), "i=44", "(79 44)"},
      {ASK(ReduceCombatPoint(79, 5)), "", ""},
      {ASK(GetRandomPKTribes(5, 5, 5)), "L", ""},
      {ASK(GetCombatRelayDatas(79)),
       Battle(5) + "i=0" + RivalInShort + islanders + "i=1 i=104 i i=7 i i i=79 f i i i i i f f f",
       "(79 none #8 [#104])"},
      {ASK(GetCombatRelayDatas(79)), "i=0", "(0 none none [])"},
  });
  EXPECT_EQ(Push(0x640000b0, Rival), "()");
}

TEST_F(RepliesOnTheWire, OfAvatars) {
  WatchAll(Net::OnRecruitAvatarInstData, Net::OnAvatarStartUpgradeData, Net::OnAvatarInstFinishUpgradeData,
           Net::OnAvatarInstStartEvolutionData, Net::OnAvatarInstFinishEvolutionData, Net::OnAvatarInstPlusStarData,
           Net::OnAvatarChangeSkillData, Net::OnUseWarriorItemData, Net::OnAddAvatarToPositionData, Net::OnRandomAtt);
  // Where the reply brings the avatar, the event names him and not the id asked for: asked about
  // 5, AvatarStartUp reports #75. Without a record in the reply he is looked up by the id asked
  // for, so AvatarFinishEvolutionNow(5, true) reports none. FeedAvatarByProduct ends with a list
  // of pairs, here 25 with 3 and 5 with 6; the second has no name to show, so the text goes on
  // with +6 alone.
  Check({
      {ASK(CreateRole(901, 7, 1, "a")), Hero, "(1 #75)"},
      {ASK(RecruitAvatarInst(901, true)), "i=0", "(0 none)"},
      {ASK(AvatarStartUp(5, false)), "b" + Hero + "i=30 i=40", "(#75 0 1)", 30},
      {ASK(AvatarUpFinNow(75, true)), "b i=30 i=40", "(1 #75 1)", 30},
      {ASK(AvatarUpFinNow(75, false)), "b i=30 i=50", "(1 #75 0)"},
      {ASK(AvatarInstStartEvolution(5, true)), "b" + Hero, "(75 1)"},
      {ASK(AvatarInstStartEvolution(5, true)), "b=0", "(5 0)"},
      {ASK(AvatarFinishEvolutionNow(5, true)), "b i=30", "(1 none 1)", 30},
      {ASK(AvatarFinishEvolutionNow(75, false)), "b i=30", "(1 #75 0)"},
      {ASK(AvatarInstPlusStar(75)), "b=0", "(none 0)"},
      {ASK(AvatarChangeSkill(75, 2, 9012)), "b", "(75 9012 1)"},
      {ASK(UseWarriorItem(75, 2, false, 9)), "i=44", "(75 2 44)"},
      {ASK(AvatarInstChangePosition(1, 75, 3)), "i=78 i i=7 i i i i i", "(1 75 3 #78)"},
      {ASK(FeedAvatarByProduct(75, 1)), "b" + Hero + "i=2 i=25 i=3 i=5 i=6", "(Ana 获得 破甲 +3， +6)(#75)"},
      {ASK(FeedAvatarByProduct(75, 1)), "b=0", "(洗练失败)"},
      {ASK(EquipUp2(75, 0)), "b", ""},  // he has one piece only
      {ASK(EquipUp2(75, 0)), "b=0", "([ffffff]装备升级失败[-])"},
      {ASK(AddAllAvatarPower(7, true)), "b i=2 i=5 i=11 f i=75 i=22 f", ""},
  });
  // From AvatarUpFinNow(75, true). The same request with false brought 50 later, which must not be
  // taken.
  EXPECT_EQ(tribe.ReturnDiamonds, 40);
  // The list of AddAllAvatarPower gives 11 to avatar 5 and 22 to avatar 75; an entry for somebody
  // unknown must not shift the reading of the next.
  EXPECT_EQ(AvatarInfo::GetInst(75)->Power, 22);
  EXPECT_NE(tribe.MasterInstID, 75);  // it had a chief

  // A fresh warrior with a piece in slot 5, since Ana is too poorly equipped for the checks of the
  // slots.
  AvatarInst& warrior = *AvatarInfo::GenerateAvatarInst(100500, 7, 1, "", true, false);
  EquipInst& piece = *warrior.PieceInSlot(5);
  const int row = piece.ProtoID;
  piece.Grade = 99;
  // Slots -1 and 6 must leave this piece alone, while 5 counts twice: from 99 the grade goes to
  // 100 and 101, and on the way the piece moves to the next row once. The lambda is written out
  // because ASK can't capture warrior and slot.
  for (const int slot : {-1, 5, 6, 5}) Exchange([&] { return Net::SubmitEquipUp2(warrior.ID, slot); }, "b");
  EXPECT_EQ(std::pair(piece.Grade, piece.ProtoID), std::pair(101, row + 1));
}

TEST_F(RepliesOnTheWire, OfTheSeaMap) {
  WatchAll(Net::OnFinshTaskInstData, Net::OnSkipTaskLevelData, Net::OnRefreshTribePowerData,
           Net::OnTaskBoatGoForwardData, Net::OnSearchIslandTribeData, Net::OnGatherTotalIslandTributeData,
           Net::OnBoxInstGetRewardData, Net::OnStartPortEventData, Net::OnGoPortEventData, Net::OnAchievePortEventData,
           Net::OnFinishPortEventData);
  // SkipTaskLevel brings one list of rewards for each level, here three, and the empty one in the
  // middle is left out of the event. Its first number is the power: 44 is taken over and reported
  // as (#7), -1 means no change and raises nothing. A reply without a task ends silently.
  // StartPortEvent names the task from the reply, 80, when it succeeds, but the task asked for, 5,
  // when it is refused, and then the balance of 30 is not taken either.
  Check({
      {ASK(TaskInstFin(7, 1000, 3, 0)), FirstTask + "L", "(#80 [])"},
      {ASK(SkipTaskLevel(80, 3, false)), "b i=44 i=3" + Gold50 + "L" + Gold50 + FirstTask,
       "(#7)(#80 3 [[4x50],[4x50]])"},
      {ASK(SkipTaskLevel(80, 3, false)), "b i=-1 L" + FirstTask, "(#80 0 [])"},
      {ASK(SkipTaskLevel(80, 3, false)), "b", ""},
      {ASK(TaskInstForwardBoat(80, true)), "b" + Isle + Parcel + "i=1 i=0", "(#80 #85 #82)"},
      {ASK(TaskInstForwardBoat(80, true)), "b i=0" + Parcel + "L", "(#80 none #82)"},
      {ASK(TaskInstForwardBoat(5, true)), "b" + Isle + Parcel + "L", ""},
      {ASK(SearchIslandInstPkTribe(5, true)), Rival + Isle + "i=30", "(85 #8)", 30},
      {ASK(GatherTotalIslandRes(4)), "i=60 i=1" + Isle, "(4 60)"},
      {ASK(GetBoxInstRewards(82, true)), Gold50, "(82 [4x50])"},
      {ASK(StartPortEvent(5, 6, true)), "b" + FirstTask + "i=1" + FirstTask + "i=30", "(80 6 1)", 30},
      {ASK(StartPortEvent(5, 6, true)), "b=0 i=9 L i=30", "(5 6 0)"},
      {ASK(GoPortEvent(7, 80, 82, true)), "b f=9" + Gold50 + "i=1" + Parcel, "([4x50])(80 82 1 [4x50])"},
      {ASK(GoPortEvent(7, 80, 82, true)), "b=0 f=9", "(80 82 0 [])"},
      {ASK(TryAchievePortEvent(80, true)), "b i=30", "(80 1 1)", 30},
      {ASK(TryAchievePortEvent(80, false)), "b i=30", "(80 1 0)"},
      {ASK(TryFinishPortEvent(5)), "b" + Gold50 + FirstTask, "([4x50])(80 1 [4x50])"},
      {ASK(TryFinishPortEvent(5)), "b L i=0", "(0 1 [])"},
  });
  // The later reply with -1 must not have replaced the 44.
  EXPECT_EQ(tribe.Power, 44);
}

TEST_F(RepliesOnTheWire, OfOtherPlayers) {
  WatchAll(Net::OnReadMailData, Net::OnAddOrUnFriendResult, Net::OnBoxInstDoHelpMe, Net::OnTaskHelpMeData,
           Net::OnTryFinishShareInstData, Net::OnCreateNewPlayerData, Net::OnPlayerActionData,
           Net::OnFinishActivityData, Net::OnDoBreakEggData, Net::OnGetPushActivityData, Net::OnGetPushMessageData,
           Net::OnJoinGroupInstData, Net::OnQuitGroupInstData);
  // Answers that look alike are treated differently. A refused BoxInstHelpMe raises (82 0), a
  // refused TaskInstHelpMe nothing, and only the former takes over the balance. RemoveFriend
  // raises an event for kind 1 and none for kind 2. The rewards of ReadMail are added, so 12
  // becomes 17, though only its own event shows them. QuitGroupInst is asked with the member's
  // number 7 and finds group 101 through the JoinGroupInst before it.
  Check({
      {ASK(ReadMail(91, true)), "i=1" + Reward(1, 5), "(91 1 [1x5])", 17},
      {ASK(AddFriend(5)), "i=86 i=8 i=7 i i d s i d", "(#86 8 1 1)"},
      {ASK(RemoveFriend(5)), "b i=2 i=8", ""},
      {ASK(RemoveFriend(5)), "b i=1 i=8", "(none 8 1 0)"},
      {ASK(BoxInstHelpMe(false, 82, true)), "b" + Plea + "i=30", "(82 1)", 30},
      {ASK(BoxInstHelpMe(true, 82, false)), "b i=0 i=30", "(82 1)"},
      {ASK(BoxInstHelpMe(true, 82, false)), "b=0", "(82 0)"},
      {ASK(TaskInstHelpMe(true, 80, true)), "b" + Plea + "i=30", "(80 1)"},
      {ASK(TaskInstHelpMe(true, 80, true)), "b=0", ""},
      {ASK(TryFinishShareInst(5, false)), "b" + Gold50, "([4x50])(5 1)"},
      {ASK(CreateNewPlayer(89)), Hunter + Rival, "(89 #90)"},
      {ASK(DoPlayerAction(89, PlayerAction::Respawn, 1)), "b", "(89 3 1)"},
      {ASK(FinishActivity(5)), "b" + Hunt + Gold50, "(#89 1 [4x50])"},
      {ASK(FinishActivity(89)), "b=0", "(#89 0 [])"},
      {ASK(DoBreakEgg2(61, true, true)), Gold50 + "i=3 f=0 f=0", "(61 1 [4x50] 10)"},
      {ASK(DoBreakEgg(61, true, true)), "L i=4 f f", ""},
      {ASK(JoinGroupInst(5, 7)), "b i=101 i i=7 i i s i d L i=102 i i=7 i i i=101 d", "(101 7)"},
      {ASK(QuitGroupInst(7)), "b", "(101 7)"},
  });
  // From DoBreakEgg2. The 4 in the other reply came with an empty list of rewards and is ignored.
  EXPECT_EQ(tribe.FreeBombCountToday, 3);
  // Both the box and the task now hold 88, the id of Plea, as the share that asks for help with
  // them.
  EXPECT_EQ(std::pair(BoxInfo::GetInst(82)->BindTargetID, TaskInfo::GetInst(80)->BindTribeInstID), std::pair(88, 88));

  // The hunt was stored by the table above. The push names it, what is left of it, and one blow of
  // 25 by Bo of tribe 8, which waits in the activity until it is shown.
  EXPECT_EQ(Push(0x640000bb, "i=89 i=500 i=1 i=8 s=Bo i=1 i=25"), "(#89 500)");
  const ActivityInst& hunt = *ActivityInfo::GetInst(89);
  const ActivityInst::SyncData& blow = hunt.WaitToSyncActions.at(0);
  EXPECT_EQ(std::tuple(hunt.TargetTribeInstID, blow.TribeInstID, blow.Name, blow.Value), std::tuple(8, 8, "Bo", 25));
  // The fourth field is the kind of message: 1 is reported as its bare text, 2 as a record.
  EXPECT_EQ(Push(0x640000c5, "i=103 i i=8 i=1 i d i s s s=Storm i i"), "(Storm)");
  EXPECT_EQ(Push(0x640000c5, "i=104 i i=8 i=2 i d i s s s=Hello i i"), "(#104)");
  // The name comes from another player, so its markup has to be escaped, or [ff0000] would colour
  // the notice instead of being shown.
  EXPECT_EQ(Push(0x640000cd, "i=105 i=7 i=8 i i d s=[ff0000]Bo i d"),
            "(" + FormatText(Texts::Get("NewFans"), EscapeMarkup("[ff0000]Bo")) + ")");
}

// An answer of which nothing is read may well say 0 for "no error".
TEST_F(OnTheWire, AZeroThatMeansNothingIsNoRefusal) {
  int refused = 0;
  Listen(Requests::OnRequestFailed, [&refused] { ++refused; });
  // The first entry names its type because the element type of the list can't be deduced from
  // entries in braces. These requests are heard only for having arrived, so the zero in the answer
  // must not be taken for a refusal.
  for (const std::function<PendingRequest()>& submit :
       {std::function<PendingRequest()>(ASK(BuildingChangeState(71, BuildingInstState::Idle))),
        {ASK(GetPopGradeRewards(7, 2))},
        {ASK(GetCombatInstDefenceRewards(79))},
        {ASK(EquipUp(76, true, false))},
        {ASK(EquipEvolution(76, true))},
        {ASK(UpAvatarInstUpgradeSkill(75, 1, true))},
        {ASK(GetFansGift(8))}}) {
    Exchange(submit, "i=0");
    // Reads the count and sets it back to 0, so that one refusal doesn't fail the requests after
    // it.
    EXPECT_EQ(std::exchange(refused, 0), 0) << NetProtocol(static_cast<int>(asked.at(0).Id)).Name();
  }
}

TEST_F(OnTheWire, AFanIsThereOnceUntilHeLeaves) {
  // Lists each fan by number and name, so a fan who is kept twice appears twice in the text.
  const auto fans = [this] {
    std::string ids;
    for (const FansInst* each : tribe.FansInstList()) ids += FormatText("{0} {1};", each->ProtoID, each->TheName);
    return ids;
  };
  const std::string bo = " i=8 i=7 i i d s=Bo i d d", cy = " i=9 i=7 i i d s=Cy i d d";
  // An empty list to begin with, so that whatever fans the tribe came with don't count.
  Push(0x640000c9, "L");
  Push(0x640000cd, "i=105 i=7 i=8 i i d s=Bo i d");  // all that a server may tell of him
  EXPECT_EQ(fans(), "8 Bo;");
  // The notice has a new id, 106, but is about the same tribe 8. The fan must be recognized by his
  // tribe and not by the id of the record, or he would be listed twice.
  Push(0x640000cd, "i=106 i=7 i=8 i i d s=Bo i d");  // he had left meanwhile
  EXPECT_EQ(fans(), "8 Bo;");
  // Bo comes under a third id, 107, and still stays one entry. A full list also decides who has
  // left: the next one names only Cy, so Bo has to go.
  Push(0x640000c9, "i=2 i=107" + bo + " i=108" + cy);
  EXPECT_EQ(fans(), "8 Bo;9 Cy;");
  Push(0x640000c9, "i=1 i=108" + cy);
  EXPECT_EQ(fans(), "9 Cy;");
  Push(0x640000c9, "L");
  EXPECT_EQ(fans(), "");
}

TEST_F(OnTheWire, WorldSharesAreGoodForHalfAMinute) {
  const auto ask = ASK(GetWorldShareInstList(ShareType::PortCarrier));
  // Nothing has been asked for yet, so there is no list that could be valid.
  EXPECT_FALSE(Net::CheckWorldShareListValid(ShareType::PortCarrier));
  Exchange(ask, "i=1" + Plea);
  // One second before the list runs out, so it is still good.
  Clock::Set(Clock::LocalNow().AddSeconds(29));
  Exchange(ask, "L");  // leaves list and time
  EXPECT_TRUE(Net::CheckWorldShareListValid(ShareType::PortCarrier));
  // The validity is kept for each type of share separately; asking for one says nothing about
  // another.
  EXPECT_FALSE(Net::CheckWorldShareListValid(ShareType::IslandExplorer));
  // Now 30.5 seconds have passed since the list came. Had the empty answer at 29 seconds renewed
  // the time, the list would still count as valid here.
  Clock::Set(Clock::LocalNow().AddSeconds(1.5));
  EXPECT_FALSE(Net::CheckWorldShareListValid(ShareType::PortCarrier));
  // A list that has run out is still kept and can be shown; only the check for validity tells that
  // it is old.
  EXPECT_EQ(Net::GetWorldShareInstList(ShareType::PortCarrier).size(), 1u);
}

TEST_F(OnTheWire, OnlyTheRightServerAndARealAnswerAreHeard) {
  WatchAll(Net::OnGetTribeInstData, Net::OnMakeNewItemData);
  // The same bytes are pushed twice and only the sender differs, so the silence here is due to the
  // login server and not to the fields.
  EXPECT_EQ(Push(0x64000003, Rival, Requests::Server::Login), "");
  EXPECT_EQ(Push(0x64000003, Rival), "(#8 0)");
  EXPECT_EQ(Push(0x640000f6, "b"), "");  // nobody asked to make anything
  AccountInfo::CacheAccountInfo("anna", "secret");
  // An answer without any fields must leave the account as it was, rather than fill it with empty
  // values.
  Push(0x65000003, "", Requests::Server::Login);
  EXPECT_EQ(AccountInfo::CacheName, "anna");
}

#undef ASK

}  // namespace
