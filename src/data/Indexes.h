#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "data/LocalData.h"
#include "data/Tables.h"

// Sorted and grouped lists of rows. Each is built when a function needs it for the first time. Rows that are loaded on
// demand later are not in them.
struct LocalData::Indexes {
  template <class Row>
  using ByKey = KeyedTable<Rows<Row>>;

  std::optional<ByKey<MakeupData>> MakeupsByType;
  std::optional<std::unordered_map<std::string_view, const GoodsData*>> GoodsByCode;
  std::optional<KeyedTable<const GoodsData*>> GoodsByPrice;
  std::optional<ByKey<ProductData>> ProductsByType;
  std::optional<std::map<int, LocalData::Rows<ProductData>>> ProductsByTribeGrade;
  ByKey<ProductData> DefaultProducts;
  int MinHammerGrade = 0;
  int MinFloatGrade = 0;

  std::optional<Rows<AvatarData>> Warriors;
  std::optional<Rows<AvatarData>> Bosses;
  std::optional<ByKey<SkillData>> SkillsByAvatar;
  std::optional<ByKey<SkillData>> SkillsByParent;
  std::optional<ByKey<TribeData>> TribesByType;

  std::optional<ByKey<TaskData>> TasksByType;
  std::optional<ByKey<TaskData>> TopTasksByType;
  std::optional<ByKey<TaskData>> TasksByChapter;
  std::optional<ByKey<TaskData>> TasksByParent;
  std::optional<Rows<TaskData>> MainTasks;
  std::optional<KeyedTable<std::vector<int>>> TasksByItem;
  std::optional<KeyedTable<MissionData*>> MissionsByID;
  std::optional<KeyedTable<std::vector<MissionData*>>> MissionsByType;
};

// Returns the rows of a table, grouped by the value of key_of(row). Builds the index if necessary.
template <class Row, class KeyOf>
KeyedTable<LocalData::Rows<Row>>& IndexBy(std::optional<KeyedTable<LocalData::Rows<Row>>>& index,
                                          const LocalData::Map<Row>& table, KeyOf&& key_of) {
  if (!index) {
    index.emplace();
    for (const auto& [id, row] : table) index->FindOrAdd(std::invoke(key_of, row)).push_back(&row);
  }
  return *index;
}
