#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "data/BinaryRow.h"
#include "platform/base/xml/Xml.h"

// One field of a row type.
struct Column {
  enum Kinds : std::uint8_t { Int, Float, Bool, Text };

  std::string_view Name;
  Kinds Kind = Int;
  std::size_t Offset = 0;  // within the row, in bytes

  // The attribute that came next in the last row. Rows look alike, so it mostly comes next again.
  mutable const Column* Follower = nullptr;
};

// A row type as its field list describes it. One piece of code fills, reads and writes the rows of all tables with
// it; a row is passed as the address of its object.
class RowType {
 public:
  RowType(std::string_view name, std::vector<Column> columns);

  std::string_view Name() const { return m_name; }                  // "ProductData"
  std::string QualifiedName() const;                                // "LocalData::ProductData"
  const std::vector<Column>& Columns() const { return m_columns; }  // in the order of a binary record
  const Column* Find(std::string_view name) const;
  float NumberOf(const void* row, std::string_view name) const;  // 0 when no number has that name

  // Sets the fields that the element has attributes for. A value of the wrong kind is logged and leaves its field.
  void FillFromXml(void* row, const XmlElement& element, bool generate_bin) const;

  // A binary record holds each field in turn. Fields beyond the end of the data are logged and left.
  void ReadBinary(void* row, BinaryRowReader& reader) const;
  void WriteBinary(const void* row, BinaryRowWriter& writer) const;

 private:
  std::size_t SlotOf(std::string_view name) const;

  std::string_view m_name;
  std::vector<Column> m_columns;
  Column m_before_first;
  std::vector<std::uint8_t> m_slots;  // places in m_columns, from 1, by a hash of the name
};

// Of each row type that RowTypes.cpp lists.
template <class Row>
const RowType& RowTypeOf();
