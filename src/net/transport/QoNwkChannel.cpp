#include "net/transport/QoNwkChannel.h"

#include <exception>
#include <string>

#include "net/transport/QoNetworkManager.h"
#include "platform/base/Log.h"
#include "platform/net/TcpSocket.h"

namespace QoNetwork {

namespace {

constexpr std::uint32_t HandshakeID = 1;

}  // namespace

QoNwkChannel::QoNwkChannel(QoNetworkManager& manager, QoNwkChannelDesc desc, std::shared_ptr<TcpSocket> socket,
                           std::shared_ptr<QoNwkObsChannel> observer, std::shared_ptr<QoNwkConnecter> connecter)
    : m_manager(manager),
      m_Desc(desc),
      m_socket(std::move(socket)),
      m_observer(std::move(observer)),
      m_connecter(std::move(connecter)) {}

void QoNwkChannel::Open() {
  m_socket->SetTimeLimit(m_manager.GetConnectTimeout());
  if (m_Desc.IsClient) SendHandshake(m_Desc.LocalType, m_Desc.LocalID);
  PostRecv();
}

// Lets the network thread handle the next bytes when they arrive.
void QoNwkChannel::PostRecv() {
  m_socket->Receive(m_received.GetRoom(), [self = shared_from_this()](std::size_t count) {
    try {
      self->ReportRecvDataComplete(count);
    } catch (const std::exception& error) {
      Log::Write(LogLevel::Error, std::string("a packet's observer failed: ") + error.what());
      self->Fail();
    }
  });
}

// Handles all complete packets among the received bytes. `count` is the number of new bytes, or 0 if the connection has
// ended.
void QoNwkChannel::ReportRecvDataComplete(std::size_t count) {
  m_received.Add(count);
  while (!m_is_closed) {
    std::optional<QoNwkPacket> packet = m_received.Next();
    if (!packet) break;
    if (m_has_handshake) {
      PassToObserver(std::move(*packet));
    } else {
      HandleHandshake(*packet);
    }
  }
  if (m_is_closed) return;
  if (count == 0 || m_received.IsBroken()) {
    Fail();
  } else {
    PostRecv();
  }
}

// Handles the first packet, which must be the handshake. Then the channel is ready, and packets may come at any time.
void QoNwkChannel::HandleHandshake(QoNwkPacket& first) {
  if (first.GetPacketID() != HandshakeID) {
    Fail();
    return;
  }
  m_has_handshake = true;
  m_socket->SetTimeLimit(TcpSocket::NoLimit);
  if (m_connecter) m_connecter->Succeed();
  const bool is_server = !m_Desc.IsClient;
  if (is_server) {
    // The client has sent its type and id, and waits for an answer. The payload of the answer is always 0, and the
    // client ignores it.
    first.Read(m_Desc.RemoteType, m_Desc.RemoteID);
    SendHandshake(/*payload=*/0u);
  }
  m_manager.AddChannel(shared_from_this());
  m_observer->OnConnected(m_Desc.hChannel, m_Desc.LocalType, m_Desc.LocalID, m_Desc.RemoteType, m_Desc.RemoteID,
                          m_Desc.Remote.GetIP());
}

void QoNwkChannel::PassToObserver(QoNwkPacket packet) {
  packet.ChannelID = m_Desc.hChannel;
  packet.RemoteType = m_Desc.RemoteType;
  packet.RemoteID = m_Desc.RemoteID;
  packet.RemoteIP = m_Desc.Remote;
  m_observer->OnRecvPacket(m_Desc.hChannel, std::move(packet));
}

// Closes the channel after an error, or when the connection has ended.
void QoNwkChannel::Fail() {
  if (m_has_handshake) {
    if (m_manager.RemoveChannel(m_Desc.hChannel)) Dispose();  // Dispose notifies the observer
    return;
  }
  if (m_is_closed.exchange(true)) return;
  m_socket->Close();
  if (m_connecter) m_connecter->Fail();
}

void QoNwkChannel::SendPacket(QoNwkPacket& packet) {
  packet.SetPacketRealSize();
  m_socket->Send(packet.GetData());
}

template <class... Values>
void QoNwkChannel::SendHandshake(const Values&... payload) {
  QoNwkPacket handshake(QoNwkPacket::NPT_MESSAGE);
  handshake.SetPacketID(HandshakeID);
  (handshake.Write(payload), ...);
  SendPacket(handshake);
}

void QoNwkChannel::Dispose() {
  m_is_closed = true;
  m_socket->Close();
  constexpr int no_error = 0;
  m_observer->OnDisConnected(m_Desc.hChannel, no_error, m_Desc.LocalType, m_Desc.LocalID, m_Desc.RemoteType,
                             m_Desc.RemoteID, m_Desc.Remote.GetIP());
  if (m_connecter && m_connecter->IsReconnect()) m_connecter->Create();
}

}  // namespace QoNetwork
