#include "data/BinaryRow.h"

#include <bit>
#include <cstring>

static_assert(std::endian::native == std::endian::little && sizeof(int) == 4 && sizeof(float) == 4);

namespace {

template <class Value>
std::optional<Value> ValueOf(std::optional<std::string_view> bytes) {
  if (!bytes) return std::nullopt;
  Value value;
  std::memcpy(&value, bytes->data(), sizeof value);
  return value;
}

template <class Value>
std::string_view BytesOf(const Value& value) {
  return {reinterpret_cast<const char*>(&value), sizeof value};
}

}  // namespace

std::optional<std::string_view> BinaryRowReader::Take(std::size_t size) {
  if (size > m_left.size()) {
    m_left = {};
    return std::nullopt;
  }
  const std::string_view taken = m_left.substr(0, size);
  m_left.remove_prefix(size);
  return taken;
}

std::optional<int> BinaryRowReader::ReadInt() { return ValueOf<int>(Take(4)); }
std::optional<float> BinaryRowReader::ReadFloat() { return ValueOf<float>(Take(4)); }

std::optional<bool> BinaryRowReader::ReadBool() {
  const auto byte = Take(1);
  return byte ? std::optional(byte->front() != '\0') : std::nullopt;
}

std::optional<std::string> BinaryRowReader::ReadText() {
  std::uint64_t size = 0;
  for (int shift = 0; shift < 35; shift += 7) {
    const auto byte = Take(1);
    if (!byte) return std::nullopt;
    const auto bits = static_cast<unsigned char>(byte->front());
    size |= std::uint64_t{bits & 0x7Fu} << shift;
    if (bits >= 0x80) continue;
    const auto text = Take(size);
    return text ? std::optional<std::string>(*text) : std::nullopt;
  }
  m_left = {};
  return std::nullopt;
}

void BinaryRowWriter::WriteInt(int value) { m_data += BytesOf(value); }
void BinaryRowWriter::WriteFloat(float value) { m_data += BytesOf(value); }

void BinaryRowWriter::WriteText(std::string_view text) {
  std::size_t size = text.size();
  for (; size >= 0x80; size >>= 7) m_data += static_cast<char>(size | 0x80);
  m_data += static_cast<char>(size);
  m_data += text;
}
