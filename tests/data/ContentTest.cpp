#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "data/LocalDataManager.h"
#include "data/RowType.h"
#include "data/Tables.h"
#include "platform/base/Log.h"
#include "platform/storage/Resources.h"

// The tables that ship with the game.

namespace {

TEST(Content, LoadsWithoutAComplaint) {
  std::vector<std::string> complaints;
  Log::Watch([&](LogLevel, const std::string& line) {
    if (!line.ends_with("LocalData Load")) complaints.push_back(line);
  });
  LocalDataManager::Instance().LoadData();
  Log::Watch(nullptr);
  EXPECT_THAT(complaints, testing::IsEmpty());
}

template <class Row>
const RowType& TypeOf(const LocalData::List<Row>&) {
  return RowTypeOf<Row>();
}
template <class Row>
const RowType& TypeOf(const LocalData::Map<Row>&) {
  return RowTypeOf<Row>();
}
template <class Row>
const RowType& TypeOf(const LocalData::Groups<Row>&) {
  return RowTypeOf<Row>();
}
template <class Row>
const RowType& TypeOf(const LocalData::MapOfMaps<Row>&) {
  return RowTypeOf<Row>();
}

// The loader passes over an attribute that it does not know, so a misspelt one would go unnoticed.
TEST(Content, NamesOnlyFieldsThatExist) {
  LocalData bank;
  ForEachTable(bank, [](const auto& table, const TableInfo& info) {
    const RowType& type = TypeOf(table);
    const XmlDocument document(Resources::Text("Bundles/XmlDB/Local" + std::string(type.Name())).value_or(""));
    for (XmlElement row = document.Root().FirstChild("Datas").FirstChild(); row; row = row.Next()) {
      EXPECT_EQ(row.Tag(), "Data") << type.Name() << ", line " << row.Line();
      EXPECT_TRUE(row.Attribute(info.Key)) << type.Name() << ", line " << row.Line();
      row.ForEachAttribute([&](std::string_view name, std::string_view) {
        EXPECT_TRUE(type.Find(name) || name == info.Key) << type.Name() << ", " << name << ", line " << row.Line();
      });
    }
  });
}

}  // namespace
