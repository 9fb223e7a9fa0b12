#include "sandbox/World.h"

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/QueueInst.h"
#include "model/buildings/StorageInst.h"
#include "model/missions/MissionInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"

namespace {

constexpr int Spearman = 100500, Archer = 100501;
constexpr int FormationCount = 3;

template <class Record>
Record* Make(int tribe_id, int proto_id) {
  Record* record = Create<Record>();
  record->ID = Record::Collection::GetNewInstID();
  record->ProtoID = proto_id;
  record->TribeInstID = tribe_id;
  return record;
}

void AddSeats(const TribeInst& tribe) {
  const auto& common = CommonManager::MyCommonData();
  for (int formation = 0; formation < FormationCount; ++formation) {
    for (const bool for_heroes : {false, true}) {
      for (int place = 0; place < (for_heroes ? common.MaxHeroCount : common.MaxFighterCount); ++place) {
        PositionInst* seat =
            Make<PositionInst>(tribe.ID, PositionInfo::GetPositionProtoID(for_heroes, formation, place));
        seat->GroupID = formation;
        seat->Position = place;
        PositionInfo::UpdateInst(*seat);
      }
    }
  }
}

// The client would begin with this battle.
void WinFirstBattle(const TribeInst& tribe) {
  TaskInst* task = Make<TaskInst>(tribe.ID, CommonManager::FirstTaskProtoID);
  task->FinishStars = 1;
  task->TotalFinishCount = 1;
  TaskInfo::UpdateInst(*task);
}

template <class... Records>
void CountFrom(int first) {
  (Records::Collection::SetLastInstID(first - Records::Collection::FirstLocalID), ...);
}

// The rules of the game leave two things to servers: the first stack of a product, and to count money.
struct Storekeeper : Listener {
  Storekeeper() {
    Listen(BuildingInfo::OnBuildingStorageAdded, [](BuildingInst& building, int product, int count) {
      StorageInst* stack = building.GetRelateObjByProtoID<StorageInst>(product);
      if (!stack) {
        stack = Make<StorageInst>(building.TribeInstID, product);
        stack->BuildingInstID = building.ID;
        StorageInfo::UpdateInst(*stack);
        stack->SetCount(count);
      } else if (product == CommonManager::MoneyProductID) {
        stack->SetCount(stack->Count + count);
      }
    });
    Listen(BuildingInfo::OnBuldingStorageUsed, [](BuildingInst& building, int product, int count) {
      if (product != CommonManager::MoneyProductID) return;
      StorageInst* stack = building.GetRelateObjByProtoID<StorageInst>(product);
      stack->SetCount(stack->Count - count);
    });
  }
};

}  // namespace

void BeginWorld() {
  LocalDataManager::Instance().LoadData();
  constexpr int FirstID = 1000;  // far from those that clients count from
  CountFrom<TribeInst, AvatarInst, BuildingInst, StorageInst, QueueInst, EquipInst, AttribInst, PositionInst, TaskInst,
            MissionInst, IslandInst, BoxInst, OrderInst, CombatInst>(FirstID);
  static Storekeeper storekeeper;
}

TribeInst* FoundTribe(int account, const std::string& name) {
  TribeInst* tribe = TribeInfo::GenerateTribeInst(account, CommonManager::PlayerTribeProtoID, 1, name, 0,
                                                  CommonManager::ChiefProtoID, true);
  tribe->TotalDatas = true;
  tribe->Power = tribe->MaxPower();
  AddSeats(*tribe);
  if (AvatarInst* chief = tribe->MasterAvatarInst()) tribe->TryAutoAddToPosition(*chief);
  for (const int warrior : {Spearman, Archer}) AvatarInfo::GenerateAvatarInst(warrior, tribe->ID, 1, "", true, false);
  WinFirstBattle(*tribe);
  return tribe;
}
