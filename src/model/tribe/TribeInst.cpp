#include "model/tribe/TribeInst.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/FriendInst.h"
#include "model/social/GroupInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"

TribeInst::TribeInst() : LastGetDataTime(Clock::LocalNow()) {}

// Clears the tribe's pointers to other records. Some of these records also point to the tribe, and records that point
// to each other would never be deleted (see RefCounted).
void TribeInst::ReleaseRecords() {
  BaseInst::ReleaseRecords();
  m_home_building = nullptr;
  m_store_building = nullptr;
  IslandCombatInstList.clear();
  PKCombatInstList.clear();
  InfomationList.clear();
  ShareInstList.clear();
}

const TribeData* TribeInst::MyData() const { return DataBank().GetTribeData(ProtoID); }
const TribeGradeExpData* TribeInst::CurGradeExpData() const { return DataBank().GetGradeExpData(Grade); }
const TribeGradeExpData* TribeInst::NextGradeExpData() const { return NextGradeExpDataByGrade(Grade); }
const TribeGradeExpData* TribeInst::NextGradeExpDataByGrade(int grade) const {
  return DataBank().GetGradeExpData(AddSaturating(grade, 1));
}
const VIPData* TribeInst::MyVIPData() const { return DataBank().GetVIPData(VIP); }

int TribeInst::MaxWarriorGrade() const {
  const TribeGradeExpData* row = CurGradeExpData();
  return row ? row->MaxWarriorGrade : Grade;
}

bool TribeInst::IsFakeTribe() const { return AccountID == CommonManager::FakeAccountID; }
bool TribeInst::IsPlayerTribe() const { return ParentID == 0 && AccountID > 0 && !IsFakeTribe(); }
AvatarInst* TribeInst::MasterAvatarInst() const { return AvatarInfo::GetInst(MasterInstID); }
TribeInst* TribeInst::ParentTribeInst() const { return TribeInfo::GetInst(ParentID); }
GroupInst* TribeInst::MyGroupInst() const { return LookUpOwner<GroupInst>(GroupInstID); }

bool TribeInst::ChangeGroupInst(int group_inst_id) {
  if (group_inst_id == GroupInstID) return false;
  GroupInstID = group_inst_id;
  UpdateToDB();
  return true;
}

int TribeInst::GetMasterGrade() const {
  const AvatarInst* chief = MasterAvatarInst();
  return chief ? chief->Grade : Grade;
}

std::vector<AvatarInst*> TribeInst::RecruitedAvatars(AvatarType type) const {
  std::vector<AvatarInst*> avatars = AvatarInstList();
  std::erase_if(avatars, [type](const AvatarInst* each) { return !each->Permanent || each->MyType() != type; });
  return avatars;
}

std::vector<AvatarInst*> TribeInst::AvatarInstList() const { return GetRelateObjList<AvatarInst>(); }
std::vector<BuildingInst*> TribeInst::BuildingInstList() const { return GetRelateObjList<BuildingInst>(); }
std::vector<TaskInst*> TribeInst::TaskInstList() const { return GetRelateObjList<TaskInst>(); }
std::vector<IslandInst*> TribeInst::IslandInstList() const { return GetRelateObjList<IslandInst>(); }
std::vector<OrderInst*> TribeInst::OrderInstList() const { return GetRelateObjList<OrderInst>(); }
std::vector<CombatInst*> TribeInst::CombatInstList() const { return GetRelateObjList<CombatInst>(); }
std::vector<MissionInst*> TribeInst::MissionInstList() const { return GetRelateObjList<MissionInst>(); }
std::vector<MailInst*> TribeInst::MailInstList() const { return GetRelateObjList<MailInst>(); }
std::vector<FriendInst*> TribeInst::FriendInstList() const { return GetRelateObjList<FriendInst>(); }
std::vector<FansInst*> TribeInst::FansInstList() const { return GetRelateObjList<FansInst>(); }
std::vector<MessageInst*> TribeInst::MessageInstList() const { return GetRelateObjList<MessageInst>(); }
std::vector<ActivityInst*> TribeInst::ActivityInstList() const { return GetRelateObjList<ActivityInst>(); }

AvatarInst* TribeInst::FindAvatarInstByProtoID(int proto_id) const {
  return GetRelateObjByProtoID<AvatarInst>(proto_id);
}
TaskInst* TribeInst::FindTaskInstByProtoID(int task_id) const { return GetRelateObjByProtoID<TaskInst>(task_id); }
ActivityInst* TribeInst::GetActivitiesByProtoID(int protoid) const {
  return GetRelateObjByProtoID<ActivityInst>(protoid);
}

// Returns the tribe's first task of a type whose current target (CurEnermyTribeID) is `enermy_id`. TaskType::None
// stands for any type, and 0 for any target.
TaskInst* TribeInst::FindTaskInstByEnermyID(TaskType task_type, int enermy_id) const {
  return FindChild<TaskInst>([&](const TaskInst& task) {
    const TaskData* row = task_type == TaskType::None ? nullptr : task.MyData();
    const bool is_of_type = task_type == TaskType::None || (row && row->MyType() == task_type);
    return is_of_type && (enermy_id == 0 || task.CurEnermyTribeID == enermy_id);
  });
}

