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
  if (!inst.Permanent) inst.ClearTribeDatas();  // also removes its buildings and avatars
  return BaseInfo::RemoveInst(inst, delete_db);
}

namespace {

// Returns a random number from five to ten times `amount`. The same seed always gives the same number.
int FiveToTenTimes(int amount, std::int64_t seed) {
  return Random(seed).Next(MultiplySaturating(5, amount), MultiplySaturating(10, amount));
}

// Adds the money and the wood with which a new tribe begins. Only the server stores them.
void GrantFirstResources(TribeInst& tribe, const TribeData& row) {
  int money = row.Money;
  int woods = row.Woods;
  if (tribe.IsFakeTribe()) {
    money = FiveToTenTimes(money, /*seed=*/tribe.ID);
    // With another seed, so that the amount of wood does not depend on the amount of money.
    woods = FiveToTenTimes(woods, /*seed=*/std::int64_t{2} * tribe.ID);
  }
  tribe.AddMoney(money, DiamondEventType::InitialTribe);
  tribe.AddWoods(woods, DiamondEventType::InitialTribe);
}

}  // namespace

// Creates a tribe, with its buildings and its first resources. `parent_id` is the tribe to which it belongs, and
// `master_id` the kind of its chief; 0 means none. `permanent` is false for a tribe that is needed for one battle only.
TribeInst* TribeInfo::GenerateTribeInst(int account_id, int proto_id, int home_grade, const std::string& name,
                                        int parent_id, int master_id, bool permanent) {
  constexpr int MaxNameLength = 12;
  constexpr int FirstPower = 500;
  TribeInst* tribe = CreateNew(proto_id, /*tribe_inst_id=*/0);
  tribe->TribeInstID = tribe->ID;  // in the record of a tribe, both ids are the same
  tribe->AccountID = account_id;
  tribe->ParentID = parent_id;
  tribe->Permanent = permanent;
  const bool is_typed_by_player = account_id > 0 && permanent && !tribe->IsFakeTribe();
  tribe->Name = is_typed_by_player ? CommonManager::CheckStringValidate(name, MaxNameLength) : name;
  tribe->CreateTimeOA = tribe->LastLoginTimeOA = tribe->LastOnlineRewardTimeOA = tribe->LastUpdatePowerTimeOA =
      CommonManager::CurDateTimeOA();
  tribe->TotalLoginDaysCount = 1;
  tribe->IsOnline = true;
  const bool can_gain_power = tribe->CurGradeExpData() != nullptr;
  if (can_gain_power) tribe->Power = FirstPower;
  tribe->Grade = home_grade;
  tribe->UpdateToDB();
  UpdateInst(*tribe);  // adds the tribe to the collection: from now on, GetInst finds it by its id

  if (master_id > 0) {
    const AvatarInst* chief = AvatarInfo::GenerateAvatarInst(master_id, tribe->ID, home_grade, /*aname=*/"",
                                                             /*permanent=*/true, /*auto_push=*/false);
    if (chief) tribe->MasterInstID = chief->ID;
  }
  if (const TribeData* row = tribe->MyData()) {
    if (tribe->Name.empty()) tribe->Name = row->Name;
    InitialTribeBuildings(*tribe, home_grade, /*auto_upgrade=*/tribe->IsFakeTribe() || !permanent);
    GrantFirstResources(*tribe, *row);
  }
  tribe->UpdateToDB();
  return tribe;
}

