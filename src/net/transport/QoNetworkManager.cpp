#include "net/transport/QoNetworkManager.h"

#include <future>

namespace QoNetwork {

namespace {

constexpr int WorkerThreads = 5;

// Attached to a request while a thread waits for the answer. If this object is destroyed before the answer has come,
// the promise ends the wait with an exception.
struct PromiseOfAnswer : QoToken {
  std::promise<QoNwkPacket> Answer;
};

// Tells an observer which manager it belongs to. Does not write the pointer again if the observer already knows it,
// because the network thread may be reading it.
void SetManager(QoNwkObsChannel& observer, QoNetworkManager& manager) {
  if (observer.Manager != &manager) observer.Manager = &manager;
}

// Creates an answer with an error code, for a request that nobody has answered.
QoNwkPacket MakeErrorAnswer(int channel, std::uint32_t request_id, int token) {
  constexpr std::uint32_t NoAnswer = 1;
  QoNwkPacket answer(QoNwkPacket::NPT_ACK);
  answer.SetPacketID(request_id);
  answer.SetPacketToken(token);
  answer.SetPacketResult(NoAnswer);
  answer.ChannelID = channel;
  return answer;
}

}  // namespace

// The manager is never destroyed, because other objects may still call it while the program ends. Only its threads are
// stopped.
QoNetworkManager& QoNetworkManager::GetInstance() {
  static auto* instance = new QoNetworkManager;
  static const struct AtExit {
    ~AtExit() {
      instance->AwaitSending();
      instance->StopThreads();
    }
  } at_exit;
  return *instance;
}

QoNetworkManager::QoNetworkManager(std::chrono::milliseconds patience) : m_patience(patience) {}

QoNetworkManager::~QoNetworkManager() { StopThreads(); }

// Gives the network thread up to a second to send the last packets.
void QoNetworkManager::AwaitSending() {
  constexpr std::chrono::seconds Limit(1);
  const auto is_sent = std::make_shared<std::promise<void>>();
  // The network thread first runs the jobs that were posted before this one, such as the sending of packets.
  m_network.Post([is_sent] { is_sent->set_value(); });
  is_sent->get_future().wait_for(Limit);
}

void QoNetworkManager::StopThreads() {
  m_network.Stop();
  if (m_jobs) m_jobs->Stop();
}

// Begins to open a connection. If that fails, obs_connecter is notified. If it succeeds, obs_channel is notified, and
// then gets the packets that arrive. With is_reconnect, connects again whenever the channel was closed.
std::shared_ptr<QoNwkConnecter> QoNetworkManager::CreateConnecter(QoNwkConnecterDesc desc,
                                                                  std::shared_ptr<QoNwkObsConnecter> obs_connecter,
                                                                  std::shared_ptr<QoNwkObsChannel> obs_channel,
                                                                  bool is_reconnect) {
  if (!obs_connecter || !obs_channel) return nullptr;
  SetManager(*obs_channel, *this);
  const auto connecter =
      std::make_shared<QoNwkConnecter>(*this, std::move(desc), obs_connecter, std::move(obs_channel), is_reconnect);
  obs_connecter->Handle = connecter;
  connecter->Create();
  return connecter;
}

// Opens a port and accepts connections, whose packets go to obs_channel. If the port cannot be opened, notifies
// obs_listener and returns null.
std::shared_ptr<QoNwkListener> QoNetworkManager::CreateListener(QoNwkListenerDesc desc,
                                                                std::shared_ptr<QoNwkObsListener> obs_listener,
                                                                std::shared_ptr<QoNwkObsChannel> obs_channel) {
  if (!obs_listener || !obs_channel) return nullptr;
  SetManager(*obs_channel, *this);
  auto listener = std::make_shared<QoNwkListener>(*this, std::move(desc), std::move(obs_channel));
  const bool is_port_open = listener->Create();
  if (is_port_open) return listener;
  obs_listener->OnListenFailed();
  return nullptr;
}

// --- channels ---

bool QoNetworkManager::CloseChannel(int channel) {
  const std::shared_ptr<QoNwkChannel> removed = RemoveChannel(channel);
  if (removed) removed->Dispose();
  return removed != nullptr;
}

void QoNetworkManager::AddChannel(std::shared_ptr<QoNwkChannel> channel) {
  const std::unique_lock lock(m_ChannelsLock);
  m_channels[channel->GetChannelDesc().hChannel] = std::move(channel);
}

std::shared_ptr<QoNwkChannel> QoNetworkManager::RemoveChannel(int channel) {
  const std::unique_lock lock(m_ChannelsLock);
  const auto removed = m_channels.extract(channel);
  return removed ? removed.mapped() : nullptr;
}

QoNwkChannel* QoNetworkManager::FindChannel(int channel) const {
  const auto found = m_channels.find(channel);
  return found != m_channels.end() ? found->second.get() : nullptr;
}

std::optional<QoNwkChannelDesc> QoNetworkManager::GetChannelDesc(int channel) const {
  const std::shared_lock lock(m_ChannelsLock);
  const QoNwkChannel* found = FindChannel(channel);
  return found ? std::optional(found->GetChannelDesc()) : std::nullopt;
}

// --- sending ---

bool QoNetworkManager::SendRequest(int channel, QoNwkPacket request, std::shared_ptr<QoToken> token) {
  return Send(channel, std::move(request), std::move(token)).has_value();
}

// Sends a request and stores it as pending. `token` is an object that the sender gets back with the answer.
std::optional<int> QoNetworkManager::Send(int channel, QoNwkPacket request, std::shared_ptr<QoToken> token) {
  const std::shared_lock channels_lock(m_ChannelsLock);
  QoNwkChannel* found = FindChannel(channel);
  if (!found) return std::nullopt;
  request.SetPacketToken(++m_RequestTokenID);
  request.ChannelID = channel;
  const int request_number = request.GetPacketToken();
  // Locked while the request is being sent, so that a quick answer cannot remove it from the map meanwhile.
  const std::lock_guard lock(m_LockForSendRequests);
  RequestAndToken& sent = m_SendRequests[request_number] = {std::move(request), std::move(token)};
  found->SendPacket(sent.m_Request);
  return request_number;
}

bool QoNetworkManager::SendMsg(int channel, QoNwkPacket message) {
  const std::shared_lock lock(m_ChannelsLock);
  QoNwkChannel* found = FindChannel(channel);
  if (found) found->SendPacket(message);
  return found != nullptr;
}

bool QoNetworkManager::SendAck(int channel, QoNwkPacket acknowledgement) {
  return SendMsg(channel, std::move(acknowledgement));
}

bool QoNetworkManager::SendAck(const QoNwkPacket& request, QoNwkPacket acknowledgement) {
  acknowledgement.SetPacketID(request.GetPacketID());
  acknowledgement.SetPacketToken(request.GetPacketToken());
  acknowledgement.SetPacketUserID(request.GetPacketUserID());
  acknowledgement.SetPacketCharacterID(request.GetPacketCharacterID());
  return SendMsg(request.ChannelID, std::move(acknowledgement));
}

// Sends a request and blocks until the answer comes or the time limit is over.
bool QoNetworkManager::SendSynRequest(int channel, QoNwkPacket request, QoNwkPacket& acknowledgement,
                                      std::optional<std::chrono::milliseconds> limit) {
  const std::uint32_t request_id = request.GetPacketID();
  auto promise_of_answer = std::make_shared<PromiseOfAnswer>();
  std::future<QoNwkPacket> answer = promise_of_answer->Answer.get_future();
  const std::optional<int> request_number = Send(channel, std::move(request), std::move(promise_of_answer));
  if (!request_number) return false;  // there is no such channel; `acknowledgement` stays as it is
  const bool is_too_late = limit && answer.wait_for(*limit) == std::future_status::timeout;
  // Removing the request also destroys its promise, so answer.get() throws an exception. But if the answer has come at
  // the last moment, answer.get() returns it.
  if (is_too_late) RemoveSendRequest(*request_number);
  try {
    acknowledgement = answer.get();
    return true;
  } catch (const std::future_error&) {  // the request was removed before an answer came
    acknowledgement = MakeErrorAnswer(channel, request_id, *request_number);
    return false;
  }
}

// --- pending requests ---

std::optional<QoNetworkManager::RequestAndToken> QoNetworkManager::RemoveSendRequest(int token) {
  const std::lock_guard lock(m_LockForSendRequests);
  auto removed = m_SendRequests.extract(token);
  return removed ? std::optional(std::move(removed.mapped())) : std::nullopt;
}

bool QoNetworkManager::ExistSendRequest(int token) const {
  const std::lock_guard lock(m_LockForSendRequests);
  return m_SendRequests.contains(token);
}

// Removes and returns all requests that are still pending on a channel.
std::vector<QoNetworkManager::RequestAndToken> QoNetworkManager::DropSendRequests(int channel) {
  const std::lock_guard lock(m_LockForSendRequests);
  std::vector<RequestAndToken> removed;
  for (auto next = m_SendRequests.begin(); next != m_SendRequests.end();) {
    const auto current = next++;  // moves on first, because the current request may be removed from the map
    if (current->second.m_Request.ChannelID != channel) continue;
    removed.push_back(std::move(m_SendRequests.extract(current).mapped()));
  }
  return removed;
}

// --- worker threads ---

void QoNetworkManager::DispatchJob(std::function<void()> job) {
  std::call_once(m_jobs_started, [this] { m_jobs.emplace(WorkerThreads); });
  m_jobs->Post(std::move(job));
}

// --- observers that are registered for a packet id ---

// Passes a received packet to its registered observer, or an answer to the thread that waits for it.
void QoNetworkManager::QoAsynDispatchPacket(QoNwkPacket packet) {
  switch (packet.GetPacketType()) {
    case QoNwkPacket::NPT_MESSAGE:
      SubmitMsg(packet);
      break;
    case QoNwkPacket::NPT_REQUEST:
      SubmitRequest(packet);
      break;
    case QoNwkPacket::NPT_ACK:
      SubmitAck(packet);
      break;
    default:
      break;
  }
}

void QoNetworkManager::SubmitMsg(QoNwkPacket& message) {
  if (QoMsgObserver* observer = m_MsgObservers.Find(message.GetPacketID())) observer->OnSubmit(message);
}

void QoNetworkManager::SubmitRequest(QoNwkPacket& request) {
  if (QoRequestObserver* observer = m_RequestObservers.Find(request.GetPacketID())) observer->OnSubmit(request);
}

// Passes an answer to the thread that waits for it, or else to an observer. Ignores answers to unknown requests.
void QoNetworkManager::SubmitAck(QoNwkPacket& acknowledgement) {
  std::optional<RequestAndToken> sent = RemoveSendRequest(acknowledgement.GetPacketToken());
  if (!sent) return;
  if (auto* awaited = dynamic_cast<PromiseOfAnswer*>(sent->m_Token.get())) {
    awaited->Answer.set_value(std::move(acknowledgement));
  } else if (QoAckObserver* observer = m_AckObservers.Find(acknowledgement.GetPacketID())) {
    observer->OnSubmit(sent->m_Request, acknowledgement, sent->m_Token);
  }
}

}  // namespace QoNetwork
