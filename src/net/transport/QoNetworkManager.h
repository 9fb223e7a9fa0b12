#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <shared_mutex>
#include <unordered_map>
#include <vector>

#include "net/transport/QoNwkChannel.h"
#include "net/transport/QoNwkConnecter.h"
#include "net/transport/QoNwkListener.h"
#include "net/transport/QoNwkObservers.h"
#include "net/transport/QoNwkPacket.h"
#include "platform/net/Workers.h"

namespace QoNetwork {

// Opens and closes connections ("channels"), sends packets, and stores the pending requests. Unless a comment says
// otherwise, the functions may be called from any thread.
class QoNetworkManager {
 public:
  // A pending request, and the object that its sender has attached to it.
  struct RequestAndToken {
    QoNwkPacket m_Request;
    std::shared_ptr<QoToken> m_Token;
  };
  static constexpr auto DefaultPatience = std::chrono::seconds(30);

  // The manager of the game client. Servers and tests create others.
  static QoNetworkManager& GetInstance();
  // The patience is how long to wait for the other side while a connection begins.
  explicit QoNetworkManager(std::chrono::milliseconds patience = DefaultPatience);
  ~QoNetworkManager();  // closes all connections without calling the observers

  // Returns null if an observer is null. With is_reconnect, the connecter connects again whenever its channel was
  // closed, until QoNwkConnecter::Dispose is called.
  std::shared_ptr<QoNwkConnecter> CreateConnecter(QoNwkConnecterDesc desc,
                                                  std::shared_ptr<QoNwkObsConnecter> obs_connecter,
                                                  std::shared_ptr<QoNwkObsChannel> obs_channel, bool is_reconnect);
  // Returns null if an observer is null or the port cannot be opened.
  std::shared_ptr<QoNwkListener> CreateListener(QoNwkListenerDesc desc, std::shared_ptr<QoNwkObsListener> obs_listener,
                                                std::shared_ptr<QoNwkObsChannel> obs_channel);

  // The next two functions know only channels whose handshake is complete.
  bool CloseChannel(int channel);  // waiting packets are still sent in the background, for up to five seconds
  std::optional<QoNwkChannelDesc> GetChannelDesc(int channel) const;

  // The functions that send a packet return false if there is no such channel. Use SendRequest only for packets that
  // get an answer.
  bool SendRequest(int channel, QoNwkPacket request, std::shared_ptr<QoToken> token = nullptr);
  bool SendMsg(int channel, QoNwkPacket message);
  bool SendAck(int channel, QoNwkPacket acknowledgement);
  bool SendAck(const QoNwkPacket& request, QoNwkPacket acknowledgement);  // answers the request

  // Blocks until the answer to the request comes or the time limit is over. Must not be called on the network thread.
  // The channel's observer has to pass received packets to QoAsynDispatchPacket, as OnRecvPacket does by default.
  bool SendSynRequest(int channel, QoNwkPacket request, QoNwkPacket& acknowledgement,
                      std::optional<std::chrono::milliseconds> limit = std::nullopt);

  // In the next two functions, `token` is the number of a pending request. The packet of the request contains this
  // number, and so does the answer (GetPacketToken).
  std::optional<RequestAndToken> RemoveSendRequest(int token);
  bool ExistSendRequest(int token) const;
  // Removes and returns the pending requests of a closed channel. Call it after all answers were handled.
  std::vector<RequestAndToken> DropSendRequests(int channel);

  // Register observers for packets with a certain id, or for all others (RegDefault...). Call these functions before
  // the first packet arrives.
  void RegMsg(std::uint32_t id, std::shared_ptr<QoMsgObserver> observer) { m_MsgObservers.ByID[id] = observer; }
  void RegRequest(std::uint32_t id, std::shared_ptr<QoRequestObserver> observer) {
    m_RequestObservers.ByID[id] = observer;
  }
  void RegAck(std::uint32_t id, std::shared_ptr<QoAckObserver> observer) { m_AckObservers.ByID[id] = observer; }
  void RegDefaultMsg(std::shared_ptr<QoMsgObserver> observer) { m_MsgObservers.Default = observer; }
  void RegDefaultRequest(std::shared_ptr<QoRequestObserver> observer) { m_RequestObservers.Default = observer; }
  void RegDefaultAck(std::shared_ptr<QoAckObserver> observer) { m_AckObservers.Default = observer; }
  bool ExistRegMsg(std::uint32_t id) const { return m_MsgObservers.ByID.contains(id); }
  bool ExistRegRequest(std::uint32_t id) const { return m_RequestObservers.ByID.contains(id); }
  bool ExistRegAck(std::uint32_t id) const { return m_AckObservers.ByID.contains(id); }
  void QoAsynDispatchPacket(QoNwkPacket packet);

  void DispatchJob(std::function<void()> job);  // runs it on one of five worker threads

  // For connecters, listeners and channels.
  int AssignChannelHandle() { return ++m_ChannelID; }
  void AddChannel(std::shared_ptr<QoNwkChannel> channel);
  std::shared_ptr<QoNwkChannel> RemoveChannel(int channel);
  Workers& GetNetworkThread() { return m_network; }
  std::chrono::milliseconds GetConnectTimeout() const { return m_patience; }

 private:
  template <class Observer>
  struct Registry {
    Observer* Find(std::uint32_t id) const {
      const auto found = ByID.find(id);
      return found != ByID.end() ? found->second.get() : Default.get();
    }
    std::unordered_map<std::uint32_t, std::shared_ptr<Observer>> ByID;
    std::shared_ptr<Observer> Default;
  };

  void AwaitSending();
  void StopThreads();
  void SubmitMsg(QoNwkPacket& message);
  void SubmitRequest(QoNwkPacket& request);
  void SubmitAck(QoNwkPacket& acknowledgement);
  // Returns the number of the pending request, or nothing if there is no such channel.
  std::optional<int> Send(int channel, QoNwkPacket request, std::shared_ptr<QoToken> token);
  QoNwkChannel* FindChannel(int channel) const;

  const std::chrono::milliseconds m_patience;
  std::atomic<int> m_ChannelID = 0;
  std::atomic<int> m_RequestTokenID = 0;

  // Code that locks both m_ChannelsLock and m_LockForSendRequests has to lock m_ChannelsLock first. No observer is
  // called while either of them is locked.
  mutable std::shared_mutex m_ChannelsLock;
  std::unordered_map<int, std::shared_ptr<QoNwkChannel>> m_channels;
  mutable std::mutex m_LockForSendRequests;
  std::unordered_map<int, RequestAndToken> m_SendRequests;

  Registry<QoMsgObserver> m_MsgObservers;
  Registry<QoRequestObserver> m_RequestObservers;
  Registry<QoAckObserver> m_AckObservers;

  Workers m_network{1};
  std::once_flag m_jobs_started;
  std::optional<Workers> m_jobs;
};

}  // namespace QoNetwork
