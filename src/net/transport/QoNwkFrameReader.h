#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "net/transport/QoNwkPacket.h"

namespace QoNetwork {

// Splits a stream of received bytes into packets. Call GetRoom, write received bytes there, call Add with their number,
// and then Next until it returns nothing.
class QoNwkFrameReader {
 public:
  std::span<std::uint8_t> GetRoom();
  void Add(std::size_t count);
  // Returns the next complete packet, or nothing if more bytes are needed. A length of 0 or above 64 MB breaks the
  // stream.
  std::optional<QoNwkPacket> Next();
  bool IsBroken() const { return m_is_broken; }

 private:
  std::vector<std::uint8_t> m_data;  // from m_begin to m_end: received bytes that Next has not returned yet
  std::size_t m_begin = 0;
  std::size_t m_end = 0;
  bool m_is_broken = false;
};

}  // namespace QoNetwork
