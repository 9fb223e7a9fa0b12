#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "net/transport/QoNwkPacket.h"

namespace QoNetwork {

// Cuts a stream of received bytes into packets, however the bytes come.
class QoNwkFrameReader {
 public:
  std::span<std::uint8_t> GetRoom();  // for the next bytes
  void Add(std::size_t count);        // so many have come into the room
  // None until more bytes come, and for ever after a length that no frame has: 0, or more than a server would send.
  std::optional<QoNwkPacket> Next();
  bool IsBroken() const { return m_is_broken; }

 private:
  std::vector<std::uint8_t> m_data;  // what lies between begin and end is not cut yet
  std::size_t m_begin = 0;
  std::size_t m_end = 0;
  bool m_is_broken = false;
};

}  // namespace QoNetwork
