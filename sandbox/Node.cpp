#include "sandbox/Node.h"

#include <algorithm>
#include <random>
#include <utility>
#include <vector>

#include "net/transport/QoNwkListener.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"

void Inbox::Post(std::function<void()> work, Time due) {
  {
    const std::lock_guard lock(m_lock);
    m_jobs.emplace(due, std::move(work));
  }
  m_arrived.notify_one();
}

// Runs the jobs that become due within the given time, the earliest first. The thread sleeps while there is nothing to
// do.
void Inbox::Work(std::chrono::milliseconds time) {
  const Time end = std::chrono::steady_clock::now() + time;
  std::unique_lock lock(m_lock);
  for (;;) {
    const Time now = std::chrono::steady_clock::now();
    const auto first_job = m_jobs.begin();  // the jobs are sorted by the time when they are due
    const bool is_job_due = first_job != m_jobs.end() && first_job->first <= now;
    if (is_job_due) {
      const std::function<void()> job = std::move(first_job->second);
      m_jobs.erase(first_job);
      lock.unlock();  // the job may post new ones
      job();
      lock.lock();
    } else if (now >= end) {
      return;
    } else {
      const Time next_due = m_jobs.empty() ? end : first_job->first;
      m_arrived.wait_until(lock, std::min(end, next_due));
    }
  }
}

// Posts the events of all connections to the inbox. The inbox runs its jobs on one thread, so Node needs no locks.
class Node::Observer : public QoNetwork::QoNwkObsChannel, public QoNetwork::QoNwkObsListener {
 public:
  explicit Observer(Node& node) : m_node(node) {}

  void OnConnected(int channel, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                   const std::string&) override {
    Post([channel](Node& node) { node.AddClient(channel); });
  }
  void OnDisConnected(int channel, int, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                      const std::string&) override {
    // Schedule runs jobs in the order in which they were added. So the requests that have arrived from this client are
    // handled first, and then the client is removed.
    Post([channel](Node& node) { node.Schedule([&node, channel] { node.RemoveClient(channel); }); });
  }
  void OnRecvPacket(int channel, QoNwkPacket packet) override {
    const auto shared = std::make_shared<QoNwkPacket>(std::move(packet));
    Post([channel, shared](Node& node) { node.Schedule([&node, channel, shared] { node.Answer(channel, *shared); }); });
  }

 private:
  void Post(std::function<void(Node&)> work) {
    m_node.m_inbox.Post([&node = m_node, work = std::move(work)] { work(node); });
  }

  Node& m_node;
};

bool Node::Open(int port) {
  if (m_listener) return true;
  const auto observer = std::make_shared<Observer>(*this);
  m_listener = m_network.CreateListener({"127.0.0.1", port, false, m_node_type, 0}, observer, observer);
  return m_listener != nullptr;
}

void Node::Close() {
  if (m_listener) std::exchange(m_listener, nullptr)->Dispose();
  DropClients();
}

void Node::DropClients() {
  for (const int client : m_clients) DropClient(client);
}

void Node::AddClient(int client) {
  m_clients.insert(client);
  if (!m_listener) DropClient(client);  // the server was closed while the client was connecting
}

void Node::RemoveClient(int client) {
  m_clients.erase(client);
  if (OnClientLeft) OnClientLeft(client);
}

// Runs a job, such as answering a request, after the delay that a test may have set. While the server is stalled, the
// job waits for GoOn.
void Node::Schedule(std::function<void()> job) {
  if (m_is_stalled) return m_unanswered.push_back(std::move(job));
  const auto delay = std::chrono::milliseconds(ToInt(Faults.Delay * 1000));
  m_last_due = std::max(m_last_due, std::chrono::steady_clock::now() + delay);
  m_inbox.Post(std::move(job), m_last_due);
}

void Node::GoOn() {
  m_is_stalled = false;
  for (auto& job : std::exchange(m_unanswered, {})) Schedule(std::move(job));
}

namespace {

bool IsFor(NetProtocol id, const QoNwkPacket& request) {
  return request.GetPacketID() == static_cast<std::uint32_t>(id);
}

}  // namespace

// Whether a test has switched on a fault that refuses this request.
bool Node::IsRefusedByFault(const QoNwkPacket& request) {
  using Kind = InjectedFaults::Kind;
  constexpr int RequestsPerRefusal = 8;  // on average
  if (Faults.What == Kind::Moody && Faults.Random() % RequestsPerRefusal == 0) return true;
  return Faults.What == Kind::Refusing || IsFor(Faults.Refused, request);
}

