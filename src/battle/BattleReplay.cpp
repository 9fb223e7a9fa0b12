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

// Returns the building that a logged action is about, or null. If a destroyed building is not found by its ID, looks
// for it at the place where it stood.
Building* BuildingOf(const ActionInst& action) {
  const WorldManager& world = *WorldManager::Instance;
  const bool has_lasting_id = action.ActionInstID < BuildingInfo::FirstLocalID;
  Building* building = has_lasting_id ? world.FindBuildingByInstID(action.ActionInstID) : nullptr;
  if (building || action.ActionTypeValue != ActionType::BuildingDeath) return building;
  const int team = action.TargetObjcetID;
  return world.FindNearestBuilding(PlaceOf(action), team);
}

// For each warrior with a temporary record, such as a pirate, returns one skill that he has used. The key is the ID of
// his record.
std::map<int, int> SkillsOfTemporaryWarriors(const std::vector<RecordPtr<ActionInst>>& log) {
  std::map<int, int> skills;
  for (const ActionInst* action : log) {
    const bool is_temporary = action->ActionInstID >= AvatarInfo::FirstLocalID;
    const int skill_id = action->TargetObjcetID;
    if (is_temporary && action->ActionTypeValue == ActionType::UseSkill) skills[action->ActionInstID] = skill_id;
  }
  return skills;
}

// The records of pirates get new IDs in each battle. Replaces their old IDs in the log by the present ones.
void ReplaceOldPirateIDs(BattleManager& battle, const std::vector<RecordPtr<ActionInst>>& log) {
  const std::map<int, int> skills_by_old_id = SkillsOfTemporaryWarriors(log);  // including pirates
  std::map<int, int> new_ids;                                                  // by old ID
  for (const BuildingInst* hut : battle.TribeInstList[DefendingTeam]->BuildingInstList()) {
    const AvatarInst* pirate = hut->WarriorID > 0 ? battle.BattleRecord(hut->WarriorID, hut->Grade) : nullptr;
    if (!pirate) continue;
    for (const auto& [old_id, skill] : skills_by_old_id) {
      const bool is_same_pirate = pirate->CheckSkillInUse(skill);  // a pirate is recognised by his skill
      if (is_same_pirate) new_ids[old_id] = pirate->ID;
    }
  }
  for (ActionInst* action : log) {
    const auto new_id = new_ids.find(action->ActionInstID);
    if (new_id != new_ids.end()) action->ActionInstID = new_id->second;
  }
}

}  // namespace

// Starts the replay of a log, which names units by the IDs that they had in the recorded battle.
void BattleReplay::Begin(BattleManager& battle, std::vector<RecordPtr<ActionInst>> log) {
  ReplaceOldPirateIDs(battle, log);
  m_battle = &battle;
  m_log = std::move(log);
  std::ranges::stable_sort(m_log, std::ranges::less(), [](const ActionInst* each) { return each->ActionTime; });
  std::ranges::reverse(m_log);  // so that the next action can be taken from the end
  m_units_by_old_id.clear();
  m_units_without_old_id.clear();
  for (const UnitList& team : battle.TotalAvatarList) {
    for (Avatar* unit : team.Units()) m_units_without_old_id.emplace_back(unit);
  }
  StopListening();
  // When a unit appears, its ID in the log is not known yet.
  Listen(Avatar::OnAvatarSpawn, [this](Avatar& unit) { m_units_without_old_id.emplace_back(&unit); });
}

void BattleReplay::PlayUntil(float time) {
  while (!m_log.empty() && m_log.back()->ActionTime <= time) {
    const RecordPtr<ActionInst> next = m_log.back();
    m_log.pop_back();
    Repeat(*next);
  }
}

// Lets a unit or building repeat its action from the log.
void BattleReplay::Repeat(const ActionInst& action) {
  const ActionType type = action.PlayerActionType();
  if (type == ActionType::CreateAvatar) return CreateUnit(action);
  if (type == ActionType::BuildingDeath || type == ActionType::BuildngUseSkill) {
    if (Building* building = BuildingOf(action)) RepeatWith(*building, type);
    return;
  }
  Avatar* unit = ActorOf(action);
  if (unit && !unit->IsDead()) RepeatWith(*unit, action);
}

