#include "model/tribe/TribeInfo.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "platform/base/Number.h"
#include "platform/base/Random.h"

bool TribeInfo::UpdateInst(TribeInst& inst) {
  if (!BaseInfo::UpdateInst(inst)) return false;
  if (inst.LastLoginTime() > inst.LastOfflineTime()) inst.LastOfflineTimeOA = CommonManager::CurDateTimeOA();
  inst.RemindAvatarCount = 0;
  inst.RemindDefenseCount = 0;
  return true;
}

bool TribeInfo::RemoveInst(TribeInst& inst, bool delete_db) {
  if (!inst.Permanent) inst.ClearTribeDatas();  // nobody else removes the records of an opponent after the battle
  return BaseInfo::RemoveInst(inst, delete_db);
}

namespace {

// Gives a new tribe its first money and wood. Rivals that the computer plays get five to ten times as much.
void GrantStart(TribeInst& tribe, const TribeData& row) {
  int money = row.Money;
  int woods = row.Woods;
  if (tribe.IsFakeTribe()) {
    // The amounts depend on the tribe's id, which is the seed.
    money = Random(tribe.ID).Next(MultiplySaturating(5, money), MultiplySaturating(10, money));
    woods = Random(2LL * tribe.ID).Next(MultiplySaturating(5, woods), MultiplySaturating(10, woods));
  }
  tribe.AddMoney(money, DiamondEventType::InitialTribe);
  tribe.AddWoods(woods, DiamondEventType::InitialTribe);
}

}  // namespace

// Creates a tribe that no server has sent, with its chief, its buildings and its first resources.
TribeInst* TribeInfo::GenerateTribeInst(int account_id, int proto_id, int home_grade, const std::string& name,
                                        int parent_id, int master_id, bool permanent) {
  TribeInst* tribe = CreateNew(proto_id, 0);
  tribe->TribeInstID = tribe->ID;  // a tribe is its own tribe
  tribe->AccountID = account_id;
  tribe->ParentID = parent_id;
  tribe->Permanent = permanent;
  const bool is_typed_by_player = account_id > 0 && permanent && !tribe->IsFakeTribe();
  tribe->Name = is_typed_by_player ? CommonManager::CheckStringValidate(name, 12) : name;
  tribe->CreateTimeOA = tribe->LastLoginTimeOA = tribe->LastOnlineRewardTimeOA = tribe->LastUpdatePowerTimeOA =
      CommonManager::CurDateTimeOA();
  tribe->TotalLoginDaysCount = 1;
  tribe->IsOnline = true;
  if (tribe->CurGradeExpData()) tribe->Power = 500;
  tribe->Grade = home_grade;
  tribe->UpdateToDB();
  UpdateInst(*tribe);

  if (master_id > 0) {
    const AvatarInst* chief = AvatarInfo::GenerateAvatarInst(master_id, tribe->ID, home_grade, /*aname=*/"",
                                                             /*permanent=*/true, /*auto_push=*/false);
    if (chief) tribe->MasterInstID = chief->ID;
  }
  if (const TribeData* row = tribe->MyData()) {
    if (tribe->Name.empty()) tribe->Name = row->Name;
    InitialTribeBuildings(*tribe, home_grade, /*auto_upgrade=*/tribe->IsFakeTribe() || !permanent);
    GrantStart(*tribe, *row);
  }
  tribe->UpdateToDB();
  return tribe;
}

