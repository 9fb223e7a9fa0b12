#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "net/transport/QoNetworkManager.h"
#include "platform/base/Event.h"

// The kinds of nodes that talk to each other, as they introduce themselves.
namespace NetworkDefine {

constexpr std::uint32_t GameClient = 73, GameServer = 100, LoginServer = 101;

// The result code of a server as a text for developers: a name for what can go wrong at a login, digits for others.
std::string GetErrorString(int id);

}  // namespace NetworkDefine

// The connection to one server. The network thread only adds to a list what happens on it; the frame thread takes the
// list once a frame and does the rest. At most one connection stands or is being made: whatever an earlier one still
// brings is left out.
class ServerLink {
 public:
  enum class State { Idle, Connecting, Connected };

  explicit ServerLink(std::uint32_t node_type) : m_node_type(node_type) {}

  State GetState() const { return m_state; }
  bool IsConnected() const { return m_state == State::Connected; }

  // False, and nothing happens, unless the link is idle. Ends in OnConnected or OnConnectFailed.
  bool Connect(const std::string& ip, int port);
  // At once idle, without an event; what was sent before still goes out.
  void Disconnect();

  // False without a connection. The token is kept as long as the request is without an answer.
  bool Send(QoNetwork::QoNwkPacket packet, std::shared_ptr<QoNetwork::QoToken> token = nullptr);

  Event<> OnConnected, OnConnectFailed;
  Event<> OnDisconnected;  // lost, or closed by the server

  struct Receiver {
    std::function<void(QoNetwork::QoNwkPacket&)> HandlePacket;
    std::function<void(const QoNetwork::QoNetworkManager::RequestAndToken&)> HandleLostRequest = [](const auto&) {};
  };
  // Handles what has happened since the last time.
  void Dispatch(const Receiver& receiver);

 private:
  struct Happening {
    enum class Kind { Connected, ConnectFailed, Disconnected, Packet } What;
    int Attempt = 0;
    int Channel = 0;
    QoNetwork::QoNwkPacket Packet = {};
  };
  class Observer;

  void Add(Happening happening);
  void Handle(Happening& happening, const Receiver& receiver);

  const std::uint32_t m_node_type;
  State m_state = State::Idle;
  int m_attempt = 0;  // connections are told apart by it
  int m_channel = 0;
  std::shared_ptr<QoNetwork::QoNwkConnecter> m_connecter;

  std::mutex m_lock;
  std::vector<Happening> m_happenings;  // guarded by the lock
};
