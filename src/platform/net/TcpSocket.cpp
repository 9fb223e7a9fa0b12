#include "platform/net/TcpSocket.h"

#include <asio/dispatch.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/steady_timer.hpp>
#include <asio/write.hpp>
#include <mutex>
#include <vector>

#include "platform/net/WorkersContext.h"

namespace {

using asio::ip::tcp;
using SteadyClock = std::chrono::steady_clock;

constexpr auto TimeForLastBytes = std::chrono::seconds(5);      // how long the last bytes may still be sent after Close
constexpr auto PauseOfAccept = std::chrono::milliseconds(100);  // before Accept tries again after an error
constexpr int Backlog = 50;

class AsioSocket final : public TcpSocket, public std::enable_shared_from_this<AsioSocket> {
 public:
  AsioSocket(std::shared_ptr<Workers::Context> context, tcp::socket socket)
      : m_context(std::move(context)), m_socket(std::move(socket)), m_time_limit(*m_context) {}

  // Connects in the background. Then calls `done` on the worker thread: with true if the connection is open, with false
  // if that has failed.
  void Connect(const IPv4Address& address, std::uint16_t port, std::function<void(bool)> done) override {
    const tcp::endpoint peer(asio::ip::address_v4(address), port);
    asio::dispatch(*m_context, [self = shared_from_this(), peer, done = std::move(done)]() mutable {
      tcp::socket& socket = self->m_socket;
      socket.async_connect(peer, [self = std::move(self), done = std::move(done)](asio::error_code error) {
        if (!error) self->SendWithoutDelay();
        done(!error);
      });
    });
  }

  void Receive(std::span<std::uint8_t> buffer, std::function<void(std::size_t)> done) override {
    asio::dispatch(*m_context, [self = shared_from_this(), buffer, done = std::move(done)]() mutable {
      tcp::socket& socket = self->m_socket;
      socket.async_read_some(asio::buffer(buffer.data(), buffer.size()),
                             [self = std::move(self), done = std::move(done)](
                                 asio::error_code error, std::size_t count) { done(error ? 0 : count); });
    });
  }

  // Adds the bytes to m_waiting, and starts to send unless the socket is sending already.
  void Send(std::span<const std::uint8_t> bytes) override {
    const std::lock_guard lock(m_send_lock);
    m_waiting.insert(m_waiting.end(), bytes.begin(), bytes.end());
    if (m_is_sending) return;
    m_is_sending = true;
    asio::post(*m_context, [self = shared_from_this()] { self->SendWaiting(); });
  }

  // Closes the socket once all bytes are sent, or when TimeForLastBytes is over.
  void Close() override {
    asio::dispatch(*m_context, [self = shared_from_this()] {
      self->m_is_closing = true;
      if (self->IsSending()) {
        self->SetTimeLimit(TimeForLastBytes);
      } else {
        self->CloseNow();
      }
    });
  }

  // Setting the timer again ends the old wait, whose callback is then called early. So the callback checks whether the
  // limit has really passed.
  void SetTimeLimit(std::chrono::milliseconds limit) override {
    asio::dispatch(*m_context, [self = shared_from_this(), limit] {
      asio::steady_timer& timer = self->m_time_limit;
      timer.expires_at(limit == NoLimit ? SteadyClock::time_point::max() : SteadyClock::now() + limit);
      if (limit == NoLimit) return;
      timer.async_wait([weak = self->weak_from_this()](asio::error_code) {
        const auto self = weak.lock();
        if (self && self->m_time_limit.expiry() <= SteadyClock::now()) self->CloseNow();
      });
    });
  }

  void SendWithoutDelay() {
    asio::error_code ignored;
    m_socket.set_option(tcp::no_delay(true), ignored);
  }

 private:
  // The functions below all run on the worker thread, but Send may run on any thread. So they have to lock the members
  // that they share with Send: m_waiting and m_is_sending.

