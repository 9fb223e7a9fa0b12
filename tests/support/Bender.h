/*
 * Makes randomly damaged copies of byte messages. Both public bending methods apply a random
 * number of small changes through one shared routine, which may alter the length. Every choice
 * draws from one generator, so the same seed repeats the same damage only if the calls and their
 * inputs also come in the same order.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <random>
#include <vector>

// Spoils bytes a little: flips, cuts, fills in telling numbers, and grafts pieces of other bytes.
class Bender {
 public:
  using Bytes = std::vector<std::uint8_t>;

  explicit Bender(unsigned seed) : m_random(seed) {}

  // Leaves the first bytes as they are.
  Bytes BendFrom(int place, const Bytes& bytes, const Bytes& other) {
    // `place` must lie between 0 and the size of `bytes`. The tail is bent in a vector of its own,
    // so no change can reach the head.
    Bytes bent(bytes.begin(), bytes.begin() + place), rest(bytes.begin() + place, bytes.end());
    // Below(3) gives 0 to 2, so one to three changes follow, fewer if a cut empties the tail.
    for (int i = Below(3); i >= 0 && !rest.empty(); --i) BendOnce(rest, other);
    bent.insert(bent.end(), rest.begin(), rest.end());
    return bent;
  }
  Bytes Bend(Bytes bytes, const Bytes& other) {
    for (int i = Below(6); i >= 0 && !bytes.empty(); --i) BendOnce(bytes, other);
    if (bytes.size() > 4) {  // mostly the frame is whole
      const auto size = static_cast<std::uint32_t>(bytes.size());
      // Written last, because the changes may have altered the length or these four bytes. One
      // time in twenty they stay as they are.
      if (Below(20) > 0) std::memcpy(bytes.data(), &size, sizeof size);
    }
    return bytes;
  }
  int Below(std::size_t limit) { return static_cast<int>(m_random() % std::max<std::size_t>(limit, 1)); }

 private:
  // `bytes` must not be empty, since some cases write through `at`. `other` must be a different
  // vector, because a piece of it is inserted into `bytes`.
  void BendOnce(Bytes& bytes, const Bytes& other) {
    // Limits, strange dates, and ids of rows and of records
    static constexpr std::int32_t numbers[] = {0,          1,          -1,  2,   0x7FFFFFFF, -0x7FFFFFFF - 1,
                                               0x7FF00000, 0x7F800000, 4,   5,   91,         94,
                                               101,        114,        116, 501, 71,         74,
                                               75,         79,         80,  81,  82,         83,
                                               85,         89,         90,  91,  901,        1000,
                                               1202,       110101};
    const int place = Below(bytes.size());
    const auto at = bytes.begin() + place;
    // Stops at the end: with 10 bytes and place 7, at most 3 are cut or overwritten.
    const int length = std::min(Below(64) + 1, static_cast<int>(bytes.end() - at));
    switch (Below(6)) {
      case 0:
        *at = static_cast<std::uint8_t>(*at ^ 1 << Below(8));
        break;
      case 1:
        *at = static_cast<std::uint8_t>(m_random());
        break;
      case 2:
        std::memcpy(&*at, &numbers[Below(std::size(numbers))], static_cast<std::size_t>(std::min(length, 4)));
        break;
      case 3:
        bytes.erase(at, at + length);
        break;
      case 4:
        bytes.insert(at, static_cast<std::size_t>(length), static_cast<std::uint8_t>(Below(3)));
        break;
      default: {
        // If `other` is empty, `from` and `size` are both 0 and nothing is inserted.
        const int from = Below(other.size());
        const int size = std::min(Below(256), static_cast<int>(other.size()) - from);
        bytes.insert(at, other.begin() + from, other.begin() + from + size);
      }
    }
  }
  std::mt19937 m_random;
};
