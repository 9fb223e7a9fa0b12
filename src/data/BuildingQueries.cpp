#include <algorithm>

#include "data/Indexes.h"
#include "platform/base/Log.h"

namespace {

constexpr int HomeProtoID = 91;       // ID of the home building, and its key in BuildingGradeGrowthDB
constexpr int UnreachableGrade = 51;  // returned as the tribe grade if a home grade is not in the table

}  // namespace

LocalData::Rows<TribeBuildingCountGrowthData> LocalData::GetBuildingCountsByHomeGrade(int home_grade) const {
  Rows<TribeBuildingCountGrowthData> counts;
  for (const auto& [building, rows] : TribeBuildingCountGrowthDB) {
    for (const TribeBuildingCountGrowthData& row : rows) {
      if (row.HomeGrade == home_grade) counts.push_back(&row);
    }
  }
  return counts;
}

const std::vector<TribeBuildingCountGrowthData>& LocalData::GetBuildingCountsByBuildingID(int proto_id) const {
  static const std::vector<TribeBuildingCountGrowthData> none;
  const auto* rows = TribeBuildingCountGrowthDB.Find(proto_id);
  return rows ? *rows : none;
}

int LocalData::GetMaxBuildingCount(int home_grade, int building_id) const {
  int count = 0;
  for (const TribeBuildingCountGrowthData& row : GetBuildingCountsByBuildingID(building_id)) {
    if (row.HomeGrade == home_grade) return row.BuildingCount;
    if (row.HomeGrade < home_grade) count = std::max(count, row.BuildingCount);
  }
  return count;
}

int LocalData::GetTribeGradeByHomeGrade(int home_grade) const {
  if (home_grade < 2) return home_grade;
  const Map<BuildingGradeGrowthData>* grades = BuildingGradeGrowthDB.Find(HomeProtoID);
  const BuildingGradeGrowthData* grade = grades ? grades->Find(home_grade) : nullptr;
  return grade ? grade->HomeGrade : UnreachableGrade;
}

const MakeupData* LocalData::FindMakeupByWarriorID(int warrior_id) const {
  for (const auto& [id, makeup] : MakeupDB) {
    if (makeup.WarriorID == warrior_id) return &makeup;
  }
  return nullptr;
}

const LocalData::Rows<MakeupData>& LocalData::GetMakeupListByType(MakeupType mtype) {
  return IndexBy(m_indexes->MakeupsByType, MakeupDB, &MakeupData::Type).FindOrAdd(mtype);
}

// Returns the check-in rewards for each day of a month. Months without rows of their own use the general ones.
LocalData::Rows<CheckInData> LocalData::GetCheckInListByMonth(int month) const {
  Rows<CheckInData> of_month;
  Rows<CheckInData> of_any_month;
  for (const CheckInData& row : CheckInDB) {
    if (row.Month == month) of_month.push_back(&row);
    if (row.Month == 0) of_any_month.push_back(&row);
  }
  return of_month.empty() ? of_any_month : of_month;
}

// Finds an offer of the store by the code that identifies it at the payment service. The first call builds the index.
const GoodsData* LocalData::GetGoodsDataByCode(std::string_view code) {
  auto& index = m_indexes->GoodsByCode;
  if (!index) {
    index.emplace();
    for (const auto& [type, goods] : GoodsDB) {
      for (const GoodsData& row : goods) {
        if (!row.Code.empty()) index->emplace(row.Code, &row);
      }
    }
  }
  const auto found = index->find(code);
  return found == index->end() ? nullptr : found->second;
}

// Finds the first offer of the store with this price. The first call builds the index, and logs offers that cannot be
// found because an earlier one has the same price.
const GoodsData* LocalData::GetGoodsDataByPrice(int price) {
  auto& index = m_indexes->GoodsByPrice;
  if (!index) {
    index.emplace();
    for (const auto& [type, goods] : GoodsDB) {
      for (const GoodsData& row : goods) {
        if (!index->Add(row.Price, &row)) {
          Log::Write(LogLevel::Log, "Error: Already Has Same Price! GoodsID=" + std::to_string(row.ID));
        }
      }
    }
  }
  const GoodsData* const* found = index->Find(price);
  return found ? *found : nullptr;
}
