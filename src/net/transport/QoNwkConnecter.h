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

// The address of the server, and the type and id of this client (m_LocalType and m_LocalID), which the handshake sends
// to the server.
struct QoNwkConnecterDesc {
  std::string m_IP;  // dotted IPv4
  int m_Port = 0;
  bool m_IsEncrypt = false;  // has no effect: nothing is encrypted
  std::uint32_t m_LocalType = 0;
  std::uint32_t m_LocalID = 0;
  // The type and the id of the server.
  std::uint32_t m_RemoteType = 0;
  std::uint32_t m_RemoteID = 0;
};

// Opens a connection. If the server refuses it, tries again a few times before it calls OnConnectFailed.
class QoNwkConnecter : public std::enable_shared_from_this<QoNwkConnecter> {
 public:
  QoNwkConnecter(QoNetworkManager& manager, QoNwkConnecterDesc desc, std::shared_ptr<QoNwkObsConnecter> obs_connecter,
                 std::shared_ptr<QoNwkObsChannel> obs_channel, bool is_reconnect);

  // Create and Dispose may be called from any thread.
  void Create();  // connects, or connects again after the channel has ended
  // Stops connecting and reconnecting. An open channel stays open.
  void Dispose();
  bool IsReconnect() const { return m_IsReconnect; }

  // The new channel calls one of these on the network thread when the handshake has succeeded or failed.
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

  // Only the network thread uses the following members.
  std::shared_ptr<TcpSocket> m_sockConnecter;  // the socket of the current attempt; null when the channel is open
  QoNwkAddressIP m_address;
  std::chrono::steady_clock::time_point m_deadline;
  int m_reconnectTimes = 0;
  bool m_is_disposed = false;
};

}  // namespace QoNetwork
