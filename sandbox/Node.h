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

// Errors that a server makes on purpose, to test how the client handles them. The commands in Commands.h switch them
// on.
struct InjectedFaults {
  enum class Kind { None, Silent, Refusing, CutOff, Nonsense, Moody } What = Kind::None;
  std::minstd_rand Random;        // for Kind::Moody, which refuses about every eighth request
  float Delay = 0;                // seconds before each reply
  NetProtocol Refused;            // requests with this id get an error code
  NetProtocol AnsweredWithZeros;  // requests with this id get zeros as their reply, which clients usually read as "no"
  NetProtocol HungUpOn;           // clients that send this request lose the connection
  NetProtocol Lost;               // the next request with this id is handled, but its reply is not sent
};

// A queue of jobs for the servers. Any thread can add jobs; one thread runs them, so the servers need no locks.
class Inbox {
 public:
  using Time = std::chrono::steady_clock::time_point;

  void Post(std::function<void()> work, Time due = std::chrono::steady_clock::now());
  // Returns after the given time. Until then, runs each job when it is due, and waits for new ones.
  void Work(std::chrono::milliseconds time);

 private:
  std::mutex m_lock;
  std::condition_variable m_arrived;
  std::multimap<Time, std::function<void()>> m_jobs;  // guarded by m_lock
};

// A request or a message from a client, and the reply.
struct Call {
  int Client;
  QoNwkPacket& Request;
  QoNwkPacket Reply{QoNwkPacket::NPT_ACK};
  std::uint32_t Result = 0;                          // the error code in the header of the reply; 0 means success
  std::vector<QoNwkPacket> MessagesAfterReply = {};  // sent directly after the reply

  void Refuse(DBRetType reason) { Result = static_cast<std::uint32_t>(reason); }
  void Refuse() { Result = 1; }
};

// A server that can only be reached from the same machine. Receives requests, calls their handlers and replies.
class Node {
 public:
  using Handler = std::function<void(Call&)>;

  Node(Inbox& inbox, std::uint32_t node_type) : m_inbox(inbox), m_node_type(node_type) {}

  bool Open(int port);  // 0: any free port
  void Close();         // closes the port and all connections
  void DropClient(int client) { m_network.CloseChannel(client); }
  void DropClients();
  int Port() const { return m_listener ? m_listener->GetPort() : 0; }

  // Sets the handler for an id. Requests without a handler are refused.
  void On(NetProtocol id, Handler handler) { m_handlers[static_cast<std::uint32_t>(id)] = std::move(handler); }
  std::function<void(int client)> OnClientLeft;

  // Sends a message that is not the reply to a request.
  void Push(int client, QoNwkPacket message);

  // After Stall the server answers no requests. GoOn answers all requests that have arrived since.
  void Stall() { m_is_stalled = true; }
  void GoOn();

  InjectedFaults Faults;
  // If true, Push leaves out messages that clients can also request.
  bool IsTerse = false;

 private:
  class Observer;
  void AddClient(int client);
  void RemoveClient(int client);
  void Schedule(std::function<void()> job);
  void Answer(int client, QoNwkPacket& request);
  void HandleOrRefuse(Call& call);
  bool IsRefusedByFault(const QoNwkPacket& request);
  void Damage(QoNwkPacket& reply) const;

  Inbox& m_inbox;
  const std::uint32_t m_node_type;
  std::map<std::uint32_t, Handler> m_handlers;
  std::set<int> m_clients;
  // When the last scheduled job is due. New jobs are never due earlier, so that requests are answered in order.
  Inbox::Time m_last_due;
  bool m_is_stalled = false;
  std::vector<std::function<void()>> m_unanswered;  // jobs that have arrived since the call of Stall()
  QoNetwork::QoNetworkManager m_network;
  std::shared_ptr<QoNetwork::QoNwkListener> m_listener;
};
