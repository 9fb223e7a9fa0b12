#include "battle/BattleReplay.h"

#include <algorithm>

#include "battle/BattleManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/ActionInst.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

Vec3 PlaceOf(const ActionInst& action) { return {action.PosX, action.PosY, 0}; }

// The attackers' camp, huts and what pirates have built get new records in each battle, but stand where they stood.
Building* BuildingOf(const ActionInst& action) {
  const WorldManager& world = *WorldManager::Instance;
  const bool has_lasted = action.ActionInstID < BuildingInfo::FirstLocalID;
  Building* building = has_lasted ? world.FindBuildingByInstID(action.ActionInstID) : nullptr;
  if (building || action.ActionTypeValue != ActionType::BuildingDeath) return building;
  return world.FindNearestBuilding(PlaceOf(action), action.TargetObjcetID);
}

// Who came out of the pirates' huts had a record for that battle only. What he struck with tells who he was.
void NamePirates(BattleManager& battle, const std::vector<RecordPtr<ActionInst>>& log) {
  std::map<int, int> strikes;
  for (const ActionInst* action : log) {
    if (action->ActionInstID >= AvatarInfo::FirstLocalID && action->ActionTypeValue == ActionType::UseSkill)
      strikes[action->ActionInstID] = action->TargetObjcetID;
  }
  std::map<int, int> records;
  for (const BuildingInst* hut : battle.TribeInstList[DefendingTeam]->BuildingInstList()) {
    const AvatarInst* dweller = hut->WarriorID > 0 ? battle.BattleRecord(hut->WarriorID, hut->Grade) : nullptr;
    for (const auto& [id, strike] : strikes) {
      if (dweller && dweller->CheckSkillInUse(strike)) records[id] = dweller->ID;
    }
  }
  for (ActionInst* action : log) {
    if (const auto known = records.find(action->ActionInstID); known != records.end())
      action->ActionInstID = known->second;
  }
}

}  // namespace

void BattleReplay::Begin(BattleManager& battle, std::vector<RecordPtr<ActionInst>> log) {
  NamePirates(battle, log);
  m_battle = &battle;
  m_log = std::move(log);
  std::ranges::stable_sort(m_log, std::ranges::less(), [](const ActionInst* each) { return each->ActionTime; });
  std::ranges::reverse(m_log);
  m_units.clear();
  m_strangers.clear();
  for (const UnitList& team : battle.TotalAvatarList) {
    for (Avatar* unit : team.Units()) m_strangers.emplace_back(unit);
  }
  StopListening();
  Listen(Avatar::OnAvatarSpawn, [this](Avatar& unit) { m_strangers.emplace_back(&unit); });
}

void BattleReplay::PlayUntil(float time) {
  while (!m_log.empty() && m_log.back()->ActionTime <= time) {
    const RecordPtr<ActionInst> next = m_log.back();
    m_log.pop_back();
    Repeat(*next);
  }
}

void BattleReplay::Repeat(const ActionInst& action) {
  const ActionType type = action.PlayerActionType();
  if (type == ActionType::CreateAvatar) return Send(action);
  if (type == ActionType::BuildingDeath || type == ActionType::BuildngUseSkill) {
    Building* building = BuildingOf(action);
    if (!building) return;
    return type == ActionType::BuildingDeath ? building->ToDie(nullptr)
                                             : building->UpdateBattleStatus(building->TargetTeam());
  }

  Avatar* unit = ActorOf(action);
  if (!unit || unit->IsDead()) return;
  if (type == ActionType::AvatarDeath) return unit->ToDie(nullptr);
  if (type == ActionType::Movement) {
    unit->MoveToPosContinuous(PlaceOf(action));
    unit->CurActStateMachine.ChangeState(WalkState);
  } else if (type == ActionType::StopMove) {
    unit->CancelWalk(true);
    unit->SetPosition(PlaceOf(action));
  } else if (type == ActionType::UseSkill) {
    if (!unit->IsHero()) unit->CurActStateMachine.ChangeState(AutoAttackState);
    unit->CastSkillByReplay(action.TargetObjcetID, TargetOf(action, *unit));
  }
}

// Whom a skill summoned has no record any more, and is summoned again.
void BattleReplay::Send(const ActionInst& action) {
  const AvatarInst* record = AvatarInfo::GetInst(action.ActionInstID);
  if (!record) return;
  const bool attacks = record->TribeInstID == m_battle->TribeInstList[AttackingTeam]->ID;
  Avatar* unit = AvatarManager::CreateAvatar(record->ID, {.Pooled = record->Type == AvatarType::Warrior,
                                                          .Team = attacks ? 0 : 1,
                                                          .HasAI = true,
                                                          .StartPos = PlaceOf(action),
                                                          .IsBoss = action.TargetObjcetID == 1});
  if (!unit) return;
  unit->DefaultY = action.PosY;
  unit->SetPosition(PlaceOf(action));
  std::erase(m_strangers, PooledRef<Avatar>(unit));
  m_units[action.ActionGameID] = unit;
}

Avatar* BattleReplay::ActorOf(const ActionInst& action) {
  if (const auto known = m_units.find(action.ActionGameID); known != m_units.end()) return known->second.Get();
  const AvatarInst* record = AvatarInfo::GetInst(action.ActionInstID);
  const auto stranger = std::ranges::find_if(m_strangers, [record](const PooledRef<Avatar>& each) {
    const AvatarInst* his = each ? each->MyInst() : nullptr;
    return his && (record ? his == record : !his->Permanent);
  });
  if (stranger == m_strangers.end()) return nullptr;
  Avatar* unit = stranger->Get();
  m_strangers.erase(stranger);
  m_units[action.ActionGameID] = unit;
  return unit;
}

GameBehaviour* BattleReplay::TargetOf(const ActionInst& action, const Avatar& actor) const {
  const auto known = m_units.find(action.TargetGameID);
  if (known != m_units.end() && known->second) return known->second.Get();
  return m_battle->FindNearestTarget(actor, true, actor.CurEdgeFrontPos(), actor.ShootDistance, true);
}
