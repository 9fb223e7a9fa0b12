#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Reading and writing the values of binary rows. Numbers are little-endian. A text is stored as its length in bytes,
// followed by its UTF-8 bytes.

// Reads the values of binary rows one after the other. If the data ends within a value, the functions return nothing
// for this value and for all later ones.
class BinaryRowReader {
 public:
  explicit BinaryRowReader(std::string_view data) : m_unread(data) {}

  bool IsAtEnd() const { return m_unread.empty(); }
  std::optional<int> ReadInt();
  std::optional<float> ReadFloat();
  std::optional<bool> ReadBool();
  std::optional<std::string> ReadText();

 private:
  std::optional<std::string_view> TakeBytes(std::size_t size);
  std::optional<std::uint64_t> ReadLength();

  std::string_view m_unread;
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
