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
// Rows without a valid key, which is usually the ID, are left out.
class TableLoader {
 public:
  // If `folder` is "", reads the files in content/Bundles/XmlDB/. With `generate_bin`, logs each invalid value twice:
  // for the XML file, and for the binary file that the caller will write.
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
  enum class KeyError { Short, WithElement };  // whether the message about an invalid key contains the XML element

  void Open(const RowType& type, const TableInfo& info, KeyError key_error);
  bool NextRow();  // goes to the next row with valid keys; false at the end of the table
  bool ReadKeys();
  void LogInvalidKey() const;
  void Fill(void* row);  // `row`: where to store the values; null if the key is already taken
  void LogKeyExists() const;

  std::string m_folder;
  bool m_generate_bin;

  // The table that is being read.
  const RowType* m_type = nullptr;
  TableInfo m_info;
  KeyError m_key_error = KeyError::Short;
  std::optional<XmlDocument> m_document;
  XmlElement m_row, m_next;
  int m_key = 0;
  int m_second_key = 0;
};
