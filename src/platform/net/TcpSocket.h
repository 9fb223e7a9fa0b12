#pragma once

#include <array>
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

class Workers;

using IPv4Address = std::array<std::uint8_t, 4>;  // {127, 0, 0, 1} is 127.0.0.1

// A TCP connection. Its functions may be called on any thread. All callbacks run on the single thread of `one_thread`.
class TcpSocket {
 public:
  static std::shared_ptr<TcpSocket> Create(const Workers& one_thread);
  virtual ~TcpSocket() = default;

  virtual void Connect(const IPv4Address& address, std::uint16_t port, std::function<void(bool connected)> done) = 0;

  // Waits for bytes and stores them in the buffer, which must exist until `done` is called. A count of 0 means that the
  // connection has ended.
  virtual void Receive(std::span<std::uint8_t> buffer, std::function<void(std::size_t count)> done) = 0;

  // Copies the bytes and sends them in the background, in the order of the calls. Closes the connection if that fails.
  virtual void Send(std::span<const std::uint8_t> bytes) = 0;

  // Closes the connection once all bytes have been sent, or after five seconds.
  virtual void Close() = 0;

  // Closes the connection after this time. A new call replaces the limit, and NoLimit removes it.
  virtual void SetTimeLimit(std::chrono::milliseconds limit) = 0;
  static constexpr std::chrono::milliseconds NoLimit{0};
};

// Accepts TCP connections on a port. Its functions may be called on any thread. `one_thread` must be a pool with a
// single thread; the callback of Accept runs there.
class TcpListener {
 public:
  // Returns null if the address or the port cannot be used. Port 0 chooses any free port.
  static std::shared_ptr<TcpListener> Create(const Workers& one_thread, const IPv4Address& address, std::uint16_t port);
  virtual ~TcpListener() = default;

  virtual std::uint16_t GetPort() const = 0;
  virtual void Accept(std::function<void(std::shared_ptr<TcpSocket> socket, IPv4Address from)> done) = 0;
  // Closes the port. If this is called on another thread than the one that runs the callbacks, the callback of Accept
  // may still run once afterwards.
  virtual void Close() = 0;
};
