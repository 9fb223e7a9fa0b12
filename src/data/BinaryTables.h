#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/BinaryRow.h"
#include "data/KeyedTable.h"
#include "data/RowType.h"

class LocalData;

// Some rows may ship on their own, in one binary asset for each key, such as "BinaryProductData_30001". It holds one
// row, or a count and that many rows, or a count and that many second keys, each with its row.
class BinaryRows {
 public:
  BinaryRows(const RowType& type, int key);
  BinaryRows(const BinaryRows&) = delete;
  BinaryRows& operator=(const BinaryRows&) = delete;

  // These fail without a word when there is no asset. When its data ends too early, that is logged.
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

template <class Row>
std::optional<Row> LoadDataFromSeperateObject(int key_value) {
  return BinaryRows(RowTypeOf<Row>(), key_value).ReadRow<Row>();
}

template <class Row>
std::vector<Row> LoadDataListFromSeperateObject(int key_value) {
  BinaryRows asset(RowTypeOf<Row>(), key_value);
  std::vector<Row> rows;
  for (int left = asset.ReadInt().value_or(0); left > 0; --left) {
    std::optional<Row> row = asset.ReadRow<Row>();
    if (!row) break;
    rows.push_back(std::move(*row));
  }
  return rows;
}

template <class Row>
KeyedTable<Row> LoadDataDBFromSeperateObject(int key_value) {
  BinaryRows asset(RowTypeOf<Row>(), key_value);
  KeyedTable<Row> rows;
  for (int left = asset.ReadInt().value_or(0); left > 0; --left) {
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

// Writes the tables of a bank into the binary files of content/. Those that are looked for on demand get a file for
// each key; the others, and the shared keys of some, get one file for the table.
void WriteBinaryTables(LocalData& bank);
