/*
 * Plays scenes against the servers of a sandbox, and checks their replies and the messages that
 * they push. The game's own client sends through the Submit functions, and WaitUntil has to
 * dispatch the packets that come back. DirectClient is a second player: its Send returns the
 * answer as a raw packet, which the test reads itself. In a scene with two players, the first
 * founds a tribe, the second acts, and WaitUntil runs until the push has changed the first
 * player's records. The last test checks the faults that the sandbox can produce.
 */
#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <stdexcept>
#include <thread>

#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/social/FriendInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/messages/LoginMessages.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordWire.h"
#include "tests/net/protocol/ClientWithSandbox.h"

namespace {

// Sends the client's requests to the servers of a sandbox.
class SandboxTest : public ClientWithSandbox, public Listener {
 protected:
  SandboxTest() {
    Listen(Requests::OnError, [this](DBRetType code, NetProtocol) { error = code; });
  }

  // Handles packets until the condition is true. Returns false if that takes longer than about 20 seconds.
  static bool WaitUntil(const std::function<bool()>& condition) {
    // Each pass handles packets first and then checks, so packets that are already waiting count
    // even on the first pass. 20,000 passes with a sleep of 1 millisecond give the 20 seconds,
    // plus the time that the handling takes.
    for (int tries = 0; tries < 20'000; ++tries) {
      Requests::Dispatch();
      if (condition()) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
  }
  // Handles packets until the event is raised. Returns false if that takes longer than about 20 seconds.
  template <class... Arguments>
  static bool WaitUntil(Event<Arguments...>& event) {
    // The listener exists only during this call, so an event that was raised earlier does not
    // count. A reply is not missed between a Submit call and this one, because packets are handled
    // in Dispatch and nothing calls it in between.
    bool is_raised = false;
    Listener listener;
    listener.Listen(event, [&](const Arguments&...) { is_raised = true; });
    return WaitUntil([&] { return is_raised; });
  }

  // A failed ASSERT leaves only this function, not the test that calls it. Tests that call
  // FoundTribe therefore wrap it in ASSERT_NO_FATAL_FAILURE.
  void LogIn(const std::string& name) {
    ASSERT_TRUE(Requests::LoginLink.Connect("127.0.0.1", sandbox.LoginPort()));
    ASSERT_TRUE(WaitUntil(Requests::LoginLink.OnConnected));
    LoginMessages::SubmitCreateAccount(name, "secret", "device");
    ASSERT_TRUE(WaitUntil(LoginMessages::OnCreateAccount));
    LoginMessages::SubmitValidateNameAndPassword(name, "secret");
    ASSERT_TRUE(WaitUntil(LoginMessages::OnGetGameServerList));
  }
  // Needs the server and the token that LogIn has obtained. It returns without waiting for the
  // answer about the token, so the caller waits for OnValidateLoginToken.
  void EnterGame() {
    ASSERT_TRUE(NetworkDispatcher::ConnectGameServer(ServerInfo::GameServerCurrent));
    ASSERT_TRUE(WaitUntil(Requests::GameLink.OnConnected));
    TribeMessages::SubmitValidateLoginToken(AccountInfo::Token, /*is_reconnect=*/false, /*get_datas=*/true);
  }
  void FoundTribe(const std::string& name) {  // the name also decides how advanced the tribe is
    LogIn(name);
    EnterGame();
    ASSERT_TRUE(WaitUntil(TribeMessages::OnValidateLoginToken));
    TribeMessages::SubmitCreateTribe(CommonManager::PlayerTribeProtoID, name, /*parent_id=*/0, /*master_id=*/0,
                                     /*default_buildings=*/true);
    ASSERT_TRUE(WaitUntil(TribeMessages::OnCreateTribeInstData));
  }

  DBRetType error;
};

TEST_F(SandboxTest, ANewPlayerGetsATribe) {
  LogIn("anna");
  EnterGame();
  ASSERT_TRUE(WaitUntil(TribeMessages::OnValidateLoginToken));
  // An account without a tribe has the id 0 here, although its token has been checked. MyTribe
  // finds a tribe only after the creation below.
  EXPECT_EQ(AccountInfo::TribeInstID, 0);
  TribeMessages::SubmitCreateTribe(CommonManager::PlayerTribeProtoID, "young", 0, 0, true);
  ASSERT_TRUE(WaitUntil(TribeMessages::OnCreateTribeInstData));

  TribeInst* tribe = AccountInfo::MyTribe();
  ASSERT_TRUE(tribe);
  EXPECT_EQ(tribe->Name, "young");
  EXPECT_TRUE(tribe->TotalDatas);
  EXPECT_GT(tribe->GetHomeGrade(), 0);
  EXPECT_GT(tribe->Money(), 0);
  EXPECT_GT(tribe->Woods(), 0);
  EXPECT_TRUE(tribe->MasterAvatarInst());
  EXPECT_EQ(tribe->AvatarInstList().size(), 3u);
  EXPECT_TRUE(tribe->FindTaskInstByProtoID(CommonManager::FirstTaskProtoID));
}

// A second, simple client beside that of the game. It sends requests to a server directly, and does not change the
// model.
class DirectClient : public QoNetwork::QoNwkObsConnecter, public QoNetwork::QoNwkObsChannel {
 public:
  explicit DirectClient(int port) {
    // The network takes shared pointers, but this object belongs to whoever created it. The empty
    // deleter keeps the network from deleting it.
    const std::shared_ptr<DirectClient> borrowed(this, [](DirectClient*) {});
    m_network.CreateConnecter({"127.0.0.1", port, false, NetworkDefine::GameClient, 0, 0, 0}, borrowed, borrowed,
                              false);
    // Waits until one of the two callbacks has set the promise: to the number of the channel, or
    // to 0 if the connection failed. A promise can be set only once, so each client reports one
    // result.
    m_channel = m_connected.get_future().get();
  }
  void OnConnected(int channel, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                   const std::string&) override {
    m_connected.set_value(channel);
  }
  void OnConnectFailed() override { m_connected.set_value(0); }

