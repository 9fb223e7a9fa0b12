// Measures writing and reading packets with fifty fields, and counts the allocations.
#include <benchmark/benchmark.h>

#include "bench/support/Allocations.h"
#include "net/transport/QoNwkPacket.h"

namespace {

using namespace QoNetwork;

template <class Last>
void FiftyFields(benchmark::State& state, const Last& last) {
  const long before = allocations;
  for (auto _ : state) {
    QoNwkPacket packet(QoNwkPacket::NPT_REQUEST);
    for (int i = 0; i < 10; ++i) packet.Write(i, 2.5f, 2.5, true, last);
    packet.SetReadOffset(QoNwkPacket::HeadSize);
    for (int i = 0; i < 10; ++i) benchmark::DoNotOptimize(packet.Read<int, float, double, bool, Last>());
  }
  state.counters["allocations"] = static_cast<double>(allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK_CAPTURE(FiftyFields, AllNumbers, 7u);
BENCHMARK_CAPTURE(FiftyFields, TenShortTexts, std::string("勇士 42"));

// Copies the same bytes without the offsets, checks and growth of a packet, for comparison.
void FiftyNumbersCopied(benchmark::State& state) {
  for (auto _ : state) {
    auto* bytes = static_cast<std::uint8_t*>(std::malloc(300));
    std::uint8_t* at = bytes + QoNwkPacket::HeadSize;
    const auto put = [&](auto value) { std::memcpy(at, &value, sizeof value), at += sizeof value; };
    for (int i = 0; i < 10; ++i) put(i), put(2.5f), put(2.5), put(true), put(7u);
    benchmark::DoNotOptimize(bytes);
    benchmark::ClobberMemory();
    at = bytes + QoNwkPacket::HeadSize;
    const auto get = [&](auto value) {
      std::memcpy(&value, at, sizeof value), at += sizeof value;
      return value;
    };
    for (int i = 0; i < 10; ++i) {
      benchmark::DoNotOptimize(std::tuple{get(i), get(2.5f), get(2.5), get(true), get(7u)});
    }
    std::free(bytes);
  }
}
BENCHMARK(FiftyNumbersCopied);

}  // namespace

BENCHMARK_MAIN();
