#pragma once

#include <memory>
#include <string>
#include <vector>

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
    const std::vector<Element>& elements = Open(RowTypeOf<Row>(), info, ShowElement::No);
    table = std::vector<Row>(elements.size());
    for (std::size_t i = 0; i < elements.size(); ++i) Fill(table[i], elements[i]);
  }

  template <class Row>
  void Load(LocalData::Map<Row>& table, const TableInfo& info) {
    for (const Element& element : Open(RowTypeOf<Row>(), info, ShowElement::Yes)) {
      if (Row* row = table.Add(element.Key)) {
        Fill(*row, element);
      } else {
        LogRepeatedKey(info, element);
      }
    }
  }

  template <class Row>
  void Load(LocalData::Groups<Row>& table, const TableInfo& info) {
    KeyedTable<std::vector<Element>> groups;
    for (const Element& element : Open(RowTypeOf<Row>(), info, ShowElement::No)) {
      groups.FindOrAdd(element.Key).push_back(element);
    }
    for (const auto& [key, elements] : groups) {
      std::vector<Row>& rows = *table.Add(key, std::vector<Row>(elements.size()));
      for (std::size_t i = 0; i < rows.size(); ++i) Fill(rows[i], elements[i]);
    }
  }

  template <class Row>
  void Load(LocalData::MapOfMaps<Row>& table, const TableInfo& info) {
    for (const Element& element : Open(RowTypeOf<Row>(), info, ShowElement::Yes)) {
      if (Row* row = table.FindOrAdd(element.Key).Add(element.SecondKey)) {
        Fill(*row, element);
      } else {
        LogRepeatedKey(info, element);
      }
    }
  }

 private:
  struct Element {
    int Key = 0;
    int SecondKey = 0;
    XmlElement Xml;
  };
  enum class ShowElement { No, Yes };  // in the line about a bad key

  // The rows of the file whose keys are there and are whole numbers.
  const std::vector<Element>& Open(const RowType& type, const TableInfo& info, ShowElement show);
  template <class Row>
  void Fill(Row& row, const Element& element) const {
    m_type->FillFromXml(&row, element.Xml, m_generate_bin);
  }
  void LogRepeatedKey(const TableInfo& info, const Element& element) const;

  std::string m_folder;
  bool m_generate_bin;
  const RowType* m_type = nullptr;  // of the table being read
  std::unique_ptr<XmlDocument> m_document;
  std::vector<Element> m_elements;
};
