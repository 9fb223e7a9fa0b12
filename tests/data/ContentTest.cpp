#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>

#include "data/LocalDataManager.h"
#include "data/RowType.h"
#include "data/Tables.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/base/xml/Xml.h"
#include "platform/storage/Resources.h"

// The tables that ship with the game.

namespace {

TEST(Content, LoadsWithoutErrors) {
  std::vector<std::string> errors;
  Log::Watch([&](LogLevel, const std::string& line) {
    if (!line.ends_with("LocalData Load")) errors.push_back(line);
  });
  LocalDataManager::Instance().LoadData();
  Log::Watch(nullptr);
  EXPECT_THAT(errors, testing::IsEmpty());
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

// Lets a test check every row of all tables as it is in the XML files, before the game reads it. `visit` gets the type
// of the row, the information about its table, and its XML element. If a check fails, the message names the row's line.
void ForEachRow(LocalData& bank, const std::function<void(const RowType&, const TableInfo&, XmlElement)>& visit) {
  ForEachTable(bank, [&](const auto& table, const TableInfo& info) {
    const RowType& type = TypeOf(table);
    const std::string file_name = "Bundles/XmlDB/Local" + std::string(type.Name());
    const XmlDocument document(Resources::Text(file_name).value_or(""));
    for (XmlElement row = document.Root().FirstChild("Datas").FirstChild(); row; row = row.Next()) {
      SCOPED_TRACE(testing::Message() << type.Name() << ", line " << row.Line());
      visit(type, info, row);
    }
  });
}

// The loader ignores attributes that it does not know, so nobody would notice misspelt ones.
TEST(Content, HasNoUnknownAttributes) {
  LocalData bank;
  ForEachRow(bank, [](const RowType& type, const TableInfo& info, XmlElement row) {
    EXPECT_EQ(row.Tag(), "Data");
    EXPECT_TRUE(row.Attribute(info.Key));
    row.ForEachAttribute(
        [&](std::string_view name, std::string_view) { EXPECT_TRUE(type.Find(name) || name == info.Key) << name; });
  });
}

// The game ignores ids of rows that do not exist. So with a wrong id, a skill, a reward or an enemy would be missing.
TEST(Content, ContainsOnlyIdsOfExistingRows) {
  LocalData& bank = LocalDataManager::Instance().LoadData();
  using Exists = std::function<bool(int)>;
  const auto in = [](const auto& table) -> Exists { return [&table](int id) { return table.Find(id) != nullptr; }; };
  const Exists product = in(bank.ProductDB), avatar = in(bank.AvatarDB), dialog = in(bank.DialogDB);

  // The tables to which the ids in each column belong. Numbers at the end of the column's name are left out. If columns
  // with the same name belong to different tables, the key begins with the type of the row, as in "TaskData.ParentID".
  const std::map<std::string, Exists> targets = {
      {"ResourceID", product},
      {"ProductID", product},
      {"MoneyID", product},
      {"TheID", product},
      {"AvatarID", avatar},
      {"WarriorID", avatar},
      {"WorkerID", avatar},
      {"MasterID", avatar},
      {"ChildAvatarID", avatar},
      {"ProtoID", avatar},
      {"RoleID", avatar},
      {"DialogID", dialog},
      {"OpenDialogID", dialog},
      {"WinDialogID", dialog},
      {"FinishDialogID", dialog},
      {"SkillID", in(bank.SkillDB)},
      {"Buff", in(bank.BuffDB)},
      {"EquipID", in(bank.EquipDB)},
      {"NextEquipID", in(bank.EquipDB)},
      {"BuildingID", in(bank.BuildingDB)},
      {"MineBuildingID", in(bank.BuildingDB)},
      {"TribeID", in(bank.TribeDB)},
      {"TaskID", in(bank.TaskDB)},
      {"SceneID", in(bank.SceneDB)},
      {"EvolutionID", in(bank.RoleEvolutionDB)},
      {"StoreGroupID", in(bank.StoreGroupDB)},
      {"TaskData.ParentID", in(bank.TaskDB)},
      {"MissionData.ParentID", [&](int id) { return bank.GetMissionDataByID(id) != nullptr; }},
      {"AvatarData.GradeExpID", in(bank.RoleGradeExpDB)},
      {"AvatarData.GradeGrowthID", in(bank.RoleGradeGrowthDB)},
      {"RoleStarGrowthData.NextGradeGrowthID", in(bank.RoleGradeGrowthDB)},
      {"BuildingData.GradeGrowthID", in(bank.BuildingGradeGrowthDB)},
      {"SkillData.GradeExpID", in(bank.SkillGradeExpDB)},
      {"SkillData.GradeGrowthID", in(bank.SkillGradeGrowthDB)},
      {"EquipData.GradeExpID", in(bank.EquipGradeExpDB)},
      {"EquipData.GradeGrowthID", in(bank.EquipGradeGrowthDB)},
  };
  ForEachRow(bank, [&](const RowType& type, const TableInfo&, XmlElement row) {
    row.ForEachAttribute([&](std::string_view name, std::string_view value) {
      const std::string column(name.substr(0, name.find_last_not_of("0123456789") + 1));
      auto target = targets.find(std::string(type.Name()) + "." + column);
      if (target == targets.end()) target = targets.find(column);
      // In the row of a boss, a ResourceID without a ResourceNum is a type of food, not the id of a product. So it is
      // not checked here.
      if (column == "ResourceID" && !row.Attribute(ReplaceAll(std::string(name), "ID", "Num").c_str())) return;
      const int id = target == targets.end() ? 0 : std::atoi(std::string(value).c_str());
      EXPECT_TRUE(id <= 0 || target->second(id)) << name << " = " << id;
    });
  });
}

// Players can buy an avatar's grade with souls, or feed it the same souls until it has enough experience for the grade.
// Both must cost the same number of souls.
TEST(Content, AGradeCostsSoulsForItsExperience) {
  LocalData& bank = LocalDataManager::Instance().LoadData();
  for (const auto& [line, grades] : bank.RoleGradeExpDB) {
    for (const RoleGradeExpData& grade : grades) {
      if (grade.ResourceID1 == 0) continue;  // heroes need no souls, because their grade rises with that of the tribe
      const int point = bank.GetProductData(grade.ResourceID1)->Point;
      EXPECT_EQ(grade.ResourceNum1, (grade.NeedExp + point - 1) / point) << line << " " << grade.NextGrade;
    }
  }
}

}  // namespace
