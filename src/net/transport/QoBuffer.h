#pragma once

#include <algorithm>
#include <bit>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

namespace QoNetwork {

static_assert(std::endian::native == std::endian::little,
              "packets are little-endian, and numbers are copied without conversion");

template <class Type, class... Others>
concept OneOf = (std::same_as<Type, Others> || ...);

// The number types that can be written. Each takes as many bytes in the buffer as in memory: a bool takes one.
template <class Type>
concept WireNumber = OneOf<Type, bool, std::int8_t, std::uint8_t, std::int16_t, std::uint16_t, std::int32_t,
                           std::uint32_t, std::int64_t, std::uint64_t, float, double>;

// An enumeration with the underlying type bool, such as PayWith. In the buffer, it is stored like a bool.
template <class Type>
concept WireFlag = std::is_enum_v<Type> && std::same_as < std::underlying_type_t<Type>,
bool > ;

// A growable array of bytes with two offsets: one for the next write, one for the next read.
//
//   buffer.Write(id, true, "name");                     writes three values, in the order of the arguments
//   buffer.Read(record.ID, record.IsNew, record.Name);  reads three values into fields
//   auto [id, is_new] = buffer.Read<int, bool>();       reads two values and returns them
//
// A text is stored as a 32-bit count and then as many UTF-16 units, the last of which is 0. Reading beyond the end of
// the data returns 0, false or "".
class QoBuffer {
 public:
  QoBuffer() = default;
  explicit QoBuffer(int length) { m_data.reserve(static_cast<std::size_t>(length)); }
  // A copy has the same data, but its offsets for reading and writing are 0.
  QoBuffer(const QoBuffer& other) : m_data(other.m_data) {}
  QoBuffer& operator=(const QoBuffer& other) { return *this = QoBuffer(other); }
  QoBuffer(QoBuffer&&) noexcept = default;
  QoBuffer& operator=(QoBuffer&&) noexcept = default;

  template <WireNumber Number>
  void Write(Number value) {
    std::memcpy(MakeRoom(sizeof value), &value, sizeof value);
  }
  template <WireFlag Flag>
  void Write(Flag value) {
    Write(static_cast<bool>(value));
  }
  void Write(std::string_view text);
  template <class... Values>
  requires(sizeof...(Values) > 1) void Write(const Values&... values) { (Write(values), ...); }
  void WriteData(std::span<const std::uint8_t> bytes);

  template <WireNumber Number>
  Number Read() {
    if (sizeof(Number) > static_cast<std::size_t>(GetUnreadSize())) return Number();
    const std::uint8_t* from = m_data.data() + m_dataReadOffset;
    m_dataReadOffset += static_cast<int>(sizeof(Number));
    if constexpr (std::same_as<Number, bool>) {
      return *from != 0;
    } else {
      Number value;
      std::memcpy(&value, from, sizeof value);
      return value;
    }
  }
  template <WireFlag Flag>
  Flag Read() {
    return Flag(Read<bool>());
  }
  template <std::same_as<std::string> Text>
  Text Read() {
    return ReadString();
  }
  template <class First, class Second, class... More>
  std::tuple<First, Second, More...> Read() {
    return {Read<First>(), Read<Second>(), Read<More>()...};  // braces guarantee the order from left to right
  }
  template <class... Values>
  requires(sizeof...(Values) > 0) void Read(Values&... values) { ((values = Read<Values>()), ...); }

  std::int8_t ReadInt8() { return Read<std::int8_t>(); }
  std::uint8_t ReadUInt8() { return Read<std::uint8_t>(); }
  std::int16_t ReadInt16() { return Read<std::int16_t>(); }
  std::uint16_t ReadUInt16() { return Read<std::uint16_t>(); }
  std::int32_t ReadInt32() { return Read<std::int32_t>(); }
  std::uint32_t ReadUInt32() { return Read<std::uint32_t>(); }
  std::int64_t ReadInt64() { return Read<std::int64_t>(); }
  std::uint64_t ReadUInt64() { return Read<std::uint64_t>(); }
  float ReadFloat() { return Read<float>(); }
  double ReadDouble() { return Read<double>(); }
  bool ReadBoolean() { return Read<bool>(); }
  std::string ReadString();

  // Reads the value at a position without moving the offsets. Bytes beyond the end of the data count as 0.
  std::uint32_t ReadUInt32ByPos(int position) const { return Peek<std::uint32_t>(position); }

  void ResetRead() { m_dataReadOffset = 0; }
  void ResetWrite() { m_dataWriteOffset = 0; }
  void ResetReadWrite() { m_dataReadOffset = m_dataWriteOffset = 0; }
  int GetReadOffset() const { return m_dataReadOffset; }
  int GetWriteOffset() const { return m_dataWriteOffset; }
  // The next four functions return false, and change nothing, if the new offset would be outside the data.
  bool SetReadOffset(int offset) { return SetOffset(m_dataReadOffset, offset); }
  bool SetWriteOffset(int offset) { return SetOffset(m_dataWriteOffset, offset); }
  bool MoveReadOffset(int by) { return SetOffset(m_dataReadOffset, std::int64_t{m_dataReadOffset} + by); }
  bool MoveWriteOffset(int by) { return SetOffset(m_dataWriteOffset, std::int64_t{m_dataWriteOffset} + by); }
  void MoveReadOffsetEnd() { m_dataReadOffset = GetAllDataSize(); }
  void SetWriteOffsetEnd() { m_dataWriteOffset = GetAllDataSize(); }

  int GetCapacity() const { return static_cast<int>(m_data.capacity()); }
  int GetAllDataSize() const { return static_cast<int>(m_data.size()); }
  int GetUnreadSize() const { return GetAllDataSize() - m_dataReadOffset; }
  std::span<const std::uint8_t> GetData() const { return m_data; }

 protected:
  template <class Number>
  Number Peek(int position) const {
    Number value{};
    const std::span data = GetData().subspan(std::min<std::size_t>(static_cast<std::size_t>(position), m_data.size()));
    std::memcpy(&value, data.data(), std::min(sizeof value, data.size()));
    return value;
  }
  template <class Number>
  void Poke(int position, Number value) {
    const std::size_t end = static_cast<std::size_t>(position) + sizeof value;
    if (end > m_data.size()) m_data.resize(end);
    std::memcpy(m_data.data() + position, &value, sizeof value);
  }

 private:
  // Makes room for `size` bytes at the write offset, and moves the offset behind them. Returns where to write the
  // bytes.
  std::uint8_t* MakeRoom(std::size_t size) {
    const std::size_t begin = static_cast<std::size_t>(m_dataWriteOffset);
    if (begin + size > m_data.size()) m_data.resize(begin + size);
    m_dataWriteOffset = static_cast<int>(begin + size);
    return m_data.data() + begin;
  }
  bool SetOffset(int& offset, std::int64_t value) {
    if (value < 0 || value > GetAllDataSize()) return false;
    offset = static_cast<int>(value);
    return true;
  }

  std::vector<std::uint8_t> m_data;
  int m_dataWriteOffset = 0;
  int m_dataReadOffset = 0;
};

}  // namespace QoNetwork
