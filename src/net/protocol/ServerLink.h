#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "net/transport/QoNetworkManager.h"
#include "platform/base/Event.h"

// The types of programs in the network. A client sends its type when a connection begins.
namespace NetworkDefine {

constexpr std::uint32_t GameClient = 73, GameServer = 100, LoginServer = 101;

// Returns a text about an error code of a server, for developers.
std::string GetErrorString(int id);

}  // namespace NetworkDefine

// The connection to one server. The network thread queues what happens, and the main thread handles it in Dispatch.
class ServerLink {
 public:
  enum class State { Idle, Connecting, Connected };

  explicit ServerLink(std::uint32_t node_type) : m_node_type(node_type) {}

  State GetState() const { return m_state; }
  bool IsConnected() const { return m_state == State::Connected; }

  // Begins to connect. Later raises OnConnected or OnConnectFailed. Returns false if already connecting or connected.
  bool Connect(const std::string& ip, int port);
  // Ends the connection without raising OnDisconnected. Packets that were not sent yet are still sent in the
  // background, for up to five seconds.
  void Disconnect();

  // Returns false if there is no connection. `token` holds what the sender needs when the answer comes, such as
  // callbacks.
  bool Send(QoNetwork::QoNwkPacket packet, std::shared_ptr<QoNetwork::QoToken> token = nullptr);

  Event<> OnConnected, OnConnectFailed;
  Event<> OnDisconnected;  // the connection was lost, or closed by the server

  struct Receiver {
    std::function<void(QoNetwork::QoNwkPacket&)> HandlePacket;
    std::function<void(const QoNetwork::QoNetworkManager::RequestAndToken&)> HandleLostRequest = [](const auto&) {};
  };
  // Handles all queued events. Calls HandlePacket for each packet of the present connection, and HandleLostRequest for
  // each request that was still unanswered when its connection ended.
  void Dispatch(const Receiver& receiver);

 private:
  struct NetworkEvent {
    enum class Kind { Connected, ConnectFailed, Disconnected, Packet } What;
    int Attempt = 0;
    int Channel = 0;
    QoNetwork::QoNwkPacket Packet = {};
  };
  class Observer;

  void Enqueue(NetworkEvent event);
  void Handle(NetworkEvent& event, const Receiver& receiver);

  const std::uint32_t m_node_type;
  State m_state = State::Idle;
  int m_attempt = 0;  // number of the latest call of Connect; events of earlier connections have a lower number
  int m_channel = 0;
  std::shared_ptr<QoNetwork::QoNwkConnecter> m_connecter;

  std::mutex m_lock;
  std::vector<NetworkEvent> m_queue;  // guarded by m_lock
};