std::vector<BuildingInst*> TribeInst::FindBuildingInstsByType(BuildingType btype) const {
  std::vector<BuildingInst*> buildings = BuildingInstList();
  std::erase_if(buildings, [&](const BuildingInst* each) { return each->Type != btype; });
  return buildings;
}
std::vector<BuildingInst*> TribeInst::FindBuildingInstsByProtoID(int building_id) const {
  return GetRelateObjListByProtoID<BuildingInst>(building_id);
}
BuildingInst* TribeInst::FindBuildingInstByPosition(int position) const {
  return FindChild<BuildingInst>([&](const BuildingInst& each) { return each.Position == position; });
}

int TribeInst::GetHomeGrade() const {
  if (!m_home_building) {
    m_home_building = FindChild<BuildingInst>([](const BuildingInst& each) { return each.Type == BuildingType::Home; });
  }
  return m_home_building ? m_home_building->Grade : 0;
}

std::vector<IslandInst*> TribeInst::GetIslandsByTaskID(int task_id) const {
  return GetRelateObjListByProtoID<IslandInst>(task_id);
}

// Counts the tribe's islands that nobody else holds: no other tribe and no boss.
int TribeInst::GetFreeIslandCount() const {
  int count = 0;
  ForEachChild<IslandInst>([&](const IslandInst& island) { count += island.TargetID == 0; });
  return count;
}

// Counts the tribe's own islands that pay a tribute.
int TribeInst::GetMyIslandCount() const {
  int count = 0;
  ForEachChild<IslandInst>([&](const IslandInst& island) { count += island.TargetID == 0 && island.ProductID > 0; });
  return count;
}

// How much of a product the tribe can collect now from all of its own islands.
int TribeInst::GetTotalIslandTribute(int product_id) const {
  int tribute = 0;
  ForEachChild<IslandInst>([&](const IslandInst& island) {
    if (island.TargetID != 0 || island.ProductID != product_id) return;
    tribute = AddSaturating(tribute, std::max(island.GetCurrentTribute(), 0));
  });
  return tribute;
}

// The total strength of the tribe's warriors. Temporary warriors (Permanent is false) are left out.
int TribeInst::TotalBattlePoint() const {
  int points = 0;
  ForEachChild<AvatarInst>([&](const AvatarInst& avatar) {
    if (avatar.Permanent && avatar.Type == AvatarType::Warrior)
      points = AddSaturating(points, avatar.TotalBattlePoint());
  });
  return points;
}

void TribeInst::UpgradeAllAvatarInsts(int grade) {
  for (AvatarInst* avatar : AvatarInstList()) {
    avatar->RaiseTo(grade);
    avatar->Convert1stTo2ndAttribs();
  }
}

namespace {

// Lets the client forget a tribe's records of the given types: removes them from their collections, such as AvatarInfo.
// The records are not marked as deleted (IsDelete).
template <class... Records>
void RemoveRecords(TribeInst& tribe) {
  (tribe.ClearRelateObjList<Records>(/*delete_db=*/false), ...);
}

}  // namespace

// Removes the tribe's buildings, avatars and other records, but not the tribe itself.
void TribeInst::ClearTribeDatas() {
  RemoveRecords<OrderInst, BuildingInst, PositionInst, AvatarInst, TaskInst, IslandInst, MissionInst, ActivityInst,
                FriendInst, MailInst, MessageInst>(*this);
  m_store_building = nullptr;
  CommonManager::DebugLog("ClearTribeDatas, ID = " + std::to_string(ID));
}

// How often the tribe can still fight bosses of boss tasks today. The first call on a new day resets the counter.
int TribeInst::GetRemainBossTaskCountToday() {
  if (!CommonManager::IsToday(LastBossTaskTime())) {
    BossTaskCountToday = 0;
    LastBossTaskTimeOA = CommonManager::CurDateTimeOA();
    UpdateToDB();
  }
  const VIPData* vip = MyVIPData();
  return vip ? AmountLeft(vip->FriendBossTimes, BossTaskCountToday) : 0;
}

bool TribeInst::AddBossTaskCount() {
  if (GetRemainBossTaskCountToday() <= 0) return false;
  ++BossTaskCountToday;
  LastBossTaskTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return true;
}

// How many orders the tribe has fulfilled today. The first call on a new day resets the counter.
int TribeInst::GetOrderFinishCountToday() {
  if (!CommonManager::IsToday(LastFinishOrderTime())) {
    OrderFinishCountToday = 0;
    LastFinishOrderTimeOA = CommonManager::CurDateTimeOA();
    UpdateToDB();
  }
  return OrderFinishCountToday;
}

void TribeInst::PlusFinishOrderCount() {
  GetOrderFinishCountToday();  // resets the counter on a new day
  ++OrderFinishCountToday;
  ++OrderFinishCountTotal;
  LastFinishOrderTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
}
