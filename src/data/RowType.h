#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "data/BinaryRow.h"
#include "platform/base/xml/Xml.h"

// Describes one field of a row.
struct Column {
  enum Kinds : std::uint8_t { Int, Float, Bool, Text };

  std::string_view Name;
  Kinds Kind = Int;
  std::size_t Offset = 0;  // position of the field in the row, in bytes

  // The column that last came after this one in an XML element. RowType::FindFaster tries it first, to save a search.
  mutable const Column* Follower = nullptr;
};

// Describes the fields of a struct for table rows, such as ProductData. In the functions below, `row` points to an
// object of the described struct.
class RowType {
 public:
  RowType(std::string_view name, std::vector<Column> columns);

  std::string_view Name() const { return m_name; }                  // for example "ProductData"
  std::string QualifiedName() const;                                // for example "LocalData::ProductData"
  const std::vector<Column>& Columns() const { return m_columns; }  // in the order in which binary files store them
  const Column* Find(std::string_view name) const;
  float NumberOf(const void* row, std::string_view name) const;  // 0 if there is no number with this name

  // Reads the attributes of an XML element into the fields of a row, and logs invalid values. With `generate_bin`, logs
  // each of them twice: for the XML file, and for the binary file that will be written.
  void FillFromXml(void* row, const XmlElement& element, bool generate_bin) const;

  // Binary rows contain all fields, one after the other. If the data ends too early, the missing fields are logged and
  // keep their values.
  void ReadBinary(void* row, BinaryRowReader& reader) const;
  void WriteBinary(const void* row, BinaryRowWriter& writer) const;

 private:
  std::size_t SlotOf(std::string_view name) const;
  const Column* FindFaster(const Column& previous, std::string_view name) const;
  void LogInvalidValue(const Column& column, std::string_view text, int line, bool generate_bin) const;

  std::string_view m_name;
  std::vector<Column> m_columns;
  // FindFaster guesses each column from the previous one. For the first attribute of a row, this placeholder stands for
  // the previous column.
  Column m_before_first;
  std::vector<std::uint8_t> m_slots;  // hash table: index in m_columns plus 1; 0 for a free slot
};

// Returns the RowType that describes the struct Row, which must be one of those that RowTypes.cpp lists.
template <class Row>
const RowType& RowTypeOf();
