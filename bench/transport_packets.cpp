// Measures writing and reading packets with fifty fields, and counts the allocations.
#include <benchmark/benchmark.h>

#include "bench/support/Allocations.h"
#include "net/transport/QoNwkPacket.h"

namespace {

using namespace QoNetwork;

// Measures writing a packet with ten groups of five fields, and reading it again. `fifth` is the last field of each
// group: a number or a text.
template <class Fifth>
void FiftyFields(benchmark::State& state, const Fifth& fifth) {
  const long before = allocations;
  for (auto _ : state) {
    QoNwkPacket packet(QoNwkPacket::NPT_REQUEST);
    for (int i = 0; i < 10; ++i) packet.Write(i, 2.5f, 2.5, true, fifth);
    packet.SetReadOffset(QoNwkPacket::HeadSize);
    for (int i = 0; i < 10; ++i) benchmark::DoNotOptimize(packet.Read<int, float, double, bool, Fifth>());
  }
  state.counters["allocations"] = static_cast<double>(allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK_CAPTURE(FiftyFields, AllNumbers, 7u);
BENCHMARK_CAPTURE(FiftyFields, TenShortTexts, std::string("勇士 42"));

// Copies the fifty numbers of the benchmark FiftyFields/AllNumbers to a plain block of memory and back, to compare the
// times. Unlike this block, a packet grows while it is written, and checks that nothing is read beyond its end.
void FiftyNumbersCopied(benchmark::State& state) {
  constexpr std::size_t Enough = 300;
  for (auto _ : state) {
    auto* bytes = static_cast<std::uint8_t*>(std::malloc(Enough));
    std::uint8_t* position = bytes + QoNwkPacket::HeadSize;
    const auto write = [&](auto value) {
      std::memcpy(position, &value, sizeof value);
      position += sizeof value;
    };
    for (int i = 0; i < 10; ++i) write(i), write(2.5f), write(2.5), write(true), write(7u);
    benchmark::DoNotOptimize(bytes);
    benchmark::ClobberMemory();

    position = bytes + QoNwkPacket::HeadSize;
    const auto read = [&](auto value) {  // the parameter only gives the type
      std::memcpy(&value, position, sizeof value);
      position += sizeof value;
      return value;
    };
    for (int i = 0; i < 10; ++i) {
      benchmark::DoNotOptimize(std::tuple{read(i), read(2.5f), read(2.5), read(true), read(7u)});
    }
    std::free(bytes);
  }
}
BENCHMARK(FiftyNumbersCopied);

}  // namespace

BENCHMARK_MAIN();