void BattleReplay::RepeatWith(Building& building, ActionType type) {
  if (type == ActionType::BuildingDeath) return building.ToDie(nullptr);
  building.UpdateBattleStatus(building.TargetTeam());  // lets the building shoot at an enemy in range
}

// Lets a unit repeat an action from the original battle.
void BattleReplay::RepeatWith(Avatar& unit, const ActionInst& action) {
  switch (action.PlayerActionType()) {
    case ActionType::AvatarDeath:
      return unit.ToDie(nullptr);
    case ActionType::Movement:
      unit.MoveToPosContinuous(PlaceOf(action));
      return unit.CurActStateMachine.ChangeState(WalkState);
    case ActionType::StopMove:
      unit.CancelWalk(/*to_idle=*/true);
      return unit.SetPosition(PlaceOf(action));
    case ActionType::UseSkill: {
      if (!unit.IsHero()) unit.CurActStateMachine.ChangeState(AutoAttackState);
      const int skill_id = action.TargetObjcetID;  // for this kind of action, the field contains the skill
      unit.CastSkillByReplay(skill_id, TargetOf(action, unit));
      return;
    }
    default:
      return;
  }
}

// Creates a unit that has come into the field during the original battle.
void BattleReplay::CreateUnit(const ActionInst& action) {
  const AvatarInst* record = AvatarInfo::GetInst(action.ActionInstID);
  if (!record) return;  // summoned units have no stored record; the replayed skill summons them again
  const bool is_attacker = record->TribeInstID == m_battle->TribeInstList[AttackingTeam]->ID;
  const bool is_boss = action.TargetObjcetID == 1;  // this is how the log marks bosses
  Avatar* unit = AvatarManager::CreateAvatar(record->ID, {.Pooled = record->Type == AvatarType::Warrior,
                                                          .Team = is_attacker ? AttackingTeam : DefendingTeam,
                                                          .HasAI = true,
                                                          .StartPos = PlaceOf(action),
                                                          .IsBoss = is_boss});
  if (!unit) return;
  // DefaultY is the height at which the unit walks. CreateAvatar has chosen one, but the unit has to walk at the same
  // height as in the recorded battle.
  unit->DefaultY = action.PosY;
  unit->SetPosition(PlaceOf(action));
  // Moves the new unit from the list, on which the listener in Begin has put it, to the map of known units.
  std::erase(m_units_without_old_id, PooledRef<Avatar>(unit));
  m_units_by_old_id[action.ActionGameID] = unit;
}

// Returns the unit that has to repeat a logged action, or null. Finds the unit by its ID in the log or, when it acts
// for the first time, by its record.
Avatar* BattleReplay::ActorOf(const ActionInst& action) {
  const auto known = m_units_by_old_id.find(action.ActionGameID);
  if (known != m_units_by_old_id.end()) return known->second.Get();

  const AvatarInst* wanted_record = AvatarInfo::GetInst(action.ActionInstID);
  const auto match = std::ranges::find_if(m_units_without_old_id, [wanted_record](const PooledRef<Avatar>& unit) {
    const AvatarInst* record = unit ? unit->MyInst() : nullptr;
    if (!record) return false;
    const bool has_temporary_record = !record->Permanent;
    // If no record has the logged ID, takes the first unit with a temporary record. Such records can get new IDs.
    return wanted_record ? record == wanted_record : has_temporary_record;
  });
  if (match == m_units_without_old_id.end()) return nullptr;
  Avatar* unit = match->Get();
  m_units_without_old_id.erase(match);
  m_units_by_old_id[action.ActionGameID] = unit;
  return unit;
}

// Returns the target of a logged skill. If it is not known which unit that was, returns an enemy in range instead.
GameBehaviour* BattleReplay::TargetOf(const ActionInst& action, const Avatar& actor) const {
  const auto known = m_units_by_old_id.find(action.TargetGameID);
  if (known != m_units_by_old_id.end() && known->second) return known->second.Get();
  return m_battle->FindNearestTarget(actor, true, actor.CurEdgeFrontPos(), actor.ShootDistance, true);
}
