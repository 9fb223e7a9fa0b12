#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "net/transport/QoNetworkManager.h"
#include "platform/base/Log.h"
#include "tests/net/transport/Peers.h"

namespace QoNetwork {
namespace {

using namespace std::chrono_literals;
using Lines = std::vector<std::string>;

QoNwkPacket Request(std::uint32_t id, int value = 0) {
  QoNwkPacket request(QoNwkPacket::NPT_REQUEST);
  request.SetPacketID(id);
  request.Write(value);
  return request;
}

// Passes each received packet to the manager, which calls the observer that is registered for the id of the packet.
struct ForwardingChannelObs : NotingChannelObs {
  using NotingChannelObs::NotingChannelObs;
  void OnRecvPacket(int channel, QoNwkPacket packet) override {
    QoNwkObsChannel::OnRecvPacket(channel, std::move(packet));
  }
};

// A server and a client, each with a network thread of its own.
class Transport : public testing::Test {
 protected:
  // Answers a request with twice its value. After a packet with the id 0, sends a message and closes the channel.
  struct ServerObs : NotingChannelObs {
    using NotingChannelObs::NotingChannelObs;
    void OnConnected(int channel, std::uint32_t local_type, std::uint32_t local_id, std::uint32_t remote_type,
                     std::uint32_t remote_id, const std::string& ip) override {
      Peer = std::to_string(remote_type) + " " + std::to_string(remote_id) + " " + ip;
      NotingChannelObs::OnConnected(channel, local_type, local_id, remote_type, remote_id, ip);
    }
    void OnRecvPacket(int channel, QoNwkPacket packet) override {
      if (packet.GetPacketID() == 0) {
        QoNwkPacket farewell(QoNwkPacket::NPT_MESSAGE);
        farewell.SetPacketID(99);
        Manager->SendMsg(channel, std::move(farewell));
        Manager->CloseChannel(channel);
      } else if (packet.GetPacketType() == QoNwkPacket::NPT_REQUEST) {
        QoNwkPacket answer(QoNwkPacket::NPT_ACK);
        answer.Write(packet.ReadInt32() * 2);
        Manager->SendAck(packet, std::move(answer));
      }
    }
    std::string Peer;
  };

  Transport() {
    m_listener =
        m_server.CreateListener({"127.0.0.1", 0, false, 101, 5}, std::make_shared<QoNwkObsListener>(), m_server_obs);
  }

  int Connect(std::shared_ptr<NotingChannelObs> obs, bool is_reconnect = false) {
    const std::size_t heard = m_notes.Wait(0).size();
    m_client.CreateConnecter({"127.0.0.1", m_listener->GetPort(), false, 73, 4, 101, 0},
                             std::make_shared<NotingConnecterObs>(m_notes), obs, is_reconnect);
    m_notes.Wait(heard + 1);
    return obs->Channel;
  }
  int Connect() { return Connect(m_obs); }

