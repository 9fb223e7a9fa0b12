#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <cstring>
#include <numeric>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "net/transport/QoNwkPacket.h"
#include "platform/base/Text.h"

// Writes bytes as a server sends them, without the client's code for writing records:
//
//   Payload().Record(71, "i=101 i=7 i i s b")
//
// Each letter is the type of a field: i is a 32-bit number, u a byte, b a flag, f a float, d a double, s a text, L the
// count of an empty list. A field can have a value, as in "i=101". A flag without a value is true. A number or a text
// without a value contains its position in the record: 1 for the first field after the id, 2 for the next one, and so
// on. As these values differ, a test notices if the client confuses two fields.
class Payload {
 public:
  Payload& Record(int id, std::string_view fields) {
    Put(id);
    return Fields(1, fields);
  }
  Payload& Fields(int first, std::string_view fields) {
    for (std::string_view each : Split(fields, ' ')) {
      if (each.empty()) continue;
      const std::string value = each.size() > 1 ? std::string(each.substr(2)) : std::to_string(first);
      Field(each[0], value);
      ++first;
    }
    return *this;
  }
  Payload& Count(int count) { return Put(count); }

  const std::vector<std::uint8_t>& Bytes() const { return m_bytes; }
  // Returns a packet that contains these bytes after its header.
  QoNetwork::QoNwkPacket Packet(std::uint32_t id = 0) const { return Packet(id, m_bytes); }
  static QoNetwork::QoNwkPacket Packet(std::uint32_t id, std::span<const std::uint8_t> payload) {
    QoNetwork::QoNwkPacket packet(QoNetwork::QoNwkPacket::NPT_MESSAGE);
    packet.SetPacketID(id);
    packet.WriteData(payload);
    packet.SetReadOffset(packet.GetDataPos());
    return packet;
  }

 private:
  template <class Value>
  Payload& Put(Value value) {
    std::uint8_t bytes[sizeof value];
    std::memcpy(bytes, &value, sizeof value);
    m_bytes.insert(m_bytes.end(), bytes, bytes + sizeof value);
    return *this;
  }
  void Field(char type, const std::string& value) {
    switch (type) {
      case 'i':
        Put(std::stoi(value));
        break;
      case 'u':
        Put(static_cast<std::uint8_t>(std::stoi(value)));
        break;
      case 'b':
        Put(static_cast<std::uint8_t>(value != "0"));
        break;
      case 'f':
        Put(std::stof(value));
        break;
      case 'd':
        Put(std::stod(value));
        break;
      case 'L':
        Put(0);
        break;
      case 's': {
        const std::u16string text = ToUtf16(value);
        Put(static_cast<int>(text.size()) + 1);
        for (const char16_t unit : text) Put(unit);
        Put(char16_t{0});
        break;
      }
      default:
        ADD_FAILURE() << "there is no type " << type;
    }
  }

  std::vector<std::uint8_t> m_bytes;
};

// Expects that the values are first, first + 1, first + 2 and so on. These are the values that Payload writes by
// default.
template <class... Values>
void ExpectNumbers(int first, const Values&... values) {
  std::vector<double> numbers(sizeof...(values));
  std::iota(numbers.begin(), numbers.end(), first);
  EXPECT_EQ((std::vector{static_cast<double>(values)...}), numbers);
}
