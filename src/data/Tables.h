#pragma once

#include <string_view>

#include "data/LocalData.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/EquipRows.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/SkillRows.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"

struct TableInfo {
  // Name of the XML attribute that contains the key of a row. The row's struct may have no field for this attribute.
  std::string_view Key;
  std::string_view SecondKey;  // only for a MapOfMaps: name of the XML attribute that contains the second key
  bool OnDemand = false;       // if a key is missing, its rows are loaded from a binary file, if there is one
  int MaxSharedKey = 0;        // with OnDemand, rows up to this key share one binary file
};

// Calls visit(table, info) for each table that has a file, in the order of loading.
template <class Visitor>
void ForEachTable(LocalData& bank, Visitor&& visit) {
  constexpr bool on_demand = true;
  visit(bank.CommonDB, TableInfo{"ID"});
  visit(bank.AutoDevelopDB, TableInfo{"ID"});
  visit(bank.TribePopGrowthList, TableInfo{"ID"});
  visit(bank.DiamondByTimeDB, TableInfo{"ID"});
  visit(bank.RewardsByRankDB, TableInfo{"ID"});
  visit(bank.MissionList, TableInfo{"ID"});
  visit(bank.PowerDB, TableInfo{"BuyTime"});
  visit(bank.VIPDB, TableInfo{"ID"});
  visit(bank.CheckInDB, TableInfo{"ID"});
  visit(bank.OnlineRewardDB, TableInfo{"ID"});
  visit(bank.OrderDB, TableInfo{"AvatarID"});
  visit(bank.OrderMAXDB, TableInfo{"AvatarID"});
  visit(bank.SkillGradeExpDB, TableInfo{"GradeExpID", "NextGrade", on_demand});
  visit(bank.BuildingGradeGrowthDB, TableInfo{"ID", "CurGrade", on_demand});
  visit(bank.GroupDB, TableInfo{"Type"});
  visit(bank.RoleAttribExchangeDB, TableInfo{"AttribType"});
  visit(bank.ActivityDB, TableInfo{"ID"});
  visit(bank.ActivityByType, TableInfo{"Type"});
  visit(bank.TribeExpEventDB, TableInfo{"Type"});
  visit(bank.MakeupDB, TableInfo{"ID"});
  visit(bank.AvatarDB, TableInfo{"ID"});
  visit(bank.HorseDB, TableInfo{"ID"});
  visit(bank.AvatarLevelDB, TableInfo{"ID"});
  visit(bank.RoleGradeGrowthDB, TableInfo{"GradeGrowthID"});
  visit(bank.SkillGradeGrowthDB, TableInfo{"GradeGrowthID"});
  visit(bank.HorseGradeGrowthDB, TableInfo{"GradeGrowthID"});
  visit(bank.TaskDB, TableInfo{"ID"});
  visit(bank.IslandTributeDB, TableInfo{"Grade"});
  visit(bank.GiftcardDB, TableInfo{"ID"});
  visit(bank.BuildingDB, TableInfo{"ID", "", on_demand, 1200});
  visit(bank.BuffGradeGrowthDB, TableInfo{"ID", "", on_demand});
  visit(bank.EquipGradeGrowthDB, TableInfo{"GradeGrowthID", "", on_demand});
  visit(bank.EquipEvolutionDB, TableInfo{"ID", "", on_demand});
  visit(bank.TribeGradeExpDB, TableInfo{"NextGrade", "", on_demand});
  visit(bank.ProductDB, TableInfo{"ID", "", on_demand, 30000});
  visit(bank.EquipDB, TableInfo{"ID", "", on_demand});
  visit(bank.SkillDB, TableInfo{"ID", "", on_demand, 300});
  visit(bank.BuffDB, TableInfo{"ID", "", on_demand});
  visit(bank.TribeDB, TableInfo{"ID", "", on_demand});
  visit(bank.ActRewardDataDB, TableInfo{"ID"});
  visit(bank.GoodsDB, TableInfo{"Type"});
  visit(bank.SkillEvolutionDB, TableInfo{"SkillID"});
  visit(bank.TribeBuildingCountGrowthDB, TableInfo{"ID"});
  visit(bank.SceneDB, TableInfo{"ID"});
  visit(bank.PromotionDB, TableInfo{"Type"});
  visit(bank.EquipGradeExpDB, TableInfo{"GradeExpID", "", on_demand});
  visit(bank.RoleStarGrowthDB, TableInfo{"ID", "", on_demand});
  visit(bank.RoleGradeExpDB, TableInfo{"GradeExpID", "", on_demand});
  visit(bank.RoleEvolutionDB, TableInfo{"ID", "", on_demand});
  visit(bank.TribeBuildingDB, TableInfo{"TribeID", "", on_demand});
  visit(bank.DialogDB, TableInfo{"DialogID", "", on_demand});
  visit(bank.DropGroupDB, TableInfo{"ID"});
  visit(bank.CallingStageDropDB, TableInfo{"CallingType"});
  visit(bank.StoreGroupDB, TableInfo{"StoreGroupID"});
  visit(bank.StoreDB, TableInfo{"StoreType"});
}
