#pragma once

#include <optional>
#include <string>

#include "data/LocalData.h"
#include "data/RowType.h"
#include "data/Tables.h"

// Fills tables from their XML files:
//
//   <Root><Datas> <Data ID="1" Name="..."/> <Data ID="2" .../> </Datas></Root>
//
// Whatever is wrong with a file, a row or a value is logged and left out; the rest loads.
class TableLoader {
 public:
  // From the files that ship with the game, or from a folder when there is one. Tables that go into binary files next
  // get a second line for each bad value.
  TableLoader(std::string folder, bool generate_bin) : m_folder(std::move(folder)), m_generate_bin(generate_bin) {}

  template <class Row>
  void Load(LocalData::List<Row>& table, const TableInfo& info) {
    Open(RowTypeOf<Row>(), info, KeyError::Short);
    while (NextRow()) Fill(&table.emplace_back());
    table.shrink_to_fit();
  }

  template <class Row>
  void Load(LocalData::Map<Row>& table, const TableInfo& info) {
    Open(RowTypeOf<Row>(), info, KeyError::WithElement);
    while (NextRow()) Fill(table.Add(m_key));
  }

  template <class Row>
  void Load(LocalData::Groups<Row>& table, const TableInfo& info) {
    Open(RowTypeOf<Row>(), info, KeyError::Short);
    while (NextRow()) Fill(&table.FindOrAdd(m_key).emplace_back());
    for (auto& [key, rows] : table) rows.shrink_to_fit();
  }

  template <class Row>
  void Load(LocalData::MapOfMaps<Row>& table, const TableInfo& info) {
    Open(RowTypeOf<Row>(), info, KeyError::WithElement);
    while (NextRow()) Fill(table.FindOrAdd(m_key).Add(m_second_key));
  }

 private:
  enum class KeyError { Short, WithElement };

  void Open(const RowType& type, const TableInfo& info, KeyError key_error);
  bool NextRow();        // whose keys are there and are whole numbers
  void Fill(void* row);  // from the current row; null when its key is taken

  std::string m_folder;
  bool m_generate_bin;

  // The table being read.
  const RowType* m_type = nullptr;
  TableInfo m_info;
  KeyError m_key_error = KeyError::Short;
  std::optional<XmlDocument> m_document;
  XmlElement m_row, m_next;
  int m_key = 0;
  int m_second_key = 0;
};