  // Sends all waiting bytes, also those that are added meanwhile. Then closes the socket if Close was called.
  void SendWaiting() {
    if (!TakeWaiting()) {
      if (m_is_closing) CloseNow();
      return;
    }
    asio::async_write(m_socket, asio::buffer(m_being_sent),
                      [self = shared_from_this()](asio::error_code error, std::size_t) {
                        if (error) self->CloseNow();
                        self->SendWaiting();
                      });
  }
  // Moves all waiting bytes to m_being_sent. Returns false if there are none.
  bool TakeWaiting() {
    const std::lock_guard lock(m_send_lock);
    m_being_sent.clear();
    m_being_sent.swap(m_waiting);
    m_is_sending = !m_being_sent.empty();
    return m_is_sending;
  }
  bool IsSending() {
    const std::lock_guard lock(m_send_lock);
    return m_is_sending;
  }

  void CloseNow() {
    asio::error_code ignored;
    m_socket.close(ignored);
    m_time_limit.cancel();
  }

  const std::shared_ptr<Workers::Context> m_context;
  tcp::socket m_socket;
  asio::steady_timer m_time_limit;
  bool m_is_closing = false;

  std::mutex m_send_lock;  // guards m_waiting and m_is_sending
  std::vector<std::uint8_t> m_waiting;
  std::vector<std::uint8_t> m_being_sent;
  bool m_is_sending = false;
};

class AsioListener final : public TcpListener, public std::enable_shared_from_this<AsioListener> {
 public:
  AsioListener(std::shared_ptr<Workers::Context> context, const tcp::endpoint& endpoint)
      : m_context(std::move(context)), m_acceptor(*m_context, endpoint.protocol()), m_pause(*m_context) {
    m_acceptor.set_option(tcp::acceptor::reuse_address(true));
    m_acceptor.bind(endpoint);
    m_acceptor.listen(Backlog);
    m_port = m_acceptor.local_endpoint().port();
  }

  std::uint16_t GetPort() const override { return m_port; }

  // Waits for one connection. After an error, it tries again a little later.
  void Accept(std::function<void(std::shared_ptr<TcpSocket>, IPv4Address)> done) override {
    asio::dispatch(*m_context, [self = shared_from_this(), done = std::move(done)]() mutable {
      tcp::acceptor& acceptor = self->m_acceptor;
      acceptor.async_accept(
          [self = std::move(self), done = std::move(done)](asio::error_code error, tcp::socket socket) {
            if (!self->m_acceptor.is_open()) return;
            if (error) {
              self->AcceptLater(std::move(done));
              return;
            }
            const IPv4Address from = socket.remote_endpoint(error).address().to_v4().to_bytes();
            const auto accepted = std::make_shared<AsioSocket>(self->m_context, std::move(socket));
            accepted->SendWithoutDelay();
            done(accepted, from);
          });
    });
  }

  void Close() override {
    asio::dispatch(*m_context, [self = shared_from_this()] {
      asio::error_code ignored;
      self->m_acceptor.close(ignored);
      self->m_pause.cancel();
    });
  }

 private:
  void AcceptLater(std::function<void(std::shared_ptr<TcpSocket>, IPv4Address)> done) {
    m_pause.expires_after(PauseOfAccept);
    m_pause.async_wait([self = shared_from_this(), done = std::move(done)](asio::error_code error) mutable {
      if (!error) self->Accept(std::move(done));
    });
  }

  const std::shared_ptr<Workers::Context> m_context;
  tcp::acceptor m_acceptor;
  asio::steady_timer m_pause;
  std::uint16_t m_port = 0;
};

}  // namespace

std::shared_ptr<TcpSocket> TcpSocket::Create(const Workers& one_thread) {
  return std::make_shared<AsioSocket>(one_thread.GetContext(), tcp::socket(*one_thread.GetContext()));
}

std::shared_ptr<TcpListener> TcpListener::Create(const Workers& one_thread, const IPv4Address& address,
                                                 std::uint16_t port) {
  try {
    return std::make_shared<AsioListener>(one_thread.GetContext(), tcp::endpoint(asio::ip::address_v4(address), port));
  } catch (const asio::system_error&) {
    return nullptr;
  }
}
