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

// The way to the servers: opens and closes channels, sends on them, and keeps each request until its answer is taken.
//
//   auto connecter = manager.CreateConnecter({"127.0.0.1", 21000, false, 73, 0, 101, 0}, on_failure, on_events, false);
//   ...                                          // on_events->OnConnected tells the channel
//   QoNwkPacket request(QoNwkPacket::NPT_REQUEST);
//   request.SetPacketID(60000);
//   request.Write(building);
//   manager.SendRequest(channel, std::move(request));
//   ...                                          // on_events->OnRecvPacket brings the acknowledgement
//   auto sent = manager.RemoveSendRequest(acknowledgement.GetPacketToken());
//
// All its functions may be called from any thread. One network thread does all work with sockets and calls the
// observers.
class QoNetworkManager {
 public:
  // A channel's request, as it was sent, and what its sender gave along.
  struct RequestAndToken {
    QoNwkPacket m_Request;
    std::shared_ptr<QoToken> m_Token;
  };
  static constexpr auto DefaultPatience = std::chrono::seconds(30);

  // The game's. Others, with numbers and threads of their own, are for servers and tests.
  static QoNetworkManager& GetInstance();
  // The patience is for peers that do not answer a connect or a handshake.
  explicit QoNetworkManager(std::chrono::milliseconds patience = DefaultPatience);
  ~QoNetworkManager();  // ends all connections without a word to the observers

  // None, and nothing happens, when an observer is missing. A reconnecting connecter connects again, with a new
  // channel, whenever its channel ends, also after CloseChannel.
  std::shared_ptr<QoNwkConnecter> CreateConnecter(QoNwkConnecterDesc desc,
                                                  std::shared_ptr<QoNwkObsConnecter> obs_connecter,
                                                  std::shared_ptr<QoNwkObsChannel> obs_channel, bool is_reconnect);
  // None when an observer is missing or the address cannot be had.
  std::shared_ptr<QoNwkListener> CreateListener(QoNwkListenerDesc desc, std::shared_ptr<QoNwkObsListener> obs_listener,
                                                std::shared_ptr<QoNwkObsChannel> obs_channel);

  // The channels whose handshake is done. False or none for any other.
  bool CloseChannel(int channel);  // what was sent before still goes out
  std::optional<QoNwkChannelDesc> GetChannelDesc(int channel) const;

  // False, and nothing is remembered, when there is no such channel. True promises no more than that there was one.
  bool SendRequest(int channel, QoNwkPacket request, std::shared_ptr<QoToken> token = nullptr);  // or a message
  bool SendMsg(int channel, QoNwkPacket message);
  bool SendAck(int channel, QoNwkPacket acknowledgement);
  bool SendAck(const QoNwkPacket& request, QoNwkPacket acknowledgement);  // fills in what ties it to the request

  // Sends and waits for the answer, for a channel whose observer leaves packets to the manager. When none comes in
  // time, or the channel's requests are dropped, it returns false and an acknowledgement with the result code 1.
  bool SendSynRequest(int channel, QoNwkPacket request, QoNwkPacket& acknowledgement,
                      std::optional<std::chrono::milliseconds> limit = std::nullopt);

  // The requests without an answer, by token. The last message sent with SendRequest stands among them as token -1.
  std::optional<RequestAndToken> RemoveSendRequest(int token);
  bool ExistSendRequest(int token) const;
  // For a channel that has ended, once the answers that it still brought are through. Hands them back.
  std::vector<RequestAndToken> DropSendRequests(int channel);

  // Who gets the packets of channels whose observer does not take them itself. To be set before the first comes.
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

  void DispatchJob(std::function<void()> job);  // to one of five worker threads

  // For connecters, listeners and channels.
  int AssignChannelHandle() { return ++m_ChannelID; }
  void AddChannel(std::shared_ptr<QoNwkChannel> channel);
  std::shared_ptr<QoNwkChannel> RemoveChannel(int channel);
  Workers& GetNetworkThread() { return m_network; }
  std::chrono::milliseconds GetPatience() const { return m_patience; }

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
  // Gives the number of the token that the request went out with.
  std::optional<int> Send(int channel, QoNwkPacket request, std::shared_ptr<QoToken> token);
  QoNwkChannel* FindChannel(int channel) const;

  const std::chrono::milliseconds m_patience;
  std::atomic<int> m_ChannelID = 0;
  std::atomic<int> m_RequestTokenID = 0;

  // Where both locks are held, the one of the channels was taken first. No observer is called under either.
  mutable std::shared_mutex m_ChannelsLock;
  std::unordered_map<int, std::shared_ptr<QoNwkChannel>> m_channels;
  mutable std::mutex m_LockForSendRequests;
  std::unordered_map<int, RequestAndToken> m_SendRequests;

  Registry<QoMsgObserver> m_MsgObservers;
  Registry<QoRequestObserver> m_RequestObservers;
  Registry<QoAckObserver> m_AckObservers;

  // The last members, so that their threads end before what they work on.
  Workers m_network{1};
  std::once_flag m_jobs_started;
  std::optional<Workers> m_jobs;
};

}  // namespace QoNetwork
