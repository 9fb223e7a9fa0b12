#pragma once

#include <array>
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

class Workers;

using IPv4Address = std::array<std::uint8_t, 4>;  // in written order

// A TCP connection. Its functions may be called from any thread. The call-backs run on the thread of its workers, of
// which there is but one, so they come one after the other. Each is called once and keeps the socket alive until then.
class TcpSocket {
 public:
  static std::shared_ptr<TcpSocket> Create(const Workers& one_thread);
  virtual ~TcpSocket() = default;

  virtual void Connect(const IPv4Address& address, std::uint16_t port, std::function<void(bool connected)> done) = 0;

  // Waits for bytes and takes as many as have come and fit. A count of 0 says that the connection has ended.
  virtual void Receive(std::span<std::uint8_t> room, std::function<void(std::size_t count)> done) = 0;

  // Takes a copy of the bytes. They go out whole and in the order of the calls; what is sent while the connection is
  // busy goes out together. A connection that cannot send ends.
  virtual void Send(std::span<const std::uint8_t> bytes) = 0;

  // Ends the connection once the bytes sent before are out.
  virtual void Close() = 0;

  // Ends the connection after that time, unless another limit is set first.
  virtual void SetTimeLimit(std::chrono::milliseconds limit) = 0;
  static constexpr std::chrono::milliseconds NoLimit{0};
};

// Takes connections from others. The same threads do the same as for a socket.
class TcpListener {
 public:
  // None when the address and port cannot be had. Port 0 asks for any free one.
  static std::shared_ptr<TcpListener> Create(const Workers& one_thread, const IPv4Address& address, std::uint16_t port);
  virtual ~TcpListener() = default;

  virtual std::uint16_t GetPort() const = 0;
  virtual void Accept(std::function<void(std::shared_ptr<TcpSocket> socket, IPv4Address from)> done) = 0;
  virtual void Close() = 0;  // drops the call-back, too
};