// Calls the handler of a request, which writes the reply. Tests can prevent this, to simulate errors of the server.
void Node::HandleOrRefuse(Call& call) {
  QoNwkPacket& request = call.Request;
  const auto handler = m_handlers.find(request.GetPacketID());
  const bool is_refused = IsRefusedByFault(request);
  if (handler == m_handlers.end() || is_refused) return call.Refuse();
  if (IsFor(Faults.AnsweredWithZeros, request)) {
    call.Reply.Write(0, 0, 0, 0);  // the client reads the zeros as "false", the number 0 or an empty list
    return;
  }
  handler->second(call);
  const bool is_success = call.Result == 0;
  if (is_success && request.GetUnreadSize() > 0) {
    // The handler has not read the whole request, so client and server disagree about its parameters.
    const NetProtocol id(static_cast<int>(request.GetPacketID()));
    Log::Write(LogLevel::Error, FormatText("{0} bytes of {1} are unread", request.GetUnreadSize(), id.Name()));
  }
}

// Handles a request or a message of a client, and replies to requests. Tests can switch on faults that prevent or
// change the reply.
void Node::Answer(int client, QoNwkPacket& request) {
  if (Faults.What == InjectedFaults::Kind::Silent) return;
  if (IsFor(Faults.HungUpOn, request)) return DropClient(client);
  Call call{client, request};
  HandleOrRefuse(call);
  const bool needs_reply = request.GetPacketType() == QoNwkPacket::NPT_REQUEST;
  if (!needs_reply) return;
  const bool is_refused = call.Result != 0;
  if (is_refused) {
    Log::Write(LogLevel::Log, "Refused " + std::string(NetProtocol(static_cast<int>(request.GetPacketID())).Name()));
    call.Reply = QoNwkPacket(QoNwkPacket::NPT_ACK);  // discards what the handler has already written
  }
  Damage(call.Reply);
  call.Reply.SetPacketResult(call.Result);
  if (IsFor(Faults.Lost, request)) {
    Faults.Lost = {};  // the test wants only one reply to be lost
  } else {
    m_network.SendAck(request, std::move(call.Reply));
  }
  for (QoNwkPacket& message : call.MessagesAfterReply) Push(client, std::move(message));
}

// Sends a message that is not the reply to a request. If a test has set IsTerse, sends only messages that clients
// cannot request.
void Node::Push(int client, QoNwkPacket message) {
  using Id = NetProtocol;
  // Clients have no requests for these messages.
  static const std::set<std::uint32_t> without_request{
      Id::EVENT_MGS_SEND_CLIENTOFFLINE,  Id::EVENT_MGS_GET_STORAGE_INST,      Id::EVENT_MGS_SEND_ORDERCOMPLETE,
      Id::EVENT_MGS_UPDATE_TRIBE_EXP,    Id::EVENT_MGS_GET_POSITIONINST,      Id::EVENT_MGS_TRIBE_FINISH_PK,
      Id::EVENT_MGS_GET_MISSION_LIST,    Id::EVENT_MGS_GET_THRONE_INST_BY_ID, Id::EVENT_MGS_PUSH_NEW_MAIL_LIST,
      Id::EVENT_MGS_PUSH_MESSAGE,        Id::EVENT_MGS_PUSH_NEW_FANS,         Id::EVENT_MGS_PUSH_ACTIVITY_DATAS,
      Id::EVENT_MGS_PUSH_ACTIVITY_RESULT};
  if (!IsTerse || without_request.contains(message.GetPacketID())) m_network.SendMsg(client, std::move(message));
}

// Damages a reply if a fault is switched on: CutOff removes the second half of its content, Nonsense replaces it by
// random bytes.
void Node::Damage(QoNwkPacket& reply) const {
  if (Faults.What == InjectedFaults::Kind::CutOff) {
    const std::span frame = reply.GetData();  // the head and the content
    const auto half_of_content = static_cast<std::size_t>(reply.GetRealDataSize()) / 2;
    reply = QoNwkPacket(frame.first(frame.size() - half_of_content));
    reply.SetWriteOffsetEnd();
  } else if (Faults.What == InjectedFaults::Kind::Nonsense) {
    constexpr int Size = 200;
    static std::minstd_rand random(1);
    reply = QoNwkPacket(QoNwkPacket::NPT_ACK);
    for (int i = 0; i < Size; ++i) reply.Write(static_cast<std::uint8_t>(random()));
  }
}
