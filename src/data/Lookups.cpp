/*
 * Looks up rows of the static tables by key and, for many tables, fills gaps on demand. A getter
 * passes its table to GetOrLoad, which searches memory first, then tries a binary file and adds
 * what it read to the table. Because a lookup can change a table this way, the getters that use
 * GetOrLoad are not const. Lookups by two keys first fetch the group for the first key, then
 * search it for the second.
 */
#include "data/BinaryTables.h"
#include "data/LocalData.h"
#include "data/Tables.h"

// Functions of LocalData that find rows, most of them by one or two keys.

namespace {

// Finds the row with this key. If the table does not have it, looks for a binary file with this row.
template <class Row>
const Row* GetOrLoad(LocalData::Map<Row>& table, int key) {
  if (const Row* row = table.Find(key)) return row;
  // A miss is not remembered: if there is no file either, the table stays unchanged, and the next
  // call with this key tries to load again.
  std::optional<Row> row = LoadDataFromSeperateObject<Row>(key);
  return row ? table.Add(key, std::move(*row)) : nullptr;
}

// Finds all rows with this key, or loads them from their binary file.
template <class Row>
const LocalData::List<Row>& GetOrLoad(LocalData::Groups<Row>& table, int key) {
  const auto* rows = table.Find(key);
  // Unlike the overload for single rows, this stores whatever the loader returns, so later calls
  // with the same key find an entry and do not load again.
  return rows ? *rows : *table.Add(key, LoadDataListFromSeperateObject<Row>(key));
}

// Works like the overload for groups, but the rows under a key form a map, so callers can look up
// the second key directly instead of scanning a list.
template <class Row>
const LocalData::Map<Row>& GetOrLoad(LocalData::MapOfMaps<Row>& table, int key) {
  const auto* rows = table.Find(key);
  return rows ? *rows : *table.Add(key, LoadDataDBFromSeperateObject<Row>(key));
}

// Scans the rows in order and returns the first match, or null. The result points into `rows`, so
// the vector must outlive it; pass a list that a table owns, not a temporary one.
template <class Row>
const Row* FindBy(const std::vector<Row>& rows, int Row::*field, int value) {
  for (const Row& row : rows) {
    if (row.*field == value) return &row;
  }
  return nullptr;
}

}  // namespace

const ProductData* LocalData::GetProductData(int id) { return GetOrLoad(ProductDB, id); }
const BuildingData* LocalData::GetBuildingData(int id) { return GetOrLoad(BuildingDB, id); }
// Ids of 0 or less return null at once, without a search for a file.
const SkillData* LocalData::GetSkillData(int id) { return id > 0 ? GetOrLoad(SkillDB, id) : nullptr; }
const BuffData* LocalData::GetBuffData(int id) { return GetOrLoad(BuffDB, id); }
const EquipData* LocalData::GetEquipData(int id) { return GetOrLoad(EquipDB, id); }
const TribeData* LocalData::GetTribeData(int id) { return GetOrLoad(TribeDB, id); }
const TribeGradeExpData* LocalData::GetGradeExpData(int grade) { return GetOrLoad(TribeGradeExpDB, grade); }
const EquipGradeGrowthData* LocalData::GetEquipGradeGrowthData(int grade) {
  return GetOrLoad(EquipGradeGrowthDB, grade);
}
const BuffGradeGrowthData* LocalData::GetBuffGradeGrowthData(int grade) { return GetOrLoad(BuffGradeGrowthDB, grade); }
const EquipEvolutionData* LocalData::GetEquipEvolutionData(int grade) { return GetOrLoad(EquipEvolutionDB, grade); }
const LocalData::Map<BuildingGradeGrowthData>& LocalData::GetBuildingGradeGrowthDataDB(int gradegrowth_id) {
  return GetOrLoad(BuildingGradeGrowthDB, gradegrowth_id);
}
const LocalData::Map<SkillGradeExpData>& LocalData::GetSkillGradeExpDataDB(int id) {
  return GetOrLoad(SkillGradeExpDB, id);
}
const std::vector<TribeBuildingData>& LocalData::GetTribeBuildingDataList(int id) {
  return GetOrLoad(TribeBuildingDB, id);
}
const std::vector<DialogData>& LocalData::GetDialogDataList(int id) { return GetOrLoad(DialogDB, id); }
const std::vector<EquipGradeExpData>& LocalData::GetEquipGradeExpDataList(int id) {
  return GetOrLoad(EquipGradeExpDB, id);
}
const std::vector<RoleStarGrowthData>& LocalData::GetRoleStarGrowthDataList(int id) {
  return GetOrLoad(RoleStarGrowthDB, id);
}
const std::vector<RoleGradeExpData>& LocalData::GetRoleGradeExpDataList(int id) {
  return GetOrLoad(RoleGradeExpDB, id);
}
const std::vector<RoleEvolutionData>& LocalData::GetRoleEvolutionDataList(int id) {
  return GetOrLoad(RoleEvolutionDB, id);
}