namespace {

// Returns the highest grade that a building can have in a tribe of the grade `home_grade`, but at least `home_grade`.
int TargetGradeOf(const BuildingData& row, int home_grade) {
  int target = home_grade;
  if (row.MyType() == BuildingType::Home) return target;
  for (const auto& [grade, growth] : DataBank().GetBuildingGradeGrowthDataDB(row.GradeGrowthID)) {
    if (growth.HomeGrade <= home_grade) target = std::max(target, growth.CurGrade);
  }
  return target;
}

// Sets which warriors a building sends into battle, how many and how fast, as the table row `layout` says.
void SetWarriors(BuildingInst& building, const TribeInst& tribe, const TribeBuildingData& layout) {
  if (layout.WarriorID <= 0 || !DataBank().AvatarDB.Find(layout.WarriorID)) return;
  building.WarriorID = layout.WarriorID;
  building.ProduceCount = layout.TotalCount;
  building.WarriorLiveCount = layout.LiveCount;
  building.WarriorDelayTime = layout.DelayTime;
  building.WarriorSpawnInterval = layout.SpawnInterval;
  AvatarInst* chief = tribe.MasterAvatarInst();
  const bool sends_chief = chief && chief->ProtoID == layout.WarriorID;
  if (sends_chief) chief->SetCurBuilding(building.ID);
  building.UpdateToDB();
}

// Raises a new building to a grade immediately. Performs only the last upgrade, because the grade may come from a
// server and could need a huge number of upgrades.
void UpgradeTo(int grade, BuildingInst& building) {
  if (building.Grade >= grade) return;
  building.Grade = grade - 1;
  building.Upgrade(/*skip_proc=*/true);
}

// Whether the tribe's grade is too low for a building. In tribes that exist for one battle only, no building is locked.
bool IsLocked(const BuildingData& row, const TribeInst& tribe, int home_grade) {
  return row.MyType() != BuildingType::Home && tribe.Permanent && home_grade < row.HomeGrade;
}

}  // namespace

// Adds the buildings that the table lists for this kind of tribe, except those that the village already has.
void TribeInfo::InitialTribeBuildings(TribeInst& tribe_inst, int home_grade, bool auto_upgrade) {
  // How many buildings of each kind (ProtoID) the village already has. They are not added again.
  std::map<int, int> buildings_to_skip;
  int last_position = -1;
  for (const BuildingInst* building : tribe_inst.BuildingInstList()) {
    ++buildings_to_skip[building->ProtoID];
    last_position = std::max(last_position, building->Position);
  }
  const bool is_new_village = last_position < 0;
  int row_index = -1;
  for (const TribeBuildingData& layout : DataBank().GetTribeBuildingDataList(tribe_inst.ProtoID)) {
    ++row_index;
    if (layout.BuildingID <= 0) continue;
    const BuildingData* row = DataBank().GetBuildingData(layout.BuildingID);
    if (!row) {
      CommonManager::DebugLog("TribeBuildingDB Can't Find BuildingID = " + std::to_string(layout.BuildingID));
      continue;
    }
    const bool is_locked = IsLocked(*row, tribe_inst, home_grade);
    const BuildingInstState state = is_locked ? BuildingInstState::Locked : BuildingInstState::Idle;
    for (int copy = 0; copy < std::max(layout.CopyCount, 1); ++copy) {
      int& left_to_skip = buildings_to_skip[row->ID];
      if (left_to_skip > 0) {  // the village already has this building
        --left_to_skip;
        continue;
      }
      // In a new village, the position of a building is the index of its table row. In an existing village, this
      // position may be taken, so new buildings are placed behind all others.
      if (!is_new_village) ++last_position;
      const int position = is_new_village ? row_index : last_position;
      BuildingInst* building =
          BuildingInfo::PlaceBuildingInst(tribe_inst.ID, row->ID, position, /*grade=*/1, state, tribe_inst.Permanent);
      if (!building) break;
      if (auto_upgrade && !is_locked) UpgradeTo(TargetGradeOf(*row, home_grade), *building);
      SetWarriors(*building, tribe_inst, layout);
    }
  }
}

// Returns the experience that a tribe gets for an action, such as upgrading a building from grade `count` to the next.
int TribeInfo::GetTribeExpByEventType(TribeExpEvent tevent, int count) {
  const TribeExpEventData* row = DataBank().TribeExpEventDB.Find(tevent);
  if (!row) return 0;
  const CommonData& common = CommonManager::MyCommonData();
  double growth = 0;
  switch (tevent) {
    case TribeExpEvent::UpgradeBuilding:
      growth = common.UpgradeBuildingExpRate;
      break;
    case TribeExpEvent::UpgradeWarrior:
      growth = common.UpgradeWarriorExpRate;
      break;
    case TribeExpEvent::Task:
      growth = common.TaskTribeExpRate;
      break;
    default:
      return row->Exp;
  }
  const int tens = FloorToInt(std::pow(growth, count - 1) * row->Exp / 10);
  return MultiplySaturating(tens, 10);  // rounded down to a multiple of ten
}
