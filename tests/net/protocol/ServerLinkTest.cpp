/*
 * Connects a ServerLink to a Node on the loopback address and checks its states and events. The
 * link's events and the packets it receives add words to one string, so a test can compare what
 * happened together with its order. Work drives both sides, first the inbox of the server and then
 * the link, and the waiting helpers call it in a loop.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <string>
#include <thread>

#include "net/protocol/Requests.h"
#include "net/protocol/ServerLink.h"
#include "sandbox/Node.h"
#include "tests/platform/LogWatch.h"

namespace {

// A connection of the client, and a server that answers requests for the time with the number 1.
class ServerLinkTest : public testing::Test, protected Listener {
 protected:
  ServerLinkTest() {
    server.On(NetProtocol::EVENT_MGS_SYNC_DATETIME, [](Call& call) { call.Reply.Write(1); });
    // Port 0 leaves the choice of a free port to the system, so Connect asks server.Port() for the
    // number.
    EXPECT_TRUE(server.Open(0));
    Listen(link.OnConnected, [this] { events += "connected "; });
    Listen(link.OnConnectFailed, [this] { events += "failed "; });
    Listen(link.OnDisconnected, [this] { events += "lost "; });
  }
  ~ServerLinkTest() override {
    link.Disconnect();
    server.Close();
    inbox.Work(std::chrono::milliseconds(0));
  }

  void Connect() {
    EXPECT_TRUE(link.Connect("127.0.0.1", server.Port()));
    WorkUntil([this] { return link.IsConnected(); });
  }
  void SendRequest() {
    QoNwkPacket request(QoNwkPacket::NPT_REQUEST);
    request.SetPacketID(static_cast<std::uint32_t>(NetProtocol::EVENT_MGS_SYNC_DATETIME));
    EXPECT_TRUE(link.Send(std::move(request)));
  }
  void Work() {
    inbox.Work(std::chrono::milliseconds(2));
    // A token that the manager does not know gives "? ", so a stray answer shows up in `events`
    // too.
    link.Dispatch({[this](QoNwkPacket& packet) {
      events +=
          QoNetwork::QoNetworkManager::GetInstance().RemoveSendRequest(packet.GetPacketToken()) ? "answer " : "? ";
    }});
  }
  void WorkUntil(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition() && std::chrono::steady_clock::now() < end) Work();
    EXPECT_TRUE(condition()) << events;
  }
  void WorkForAWhile() {
    for (int i = 0; i < 50; ++i) Work();
  }

  const LogWatch log;
  Inbox inbox;
  Node server{inbox, NetworkDefine::GameServer};
  ServerLink link{NetworkDefine::GameServer};
  std::string events;
};

TEST_F(ServerLinkTest, SendsRequestsAndReceivesAnswers) {
  Connect();
  SendRequest();
  WorkUntil([this] { return events == "connected answer "; });
  EXPECT_FALSE(link.Connect("127.0.0.1", server.Port()));  // fails, because the link is already connected
}

TEST_F(ServerLinkTest, RaisesAnEventWhenTheServerIsGone) {
  Connect();
  server.Close();
  WorkUntil([this] { return events == "connected lost "; });
  EXPECT_EQ(link.GetState(), ServerLink::State::Idle);
  // Connect returns true once the attempt has begun. That nobody answers on port 1 is reported
  // later by an event.
  EXPECT_TRUE(link.Connect("127.0.0.1", 1));
  WorkUntil([this] { return events == "connected lost failed "; });
}

TEST_F(ServerLinkTest, IgnoresAnswersOfAnEarlierConnection) {
  server.Faults.Delay = 0.05f;
  Connect();
  SendRequest();
  // The answer is delayed and still on its way here. Disconnect itself raises no event, so no
  // "lost " may appear.
  link.Disconnect();
  Connect();
  WorkForAWhile();
  EXPECT_EQ(events, "connected connected ");
}

TEST_F(ServerLinkTest, ClosesAConnectionThatWasCancelled) {
  int left = 0;
  server.OnClientLeft = [&left](int) { ++left; };
  EXPECT_TRUE(link.Connect("127.0.0.1", server.Port()));
  // No Work has run since Connect, so the attempt is dropped before the link can report success or
  // failure.
  link.Disconnect();
  WorkForAWhile();
  EXPECT_EQ(events, "");
  EXPECT_EQ(link.GetState(), ServerLink::State::Idle);
  Connect();
  link.Disconnect();
  WorkUntil([&left] { return left > 0; });
}

}  // namespace
