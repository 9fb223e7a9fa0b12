#include "net/transport/QoNwkFrameReader.h"

#include <cstring>

namespace QoNetwork {

namespace {

constexpr std::size_t BytesPerReceive = 10240;
constexpr std::size_t MaxPacketSize = 64 << 20;  // a greater length means that the stream is damaged
constexpr std::size_t MinPacketSize = 5;         // the length, which has 4 bytes, and at least one more byte

}  // namespace

// Returns the free part of the buffer, into which the next received bytes have to be written.
std::span<std::uint8_t> QoNwkFrameReader::GetRoom() {
  const bool has_unread_bytes = m_begin != m_end;
  if (!has_unread_bytes) m_begin = m_end = 0;  // uses the buffer from its start again
  if (m_data.size() - m_end < BytesPerReceive) {
    // Moves the unread bytes to the front, then makes the buffer large enough.
    m_data.erase(m_data.begin(), m_data.begin() + static_cast<std::ptrdiff_t>(m_begin));
    m_end -= m_begin;
    m_begin = 0;
    m_data.resize(m_end + BytesPerReceive);
  }
  return std::span(m_data).subspan(m_end);
}

void QoNwkFrameReader::Add(std::size_t count) { m_end += count; }

// Returns the next packet. Returns nothing if some of its bytes are still missing, or the stream is damaged. Each
// packet begins with its length.
std::optional<QoNwkPacket> QoNwkFrameReader::Next() {
  const std::size_t received = m_end - m_begin;
  if (m_is_broken || received < MinPacketSize) return std::nullopt;
  std::uint32_t length = 0;  // of the whole packet, including these four bytes
  std::memcpy(&length, m_data.data() + m_begin, sizeof length);
  m_is_broken = length == 0 || length > MaxPacketSize;
  if (m_is_broken) return std::nullopt;
  if (length > received) return std::nullopt;  // the end of the packet has not arrived yet
  const std::span frame = std::span(m_data).subspan(m_begin, length);
  m_begin += length;
  return QoNwkPacket(frame);
}

}  // namespace QoNetwork
