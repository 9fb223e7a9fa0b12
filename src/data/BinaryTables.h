#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/BinaryRow.h"
#include "data/KeyedTable.h"
#include "data/RowType.h"

class LocalData;

// Reads a binary file with the rows of a single key. "BinaryProductData_100500", for example, has the product with the
// ID 100500.
class BinaryRows {
 public:
  BinaryRows(const RowType& type, int key);
  BinaryRows(const BinaryRows&) = delete;
  BinaryRows& operator=(const BinaryRows&) = delete;

  // ReadInt and ReadRow return nothing if no data is left. If a row ends too early, its missing fields get default
  // values.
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

// Loads a row from the binary file that contains only this row. Returns nothing if there is no such file.
template <class Row>
std::optional<Row> LoadDataFromSeperateObject(int key_value) {
  return BinaryRows(RowTypeOf<Row>(), key_value).ReadRow<Row>();
}

// For tables with several rows for each key: loads all rows with this key from their binary file.
template <class Row>
std::vector<Row> LoadDataListFromSeperateObject(int key_value) {
  // Each key has a file of its own, which contains all rows with this key.
  BinaryRows file(RowTypeOf<Row>(), key_value);
  const int count = file.ReadInt().value_or(0);  // 0 if there is no such file
  std::vector<Row> rows;
  for (int i = 0; i < count; ++i) {
    std::optional<Row> row = file.ReadRow<Row>();
    if (!row) break;  // the file ends too early
    rows.push_back(std::move(*row));
  }
  return rows;
}

// For tables whose rows have two keys: loads the rows whose first key is `key_value`, and returns them by their second
// key.
template <class Row>
KeyedTable<Row> LoadDataDBFromSeperateObject(int key_value) {
  BinaryRows file(RowTypeOf<Row>(), key_value);
  const int count = file.ReadInt().value_or(0);  // 0 if there is no such file
  KeyedTable<Row> rows;
  for (int i = 0; i < count; ++i) {
    const std::optional<int> second_key = file.ReadInt();
    std::optional<Row> row = second_key ? file.ReadRow<Row>() : std::nullopt;
    if (!row) break;  // the file ends too early
    const bool is_key_new = rows.Add(*second_key, std::move(*row)) != nullptr;
    if (!is_key_new) {
      file.LogError("the key " + std::to_string(*second_key) + " stands there twice");
      break;
    }
  }
  return rows;
}

// Writes all tables into binary files in content/.
void WriteBinaryTables(LocalData& bank);
