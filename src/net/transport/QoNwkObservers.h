#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "net/transport/QoNwkPacket.h"

// Base classes for observers of connections and packets. Functions that run on the network thread must not hold it up.
namespace QoNetwork {

class QoNetworkManager;
class QoNwkConnecter;
class QoNwkListener;

// Base class of objects that a sender attaches to a request, to get them back together with the answer.
class QoToken {
 public:
  virtual ~QoToken() = default;
  virtual std::uint32_t GetTokenType() const { return 0; }
};

class QoNwkObsChannel {
 public:
  virtual ~QoNwkObsChannel() = default;

  // The handshake is complete, and packets can be sent.
  virtual void OnConnected(int channel, std::uint32_t local_type, std::uint32_t local_id, std::uint32_t remote_type,
                           std::uint32_t remote_id, const std::string& ip);
  // Called when the channel is closed: on the thread that calls CloseChannel, or on the network thread if the
  // connection has ended. After CloseChannel, OnRecvPacket may still be called for one more packet.
  virtual void OnDisConnected(int channel, int error_code, std::uint32_t local_type, std::uint32_t local_id,
                              std::uint32_t remote_type, std::uint32_t remote_id, const std::string& ip);
  // Gets the packets of a channel in the order in which they were sent. By default, worker threads then handle them, in
  // any order.
  virtual void OnRecvPacket(int channel, QoNwkPacket packet);

  QoNetworkManager* Manager = nullptr;  // set when a connecter or listener is created that uses this observer
};

class QoNwkObsConnecter {
 public:
  virtual ~QoNwkObsConnecter() = default;

  // Called if the connection could not be opened.
  virtual void OnConnectFailed() {}

  std::weak_ptr<QoNwkConnecter> Handle;
};

class QoNwkObsListener {
 public:
  virtual ~QoNwkObsListener() = default;

  // Called if the port could not be opened, on the thread that creates the listener.
  virtual void OnListenFailed() {}
};

// Base classes for observers that are registered for a packet id. The QoNetworkManager calls them on worker threads.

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
