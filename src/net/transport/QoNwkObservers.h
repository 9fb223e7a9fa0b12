#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "net/transport/QoNwkPacket.h"

// Those whom the transport tells of connections and packets. It calls them on its network thread, unless a comment
// says otherwise, and holds no lock meanwhile. Nothing else arrives until they return: hand the event on.
namespace QoNetwork {

class QoNetworkManager;
class QoNwkConnecter;
class QoNwkListener;

// What a caller may send along with a request, to have it back with the answer.
class QoToken {
 public:
  virtual ~QoToken() = default;
  virtual std::uint32_t GetTokenType() const { return 0; }
};

class QoNwkObsChannel {
 public:
  virtual ~QoNwkObsChannel() = default;

  // The peer has introduced itself: from now on the channel can send.
  virtual void OnConnected(int channel, std::uint32_t local_type, std::uint32_t local_id, std::uint32_t remote_type,
                           std::uint32_t remote_id, const std::string& ip);
  // Called by the thread that closes the channel: the network thread when the connection ends, else the caller of
  // CloseChannel. A packet that was on its way to OnRecvPacket may still arrive there.
  virtual void OnDisConnected(int channel, int error_code, std::uint32_t local_type, std::uint32_t local_id,
                              std::uint32_t remote_type, std::uint32_t remote_id, const std::string& ip);
  // The packets of a channel come one after the other, in the order of the stream. Unless overridden, a worker thread
  // of the manager takes the packet to the observer of its packet id.
  virtual void OnRecvPacket(int channel, QoNwkPacket packet);

  QoNetworkManager* Manager = nullptr;  // set when a connecter or listener is created for the observer
};

class QoNwkObsConnecter {
 public:
  virtual ~QoNwkObsConnecter() = default;

  // Called once when no attempt has led to a channel.
  virtual void OnConnectFailed() {}

  std::weak_ptr<QoNwkConnecter> Handle;
};

class QoNwkObsListener {
 public:
  virtual ~QoNwkObsListener() = default;

  // Called by the creator of the listener.
  virtual void OnListenFailed() {}
};

// Observers of packet ids, called on worker threads of the manager.

class QoMsgObserver {
 public:
  virtual ~QoMsgObserver() = default;
  virtual void OnSubmit(QoNwkPacket& message) = 0;
};

class QoRequestObserver {
 public:
  virtual ~QoRequestObserver() = default;
  virtual void OnSubmit(QoNwkPacket& request) = 0;
};

class QoAckObserver {
 public:
  virtual ~QoAckObserver() = default;
  virtual void OnSubmit(QoNwkPacket& request, QoNwkPacket& acknowledgement, const std::shared_ptr<QoToken>& token) = 0;
};

}  // namespace QoNetwork
