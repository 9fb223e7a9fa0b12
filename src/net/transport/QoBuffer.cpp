/*
 * Stores texts as UTF-16 and raw bytes as they are at the write offset, and reads texts back from
 * the read offset.
 */
#include "net/transport/QoBuffer.h"

#include "platform/base/Text.h"

namespace QoNetwork {

namespace {

// Reused for the conversion of each text, to save an allocation. One for each thread.
thread_local std::u16string Units;

constexpr std::size_t UnitSize = sizeof(char16_t);

}  // namespace

void QoBuffer::Write(std::string_view text) {
  ToUtf16(text, Units);
  Write(static_cast<std::int32_t>(Units.size() + 1));
  const std::size_t size = (Units.size() + 1) * UnitSize;
  // c_str() supplies the final 0, so "ab" takes 6 bytes after a count of 3.
  std::memcpy(MakeRoom(size), Units.c_str(), size);
}

std::string QoBuffer::ReadString() {
  const std::int64_t count = ReadInt32();
  const std::int64_t size = count * static_cast<std::int64_t>(UnitSize);
  // The 64-bit product cannot overflow, so a huge, zero or negative count ends here, with only the
  // count consumed.
  if (size <= 0 || size > GetUnreadSize()) return {};
  Units.resize(static_cast<std::size_t>(count - 1));
  std::memcpy(Units.data(), m_data.data() + m_dataReadOffset, Units.size() * UnitSize);
  m_dataReadOffset += static_cast<int>(size);
  return FromUtf16(Units);
}

void QoBuffer::WriteData(std::span<const std::uint8_t> bytes) {
  if (!bytes.empty()) std::memcpy(MakeRoom(bytes.size()), bytes.data(), bytes.size());
}

}  // namespace QoNetwork
