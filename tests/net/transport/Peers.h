#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <future>
#include <mutex>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "net/transport/QoNetworkManager.h"

// Peers for the tests of the transport: plain sockets that send any bytes, and observers that note each call.
namespace QoNetwork {

using Bytes = std::vector<std::uint8_t>;

inline Bytes operator+(Bytes first, const Bytes& second) {
  first.insert(first.end(), second.begin(), second.end());
  return first;
}

inline Bytes PacketBytes(QoNwkPacket::QoNwkPacketType type, std::uint32_t id, const Bytes& payload = {}) {
  QoNwkPacket packet(type);
  packet.SetPacketID(id);
  packet.WriteData(payload);
  packet.SetPacketRealSize();
  return {packet.GetData().begin(), packet.GetData().end()};
}
inline Bytes Message(std::uint32_t id, const Bytes& payload = {}) {
  return PacketBytes(QoNwkPacket::NPT_MESSAGE, id, payload);
}
inline const Bytes Handshake = Message(1, {0, 0, 0, 0});

// One end of a TCP connection. The test decides which bytes it sends.
class RawSocket {
 public:
  explicit RawSocket(int socket) : m_socket(socket) {
    const int on = 1;
    setsockopt(m_socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    const timeval patience{20, 0};
    setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  }
  RawSocket(RawSocket&& other) noexcept : m_socket(std::exchange(other.m_socket, -1)) {}
  ~RawSocket() { Close(); }

  void Write(const Bytes& bytes) { static_cast<void>(!::send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL)); }
  // Reads this number of bytes. Returns fewer if the other end closes the connection before they have arrived, or if
  // that takes longer than 20 seconds.
  Bytes Read(std::size_t count) {
    Bytes bytes(count);
    const ssize_t read = ::recv(m_socket, bytes.data(), count, MSG_WAITALL);
    bytes.resize(read > 0 ? static_cast<std::size_t>(read) : 0);
    return bytes;
  }
  bool IsClosedByPeer() { return Read(1).empty(); }
  void Close() {
    if (m_socket >= 0) ::close(std::exchange(m_socket, -1));
  }
  // Ends the connection without informing the other end, like a phone that has lost its network. If the operating
  // system does not allow that, closes it.
  void Vanish() {
    const int on = 1;
    setsockopt(m_socket, IPPROTO_TCP, TCP_REPAIR, &on, sizeof on);
    Close();
  }
  void Reset() {
    const linger at_once{1, 0};
    setsockopt(m_socket, SOL_SOCKET, SO_LINGER, &at_once, sizeof at_once);
    Close();
  }

 private:
  int m_socket;
};

// A port of this machine. It either refuses all connections, or the test accepts them one by one.
class RawServer {
 public:
  enum Mode { Listening, Refusing };
  explicit RawServer(Mode mode = Listening) : m_socket(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    ::bind(m_socket, reinterpret_cast<sockaddr*>(&address), sizeof address);
    socklen_t size = sizeof address;
    ::getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size);
    m_port = ntohs(address.sin_port);
    if (mode == Listening) ::listen(m_socket, 50);
  }
  ~RawServer() { ::close(m_socket); }

  int GetPort() const { return m_port; }
  RawSocket Accept() { return RawSocket(::accept(m_socket, nullptr, nullptr)); }

 private:
  int m_socket;
  int m_port;
};

// A list of what has happened on the network. The observers below add a line each time the network code calls them,
// such as "connected", "packet 7", "disconnected" or "failed". They may do so on any thread. Tests can wait for new
// lines.
class Notes {
 public:
  void Add(std::string line) {
    const std::lock_guard lock(m_lock);
    m_lines.push_back(std::move(line));
    m_changed.notify_all();
  }
  // Waits until there are at least this many lines, but not longer than 20 seconds. Returns all lines.
  std::vector<std::string> Wait(std::size_t count) {
    std::unique_lock lock(m_lock);
    m_changed.wait_for(lock, std::chrono::seconds(20), [&] { return m_lines.size() >= count; });
    return m_lines;
  }
  void Clear() {
    const std::lock_guard lock(m_lock);
    m_lines.clear();
  }

 private:
  std::mutex m_lock;
  std::condition_variable m_changed;
  std::vector<std::string> m_lines;
};

// Waits until the network thread has run all jobs that it has now.
inline void FinishWork(QoNetworkManager& manager) {
  std::promise<void> done;
  manager.GetNetworkThread().Post([&] { done.set_value(); });
  done.get_future().wait();
}

struct NotingChannelObs : QoNwkObsChannel {
  explicit NotingChannelObs(Notes& notes) : CallNotes(notes) {}
  void OnConnected(int channel, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                   const std::string&) override {
    Channel = channel;
    CallNotes.Add("connected");
  }
  void OnDisConnected(int, int, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                      const std::string&) override {
    CallNotes.Add("disconnected");
  }
  void OnRecvPacket(int, QoNwkPacket packet) override {
    CallNotes.Add("packet " + std::to_string(packet.GetPacketID()));
  }

  Notes& CallNotes;
  std::atomic<int> Channel = 0;
};

struct NotingConnecterObs : QoNwkObsConnecter {
  explicit NotingConnecterObs(Notes& notes) : CallNotes(notes) {}
  void OnConnectFailed() override { CallNotes.Add("failed"); }

  Notes& CallNotes;
};

}  // namespace QoNetwork
