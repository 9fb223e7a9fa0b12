#include "world/buildings/kinds/BuildingSpawn.h"

#include <algorithm>

#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "model/buildings/BuildingInst.h"
#include "platform/base/Log.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "world/WorldManager.h"

COMPONENT(BuildingSpawn)

void BuildingSpawn::Create(BuildingInst& inst, int team, const BuildingData& bdata, bool for_disp) {
  constexpr int Unlimited = 1000;
  Building::Create(inst, team, bdata, for_disp);
  m_cur_spawn_inteval = inst.WarriorDelayTime;
  m_total_respwan_count = inst.ProduceCount == 0 ? Unlimited : inst.ProduceCount;
}

// Listens to the battle, which creates the warriors. OnNotifyBuildingSpawn ends the waiting of a building whose
// interval is below 0. When the building is moved, its warriors return to it.
void BuildingSpawn::RegDelegates() {
  Building::RegDelegates();
  Listen(BattleManager::OnCreateWarrior, &BuildingSpawn::OnCreateWarrior);
  Listen(BattleManager::OnNotifyBuildingSpawn, [this](int building_id) {
    if (building_id == ProtoID) m_cur_spawn_inteval = std::max(m_cur_spawn_inteval, 0.0f);
  });
  Listen(WorldManager::OnBuildingMove, [this](const Building& building, const Building& next_building) {
    if (&building == this || &next_building == this) RecallAvatars();
  });
}

// Finds the record of the warriors that the building produces.
void BuildingSpawn::OnStartInBattle() {
  Building::OnStartInBattle();
  if (!IsIdle() || MyInst->WarriorID <= 0) return;
  m_avatar_inst = BattleInfo::Instance().FindAvatarInstByBuilding(InstID);
  if (!m_avatar_inst) m_avatar_inst = FighterRecord(MyInst->WarriorID);
  if (!m_avatar_inst || !m_avatar_inst->MyData()) return;
  if (m_avatar_inst->Type == AvatarType::Warrior) {
    AvatarManager::CacheInPool(*m_avatar_inst->MyData(), m_avatar_inst->MyData()->Space);
  }
  LogLine(FormatText("出生点： {0}, Grade = {1}", m_avatar_inst->Name, m_avatar_inst->Grade));
}

bool BuildingSpawn::CanSpawn() const {
  const BattleManager& battle = *BattleManager::Instance;
  const bool has_room = m_wait_create_count <= 0 && std::ssize(m_avatar_db) < std::max(MyInst->WarriorLiveCount, 1);
  return m_avatar_inst && m_total_respwan_count > 0 && has_room && m_cur_spawn_inteval >= 0 && IsIdle() &&
         battle.IsNormalPlay() && battle.IsFighting();
}

// Once a second: asks the battle for the next warriors if the interval since the last ones is over.
void BuildingSpawn::OnUpdateInBattle() {
  Building::OnUpdateInBattle();
  if (!CanSpawn()) return;
  m_cur_spawn_inteval -= m_update_inteval;
  if (m_cur_spawn_inteval > 0) return;
  m_wait_create_count = BattleManager::Instance->TryCreateWarriorByResources(
      m_avatar_inst, {.Team = Team, .BindBuildingID = GameBehaviorID, .IsBoss = IsBoss});
  --m_total_respwan_count;
  m_cur_spawn_inteval = MyInst->WarriorSpawnInterval;
}

void BuildingSpawn::OnCreateWarrior(Avatar& avatar, int bind_building_id) {
  if (bind_building_id != GameBehaviorID) return;
  --m_wait_create_count;
  m_avatar_db.push_back(&avatar);
}

void BuildingSpawn::OnAvatarDeath(Avatar& avatar) {
  Building::OnAvatarDeath(avatar);
  std::erase_if(m_avatar_db, [&avatar](const PooledRef<Avatar>& each) { return !each || each.Get() == &avatar; });
}

// Where a new unit appears: bosses at the home of their team, all others at this building.
Vec3 BuildingSpawn::GetStartPos(AvatarType atype) const {
  const Building* home = WorldManager::Instance->HomeList[Team == AttackingTeam ? AttackingTeam : DefendingTeam].Get();
  return atype == AvatarType::Boss && home ? home->CurPos() + Vec3{BodyRect.x / 2} : CurPos();
}

// --- reactions of its warriors when the building changes ---

void BuildingSpawn::OnCheckInHome(Avatar& avatar) {
  Building::OnCheckInHome(avatar);
  if (std::ranges::count(m_avatar_db, PooledRef<Avatar>(&avatar)) > 0)
    avatar.CurActStateMachine.ChangeState(SleepingState);
}

void BuildingSpawn::OnCreateBuilding(Building& building) {
  if (MyInst && building.MyInst && MyInst->Position >= building.MyInst->Position) RecallAvatars();
}

void BuildingSpawn::RecallAvatars() {
  for (const PooledRef<Avatar>& each : m_avatar_db) {
    if (each) each->MoveToTarget(this);
  }
}

void BuildingSpawn::OnBuildingUpgrade() {
  Building::OnBuildingUpgrade();
  if (!m_avatar_inst || m_avatar_db.empty()) return;
  m_avatar_inst->RaiseTo(MyInst->Grade);
  m_avatar_inst->Convert1stTo2ndAttribs();
}
