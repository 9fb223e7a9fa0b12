#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "net/transport/QoNetworkManager.h"
#include "platform/base/Log.h"
#include "tests/net/transport/Peers.h"

namespace QoNetwork {
namespace {

using namespace std::chrono_literals;
using Heard = std::vector<std::string>;

QoNwkPacket Request(std::uint32_t id, int value = 0) {
  QoNwkPacket request(QoNwkPacket::NPT_REQUEST);
  request.SetPacketID(id);
  request.Write(value);
  return request;
}

// A server and a client, each with a network thread of its own.
class Transport : public testing::Test {
 protected:
  // Answers a request with twice its value, takes an id of 0 as the wish to be left, and sends a push first of all.
  struct ServerObs : NotingChannelObs {
    using NotingChannelObs::NotingChannelObs;
    void OnConnected(int channel, std::uint32_t local_type, std::uint32_t local_id, std::uint32_t remote_type,
                     std::uint32_t remote_id, const std::string& ip) override {
      NotingChannelObs::OnConnected(channel, local_type, local_id, remote_type, remote_id, ip);
      Peer = std::to_string(remote_type) + " " + std::to_string(remote_id) + " " + ip;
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
    const std::size_t heard = m_heard.Wait(0).size();
    m_client.CreateConnecter({"127.0.0.1", m_listener->GetPort(), false, 73, 4, 101, 0},
                             std::make_shared<NotingConnecterObs>(m_heard), obs, is_reconnect);
    m_heard.Wait(heard + 1);
    return obs->Channel;
  }
  int Connect() { return Connect(m_obs); }

  Notes m_heard, m_heard_by_server;
  const std::shared_ptr<ServerObs> m_server_obs = std::make_shared<ServerObs>(m_heard_by_server);
  const std::shared_ptr<NotingChannelObs> m_obs = std::make_shared<NotingChannelObs>(m_heard);
  QoNetworkManager m_server, m_client;
  std::shared_ptr<QoNwkListener> m_listener;
};

TEST_F(Transport, EachSideLearnsWhoTheOtherIs) {
  const int channel = Connect();
  ASSERT_EQ(channel, 1);
  m_heard_by_server.Wait(1);
  EXPECT_EQ(m_server_obs->Peer, "73 4 127.0.0.1");
  EXPECT_EQ(m_client.GetChannelDesc(channel)->RemoteType, 101u);
}

TEST_F(Transport, ARequestWaitsForItsAnswer) {
  const int channel = Connect();
  EXPECT_FALSE(m_client.SendRequest(channel + 1, Request(7)));
  EXPECT_TRUE(m_client.SendRequest(channel, Request(7, 21)));
  QoNwkPacket message(QoNwkPacket::NPT_MESSAGE);
  message.SetPacketID(8);
  EXPECT_TRUE(m_client.SendRequest(channel, std::move(message)));
  EXPECT_TRUE(m_client.SendRequest(channel, Request(9, 22)));
  EXPECT_EQ(m_heard.Wait(3), Heard({"connected", "packet 7", "packet 9"}));

  // A request that was not sent takes no token; a message takes one that it does not carry.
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

TEST_F(Transport, WhatWasSentBeforeClosingArrives) {
  const int channel = Connect();
  m_client.SendRequest(channel, Request(0));
  EXPECT_EQ(m_heard.Wait(3), Heard({"connected", "packet 99", "disconnected"}));
  EXPECT_FALSE(m_client.CloseChannel(channel));
}

}  // namespace
}  // namespace QoNetwork
