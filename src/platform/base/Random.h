#pragma once

#include <cstdint>

// Random numbers that are the same on every machine for the same seed.
class Random {
 public:
  explicit Random(std::int64_t seed) : m_state(static_cast<std::uint64_t>(seed)) {}

  // A number from low up to, but not including, high. Returns low if there is no such number.
  int Next(int low, int high) {
    if (high <= low) return low;
    const auto range = static_cast<std::uint64_t>(std::int64_t{high} - low);
    return static_cast<int>(low + static_cast<std::int64_t>((Draw() >> 32) * range >> 32));
  }
  // A number from 0 up to, but not including, 1.
  float Value() { return static_cast<float>(Draw() >> 40) * 0x1p-24f; }

  // A generator with a random seed. Do not use it for results that must be the same on all machines.
  static Random& Shared();

 private:
  std::uint64_t Draw() {  // the SplitMix64 algorithm
    std::uint64_t z = m_state += 0x9E3779B97F4A7C15;
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EB;
    return z ^ (z >> 31);
  }
  std::uint64_t m_state;
};
