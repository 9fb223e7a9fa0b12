// Compares the transport with the bare socket library below it. HundredThousandRequests measures both, one after the
// other, and their ratio must be at most 1.5.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <array>
#include <asio.hpp>
#include <cstdlib>
#include <future>

#include "net/transport/QoNetworkManager.h"

namespace {

using namespace QoNetwork;
using asio::ip::tcp;

constexpr int Requests = 100'000;
constexpr std::size_t HandshakeSize = 28, FrameSize = 32;
enum Way { AllAtOnce, OneAfterTheOther };

QoNwkPacket SmallRequest() {
  QoNwkPacket request(QoNwkPacket::NPT_REQUEST);
  request.SetPacketID(60000);
  request.Write(5);
  return request;
}

// A server that sends each frame back. The first one completes the handshake; all later ones are marked as
// acknowledgements.
class Peer {
 public:
  int GetPort() const { return m_acceptor.local_endpoint().port(); }

 private:
  void Serve() {
    for (;;) {
      asio::error_code error;
      tcp::socket socket = m_acceptor.accept(error);
      if (error) return;
      socket.set_option(tcp::no_delay(true));
      std::array<std::uint8_t, HandshakeSize> handshake;
      asio::read(socket, asio::buffer(handshake), error);
      asio::write(socket, asio::buffer(handshake), error);
      std::array<std::uint8_t, FrameSize * 512> frames;
      while (!error) {
        std::size_t size = socket.read_some(asio::buffer(frames), error);
        if (size % FrameSize)
          size += asio::read(socket, asio::buffer(&frames[size], FrameSize - size % FrameSize), error);
        for (std::size_t i = 0; i < size; i += FrameSize) frames[i + 7] = QoNwkPacket::NPT_ACK;
        if (!error) asio::write(socket, asio::buffer(frames.data(), size), error);
      }
    }
  }

  asio::io_context m_context;
  tcp::acceptor m_acceptor{m_context, tcp::endpoint(asio::ip::address_v4::loopback(), 0)};
  std::thread m_thread{[this] { Serve(); }};
};
Peer& ThePeer() {
  static auto* peer = new Peer;
  return *peer;
}

double Seconds(const std::function<void()>& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Sends all requests with the socket library alone, and returns the seconds.
double WithBareAsio(Way way) {
  asio::io_context context;
  tcp::socket socket(context);
  socket.connect(tcp::endpoint(asio::ip::address_v4::loopback(), static_cast<std::uint16_t>(ThePeer().GetPort())));
  socket.set_option(tcp::no_delay(true));
  std::array<std::uint8_t, 10240> received{};
  asio::write(socket, asio::buffer(received, HandshakeSize));  // the peer accepts any bytes as a handshake
  asio::read(socket, asio::buffer(received, HandshakeSize));
  QoNwkPacket request = SmallRequest();
  request.SetPacketRealSize();
  const auto frame = asio::buffer(request.GetData().data(), FrameSize);

  if (way == OneAfterTheOther) {
    return Seconds([&] {
      for (int i = 0; i < Requests; ++i) {
        asio::write(socket, frame);
        asio::read(socket, asio::buffer(received, FrameSize));
      }
    });
  }
  return Seconds([&] {
    std::thread reader([&] {
      std::size_t bytes_left = Requests * FrameSize;
      while (bytes_left > 0) bytes_left -= socket.read_some(asio::buffer(received));
    });
    for (int i = 0; i < Requests; ++i) asio::write(socket, frame);
    reader.join();
  });
}

struct QuietObs : QoNwkObsChannel {
  void OnConnected(int channel, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                   const std::string&) override {
    Channel = channel;
    ++Connected;
  }
  void OnDisConnected(int, int, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t,
                      const std::string&) override {}
  std::atomic<int> Channel = 0, Connected = 0;
};

// Counts the answers. With OneAfterTheOther, each answer triggers the next request.
struct CountingObs : QuietObs {
  explicit CountingObs(Way way) : m_way(way) {}
  void OnRecvPacket(int channel, QoNwkPacket packet) override {
    if (!Manager->RemoveSendRequest(packet.GetPacketToken())) std::abort();
    ++m_answers;
    if (m_answers == Requests) {
      Done.set_value();
    } else if (m_way == OneAfterTheOther) {
      Manager->SendRequest(channel, SmallRequest());
    }
  }
  std::promise<void> Done;

 private:
  const Way m_way;
  int m_answers = 0;
};

// Returns how many seconds our transport needs for all requests and their replies. With OneAfterTheOther, this function
// sends only the first request. CountingObs sends each further request when it gets the reply to the last one.
double WithTheTransport(Way way) {
  QoNetworkManager manager;
  const auto observer = std::make_shared<CountingObs>(way);
  manager.CreateConnecter({"127.0.0.1", ThePeer().GetPort()}, std::make_shared<QoNwkObsConnecter>(), observer, false);
  while (observer->Connected == 0) std::this_thread::yield();
  const int channel = observer->Channel;

  return Seconds([&] {
    const int sent_at_once = way == AllAtOnce ? Requests : 1;
    for (int i = 0; i < sent_at_once; ++i) manager.SendRequest(channel, SmallRequest());
    observer->Done.get_future().wait();
  });
}

// Compares our transport with the socket library alone.
void HundredThousandRequests(benchmark::State& state, Way way) {
  double seconds_bare = 0, seconds_ours = 0;
  for (auto _ : state) {
    seconds_bare += WithBareAsio(way);
    seconds_ours += WithTheTransport(way);
  }
  state.counters["s_bare"] = benchmark::Counter(seconds_bare, benchmark::Counter::kAvgIterations);
  state.counters["s_ours"] = benchmark::Counter(seconds_ours, benchmark::Counter::kAvgIterations);
  state.counters["ratio"] = seconds_ours / seconds_bare;
}
BENCHMARK_CAPTURE(HundredThousandRequests, AllAtOnce, AllAtOnce)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(HundredThousandRequests, OneAfterTheOther, OneAfterTheOther)
    ->Iterations(2)
    ->Unit(benchmark::kMillisecond);

// Counts how often any thread wakes up while a hundred connections are open and nothing is sent.
void IdleConnections(benchmark::State& state) {
  QoNetworkManager server, client;
  const auto observer = std::make_shared<QuietObs>();
  const auto listener = server.CreateListener({"127.0.0.1", 0}, std::make_shared<QoNwkObsListener>(), observer);
  for (int i = 0; i < 100; ++i) {
    client.CreateConnecter({"127.0.0.1", listener->GetPort()}, std::make_shared<QoNwkObsConnecter>(),
                           std::make_shared<QuietObs>(), false);
  }
  while (observer->Connected < 100) std::this_thread::yield();
  std::this_thread::sleep_for(std::chrono::milliseconds(100));  // until the connections are quiet
  rusage before{}, after{};
  getrusage(RUSAGE_SELF, &before);
  for (auto _ : state) std::this_thread::sleep_for(std::chrono::seconds(1));
  getrusage(RUSAGE_SELF, &after);
  const long waits = after.ru_nvcsw - before.ru_nvcsw;  // how often a thread has waited for something, and woken up
  const auto own_sleeps = static_cast<long>(state.iterations());
  state.counters["wakes"] = static_cast<double>(waits - own_sleeps);
}
BENCHMARK(IdleConnections)->Iterations(2)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
