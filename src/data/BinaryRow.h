#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// The values of binary rows: little-endian, texts as UTF-8 behind their length in bytes, which is written seven bits
// a byte, the lowest first.

// What the data does not hold any more is none, and nothing follows it.
class BinaryRowReader {
 public:
  explicit BinaryRowReader(std::string_view data) : m_left(data) {}

  bool IsAtEnd() const { return m_left.empty(); }
  std::optional<int> ReadInt();
  std::optional<float> ReadFloat();
  std::optional<bool> ReadBool();
  std::optional<std::string> ReadText();

 private:
  std::optional<std::string_view> Take(std::size_t size);

  std::string_view m_left;
};

class BinaryRowWriter {
 public:
  void WriteInt(int value);
  void WriteFloat(float value);
  void WriteBool(bool value) { m_data += value ? '\1' : '\0'; }
  void WriteText(std::string_view text);
  const std::string& Data() const { return m_data; }

 private:
  std::string m_data;
};
