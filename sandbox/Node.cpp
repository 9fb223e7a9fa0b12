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
    m_waiting.emplace(due, std::move(work));
  }
  m_arrived.notify_one();
}

void Inbox::Work(std::chrono::milliseconds time) {
  const Time end = std::chrono::steady_clock::now() + time;
  std::unique_lock lock(m_lock);
  for (;;) {
    const Time now = std::chrono::steady_clock::now();
    if (!m_waiting.empty() && m_waiting.begin()->first <= now) {
      const auto work = std::move(m_waiting.extract(m_waiting.begin()).mapped());
      lock.unlock();
      work();
      lock.lock();
    } else if (now >= end) {
      return;
    } else {
      m_arrived.wait_until(lock, m_waiting.empty() ? end : std::min(end, m_waiting.begin()->first));
    }
  }
}

// Called on the network thread, and may outlive its node's door.
class Node::Observer : public QoNetwork::QoNwkObsChannel, public QoNetwork::QoNwkObsListener {
 public:
  explicit Observer(Node& node) : m_node(node) {}

  void OnConnected(int channel, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                   const std::string&) override {
    Post([channel](Node& node) { node.Greet(channel); });
  }
  void OnDisConnected(int channel, int, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                      const std::string&) override {
    // After what it has asked for before it went.
    Post([channel](Node& node) { node.Take([&node, channel] { node.Forget(channel); }); });
  }
  void OnRecvPacket(int channel, QoNwkPacket packet) override {
    const auto shared = std::make_shared<QoNwkPacket>(std::move(packet));
    Post([channel, shared](Node& node) { node.Take([&node, channel, shared] { node.Answer(channel, *shared); }); });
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

void Node::Greet(int client) {
  m_clients.insert(client);
  if (!m_listener) DropClient(client);  // it came in while the door was being closed
}

void Node::Forget(int client) {
  m_clients.erase(client);
  if (OnClientLeft) OnClientLeft(client);
}

void Node::Take(std::function<void()> answer) {
  if (m_is_stalled) return m_unanswered.push_back(std::move(answer));
  const auto delay = std::chrono::milliseconds(ToInt(Behaviour.Delay * 1000));
  m_last_due = std::max(m_last_due, std::chrono::steady_clock::now() + delay);
  m_inbox.Post(std::move(answer), m_last_due);
}

void Node::GoOn() {
  m_is_stalled = false;
  for (auto& answer : std::exchange(m_unanswered, {})) Take(std::move(answer));
}

void Node::Answer(int client, QoNwkPacket& request) {
  using Kind = Mischief::Kind;
  if (Behaviour.What == Kind::Silent) return;
  const auto is = [&request](NetProtocol id) { return request.GetPacketID() == static_cast<std::uint32_t>(id); };
  if (is(Behaviour.HungUpOn)) return DropClient(client);
  Call call{client, request};
  const auto handler = m_handlers.find(request.GetPacketID());
  constexpr int RequestsOfAMood = 8;
  const bool is_moody = Behaviour.What == Kind::Moody && Behaviour.Mood() % RequestsOfAMood == 0;
  const bool is_refused = is_moody || is(Behaviour.Refused);
  if (handler == m_handlers.end() || is_refused || Behaviour.What == Kind::Refusing) {
    call.Refuse();
  } else if (is(Behaviour.Denied)) {
    call.Reply.Write(0, 0, 0, 0);  // whether it is read as a flag, a count or a list
  } else {
    handler->second(call);
    if (call.Result == 0 && request.GetUnreadSize() > 0) {  // the client has sent more than it should
      const NetProtocol id(static_cast<int>(request.GetPacketID()));
      Log::Write(LogLevel::Error, FormatText("{0} bytes of {1} are unread", request.GetUnreadSize(), id.Name()));
    }
  }
  if (request.GetPacketType() != QoNwkPacket::NPT_REQUEST) return;
  if (call.Result != 0) {
    Log::Write(LogLevel::Log, "Refused " + std::string(NetProtocol(static_cast<int>(request.GetPacketID())).Name()));
    call.Reply = QoNwkPacket(QoNwkPacket::NPT_ACK);
  }
  Spoil(call.Reply);
  call.Reply.SetPacketResult(call.Result);
  if (is(Behaviour.Lost)) {
    Behaviour.Lost = {};
  } else {
    m_network.SendAck(request, std::move(call.Reply));
  }
  for (QoNwkPacket& message : call.Afterwards) Push(client, std::move(message));
}

void Node::Push(int client, QoNwkPacket message) {
  using Id = NetProtocol;
  static const std::set<std::uint32_t> messages{
      Id::EVENT_MGS_SEND_CLIENTOFFLINE,  Id::EVENT_MGS_GET_STORAGE_INST,      Id::EVENT_MGS_SEND_ORDERCOMPLETE,
      Id::EVENT_MGS_UPDATE_TRIBE_EXP,    Id::EVENT_MGS_GET_POSITIONINST,      Id::EVENT_MGS_TRIBE_FINISH_PK,
      Id::EVENT_MGS_GET_MISSION_LIST,    Id::EVENT_MGS_GET_THRONE_INST_BY_ID, Id::EVENT_MGS_PUSH_NEW_MAIL_LIST,
      Id::EVENT_MGS_PUSH_MESSAGE,        Id::EVENT_MGS_PUSH_NEW_FANS,         Id::EVENT_MGS_PUSH_ACTIVITY_DATAS,
      Id::EVENT_MGS_PUSH_ACTIVITY_RESULT};
  if (!IsTerse || messages.contains(message.GetPacketID())) m_network.SendMsg(client, std::move(message));
}

void Node::Spoil(QoNwkPacket& reply) const {
  if (Behaviour.What == Mischief::Kind::CutOff) {
    const std::span frame = reply.GetData();
    reply = QoNwkPacket(frame.first(frame.size() - static_cast<std::size_t>(reply.GetRealDataSize()) / 2));
    reply.SetWriteOffsetEnd();
  } else if (Behaviour.What == Mischief::Kind::Nonsense) {
    static std::minstd_rand random(1);
    reply = QoNwkPacket(QoNwkPacket::NPT_ACK);
    for (int i = 0; i < 200; ++i) reply.Write(static_cast<std::uint8_t>(random()));
  }
}
