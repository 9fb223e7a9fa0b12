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
  m_seconds_to_next = inst.WarriorDelayTime;
  m_spawns_left = inst.ProduceCount == 0 ? Unlimited : inst.ProduceCount;
}

// Some buildings only begin to produce warriors when OnNotifyBuildingSpawn is raised for their kind. Until then, their
// m_seconds_to_next is negative.
void BuildingSpawn::RegDelegates() {
  Building::RegDelegates();
  Listen(BattleManager::OnCreateWarrior, &BuildingSpawn::OnCreateWarrior);
  Listen(BattleManager::OnNotifyBuildingSpawn, [this](int building_id) {
    const bool waits_for_this_event = m_seconds_to_next < 0;
    if (building_id == ProtoID && waits_for_this_event) m_seconds_to_next = 0;
  });
  Listen(WorldManager::OnBuildingMove, [this](const Building& building, const Building& next_building) {
    const bool has_changed_places = &building == this || &next_building == this;
    if (has_changed_places) RecallAvatars();  // to the new place
  });
}

// Finds the record that all warriors of this building share, and fills the object pool with some warriors.
void BuildingSpawn::OnStartInBattle() {
  Building::OnStartInBattle();
  // A building that is not idle, for example during an upgrade, sends no warriors into the battle.
  if (!IsIdle() || MyInst->WarriorID <= 0) return;
  // On an island, the server may have sent a record for the warriors of this building.
  m_warrior_record = BattleInfo::Instance().FindAvatarInstByBuilding(InstID);
  if (!m_warrior_record) m_warrior_record = FighterRecord(MyInst->WarriorID);  // the tribe's own, or a temporary one
  if (!m_warrior_record || !m_warrior_record->MyData()) return;
  // Only for ordinary warriors, because BattleManager::CreateWarrior does not take bosses from the object pool.
  if (m_warrior_record->Type == AvatarType::Warrior) {
    const int count_at_once = m_warrior_record->MyData()->Space;  // how many warriors the building sends each time
    AvatarManager::CacheInPool(*m_warrior_record->MyData(), count_at_once);
  }
  LogLine(FormatText("出生点： {0}, Grade = {1}", m_warrior_record->Name, m_warrior_record->Grade));  // "spawn point"
}

bool BuildingSpawn::CanSpawn() const {
  const BattleManager& battle = *BattleManager::Instance;
  const bool has_room = m_queued_warriors <= 0 && std::ssize(m_living_warriors) < std::max(MyInst->WarriorLiveCount, 1);
  return m_warrior_record && m_spawns_left > 0 && has_room && m_seconds_to_next >= 0 && IsIdle() &&
         battle.IsNormalPlay() && battle.IsFighting();
}

// Sends the next warriors when their time has come. The time stands still while the building cannot send warriors.
void BuildingSpawn::OnUpdateInBattle() {
  Building::OnUpdateInBattle();
  if (!CanSpawn()) return;
  m_seconds_to_next -= m_update_inteval;
  if (m_seconds_to_next > 0) return;
  // TryCreateWarriorByResources queues the warriors, and returns their number. They cost nothing, because CostsFood is
  // not set.
  m_queued_warriors = BattleManager::Instance->TryCreateWarriorByResources(
      m_warrior_record, {.Team = Team, .BindBuildingID = GameBehaviorID, .IsBoss = IsBoss});
  --m_spawns_left;
  m_seconds_to_next = MyInst->WarriorSpawnInterval;
}

void BuildingSpawn::OnCreateWarrior(Avatar& avatar, int bind_building_id) {
  if (bind_building_id != GameBehaviorID) return;
  --m_queued_warriors;
  m_living_warriors.push_back(&avatar);
}

void BuildingSpawn::OnAvatarDeath(Avatar& avatar) {
  Building::OnAvatarDeath(avatar);
  std::erase_if(m_living_warriors, [&avatar](const PooledRef<Avatar>& each) { return !each || each.Get() == &avatar; });
}

// For a boss, returns the place of his team's home. For all other warriors, returns the place of this building.
Vec3 BuildingSpawn::GetStartPos(AvatarType atype) const {
  const Building* home = WorldManager::Instance->HomeList[Team == AttackingTeam ? AttackingTeam : DefendingTeam].Get();
  return atype == AvatarType::Boss && home ? home->CurPos() + Vec3{BodyRect.x / 2} : CurPos();
}

// --- warriors in the village ---

// If a warrior of this building enters it, he goes to sleep there.
void BuildingSpawn::OnCheckInHome(Avatar& avatar) {
  Building::OnCheckInHome(avatar);
  if (std::ranges::count(m_living_warriors, PooledRef<Avatar>(&avatar)) > 0)
    avatar.CurActStateMachine.ChangeState(SleepingState);
}

// If a new building pushes this building to the right, this building's warriors return to it.
void BuildingSpawn::OnCreateBuilding(Building& building) {
  if (MyInst && building.MyInst && MyInst->Position >= building.MyInst->Position) RecallAvatars();
}

void BuildingSpawn::RecallAvatars() {
  for (const PooledRef<Avatar>& each : m_living_warriors) {
    if (each) each->MoveToTarget(this);
  }
}

void BuildingSpawn::OnBuildingUpgrade() {
  Building::OnBuildingUpgrade();
  if (!m_warrior_record || m_living_warriors.empty()) return;
  m_warrior_record->RaiseTo(MyInst->Grade);
  m_warrior_record->Convert1stTo2ndAttribs();
}
