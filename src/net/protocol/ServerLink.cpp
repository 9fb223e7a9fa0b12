#include "net/protocol/ServerLink.h"

#include <utility>

#include "net/protocol/NetProtocol.h"
#include "platform/base/Log.h"

using QoNetwork::QoNetworkManager;
using QoNetwork::QoNwkPacket;

std::string NetworkDefine::GetErrorString(int id) {
  if (DBRetType(id).Name().empty()) return "ErrorCode Not Found!";
  // This code is an exception: its text is the name that DBRetType gives to another code.
  if (id == DBRetType::UsedSameTypeCDKey) return "UserNameExists";
  const bool has_name = id >= DBRetType::UserNameNotExists && id <= DBRetType::PhoneIdentifierNotExists;
  return has_name ? std::string(DBRetType(id).Name()) : std::to_string(id);
}

// Puts the events of one connection into the queue of its ServerLink, from which the main thread takes them. Most of
// the events come from the network thread.
class ServerLink::Observer : public QoNetwork::QoNwkObsChannel, public QoNetwork::QoNwkObsConnecter {
 public:
  Observer(ServerLink& link, int attempt) : m_link(link), m_attempt(attempt) {}

  void OnConnected(int channel, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                   const std::string&) override {
    const bool is_login = m_link.m_node_type == NetworkDefine::LoginServer;
    Log::Write(LogLevel::Log, std::string("ChannelObs.OnConnected, MyID = ") + (is_login ? "32" : "24"));
    m_link.Enqueue({NetworkEvent::Kind::Connected, m_attempt, channel});
  }
  void OnDisConnected(int channel, int error_code, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                      const std::string&) override {
    Log::Write(LogLevel::Log, "ChannelObs.OnDisConnected, ErrorCode = " + std::to_string(error_code));
    m_link.Enqueue({NetworkEvent::Kind::Disconnected, m_attempt, channel});
  }
  void OnRecvPacket(int channel, QoNwkPacket packet) override {
    m_link.Enqueue({NetworkEvent::Kind::Packet, m_attempt, channel, std::move(packet)});
  }
  void OnConnectFailed() override { m_link.Enqueue({NetworkEvent::Kind::ConnectFailed, m_attempt}); }

 private:
  ServerLink& m_link;
  const int m_attempt;
};

bool ServerLink::Connect(const std::string& ip, int port) {
  if (m_state != State::Idle) return false;
  m_state = State::Connecting;
  const auto observer = std::make_shared<Observer>(*this, ++m_attempt);
  m_connecter = QoNetworkManager::GetInstance().CreateConnecter(
      {ip, port, false, NetworkDefine::GameClient, 0, m_node_type, 0}, observer, observer, /*is_reconnect=*/false);
  return true;
}

void ServerLink::Disconnect() {
  if (m_connecter) std::exchange(m_connecter, nullptr)->Dispose();
  if (m_state == State::Connected) QoNetworkManager::GetInstance().CloseChannel(m_channel);
  m_state = State::Idle;
}

bool ServerLink::Send(QoNwkPacket packet, std::shared_ptr<QoNetwork::QoToken> token) {
  if (!IsConnected()) return false;
  QoNetworkManager& manager = QoNetworkManager::GetInstance();
  return packet.GetPacketType() == QoNwkPacket::NPT_MESSAGE
             ? manager.SendMsg(m_channel, std::move(packet))
             : manager.SendRequest(m_channel, std::move(packet), std::move(token));
}

void ServerLink::Enqueue(NetworkEvent event) {
  const std::lock_guard lock(m_lock);
  m_queue.push_back(std::move(event));
}

void ServerLink::Dispatch(const Receiver& receiver) {
  std::vector<NetworkEvent> events;
  {
    const std::lock_guard lock(m_lock);
    events.swap(m_queue);
  }
  for (NetworkEvent& event : events) Handle(event, receiver);
}

// Handles one event from the queue, such as a new packet or the loss of the connection.
void ServerLink::Handle(NetworkEvent& event, const Receiver& receiver) {
  const bool is_current = event.Attempt == m_attempt && m_state != State::Idle;
  switch (event.What) {
    case NetworkEvent::Kind::Connected:
      if (!is_current) {  // Disconnect was called before the connection was complete
        QoNetworkManager::GetInstance().CloseChannel(event.Channel);
        return;
      }
      m_state = State::Connected;
      m_channel = event.Channel;
      OnConnected();
      return;
    case NetworkEvent::Kind::ConnectFailed:
      if (!is_current) return;
      m_state = State::Idle;
      m_connecter = nullptr;
      OnConnectFailed();
      return;
    case NetworkEvent::Kind::Disconnected:
      if (is_current) {
        m_state = State::Idle;
        OnDisconnected();
      }
      // All answers from this connection are handled by now, so its remaining requests are lost.
      for (const auto& lost : QoNetworkManager::GetInstance().DropSendRequests(event.Channel)) {
        receiver.HandleLostRequest(lost);
      }
      return;
    case NetworkEvent::Kind::Packet:
      if (is_current) receiver.HandlePacket(event.Packet);
      return;
  }
}