  Notes m_notes, m_notes_of_server;
  const std::shared_ptr<ServerObs> m_server_obs = std::make_shared<ServerObs>(m_notes_of_server);
  const std::shared_ptr<NotingChannelObs> m_obs = std::make_shared<NotingChannelObs>(m_notes);
  QoNetworkManager m_server, m_client;
  std::shared_ptr<QoNwkListener> m_listener;
};

TEST_F(Transport, EachSideGetsTypeAndIdOfTheOther) {
  const int channel = Connect();
  ASSERT_EQ(channel, 1);
  m_notes_of_server.Wait(1);
  EXPECT_EQ(m_server_obs->Peer, "73 4 127.0.0.1");
  EXPECT_EQ(m_client.GetChannelDesc(channel)->RemoteType, 101u);
}

TEST_F(Transport, RequestsArePendingUntilTheyAreRemoved) {
  const int channel = Connect();
  EXPECT_FALSE(m_client.SendRequest(channel + 1, Request(7)));
  EXPECT_TRUE(m_client.SendRequest(channel, Request(7, 21)));
  QoNwkPacket message(QoNwkPacket::NPT_MESSAGE);
  message.SetPacketID(8);
  EXPECT_TRUE(m_client.SendRequest(channel, std::move(message)));
  EXPECT_TRUE(m_client.SendRequest(channel, Request(9, 22)));
  EXPECT_EQ(m_notes.Wait(3), Lines({"connected", "packet 7", "packet 9"}));

  // Each packet that SendRequest sends to an existing channel gets the next number as its token: request 7 gets token
  // 1, message 8 token 2, and request 9 token 3. But the header of a message has no room for a token. So no packet is
  // found under token 2.
  EXPECT_FALSE(m_client.ExistSendRequest(2));
  std::optional<QoNetworkManager::RequestAndToken> sent = m_client.RemoveSendRequest(3);
  ASSERT_TRUE(sent);
  EXPECT_EQ(sent->m_Request.GetPacketID(), 9u);
  EXPECT_TRUE(sent->m_Request.SetReadOffset(QoNwkPacket::HeadSize));
  EXPECT_EQ(sent->m_Request.ReadInt32(), 22);
  EXPECT_FALSE(m_client.RemoveSendRequest(3));
  EXPECT_EQ(m_client.RemoveSendRequest(-1)->m_Request.GetPacketID(), 8u);

  EXPECT_TRUE(m_client.ExistSendRequest(1));
  m_client.DropSendRequests(channel + 1);
  EXPECT_TRUE(m_client.ExistSendRequest(1));
  m_client.DropSendRequests(channel);
  EXPECT_FALSE(m_client.ExistSendRequest(1));
}

TEST_F(Transport, PacketsSentBeforeClosingArrive) {
  const int channel = Connect();
  m_client.SendRequest(channel, Request(0));
  EXPECT_EQ(m_notes.Wait(3), Lines({"connected", "packet 99", "disconnected"}));
  EXPECT_FALSE(m_client.CloseChannel(channel));
}

TEST_F(Transport, AnObserverMayCloseItsChannel) {
  struct ClosingObs : NotingChannelObs {
    using NotingChannelObs::NotingChannelObs;
    void OnRecvPacket(int channel, QoNwkPacket packet) override {
      NotingChannelObs::OnRecvPacket(channel, std::move(packet));
      Manager->CloseChannel(channel);
    }
  };
  const int channel = Connect(std::make_shared<ClosingObs>(m_notes));
  for (std::uint32_t id = 1; id < 10; ++id) m_client.SendRequest(channel, Request(id));
  m_notes_of_server.Wait(2);
  FinishWork(m_client);
  EXPECT_EQ(m_notes.Wait(0), Lines({"connected", "packet 1", "disconnected"}));
}

TEST_F(Transport, AnExceptionInAnObserverClosesOnlyItsChannel) {
  struct FailingObs : NotingChannelObs {
    using NotingChannelObs::NotingChannelObs;
    void OnRecvPacket(int, QoNwkPacket) override { throw std::runtime_error("a failing observer"); }
  };
  const int other = Connect();
  m_client.SendRequest(Connect(std::make_shared<FailingObs>(m_notes)), Request(7));
  m_notes.Wait(3);
  m_client.SendRequest(other, Request(8));
  EXPECT_EQ(m_notes.Wait(4), Lines({"connected", "connected", "disconnected", "packet 8"}));
}

TEST_F(Transport, AReconnectingConnecterOpensANewChannel) {
  const int channel = Connect(m_obs, true);
  EXPECT_TRUE(m_client.CloseChannel(channel));
  EXPECT_EQ(m_notes.Wait(3), Lines({"connected", "disconnected", "connected"}));
  EXPECT_NE(m_obs->Channel, channel);
}

TEST_F(Transport, PacketsFromManyThreadsDoNotMix) {
  constexpr int Threads = 4, Requests = 2000;
  struct CountingObs : NotingChannelObs {
    using NotingChannelObs::NotingChannelObs;
    void OnRecvPacket(int, QoNwkPacket packet) override {
      const auto sent = Manager->RemoveSendRequest(packet.GetPacketToken());
      if (sent) Sum += packet.ReadInt32();
      if (++Count == Threads * Requests) CallNotes.Add("all answered");
    }
    int Count = 0;
    std::int64_t Sum = 0;
  };
  const auto obs = std::make_shared<CountingObs>(m_notes);
  const int channel = Connect(obs);
  std::vector<std::thread> threads;
  for (int i = 0; i < Threads; ++i) {
    threads.emplace_back([&] {
      for (int value = 1; value <= Requests; ++value) m_client.SendRequest(channel, Request(7, value));
    });
  }
  for (std::thread& thread : threads) thread.join();
  m_notes.Wait(2);
  EXPECT_EQ(obs->Sum, std::int64_t{Threads} * Requests * (Requests + 1));
}

TEST_F(Transport, ASenderCanWaitForTheAnswer) {
  const int channel = Connect(std::make_shared<ForwardingChannelObs>(m_notes));
  QoNwkPacket answer;
  EXPECT_TRUE(m_client.SendSynRequest(channel, Request(7, 21), answer));
  EXPECT_EQ(answer.ReadInt32(), 42);

  QoNwkPacket unanswered(QoNwkPacket::NPT_MESSAGE);
  unanswered.SetPacketID(8);
  EXPECT_FALSE(m_client.SendSynRequest(channel, std::move(unanswered), answer, 20ms));
  EXPECT_EQ(answer.GetPacketResult(), 1u);
  EXPECT_EQ(answer.GetPacketID(), 8u);
}

TEST_F(Transport, UnhandledPacketsGoToTheObserverOfTheirId) {
  struct Answers : QoAckObserver {
    void OnSubmit(QoNwkPacket& request, QoNwkPacket& acknowledgement, const std::shared_ptr<QoToken>& token) override {
      Answer.set_value({request.GetPacketID(), acknowledgement.ReadInt32(), token->GetTokenType()});
    }
    std::promise<std::tuple<std::uint32_t, int, std::uint32_t>> Answer;
  };
  struct Context : QoToken {
    std::uint32_t GetTokenType() const override { return 5; }
  };
  const auto answers = std::make_shared<Answers>(), others = std::make_shared<Answers>();
  m_client.RegAck(7, answers);
  m_client.RegDefaultAck(others);
  const int channel = Connect(std::make_shared<ForwardingChannelObs>(m_notes));
  m_client.SendRequest(channel, Request(7, 1), std::make_shared<Context>());
  m_client.SendRequest(channel, Request(8, 2), std::make_shared<Context>());
  EXPECT_EQ(answers->Answer.get_future().get(), std::make_tuple(7u, 2, 5u));
  EXPECT_EQ(others->Answer.get_future().get(), std::make_tuple(8u, 4, 5u));
}

// The server sends packets while the program exits. Observers must not be called any more, because the objects that
// they use are being destroyed.
TEST(QoNetworkManagerDeathTest, CallsNoObserverWhileTheProgramExits) {
  struct Target {
    ~Target() {
      const int packets = Packets;
      std::this_thread::sleep_for(50ms);
      if (Packets != packets) std::_Exit(1);
    }
    std::atomic<int> Packets = 0;
  };
  struct Obs : QoNwkObsChannel {
    explicit Obs(Target& target) : Told(target) {}
    void OnRecvPacket(int, QoNwkPacket) override { ++Told.Packets; }
    Target& Told;
  };
  const auto quit_among_packets = [] {
    static Target target;
    RawServer server;
    QoNetworkManager::GetInstance().CreateConnecter(
        {"127.0.0.1", server.GetPort()}, std::make_shared<QoNwkObsConnecter>(), std::make_shared<Obs>(target), false);
    std::thread([peer = server.Accept()]() mutable {
      peer.Write(Handshake);
      for (;;) peer.Write(Message(7));
    }).detach();
    while (target.Packets == 0) std::this_thread::yield();
    std::exit(0);
  };
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(quit_among_packets(), testing::ExitedWithCode(0), "");
}

TEST_F(Transport, ClosedConnectionsLeaveNoSocketsOrThreads) {
  const auto count = [](const char* folder) {
    const std::filesystem::directory_iterator entries(folder);
    return std::distance(begin(entries), end(entries));
  };
  Connect();
  const auto sockets = count("/proc/self/fd"), threads = count("/proc/self/task");
  for (int i = 0; i < 10'000; ++i) {
    m_notes.Clear();
    ASSERT_TRUE(m_client.CloseChannel(Connect()));
  }
  m_notes_of_server.Wait(20'001);
  FinishWork(m_server);
  FinishWork(m_client);
  EXPECT_EQ(count("/proc/self/fd"), sockets);
  EXPECT_EQ(count("/proc/self/task"), threads);
}

}  // namespace
}  // namespace QoNetwork