const RoleEvolutionData* LocalData::GetRoleEvolutionData(int evo_id, int next_level) {
  // Without this check, GetOrLoad would add an entry to the table for an id that is not positive.
  if (evo_id <= 0) return nullptr;
  return FindBy(GetRoleEvolutionDataList(evo_id), &RoleEvolutionData::Level, next_level);
}

const RoleGradeExpData* LocalData::GetRoleGradeExp(int gradeexp_id, int next_grade) {
  if (gradeexp_id <= 0) return nullptr;
  return FindBy(GetRoleGradeExpDataList(gradeexp_id), &RoleGradeExpData::NextGrade, next_grade);
}

const RoleStarGrowthData* LocalData::GetRoleStarData(int proto_id, int next_star) {
  if (proto_id <= 0) return nullptr;
  return FindBy(GetRoleStarGrowthDataList(proto_id), &RoleStarGrowthData::Stars, next_star);
}

// Takes two steps: the skill names its group of rows, and next_grade picks the row. For a skill
// with GradeExpID 7 and next_grade 3, this is row 3 of group 7. Null if the skill, its group id or
// the row is missing.
const SkillGradeExpData* LocalData::GetSkillGradeExpData(int skill_id, int next_grade) {
  const SkillData* skill = GetSkillData(skill_id);
  return skill && skill->GradeExpID > 0 ? GetSkillGradeExpDataDB(skill->GradeExpID).Find(next_grade) : nullptr;
}

const SkillGradeGrowthData* LocalData::GetSkillGradeGrowthData(int skill_id) {
  const SkillData* skill = GetSkillData(skill_id);
  // Searches only the rows in memory; just the skill itself may come from a binary file.
  return skill && skill->GradeGrowthID > 0 ? SkillGradeGrowthDB.Find(skill->GradeGrowthID) : nullptr;
}

const SkillEvolutionData* LocalData::GetSkillEvolutionDataByNextClasses(int cur_skill_id, int next_classes) {
  const auto* rows = SkillEvolutionDB.Find(cur_skill_id);
  // Does not load missing rows, so an unknown skill gives a null list, which must be checked
  // before the scan.
  return rows ? FindBy(*rows, &SkillEvolutionData::NextClasses, next_classes) : nullptr;
}

const CommonData& LocalData::MyCommonData() const {
  // Static, because the function returns a reference that must stay valid after the call. Callers
  // thus get default values while the table is empty.
  static const CommonData defaults;
  return CommonDB.empty() ? defaults : CommonDB.front();
}

// Uses only the first row, as MyCommonData does, but returns null for an empty table, so callers
// must check the result.
const AutoDevelopData* LocalData::GetAutoDevelopData() const {
  return AutoDevelopDB.empty() ? nullptr : &AutoDevelopDB.front();
}

// Would return what an avatar says at a building, but there are no such texts yet.
std::vector<std::string> LocalData::GetWordsList(int /*avatar_id*/, int /*building_id*/) const { return {}; }
