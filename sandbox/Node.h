#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <random>
#include <set>
#include <vector>

#include "net/protocol/NetProtocol.h"
#include "net/transport/QoNetworkManager.h"

using QoNetwork::QoNwkPacket;

// What a server can be told to do wrong, to see how the client takes it.
struct Mischief {
  enum class Kind { None, Silent, Refusing, CutOff, Nonsense, Moody } What = Kind::None;
  std::minstd_rand Mood;  // a moody one refuses now and then
  float Delay = 0;        // seconds before each answer
  NetProtocol Refused;    // requests of this id are
  NetProtocol Denied;     // these get a successful reply that says no
  NetProtocol HungUpOn;   // who sends these loses the connection instead
  NetProtocol Lost;       // the next request of this id is served, but its answer is not sent
};

// What arrives for the servers of this program. They all work on the thread that takes from it.
class Inbox {
 public:
  using Time = std::chrono::steady_clock::time_point;

  void Post(std::function<void()> work, Time due = std::chrono::steady_clock::now());
  // Does what is due, and waits for more as long as the time allows.
  void Work(std::chrono::milliseconds time);

 private:
  std::mutex m_lock;
  std::condition_variable m_arrived;
  std::multimap<Time, std::function<void()>> m_waiting;  // guarded by the lock
};

// A client's request, or a message, and the answer to be written.
struct Call {
  int Client;
  QoNwkPacket& Request;
  QoNwkPacket Reply{QoNwkPacket::NPT_ACK};
  std::uint32_t Result = 0;                  // the code in the header of the answer: 0 for success
  std::vector<QoNwkPacket> Afterwards = {};  // messages that follow the answer

  void Refuse(DBRetType reason) { Result = static_cast<std::uint32_t>(reason); }
  void Refuse() { Result = 1; }
};

// One server on the loopback address: takes requests, and sends what its handlers have written as the answer.
class Node {
 public:
  using Handler = std::function<void(Call&)>;

  Node(Inbox& inbox, std::uint32_t node_type) : m_inbox(inbox), m_node_type(node_type) {}

  bool Open(int port);  // 0: any free one
  void Close();         // with all connections
  void DropClient(int client) { m_network.CloseChannel(client); }
  void DropClients();
  int Port() const { return m_listener ? m_listener->GetPort() : 0; }

  // An id without a handler is answered with a refusal.
  void On(NetProtocol id, Handler handler) { m_handlers[static_cast<std::uint32_t>(id)] = std::move(handler); }
  std::function<void(int client)> OnClientLeft;

  // Sends a message that nobody asked for.
  void Push(int client, QoNwkPacket message);

  // Between the two it answers nobody, and then all who have asked meanwhile.
  void Stall() { m_is_stalled = true; }
  void GoOn();

  Mischief Behaviour;
  // Tells unasked only what the protocol has a message for, as any server does. What else clients understand, and what
  // keeps them up to date here, is the reply to a question.
  bool IsTerse = false;

 private:
  class Observer;
  void Greet(int client);
  void Forget(int client);
  void Take(std::function<void()> answer);
  void Answer(int client, QoNwkPacket& request);
  void Spoil(QoNwkPacket& reply) const;

  Inbox& m_inbox;
  const std::uint32_t m_node_type;
  std::map<std::uint32_t, Handler> m_handlers;
  std::set<int> m_clients;
  Inbox::Time m_last_due;  // of an answer; none overtakes another, also when the delay becomes shorter
  bool m_is_stalled = false;
  std::vector<std::function<void()>> m_unanswered;  // since then
  QoNetwork::QoNetworkManager m_network;
  std::shared_ptr<QoNetwork::QoNwkListener> m_listener;
};
