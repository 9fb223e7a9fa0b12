#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <random>
#include <vector>

// Damages the bytes of a message at random, to test the code that reads it: flips bits, removes and inserts bytes, and
// writes numbers that often cause errors.
class Damager {
 public:
  using Bytes = std::vector<std::uint8_t>;

  explicit Damager(unsigned seed) : m_random(seed) {}

  // Returns a copy of `bytes` that is damaged from `place` on. Two times out of three only numbers change, and no byte
  // moves, so that the reader does not give up at once. `other` is a message from which pieces are inserted.
  Bytes DamageAfter(int place, const Bytes& bytes, const Bytes& other) {
    Bytes damaged(bytes.begin(), bytes.begin() + place), rest(bytes.begin() + place, bytes.end());
    if (Below(3) == 0) {
      for (int i = Below(3); i >= 0 && !rest.empty(); --i) DamageOnePlace(rest, other);
    } else {
      for (int i = Below(2 + rest.size() / 500); i >= 0; --i) ChangeOneNumber(rest);
    }
    damaged.insert(damaged.end(), rest.begin(), rest.end());
    return damaged;
  }
  // Returns a whole packet that is damaged in up to six places. Its first four bytes mostly hold its right size, so
  // that the client reads the whole packet.
  Bytes Damage(Bytes bytes, const Bytes& other) {
    for (int i = Below(6); i >= 0 && !bytes.empty(); --i) DamageOnePlace(bytes, other);
    if (bytes.size() > 4) {
      const auto size = static_cast<std::uint32_t>(bytes.size());
      if (Below(20) > 0) std::memcpy(bytes.data(), &size, sizeof size);
    }
    return bytes;
  }
  // A random number from 0 to limit - 1, or 0 if the limit is 0
  int Below(std::size_t limit) { return static_cast<int>(m_random() % std::max<std::size_t>(limit, 1)); }

 private:
  // Numbers that often cause errors, such as limits and ids of table rows. The last two are the upper four bytes of an
  // infinite double, and all four bytes of an infinite float.
  static constexpr std::int32_t Numbers[] = {0,
                                             1,
                                             -1,
                                             2,
                                             4,
                                             5,
                                             71,
                                             74,
                                             75,
                                             79,
                                             80,
                                             81,
                                             82,
                                             83,
                                             85,
                                             89,
                                             90,
                                             91,
                                             94,
                                             99,
                                             101,
                                             114,
                                             116,
                                             501,
                                             901,
                                             1000,
                                             1202,
                                             110101,
                                             987654,
                                             0x7FFFFFFF,
                                             -0x7FFFFFFF - 1,
                                             0x7FF00000,
                                             0x7F800000};

  // Looks for four bytes that are probably one whole number, such as the id of a record. Replaces this number by one
  // that often causes errors (see Numbers), or by one that is up to ten higher or lower.
  void ChangeOneNumber(Bytes& bytes) {
    constexpr std::int32_t FirstRecordID = 900'000'000;
    std::int32_t number = 0;
    for (int tries = 0; tries < 30 && bytes.size() >= sizeof number; ++tries) {
      std::uint8_t* at = bytes.data() + Below(bytes.size() - sizeof number + 1);
      std::memcpy(&number, at, sizeof number);
      const bool is_id = number > FirstRecordID && number < FirstRecordID + 10'000;
      const bool is_small = number > 0 && number < 1'000'000 && *at != 0;
      if (!is_id && !is_small && (number != 0 || Below(8) > 0)) continue;
      number = Below(2) == 0 ? Numbers[Below(std::size(Numbers))] : number + Below(21) - 10;
      std::memcpy(at, &number, sizeof number);
      return;
    }
  }

  // Changes a bit, a byte or a number, removes or inserts some bytes, or inserts a piece of `other`.
  void DamageOnePlace(Bytes& bytes, const Bytes& other) {
    const int place = Below(bytes.size());
    const auto at = bytes.begin() + place;
    const int length = std::min(Below(64) + 1, static_cast<int>(bytes.end() - at));
    switch (Below(6)) {
      case 0:
        *at = static_cast<std::uint8_t>(*at ^ 1 << Below(8));
        break;
      case 1:
        *at = static_cast<std::uint8_t>(m_random());
        break;
      case 2:
        std::memcpy(&*at, &Numbers[Below(std::size(Numbers))], static_cast<std::size_t>(std::min(length, 4)));
        break;
      case 3:
        bytes.erase(at, at + length);
        break;
      case 4:
        bytes.insert(at, static_cast<std::size_t>(length), static_cast<std::uint8_t>(Below(3)));
        break;
      default: {
        const int from = Below(other.size());
        const int size = std::min(Below(256), static_cast<int>(other.size()) - from);
        bytes.insert(at, other.begin() + from, other.begin() + from + size);
      }
    }
  }
  std::mt19937 m_random;
};
