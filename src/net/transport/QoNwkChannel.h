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
  bool IsClient = false;  // made by a connecter, not accepted
};

// One connection. It begins with a handshake: the client introduces itself with a message of packet id 1, and the
// server answers with one. Then the manager's table has the channel, and whoever takes it out of there disposes it.
class QoNwkChannel : public std::enable_shared_from_this<QoNwkChannel> {
 public:
  // The connecter is none on the server's side.
  QoNwkChannel(QoNetworkManager& manager, QoNwkChannelDesc desc, std::shared_ptr<TcpSocket> socket,
               std::shared_ptr<QoNwkObsChannel> observer, std::shared_ptr<QoNwkConnecter> connecter);

  const QoNwkChannelDesc& GetChannelDesc() const { return m_Desc; }

  void Open();  // on the network thread

  // From any thread.
  void SendPacket(QoNwkPacket& packet);
  void Dispose();

 private:
  // The road of a received byte, all of it on the network thread.
  void PostRecv();
  void ReportRecvDataComplete(std::size_t count);
  void TakeHandshake(QoNwkPacket& first);
  void HandOn(QoNwkPacket packet);
  void Fail();

  template <class... Values>
  void SendHandshake(const Values&... payload);

  QoNetworkManager& m_manager;
  QoNwkChannelDesc m_Desc;  // complete, and left alone, once the handshake is done
  const std::shared_ptr<TcpSocket> m_socket;
  const std::shared_ptr<QoNwkObsChannel> m_observer;
  const std::shared_ptr<QoNwkConnecter> m_connecter;
  QoNwkFrameReader m_received;
  bool m_has_handshake = false;
  std::atomic<bool> m_is_closed = false;
};

}  // namespace QoNetwork