  // Writes the values in the order of the arguments, each with the type that the caller gives it.
  // So callers have to choose the types that the server expects: 0.0 is a double, 60.0f a float,
  // 1u unsigned, and std::uint8_t{1} a single byte.
  template <class... Values>
  QoNwkPacket Send(NetProtocol id, const Values&... values) {
    QoNwkPacket request(QoNwkPacket::NPT_REQUEST), answer;
    request.SetPacketID(static_cast<std::uint32_t>(id));
    (request.Write(values), ...);
    m_network.SendSynRequest(m_channel, std::move(request), answer, std::chrono::seconds(20));
    return answer;
  }

 private:
  std::promise<int> m_connected;
  int m_channel = 0;
  // Declared last, so it is destroyed first, while the promise that its callbacks use still
  // exists.
  QoNetwork::QoNetworkManager m_network;
};

// Creates an account and connects it to the game server.
std::unique_ptr<DirectClient> LogInAs(const std::string& account, int login_port) {
  using Id = NetProtocol;
  DirectClient login(login_port);
  login.Send(Id::EVENT_MLS_CREATE_ACCOUNT, account, "secret", "device");
  QoNwkPacket accepted = login.Send(Id::EVENT_MLS_VALIDATE_NAME_AND_PASSWORD, account, "secret", /*platform=*/1u);
  // The reply contains the number of servers (`servers`), and then the fields of each server, beginning with its id.
  // Here the fields of the first server are read: `server` is its id.
  const auto [token, servers, server, name, address, port] =
      accepted.Read<std::string, int, std::uint32_t, std::string, std::string, int>();
  // Created on the heap, because the network got the client's own address; only the pointer moves
  // to the caller.
  auto game = std::make_unique<DirectClient>(port);
  game->Send(Id::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, token, /*version=*/1, /*is_reconnect=*/false, /*get_datas=*/false,
             /*fake_tribe_id=*/0);
  return game;
}

TEST_F(SandboxTest, PushesNewRanksToBothPlayersOfADuel) {
  using Id = NetProtocol;
  ASSERT_NO_FATAL_FAILURE(FoundTribe("young"));
  const int rank = AccountInfo::MyTribe()->CurRank;

  const auto ben = LogInAs("ben", sandbox.LoginPort());
  QoNwkPacket founded = ben->Send(Id::EVENT_MGS_CREATE_TRIBE2, 1, "youngBen", 0, 0, std::uint8_t{1});
  const int bens_tribe = RecordReader(founded).Read<TribeInst>()->ID;
  QoNwkPacket begun = ben->Send(Id::EVENT_MGS_CREATE_COMBATINST, bens_tribe, AccountInfo::TribeInstID, 0.0,
                                int{CombatType::PK}, 0, false);
  // Ben reports a victory, and his opponent must then fall by exactly one place: a larger CurRank
  // is a worse one.
  ben->Send(Id::EVENT_MGS_FINISH_COMBATINST, RecordReader(begun).Read<CombatInst>()->ID, 60.0f, true, 1, 0);
  EXPECT_TRUE(WaitUntil([rank] { return AccountInfo::MyTribe()->CurRank == rank + 1; }));
}

// The player's tribe is Anna's. Ben plays with a second client, becomes a fan of Anna, and sends a gift.
TEST_F(SandboxTest, PushesNewFansAndTheirGifts) {
  using Id = NetProtocol;
  ASSERT_NO_FATAL_FAILURE(FoundTribe("young"));
  const int anna = AccountInfo::TribeInstID;
  const auto ben = LogInAs("ben", sandbox.LoginPort());
  QoNwkPacket founded = ben->Send(Id::EVENT_MGS_CREATE_TRIBE2, 1, "youngBen", 0, 0, std::uint8_t{1});
  const int bens_tribe = RecordReader(founded).Read<TribeInst>()->ID;
  // Checks that Ben is among the fans exactly `times` times. Without a fan there is no record that
  // GetFansInst could return, so `times == 0` is tested first and ends the condition.
  const auto is_fan = [bens_tribe](long times, bool brings_gift) {
    const std::vector<FansInst*> fans = AccountInfo::MyTribe()->FansInstList();
    return std::ranges::count(fans, bens_tribe, &FansInst::ProtoID) == times &&
           (times == 0 || AccountInfo::MyTribe()->GetFansInst(bens_tribe)->CanGetGift() == brings_gift);
  };
  ben->Send(Id::EVENT_MGS_ADD_FRIEND, anna);
  EXPECT_TRUE(WaitUntil([&] { return is_fan(1, false); }));
  EXPECT_EQ(ben->Send(Id::EVENT_MGS_SEND_FRIEND_GIFT, anna).GetPacketResult(), 0u);
  EXPECT_TRUE(WaitUntil([&] { return is_fan(1, true); }));
  AccountInfo::MyTribe()->GetGiftFromFans(bens_tribe);
  // GetGiftFromFans has changed the client's own records, and this request tells the server. Ben
  // uses another connection, so without waiting for the answer his next request could overtake
  // this one.
  const PendingRequest taking = SocialMessages::SubmitGetFansGift(bens_tribe);
  EXPECT_TRUE(WaitUntil([&] { return !taking; }));
  ben->Send(Id::EVENT_MGS_REMOVE_FRIEND, anna);
  EXPECT_TRUE(WaitUntil([&] { return is_fan(0, false); }));
  // The renewed friendship starts without a gift, but the server still remembers the gift of
  // today: the last request gets a result other than 0.
  ben->Send(Id::EVENT_MGS_ADD_FRIEND, anna);
  EXPECT_TRUE(WaitUntil([&] { return is_fan(1, false); }));
  EXPECT_NE(ben->Send(Id::EVENT_MGS_SEND_FRIEND_GIFT, anna).GetPacketResult(), 0u) << "only one gift a day";
}

TEST_F(SandboxTest, PushesTheNewHolderOfAThroneToOthers) {
  using Id = NetProtocol;
  constexpr int Oracle = 1211;
  ASSERT_NO_FATAL_FAILURE(FoundTribe("sailorAnna"));
  // For this port, CurEnermyTribeID contains the id of the throne. The pointer is kept until the
  // end of the test, so the push has to update this object and not replace it.
  const ThroneInst* throne =
      ThroneInfo::GetInst(AccountInfo::MyTribe()->FindTaskInstByProtoID(Oracle)->CurEnermyTribeID);
  ASSERT_TRUE(throne);

  const auto ben = LogInAs("sailorBen", sandbox.LoginPort());
  QoNwkPacket founded = ben->Send(Id::EVENT_MGS_CREATE_TRIBE2, 1, "sailorBen", 0, 0, std::uint8_t{1});
  TribeInst& tribe = *RecordReader(founded).Read<TribeInst>();
  ben->Send(Id::EVENT_MGS_START_PORT_EVENT, tribe.FindTaskInstByProtoID(Oracle)->ID, 0, true);
  for (const TaskData* level : DataBank().GetChildTaskByEventType(Oracle, TaskEventType::Explorer)) {
    QoNwkPacket begun =
        ben->Send(Id::EVENT_MGS_CREATE_COMBATINST, tribe.ID, 0, 0.0, int{CombatType::Task}, level->ID, false);
    ben->Send(Id::EVENT_MGS_FINISH_COMBATINST, RecordReader(begun).Read<CombatInst>()->ID, 60.0f, true, 1, 0);
  }
  EXPECT_TRUE(WaitUntil([&] { return throne->TribeInstID == tribe.ID; }));
}

// Upgrades a building and wins a battle with requests that a DirectClient sends. Compares the money of the tribe before
// and after each.
TEST_F(SandboxTest, TakesThePriceOfUpgradesAndRewardsVictories) {
  using Id = NetProtocol;
  const auto anna = LogInAs("anna", sandbox.LoginPort());
  DirectClient& game = *anna;
  const auto read_tribe = [](QoNwkPacket reply) { return RecordReader(reply).Read<TribeInst>(); };
  TribeInst* tribe = read_tribe(game.Send(Id::EVENT_MGS_CREATE_TRIBE2, 1, "Anna", 0, 0, std::uint8_t{1}));
  const int money = tribe->Money();

  BuildingInst* lumberyard = tribe->GetRelateObjByProtoID<BuildingInst>(CommonManager::WoodsProductionProtoID);
  ASSERT_TRUE(lumberyard);
  QoNwkPacket upgraded = game.Send(Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, lumberyard->ID);
  ASSERT_TRUE(upgraded.ReadBoolean());
  EXPECT_EQ(RecordReader(upgraded).Read<BuildingInst>()->Grade, 2);
  // The result is not needed, because reading updates the record that `tribe` already points to.
  read_tribe(game.Send(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, tribe->ID, true));
  EXPECT_LT(tribe->Money(), money);

  constexpr int Shallows = 110101;
  QoNwkPacket begun = game.Send(Id::EVENT_MGS_CREATE_COMBATINST, tribe->ID, 11, 0.0, 1, Shallows, false);
  const int combat = RecordReader(begun).Read<CombatInst>()->ID;
  game.Send(Id::EVENT_MGS_FINISH_COMBATINST, combat, 60.0f, true, 3, 0);
  // The battle is over, but its reply is not read into the model, so this is still the amount from
  // before the reward.
  const int old_money = tribe->Money();
  read_tribe(game.Send(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, tribe->ID, true));
  EXPECT_GT(tribe->Money(), old_money);
  EXPECT_TRUE(tribe->FindTaskInstByProtoID(Shallows));
}

TEST_F(SandboxTest, InjectsFaultsOnCommand) {
  // Opens a new connection for each reply, so that every command is checked with a fresh client.
  const auto get_reply = [this] {
    return DirectClient(sandbox.LoginPort()).Send(NetProtocol::EVENT_MLS_GET_CURRENT_VERSION);
  };
  const int whole = get_reply().GetRealDataSize();
  sandbox.Tell("login cut-off");
  EXPECT_EQ(get_reply().GetRealDataSize(), whole / 2);
  sandbox.Tell("login nonsense");
  EXPECT_EQ(get_reply().GetRealDataSize(), 200);
  sandbox.Tell("login refusing");
  EXPECT_EQ(get_reply().GetPacketResult(), 1u);
  sandbox.Tell("login good");
  sandbox.Tell("login close");
  // Connect only starts the attempt, so it returns true even though the server is closed. The
  // failure comes later as an event.
  EXPECT_TRUE(Requests::LoginLink.Connect("127.0.0.1", sandbox.LoginPort()));
  EXPECT_TRUE(WaitUntil(Requests::LoginLink.OnConnectFailed));
  sandbox.Tell("login open");
  EXPECT_EQ(get_reply().GetRealDataSize(), whole);
  EXPECT_THROW(sandbox.Tell("login dance"), std::runtime_error);
}

}  // namespace
