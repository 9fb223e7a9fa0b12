#include "data/RowType.h"

#include <algorithm>
#include <bit>

#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"

namespace {

template <class Value>
Value& Field(void* row, const Column& column) {
  return *reinterpret_cast<Value*>(static_cast<std::byte*>(row) + column.Offset);
}
template <class Value>
const Value& Field(const void* row, const Column& column) {
  return *reinterpret_cast<const Value*>(static_cast<const std::byte*>(row) + column.Offset);
}

// Sets a field. Returns false if there is no value, and leaves the field unchanged.
template <class Value>
bool Set(void* row, const Column& column, std::optional<Value> value) {
  if (value) Field<Value>(row, column) = std::move(*value);
  return value.has_value();
}

// Parses a text and sets a field of the row to its value. Returns false if the text does not fit to the field's type.
bool SetFromText(void* row, const Column& column, std::string_view text) {
  switch (column.Kind) {
    case Column::Int:
      return Set(row, column, ParseInt(text));
    case Column::Float:
      return Set(row, column, ParseFloat(text));
    case Column::Bool:
      return Set(row, column, ParseBool(text));
    case Column::Text:
      Field<std::string>(row, column) = text;
      return true;
  }
  return false;
}

// Reads the next value of a binary row into a field. Returns false if the data has no complete value.
bool SetFromBinary(void* row, const Column& column, BinaryRowReader& reader) {
  switch (column.Kind) {
    case Column::Int:
      return Set(row, column, reader.ReadInt());
    case Column::Float:
      return Set(row, column, reader.ReadFloat());
    case Column::Bool:
      return Set(row, column, reader.ReadBool());
    case Column::Text:
      return Set(row, column, reader.ReadText());
  }
  return false;
}

std::string_view NameOfKind(Column::Kinds kind) {
  constexpr std::string_view names[] = {"a whole number", "a number", "True or False", "a text"};
  return names[kind];
}

}  // namespace

// Sorts the columns by name, because binary files store the values of a row in this order. Then fills the hash table
// for Find.
RowType::RowType(std::string_view name, std::vector<Column> columns)
    : m_name(name), m_columns(std::move(columns)), m_slots(4 * std::bit_ceil(m_columns.size())) {
  std::ranges::sort(m_columns, [](const Column& a, const Column& b) { return CompareByAlphabet(a.Name, b.Name) < 0; });
  for (std::size_t i = 0; i < m_columns.size(); ++i) {
    std::size_t slot = SlotOf(m_columns[i].Name);
    while (m_slots[slot]) slot = (slot + 1) & (m_slots.size() - 1);
    m_slots[slot] = static_cast<std::uint8_t>(i + 1);
  }
}

std::string RowType::QualifiedName() const { return "LocalData::" + std::string(m_name); }

// A cheap hash of the name: its length and three of its letters.
std::size_t RowType::SlotOf(std::string_view name) const {
  if (name.empty()) return 0;
  const auto letter = [&](std::size_t at) { return static_cast<unsigned char>(name[at]); };
  return (letter(0) + 7 * letter(name.size() / 2) + 31 * letter(name.size() - 1) + 131 * name.size()) &
         (m_slots.size() - 1);
}

const Column* RowType::Find(std::string_view name) const {
  for (std::size_t slot = SlotOf(name); m_slots[slot]; slot = (slot + 1) & (m_slots.size() - 1)) {
    const Column& column = m_columns[m_slots[slot] - 1];
    if (column.Name == name) return &column;
  }
  return nullptr;
}

float RowType::NumberOf(const void* row, std::string_view name) const {
  const Column* column = Find(name);
  if (column && column->Kind == Column::Int) return static_cast<float>(Field<int>(row, *column));
  return column && column->Kind == Column::Float ? Field<float>(row, *column) : 0;
}

// Reads the attributes of an XML element into the fields of a row, and logs invalid values.
void RowType::FillFromXml(void* row, const XmlElement& element, bool generate_bin) const {
  const Column* previous = &m_before_first;  // the column of the previous attribute; at first, a placeholder
  element.ForEachAttribute([&](std::string_view name, std::string_view value) {
    const Column* column = FindFaster(*previous, name);
    if (!column) return;  // the row has no such field
    previous = column;
    const std::string_view text = Trim(value);
    if (text.empty()) return;  // the field keeps its default value
    const bool is_valid = SetFromText(row, *column, text);
    if (!is_valid) LogInvalidValue(*column, text, element.Line(), generate_bin);
  });
}

// Works like Find, but remembers its last result for each `previous`, and tries this column first. This saves a search
// if the rows of a file have their attributes in the same order.
const Column* RowType::FindFaster(const Column& previous, std::string_view name) const {
  const Column* expected = previous.Follower;
  if (expected && expected->Name == name) return expected;
  previous.Follower = Find(name);
  return previous.Follower;
}

// Logs that a value does not fit the type of its column. If the row will also be written to a binary file
// (generate_bin), logs a second message for this file.
void RowType::LogInvalidValue(const Column& column, std::string_view text, int line, bool generate_bin) const {
  Log::Write(LogLevel::Log, FormatText("GenerateTData Error: not {0} in line {1}\n, TName = {2}, {3} = {4}",
                                       NameOfKind(column.Kind), line, m_name, column.Name, text));
  if (!generate_bin) return;
  Log::Write(LogLevel::Log,
             FormatText("WriteBinaryData Error = {0}, vPropertyInfo = {1}", QualifiedName(), column.Name));
}

void RowType::ReadBinary(void* row, BinaryRowReader& reader) const {
  for (const Column& column : m_columns) {
    if (SetFromBinary(row, column, reader)) continue;
    Log::Write(LogLevel::Log,
               FormatText("ReadBinaryData ERROR : {0}, field = {1}, the data ends before it", m_name, column.Name));
  }
}

// Writes the values of all fields one after the other, in the order of their names.
void RowType::WriteBinary(const void* row, BinaryRowWriter& writer) const {
  for (const Column& column : m_columns) {
    switch (column.Kind) {
      case Column::Int:
        writer.WriteInt(Field<int>(row, column));
        break;
      case Column::Float:
        writer.WriteFloat(Field<float>(row, column));
        break;
      case Column::Bool:
        writer.WriteBool(Field<bool>(row, column));
        break;
      case Column::Text:
        writer.WriteText(Field<std::string>(row, column));
        break;
    }
  }
}