namespace {

// Returns the grade of a building in a village with that home grade: the highest to which it can be upgraded there, but
// at least the home grade.
int TargetGradeOf(const BuildingData& row, int home_grade) {
  int target = home_grade;
  if (row.MyType() == BuildingType::Home) return target;
  for (const auto& [grade, growth] : DataBank().GetBuildingGradeGrowthDataDB(row.GradeGrowthID)) {
    if (growth.HomeGrade <= home_grade) target = std::max(target, growth.CurGrade);
  }
  return target;
}

// Sets which warriors a building sends into battle, how many and how fast. If the warriors are of the same kind as the
// chief, the chief is assigned to that building, too.
void SetSpawn(BuildingInst& building, const TribeInst& tribe, const TribeBuildingData& layout) {
  if (layout.WarriorID <= 0 || !DataBank().AvatarDB.Find(layout.WarriorID)) return;
  building.WarriorID = layout.WarriorID;
  building.ProduceCount = layout.TotalCount;
  building.WarriorLiveCount = layout.LiveCount;
  building.WarriorDelayTime = layout.DelayTime;
  building.WarriorSpawnInterval = layout.SpawnInterval;
  AvatarInst* chief = tribe.MasterAvatarInst();
  if (chief && chief->ProtoID == layout.WarriorID) chief->SetCurBuilding(building.ID);
  building.UpdateToDB();
}

}  // namespace

// Builds the village that the table describes for this kind of tribe, without the buildings that it already has.
// In a permanent tribe, buildings that need a higher grade are locked. With `auto_upgrade`, all others get the highest
// grade that the home allows.
void TribeInfo::InitialTribeBuildings(TribeInst& tribe_inst, int home_grade, bool auto_upgrade) {
  std::map<int, int> existing;  // how many buildings the tribe already has, by table row
  int last_position = -1;
  for (const BuildingInst* each : tribe_inst.BuildingInstList()) {
    ++existing[each->ProtoID];
    last_position = std::max(last_position, each->Position);
  }
  const bool is_new_village = last_position < 0;
  int position_in_table = -1;
  for (const TribeBuildingData& layout : DataBank().GetTribeBuildingDataList(tribe_inst.ProtoID)) {
    ++position_in_table;
    if (layout.BuildingID <= 0) continue;
    const BuildingData* row = DataBank().GetBuildingData(layout.BuildingID);
    if (!row) {
      CommonManager::DebugLog("TribeBuildingDB Can't Find BuildingID = " + std::to_string(layout.BuildingID));
      continue;
    }
    const bool is_locked = row->MyType() != BuildingType::Home && tribe_inst.Permanent && home_grade < row->HomeGrade;
    for (int copy = 0; copy < std::max(layout.CopyCount, 1); ++copy) {
      if (existing[row->ID]-- > 0) continue;  // the tribe already has this building
      // In an old village the player may have moved buildings, so new ones are placed behind the last.
      const int position = is_new_village ? position_in_table : ++last_position;
      BuildingInst* building = BuildingInfo::PlaceBuildingInst(
          tribe_inst.ID, row->ID, position, 1, is_locked ? BuildingInstState::Locked : BuildingInstState::Idle,
          tribe_inst.Permanent);
      if (!building) break;
      const int target = !is_locked && auto_upgrade ? TargetGradeOf(*row, home_grade) : 1;
      if (building->Grade < target) {
        // Skips all upgrades except the last. Their number comes from the server and could be huge.
        building->Grade = target - 1;
        building->Upgrade(/*skip_proc=*/true);
      }
      SetSpawn(*building, tribe_inst, layout);
    }
  }
}

// The experience that the tribe gets for an action. For upgrades and tasks, `count` is the grade: the experience grows
// with it, and is rounded down to tens.
int TribeInfo::GetTribeExpByEventType(TribeExpEvent tevent, int count) {
  const TribeExpEventData* row = DataBank().TribeExpEventDB.Find(tevent);
  if (!row) return 0;
  const CommonData& common = CommonManager::MyCommonData();
  double rate = 0;
  switch (tevent) {
    case TribeExpEvent::UpgradeBuilding:
      rate = common.UpgradeBuildingExpRate;
      break;
    case TribeExpEvent::UpgradeWarrior:
      rate = common.UpgradeWarriorExpRate;
      break;
    case TribeExpEvent::Task:
      rate = common.TaskTribeExpRate;
      break;
    default:
      return row->Exp;
  }
  return MultiplySaturating(FloorToInt(std::pow(rate, count - 1) * row->Exp / 10), 10);
}
