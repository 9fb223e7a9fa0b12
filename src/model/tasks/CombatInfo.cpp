#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInfo.h"

namespace {

// The Begin... functions prepare a battle, or return the reason why the tribe may not start it.

// Takes the power that a battle for a level costs. Returns NoPower if the tribe has too little.
CombatErrorEnum BeginTask(TribeInst& tribe, int task_id) {
  const TaskData* task = DataBank().TaskDB.Find(task_id);
  const int power = task ? task->Power() : 0;
  if (tribe.Power < power) return CombatErrorEnum::NoPower;
  if (power > 0) tribe.UsePower(power);
  return CombatErrorEnum::None;
}

// A battle in the arena. Marks both tribes as fighting, so that no other arena battle with them can begin meanwhile.
CombatErrorEnum BeginPK(TribeInst& tribe, TribeInst* target) {
  if (tribe.RemainPKRankCD() > 0) return CombatErrorEnum::InPKCD;  // the tribe has to wait after a lost battle
  if (tribe.GetRemainPKCountToday() <= 0) return CombatErrorEnum::NoPKCount;
  if (!target || !target->TryStartPKBattle(tribe.ID)) return CombatErrorEnum::TargetInPK;
  if (!tribe.TryStartPKBattle(target->ID)) {
    target->FinishPKBattle(tribe.ID);  // others may attack the target again
    return CombatErrorEnum::AttackerInPK;
  }
  tribe.AddPKRankCount();
  return CombatErrorEnum::None;
}

// Takes the price of a battle for an island, and marks the target as under attack.
CombatErrorEnum BeginIsland(TribeInst& tribe, TribeInst* target, int island_id) {
  const IslandInst* island = IslandInfo::GetInst(island_id);
  if (island && !tribe.UseStorage(island->GetBattlePrice(), DiamondEventType::IslandBattle)) {
    return CombatErrorEnum::NoMoney;
  }
  if (target) target->StartUnderAttack(tribe.ID);
  return CombatErrorEnum::None;
}

// A tribe can only fight a few battles a day in activities of the type BossTask.
CombatErrorEnum BeginActivity(TribeInst& tribe, int activity_id) {
  const ActivityInst* activity = ActivityInfo::GetInst(activity_id);
  const bool is_boss_task = activity && activity->Type == ActivityType::BossTask;
  return is_boss_task && !tribe.AddBossTaskCount() ? CombatErrorEnum::NoPKCount : CombatErrorEnum::None;
}

// Prepares a battle, or returns the reason why the tribe may not start it.
CombatErrorEnum Begin(CombatType ctype, TribeInst& tribe, TribeInst* target, int bind_id) {
  switch (ctype) {
    case CombatType::Task:
      return BeginTask(tribe, /*task_id=*/bind_id);
    case CombatType::PK:
      return BeginPK(tribe, target);
    case CombatType::Island:
      return BeginIsland(tribe, target, /*island_id=*/bind_id);
    case CombatType::Act:
      return BeginActivity(tribe, /*activity_id=*/bind_id);
    default:  // all other types of battle are free, and have no condition here
      return CombatErrorEnum::None;
  }
}

}  // namespace

// Lets the tribe pay for a battle, and creates the battle's record. `bind_id` is the id of what the battle is about,
// such as a task or an island.
CombatInst* CombatInfo::GenerateCombatInst(CombatType ctype, int tribe_inst_id, int target_tribe_inst_id, int bind_id,
                                           CombatErrorEnum& error) {
  error = CombatErrorEnum::None;
  TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  TribeInst* target = TribeInfo::GetInst(target_tribe_inst_id);
  if (!tribe) return nullptr;
  error = Begin(ctype, *tribe, target, bind_id);  // also takes the price
  if (error != CombatErrorEnum::None) return nullptr;

  CombatInst* combat = CreateNew(/*proto_id=*/0, tribe_inst_id);
  combat->TargetTribeInstID = target_tribe_inst_id;
  combat->CombatTypeValue = ctype;
  combat->BindID = bind_id;
  combat->MyTribeName = tribe->Name;
  if (target) combat->TargetTribeName = target->Name;
  combat->StartTimeOA = CommonManager::CurDateTimeOA();
  combat->IsFinished = false;
  combat->UpdateToDB();
  UpdateInst(*combat);
  return combat;
}
