#include <bit>

#include "data/RowType.h"
#include "data/Tables.h"

// Creates the descriptions of table rows (RowType). The templates below take long to compile, so only this file
// contains them.

namespace {

// Collects the fields that a row type lists with the macro FIELDS.
template <class Row>
struct ColumnList {
  template <class Owner, class Value>
  void operator()(std::string_view name, Value Owner::*member) {
    // If the row type inherits the field from a base class, this conversion adds the offset of the base class.
    Value Row::*member_of_row = member;
    // With GCC and Clang, a pointer to a data member contains the offset of the field in bytes.
    Columns.push_back({name, KindOf(static_cast<Value*>(nullptr)), std::bit_cast<std::size_t>(member_of_row)});
  }
  static Column::Kinds KindOf(int*) { return Column::Int; }
  static Column::Kinds KindOf(float*) { return Column::Float; }
  static Column::Kinds KindOf(bool*) { return Column::Bool; }
  static Column::Kinds KindOf(std::string*) { return Column::Text; }

  std::vector<Column> Columns;
};

template <class Row>
RowType Describe(std::string_view name) {
  ColumnList<Row> list;
  ForEachField<Row>(list);
  return RowType(name, std::move(list.Columns));
}

}  // namespace

#define ROW_TYPE(unused, Row)                        \
  template <>                                        \
  const RowType& RowTypeOf<Row>() {                  \
    static const RowType type = Describe<Row>(#Row); \
    return type;                                     \
  }

FOR_EACH(ROW_TYPE, , ActivityData, ActivityRewardData, AutoDevelopData, AvatarData, AvatarLevelData, BuffData,
         BuffGradeGrowthData, BuildingData, BuildingGradeGrowthData, CallingStageDropData, CheckInData, CommonData,
         DialogData, DiamondByTimeData, DropGroupData, EquipData, EquipEvolutionData, EquipGradeExpData,
         EquipGradeGrowthData, GiftcardData, GoodsData, GroupData, HorseData, HorseGradeGrowthData, IslandTributeData,
         MakeupData, MissionData, OnlineRewardData, OrderData, OrderMAXData, PowerData, ProductData, PromotionData,
         RewardsByRankData, RoleAttribExchangeData, RoleEvolutionData, RoleGradeExpData, RoleGradeGrowthData,
         RoleStarGrowthData, SceneData, SkillData, SkillEvolutionData, SkillGradeExpData, SkillGradeGrowthData,
         StoreData, StoreGroupData, TaskData, TribeBuildingCountGrowthData, TribeBuildingData, TribeData,
         TribeExpEventData, TribeGradeExpData, TribePopGradeGrowthData, VIPData)
