#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <thread>

#include "platform/base/Log.h"
#include "tests/net/transport/Peers.h"

namespace QoNetwork {
namespace {

using namespace std::chrono_literals;
using Lines = std::vector<std::string>;

QoNwkConnecterDesc ClientOf(int port) { return {"127.0.0.1", port, false, 73, 0, 101, 0}; }

// A server that may misbehave, and the calls that the client's observers must get.
struct FaultyPeer {
  const char* Name;
  std::function<void(RawSocket&)> Behave;  // what the server does before its end of the connection is closed
  Lines Expected;
};
void PrintTo(const FaultyPeer& peer, std::ostream* out) { *out << peer.Name; }

class FaultyPeers : public testing::TestWithParam<FaultyPeer> {};

void OneByteAtATime(RawSocket& socket, const Bytes& bytes) {
  for (const std::uint8_t byte : bytes) socket.Write({byte});
}

const Bytes Seven = Message(7, Bytes(100));
const Bytes Huge = Message(8, Bytes(1'000'000));

INSTANTIATE_TEST_SUITE_P(
    Peers, FaultyPeers,
    testing::ValuesIn(std::vector<FaultyPeer>{
        {"ClosesAtOnce", [](RawSocket&) {}, {"failed"}},
        {"ResetsAtOnce", [](RawSocket& peer) { peer.Reset(); }, {"failed"}},
        {"ClosesWithinTheHandshake",
         [](RawSocket& peer) { peer.Write(Bytes(Handshake.begin(), Handshake.end() - 1)); },
         {"failed"}},
        {"StaysSilent", [](RawSocket& peer) { EXPECT_TRUE(peer.IsClosedByPeer()); }, {"failed"}},
        {"SendsAnotherPacketBeforeTheHandshake",
         [](RawSocket& peer) {
           peer.Write(Seven + Handshake);
           EXPECT_TRUE(peer.IsClosedByPeer());
         },
         {"failed"}},
        {"BeginsWithLengthZero",
         [](RawSocket& peer) {
           peer.Write(Bytes(28));
           EXPECT_TRUE(peer.IsClosedByPeer());
         },
         {"failed"}},
        {"ClosesAfterTheHandshake", [](RawSocket& peer) { peer.Write(Handshake); }, {"connected", "disconnected"}},
        {"ResetsAfterTheHandshake",
         [](RawSocket& peer) {
           peer.Write(Handshake);
           peer.Reset();
         },
         {"connected", "disconnected"}},
        {"ClosesWithinAPacket",
         [](RawSocket& peer) { peer.Write(Handshake + Seven + Bytes(Seven.begin(), Seven.end() - 1)); },
         {"connected", "packet 7", "disconnected"}},
        {"WritesOneByteAtATime",
         [](RawSocket& peer) { OneByteAtATime(peer, Handshake + Seven + Message(9)); },
         {"connected", "packet 7", "packet 9", "disconnected"}},
        {"WritesAllAtOnce",
         [](RawSocket& peer) { peer.Write(Handshake + Seven + Huge + Message(9) + Seven); },
         {"connected", "packet 7", "packet 8", "packet 9", "packet 7", "disconnected"}},
        {"SendsLengthZero",
         [](RawSocket& peer) {
           peer.Write(Handshake + Seven + Bytes(5) + Seven);
           EXPECT_TRUE(peer.IsClosedByPeer());
         },
         {"connected", "packet 7", "disconnected"}},
        {"SendsPacketsShorterThanAHeader",
         [](RawSocket& peer) {
           peer.Write(Handshake + Bytes{5, 0, 0, 0, 9} + Bytes{1, 0, 0, 0, 0});
         },
         {"connected", "packet 0", "packet 0", "disconnected"}},
        {"SendsALengthOf4GB",
         [](RawSocket& peer) {
           peer.Write(Handshake + Bytes(5, 0xFF) + Seven);
           EXPECT_TRUE(peer.IsClosedByPeer());
         },
         {"connected", "disconnected"}},
        {"AnswersWithoutARequest",
         [](RawSocket& peer) { peer.Write(Handshake + PacketBytes(QoNwkPacket::NPT_ACK, 7)); },
         {"connected", "packet 7", "disconnected"}},
    }),
    [](const auto& tested) { return tested.param.Name; });

TEST_P(FaultyPeers, RaiseEachEventOnceAndInOrder) {
  Notes notes;
  RawServer server;
  const bool fails = GetParam().Expected == Lines{"failed"};
  // Waits only briefly if the connection has to fail. The default is long enough even for a busy machine.
  QoNetworkManager manager(fails ? 300ms : QoNetworkManager::DefaultPatience);
  manager.CreateConnecter(ClientOf(server.GetPort()), std::make_shared<NotingConnecterObs>(notes),
                          std::make_shared<NotingChannelObs>(notes), false);
  {
    RawSocket peer = server.Accept();
    EXPECT_EQ(peer.Read(28), Message(1, {73, 0, 0, 0, 0, 0, 0, 0}));
    GetParam().Behave(peer);
  }
  notes.Wait(GetParam().Expected.size());
  FinishWork(manager);
  EXPECT_EQ(notes.Wait(0), GetParam().Expected);
}

class Connecting : public testing::Test {
 protected:
  Connecting() {
    Log::Watch([this](LogLevel, const std::string& line) { m_log.Add(line); });
  }
  ~Connecting() override { Log::Watch({}); }

  std::shared_ptr<QoNwkConnecter> Connect(const QoNwkConnecterDesc& desc) {
    return m_manager.CreateConnecter(desc, std::make_shared<NotingConnecterObs>(m_notes), m_obs, false);
  }

  Notes m_notes, m_log;
  const std::shared_ptr<NotingChannelObs> m_obs = std::make_shared<NotingChannelObs>(m_notes);
  QoNetworkManager m_manager;
};

TEST_F(Connecting, FailsAfterTenTries) {
  const RawServer server(RawServer::Refusing);
  Connect(ClientOf(server.GetPort()));
  EXPECT_EQ(m_notes.Wait(1), Lines({"failed"}));
  EXPECT_EQ(m_log.Wait(0), Lines(9, "Reconnect, IP:127.0.0.1:" + std::to_string(server.GetPort()) + "!"));
}

TEST_F(Connecting, FailsForInvalidAddresses) {
  for (const char* ip : {"", "game.example.com", "127.0.0.256"}) Connect({ip, 21000});
  for (const int port : {-1, 0, 65536}) Connect(ClientOf(port));
  EXPECT_EQ(m_notes.Wait(6), Lines(6, "failed"));
  EXPECT_FALSE(m_manager.CreateConnecter(ClientOf(21000), nullptr, m_obs, false));
}

TEST_F(Connecting, CanBeCancelled) {
  RawServer server;
  const auto connecter = Connect(ClientOf(server.GetPort()));
  RawSocket peer = server.Accept();
  peer.Read(28);
  connecter->Dispose();
  EXPECT_TRUE(peer.IsClosedByPeer());
  FinishWork(m_manager);
  EXPECT_EQ(m_notes.Wait(0), Lines());
}

TEST_F(Connecting, NoticesAVanishedPeerWithTheNextRequest) {
  RawServer server;
  Connect(ClientOf(server.GetPort()));
  RawSocket peer = server.Accept();
  peer.Write(Handshake);
  m_notes.Wait(1);
  peer.Vanish();
  m_manager.SendRequest(m_obs->Channel, QoNwkPacket(QoNwkPacket::NPT_REQUEST));
  EXPECT_EQ(m_notes.Wait(2), Lines({"connected", "disconnected"}));
}

}  // namespace
}  // namespace QoNetwork
