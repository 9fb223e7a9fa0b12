#include "net/transport/QoNwkPacket.h"

#include <array>

namespace QoNetwork {

namespace {

constexpr int UsualPacketSize = 128;

}  // namespace

QoNwkPacket::QoNwkPacket(QoNwkPacketType type) : QoBuffer(UsualPacketSize) {
  constexpr std::array<std::uint8_t, HeadSize> zeros{};
  WriteData(std::span(zeros).first(static_cast<std::size_t>(DataPosOf(type))));
  SetPacketType(type);
}

QoNwkPacket::QoNwkPacket(std::span<const std::uint8_t> frame) : QoBuffer(static_cast<int>(frame.size())) {
  WriteData(frame);
  // Reading begins with the payload, after the header. If the packet is shorter than its header, SetReadOffset does
  // nothing, and the read offset stays 0.
  SetReadOffset(GetDataPos());
}

// Returns the position of the payload in a packet of this type, which is the length of its header.
int QoNwkPacket::DataPosOf(std::uint8_t type) {
  switch (type) {
    case NPT_MESSAGE:
      return HeadSizeForMsg;
    case NPT_REQUEST:
    case NPT_ACK:
      return HeadSize;
    default:
      return 0;
  }
}

}  // namespace QoNetwork
