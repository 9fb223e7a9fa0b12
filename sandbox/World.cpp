/*
 * Sets up the game's rules to run on a server, creates the starting state of a new tribe, and
 * settles battles. BeginWorld must run first, because the other functions read the loaded tables
 * and take ids from the counters that it sets. It also installs listeners that keep stacks and
 * money up to date whenever the rules report a change in a building's storage. FoundTribe and
 * FinishBattle then work on shared records, which Make creates and the UpdateInst functions take
 * over.
 */
#include "sandbox/World.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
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
#include "platform/base/Number.h"

namespace {

constexpr int Spearman = 100500, Archer = 100501;
constexpr int FormationCount = 3;

// Creates a record with a new id from its own collection. Callers fill in the fields that place
// it, such as a seat's group or a stack's building, before they pass it to UpdateInst.
template <class Record>
Record* Make(int tribe_id, int proto_id) {
  Record* record = Create<Record>();
  record->ID = Record::Collection::GetNewInstID();
  record->ProtoID = proto_id;
  record->TribeInstID = tribe_id;
  return record;
}

// Places are counted from 0 separately for fighters and heroes, so Position alone does not
// identify a seat. With 5 fighters and 1 hero per formation, for example, the three formations
// would get 3 * (5 + 1) = 18 seats.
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

TaskInst* AddTask(const TribeInst& tribe, int proto_id) {
  TaskInst* task = Make<TaskInst>(tribe.ID, proto_id);
  TaskInfo::UpdateInst(*task);
  return task;
}

// The client would begin with this battle.
void WinFirstBattle(const TribeInst& tribe) {
  TaskInst* task = AddTask(tribe, CommonManager::FirstTaskProtoID);
  // Sets the fields directly instead of going through FinishBattle, so the tribe gets no reward
  // for this victory.
  task->FinishStars = 1;
  task->TotalFinishCount = 1;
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
        // The first delivery sets the count and must not be added again. If 50 coins arrive and
        // then 30, the first call creates a stack of 50, and the second takes the branch below.
        stack->SetCount(count);
      } else if (product == CommonManager::MoneyProductID) {
        stack->SetCount(AddKept(stack->Count, count));
      }
    });
    Listen(BuildingInfo::OnBuldingStorageUsed, [](BuildingInst& building, int product, int count) {
      if (product != CommonManager::MoneyProductID) return;
      StorageInst* stack = building.GetRelateObjByProtoID<StorageInst>(product);
      stack->SetCount(LeftOf(stack->Count, count));
    });
  }
};

// What the rules of the game leave to servers: experience, and warriors who join.
void Grant(TribeInst& tribe, const ProductStacks& rewards) {
  // Passes on the whole list, even products without a row in the tables. The loop below only adds
  // the effects that depend on a product's type.
  tribe.AddStorage(rewards, DiamondEventType::TaskReward, 0, 0);
  for (const ProductStack& reward : rewards) {
    const ProductData* row = reward.MyData();
    if (!row) continue;
    if (row->MyType() == ProductType::TribeExp) tribe.DoAddExp(reward.Count);
    if (row->MyType() == ProductType::Warrior) {
      AvatarInfo::GenerateAvatarInst(reward.ProtoID, tribe.ID, 1, "", true, false);
    }
  }
}

}  // namespace

void BeginWorld() {
  LocalDataManager::Instance().LoadData();
  constexpr int FirstID = 1000;  // far from those that clients count from
  CountFrom<TribeInst, AvatarInst, BuildingInst, StorageInst, QueueInst, EquipInst, AttribInst, PositionInst, TaskInst,
            MissionInst, IslandInst, BoxInst, OrderInst, CombatInst>(FirstID);
  // Being static, it keeps listening until the program ends.
  static Storekeeper storekeeper;
}

TribeInst* FoundTribe(int account, const std::string& name) {
  TribeInst* tribe = TribeInfo::GenerateTribeInst(account, CommonManager::PlayerTribeProtoID, 1, name, 0,
                                                  CommonManager::ChiefProtoID, true);
  // Named after its account, it needs more letters than a player may type.
  tribe->Name = CommonManager::CheckStringValidate(name, 16);
  tribe->TotalDatas = true;
  tribe->Power = tribe->MaxPower();
  AddSeats(*tribe);
  // Needs the seats from AddSeats, so this order matters.
  if (AvatarInst* chief = tribe->MasterAvatarInst()) tribe->TryAutoAddToPosition(*chief);
  for (const int warrior : {Spearman, Archer}) AvatarInfo::GenerateAvatarInst(warrior, tribe->ID, 1, "", true, false);
  WinFirstBattle(*tribe);
  return tribe;
}

Battle FinishBattle(CombatInst& combat, float seconds, bool is_won, int stars) {
  Battle battle;
  combat.FinishCombat(seconds, is_won, stars, battle.Task);
  TribeInst* tribe = combat.MyTribeInst();
  // BindID is the id of a task only in battles of this type; in a battle of an activity it is the
  // activity's id.
  const TaskData* row = combat.MyType() == CombatType::Task ? DataBank().TaskDB.Find(combat.BindID) : nullptr;
  // Checks the result that the combat holds after FinishCombat, not the argument is_won. Without a
  // victory, Rewards stays empty.
  if (!tribe || !row || !combat.AttackWin || stars < 1) return battle;
  if (!battle.Task) battle.Task = AddTask(*tribe, row->ID);
  TaskInst& task = *battle.Task;
  // Uses the number of earlier victories, so this must come before AddFinishCount.
  battle.Rewards =
      row->GetBaseRewards(row->Grade, task.TotalFinishCount, CommonManager::MyCommonData().TaskGradeRewardRate);
  Grant(*tribe, battle.Rewards);
  // Keeps the best result: after 3 stars, a victory with 1 star leaves 3.
  task.FinishStars = std::max(task.FinishStars, stars);
  task.FinishTimeOA = CommonManager::CurDateTimeOA();
  task.AddFinishCount(true, true);
  return battle;
}
