#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>

#include "net/transport/QoNwkAddressIP.h"
#include "net/transport/QoNwkFrameReader.h"

class TcpSocket;

namespace QoNetwork {

class QoNetworkManager;
class QoNwkConnecter;
class QoNwkObsChannel;

struct QoNwkChannelDesc {
  int hChannel = -1;
  QoNwkAddressIP Remote;
  bool IsEncrypt = false;
  std::uint32_t LocalType = 0;
  std::uint32_t LocalID = 0;
  std::uint32_t RemoteType = 0;
  std::uint32_t RemoteID = 0;
  bool IsClient = false;  // this side has opened the connection
};

// One connection. It begins with a handshake: the client sends its type and id to the server, and the server answers.
class QoNwkChannel : public std::enable_shared_from_this<QoNwkChannel> {
 public:
  // On the server's side, the connecter is null.
  QoNwkChannel(QoNetworkManager& manager, QoNwkChannelDesc desc, std::shared_ptr<TcpSocket> socket,
               std::shared_ptr<QoNwkObsChannel> observer, std::shared_ptr<QoNwkConnecter> connecter);

  const QoNwkChannelDesc& GetChannelDesc() const { return m_Desc; }

  void Open();  // on the network thread

  // SendPacket and Dispose may be called from any thread.
  void SendPacket(QoNwkPacket& packet);
  void Dispose();  // call QoNetworkManager::RemoveChannel before

 private:
  // These functions receive packets, on the network thread.
  void PostRecv();
  void ReportRecvDataComplete(std::size_t count);
  void HandleHandshake(QoNwkPacket& first);
  void PassToObserver(QoNwkPacket packet);
  void Fail();

  template <class... Values>
  void SendHandshake(const Values&... payload);

  QoNetworkManager& m_manager;
  QoNwkChannelDesc m_Desc;  // does not change after the handshake
  const std::shared_ptr<TcpSocket> m_socket;
  const std::shared_ptr<QoNwkObsChannel> m_observer;
  const std::shared_ptr<QoNwkConnecter> m_connecter;
  QoNwkFrameReader m_received;
  bool m_has_handshake = false;
  std::atomic<bool> m_is_closed = false;
};

}  // namespace QoNetwork
