/*
 * Hands packets to the client's message handlers without a server, and checks the events that they
 * raise and the static state that they leave behind. Most tests write the bytes with Payload and
 * pass them to Requests::HandlePacket, together with a message id and the server that they come
 * from. The version list goes directly to its parser. As the chosen server, the account and the
 * clock outlive a test, the fixture or the test itself resets them.
 */
#include <gtest/gtest.h>

#include <utility>

#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/LoginMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "tests/net/protocol/Payload.h"
#include "tests/platform/LogWatch.h"

namespace {

class Messages : public testing::Test, protected Listener {
 protected:
  Messages() {
    ServerInfo::GameServerCurrent.reset();
    // The listener only appends, so a test that receives several lists has to clear `offered` in
    // between.
    Listen(LoginMessages::OnGetGameServerList, [this](const auto& servers) {
      for (const auto& each : servers) offered.push_back(each.ID);
    });
  }

  using Server = Requests::Server;
  static void Receive(NetProtocol id, const Payload& reply, Server from = Server::Login) {
    QoNwkPacket packet = reply.Packet(static_cast<std::uint32_t>(id));
    Requests::HandlePacket(from, packet);
  }

  const LogWatch log;
  std::vector<std::uint32_t> offered;
};

// The server sends a list of game servers, and the id of the one that the player has used last. `receive` returns the
// server that the client chooses.
TEST_F(Messages, ChoosesAServerForThePlayer) {
  const auto receive = [this](int recent) {
    Payload list;
    list.Count(4);
    for (const char* each :
         {"i=122 s s i=1 u=2 i", "i=123 s s i=1 u=2 i", "i=124 s s i=2 u=2 i", "i=125 s s i=3 u=1 i"}) {
      list.Fields(1, each);
    }
    offered.clear();
    // The id of the last server follows the four records as a plain number, so Count can write it
    // too.
    Receive(NetProtocol::EVENT_MLS_GET_SERVERLIST, list.Count(recent));
    // Taking the choice out leaves none behind, so that the next call cannot return an old one.
    // The client must have chosen a server, because the result is dereferenced at once.
    return std::exchange(ServerInfo::GameServerCurrent, {})->ID;
  };
  EXPECT_EQ(receive(0), 124u);  // the last server in the list that accepts new players
  // Server 125 is the only one with u=1. It is passed over for a new player, but a player who used
  // it last gets it again.
  EXPECT_EQ(receive(125), 125u);
  EXPECT_EQ(receive(122), 124u);  // the player has used server 122 last, but the client hides it
  EXPECT_EQ(offered, (std::vector<std::uint32_t>{123, 124, 125}));
}

TEST_F(Messages, ReadsOnlyCompleteAnnouncements) {
  std::vector<std::string> events;
  Listen(LoginMessages::OnGetBoardCastMsg, [&events](const auto& messages, bool only_notify) {
    events.push_back(std::to_string(messages.size()) + (only_notify ? " notify" : ""));
  });
  const auto receive = [](const Payload& reply) { Receive(NetProtocol::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, reply); };
  receive(Payload().Count(-1));
  receive(Payload().Count(0));
  receive(Payload().Count(1).Fields(1, "i i s s s"));
  // The count promises far more than the packet holds. After one complete announcement, two bytes
  // remain, too few for another, so reading must stop at the end of the data.
  receive(Payload().Count(2'000'000'000).Fields(1, "i i s s s u u"));
  EXPECT_EQ(events, (std::vector<std::string>{"0 notify", "0", "1", "1"}));
}

TEST_F(Messages, LoginTokensAreAcceptedOrRefused) {
  std::vector<std::string> events;
  Listen(TribeMessages::OnLoginTokenRefused, [&events] { events.push_back("refused"); });
  Listen(TribeMessages::OnValidateLoginToken, [&events](int tribe) { events.push_back(std::to_string(tribe)); });
  Receive(NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, Payload().Fields(1, "b=0"), Server::Game);
  Receive(NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, Payload().Fields(1, "b i s d=46000 f b=0 i=7"), Server::Game);
  // A login cannot replace the player's tribe by another one.
  Receive(NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, Payload().Fields(1, "b i s d=47000 f b=0 i=8"), Server::Game);
  EXPECT_EQ(events, (std::vector<std::string>{"refused", "7", "refused"}));
  EXPECT_EQ(AccountInfo::TribeInstID, 7);
  // The refused login must not set the clock to 47000. The tolerance is 0.01 days, about 14
  // minutes, because the clock may run on.
  EXPECT_NEAR(CommonManager::CurDateTimeOA(), 46000, 0.01);
  CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
  // A tribe that stays set would make later logins with another tribe fail.
  AccountInfo::TribeInstID = 0;
}

TEST_F(Messages, CountsOfAdvertisementsDoNotOverflow) {
  Receive(NetProtocol::EVENT_MGS_GET_AD_COUNT4, Payload().Fields(1, "i=20 i=20 i=-2147483647 i=-2147483647"),
          Server::Game);
  // The count is the maximum minus the advertisements seen: -2147483647 - 20 is below the range of
  // an int, so it stops at -2147483648 and does not wrap round to a positive number.
  EXPECT_EQ(AccountInfo::SeeAddLable(), "-2147483648/-2147483647");
  EXPECT_EQ(AccountInfo::SeeAddLable2(), "-2147483648/-2147483647");
}

TEST_F(Messages, ConfirmsTheVersionWhenTheListIsEmpty) {
  int confirmed = 0;
  Listen(VersionCtl::OnVersionConfirm, [&confirmed] { ++confirmed; });
  QoNwkPacket two = Payload().Count(2).Fields(1, "i=124 i=125").Packet(), none = Payload().Count(0).Packet();
  VersionCtl::OnParseGetVersionList(two);
  EXPECT_EQ(VersionCtl::VersionList, (std::vector{124, 125}));
  // The first list must not confirm anything, so the count of 1 below can only come from the empty
  // list.
  EXPECT_EQ(confirmed, 0);
  VersionCtl::OnParseGetVersionList(none);
  EXPECT_EQ(confirmed, 1);
}

TEST_F(Messages, ResultCodesHaveTexts) {
  EXPECT_EQ(NetworkDefine::GetErrorString(0x65000001), "UserNameNotExists");
  EXPECT_EQ(NetworkDefine::GetErrorString(0x65000007), "UserNameExists");
  // A code of this group without a name is returned as a decimal number: 0x64000003 is 100 *
  // 16777216 + 3.
  EXPECT_EQ(NetworkDefine::GetErrorString(0x64000003), "1677721603");
  EXPECT_EQ(NetworkDefine::GetErrorString(5), "ErrorCode Not Found!");
}

TEST_F(Messages, IgnoresRefusalsWithoutARequest) {
  // The refusal is built by hand, because Payload makes packets of the type NPT_MESSAGE and sets
  // no result.
  QoNwkPacket refusal(QoNwkPacket::NPT_ACK);
  refusal.SetPacketID(static_cast<std::uint32_t>(NetProtocol::EVENT_MLS_CREATE_ACCOUNT));
  refusal.SetPacketResult(static_cast<std::uint32_t>(DBRetType::UserNameExists));
  int errors = 0;
  Listen(Requests::OnError, [&errors] { ++errors; });
  Requests::HandlePacket(Server::Login, refusal);
  EXPECT_EQ(errors, 0);  // nothing was refused, because the client had sent no request
}

}  // namespace
