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

std::optional<std::string_view> BinaryRowReader::TakeBytes(std::size_t size) {
  if (size > m_unread.size()) {
    m_unread = {};
    return std::nullopt;
  }
  const std::string_view bytes = m_unread.substr(0, size);
  m_unread.remove_prefix(size);
  return bytes;
}

std::optional<int> BinaryRowReader::ReadInt() { return ValueOf<int>(TakeBytes(4)); }
std::optional<float> BinaryRowReader::ReadFloat() { return ValueOf<float>(TakeBytes(4)); }

std::optional<bool> BinaryRowReader::ReadBool() {
  const auto byte = TakeBytes(1);
  return byte ? std::optional(byte->front() != '\0') : std::nullopt;
}

std::optional<std::string> BinaryRowReader::ReadText() {
  const std::optional<std::uint64_t> length = ReadLength();
  const auto text = length ? TakeBytes(*length) : std::nullopt;
  return text ? std::optional<std::string>(*text) : std::nullopt;
}

// Reads the length of a text. Each byte has seven bits of it, the lowest first. The highest bit of a byte says that
// another one follows.
std::optional<std::uint64_t> BinaryRowReader::ReadLength() {
  constexpr int MaxBits = 35;
  std::uint64_t length = 0;
  for (int bits_read = 0; bits_read < MaxBits; bits_read += 7) {
    const auto byte = TakeBytes(1);
    if (!byte) return std::nullopt;
    const auto value = static_cast<unsigned char>(byte->front());
    length |= std::uint64_t{value & 0x7Fu} << bits_read;
    const bool is_last_byte = value < 0x80;
    if (is_last_byte) return length;
  }
  m_unread = {};  // the data is damaged, so nothing more is read
  return std::nullopt;
}

void BinaryRowWriter::WriteInt(int value) { m_data += BytesOf(value); }
void BinaryRowWriter::WriteFloat(float value) { m_data += BytesOf(value); }

// Writes the length, seven bits in each byte and the lowest first, and then the text.
void BinaryRowWriter::WriteText(std::string_view text) {
  std::size_t length = text.size();
  for (; length >= 0x80; length >>= 7) m_data += static_cast<char>(length | 0x80);
  m_data += static_cast<char>(length);
  m_data += text;
}
