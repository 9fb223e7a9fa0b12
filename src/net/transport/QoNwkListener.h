#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/net/TcpSocket.h"

namespace QoNetwork {

class QoNetworkManager;
class QoNwkObsChannel;

struct QoNwkListenerDesc {
  std::string m_IP;  // dotted IPv4
  int m_Port = 0;    // 0: any free port
  bool m_IsEncrypt = false;
  std::uint32_t m_LocalType = 0;
  std::uint32_t m_LocalID = 0;
};

// Accepts connections on a port, as a server does, and creates a channel for each.
class QoNwkListener : public std::enable_shared_from_this<QoNwkListener> {
 public:
  QoNwkListener(QoNetworkManager& manager, QoNwkListenerDesc desc, std::shared_ptr<QoNwkObsChannel> obs_channel);

  bool Create();
  void Dispose();  // accepts no further connections; open channels stay open
  int GetPort() const;

 private:
  void PostAccept();
  void AcceptEnd(std::shared_ptr<TcpSocket> socket, const IPv4Address& from);

  QoNetworkManager& m_manager;
  const QoNwkListenerDesc m_Desc;
  const std::shared_ptr<QoNwkObsChannel> m_ObsChannel;
  std::shared_ptr<TcpListener> m_sockListener;
};

}  // namespace QoNetwork
