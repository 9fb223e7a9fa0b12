#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/BinaryRow.h"
#include "data/KeyedTable.h"
#include "data/RowType.h"

class LocalData;

// Reads the rows of one key from a binary file of their own, such as "BinaryProductData_30001". Depending on the table,
// the file contains one row; or a count and then rows; or a count and then pairs of a second key and a row.
class BinaryRows {
 public:
  BinaryRows(const RowType& type, int key);
  BinaryRows(const BinaryRows&) = delete;
  BinaryRows& operator=(const BinaryRows&) = delete;

  // Both functions return nothing if there is no file, or if it ends before the value. Only the latter is logged. If
  // the file ends within a row, the fields that are missing have their default values.
  std::optional<int> ReadInt();
  template <class Row>
  std::optional<Row> ReadRow() {
    std::optional<Row> row;
    if (HasMore()) m_type.ReadBinary(&row.emplace(), m_reader);
    return row;
  }

  void LogError(std::string_view description) const;

 private:
  bool HasMore() const;

  const RowType& m_type;
  std::string m_name;
  std::optional<std::string> m_data;
  BinaryRowReader m_reader;
};

// Loads the only row of a key from its binary file. Returns nothing if there is none.
template <class Row>
std::optional<Row> LoadDataFromSeperateObject(int key_value) {
  return BinaryRows(RowTypeOf<Row>(), key_value).ReadRow<Row>();
}

// Loads all rows of a key from their binary file.
template <class Row>
std::vector<Row> LoadDataListFromSeperateObject(int key_value) {
  BinaryRows asset(RowTypeOf<Row>(), key_value);
  std::vector<Row> rows;
  for (int count = asset.ReadInt().value_or(0); count > 0; --count) {
    std::optional<Row> row = asset.ReadRow<Row>();
    if (!row) break;
    rows.push_back(std::move(*row));
  }
  return rows;
}

// Loads all rows of a key from their binary file, each with its second key.
template <class Row>
KeyedTable<Row> LoadDataDBFromSeperateObject(int key_value) {
  BinaryRows asset(RowTypeOf<Row>(), key_value);
  KeyedTable<Row> rows;
  for (int count = asset.ReadInt().value_or(0); count > 0; --count) {
    const std::optional<int> key = asset.ReadInt();
    std::optional<Row> row = key ? asset.ReadRow<Row>() : std::nullopt;
    if (!row) break;
    if (!rows.Add(*key, std::move(*row))) {
      asset.LogError("the key " + std::to_string(*key) + " stands there twice");
      break;
    }
  }
  return rows;
}

// Writes all tables into binary files in content/. Tables that are loaded on demand (TableInfo::OnDemand) get a file
// for each key, except for keys up to MaxSharedKey. All other rows of a table go into one file.
void WriteBinaryTables(LocalData& bank);
