#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

#include "net/transport/QoNwkAddressIP.h"

class TcpSocket;

namespace QoNetwork {

class QoNetworkManager;
class QoNwkObsChannel;
class QoNwkObsConnecter;

// Where to connect to, and as whom.
struct QoNwkConnecterDesc {
  std::string m_IP;  // dotted IPv4
  int m_Port = 0;
  bool m_IsEncrypt = false;  // kept with the channel; nothing encrypts
  std::uint32_t m_LocalType = 0;
  std::uint32_t m_LocalID = 0;
  std::uint32_t m_RemoteType = 0;  // reported with the events of the channel, not compared with what the peer says
  std::uint32_t m_RemoteID = 0;
};

// Opens a connection. It ends in one OnConnected of the channel's observer or one OnConnectFailed of its own, whatever
// the peer does. A failed attempt is repeated at once, up to nine times and as long as the manager's patience lasts.
class QoNwkConnecter : public std::enable_shared_from_this<QoNwkConnecter> {
 public:
  QoNwkConnecter(QoNetworkManager& manager, QoNwkConnecterDesc desc, std::shared_ptr<QoNwkObsConnecter> obs_connecter,
                 std::shared_ptr<QoNwkObsChannel> obs_channel, bool is_reconnect);

  // From any thread.
  void Create();  // connects, also when an earlier channel has ended
  // Gives up: neither observer is told, unless the call is on its way. A channel that stands stays, without
  // reconnection.
  void Dispose();
  bool IsReconnect() const { return m_IsReconnect; }

  // On the network thread, where the channel being opened calls one of them.
  void Succeed();
  void Fail();

 private:
  void PostConnect();
  void ConnectEnd(bool connected);
  void CreateChannel();

  QoNetworkManager& m_manager;
  const QoNwkConnecterDesc m_Desc;
  const std::shared_ptr<QoNwkObsConnecter> m_ObsConnecter;
  const std::shared_ptr<QoNwkObsChannel> m_ObsChannel;
  const bool m_IsReconnect;

  // All below belongs to the network thread.
  std::shared_ptr<TcpSocket> m_sockConnecter;  // of this attempt, until its channel is open
  QoNwkAddressIP m_address;
  std::chrono::steady_clock::time_point m_deadline;
  int m_reconnectTimes = 0;
  bool m_is_disposed = false;
};

}  // namespace QoNetwork
