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

// Returns the building that a logged action is about, or null if it is not found. Most buildings are found by the ID of
// their record. But the attackers' camp and the buildings of pirates have temporary records, so the log has an outdated
// ID for them. If the action is the destruction of such a building, the building is found by its position.
Building* BuildingOf(const ActionInst& action) {
  const WorldManager& world = *WorldManager::Instance;
  const bool has_same_record = action.ActionInstID < BuildingInfo::FirstLocalID;
  Building* building = has_same_record ? world.FindBuildingByInstID(action.ActionInstID) : nullptr;
  if (building || action.ActionTypeValue != ActionType::BuildingDeath) return building;
  const int team = action.TargetObjcetID;
  return world.FindNearestBuilding(PlaceOf(action), team);
}

// Some warriors in a log, such as those of pirates, had a temporary record that existed only during the logged battle.
// For each of these warriors, returns a skill that he has used, which shows what kind of warrior he was. The key is the
// ID of the temporary record.
std::map<int, int> SkillsOfTemporaryWarriors(const std::vector<RecordPtr<ActionInst>>& log) {
  std::map<int, int> skills;
  for (const ActionInst* action : log) {
    const bool is_temporary = action->ActionInstID >= AvatarInfo::FirstLocalID;
    const int skill_id = action->TargetObjcetID;
    if (is_temporary && action->ActionTypeValue == ActionType::UseSkill) skills[action->ActionInstID] = skill_id;
  }
  return skills;
}

// Prepares the log of a battle against pirates for a replay. The warriors from the pirates' huts have temporary
// records, which are created again for each battle and then have new IDs. So this function creates the records for the
// replay (BattleRecord), and replaces the old IDs in the log (ActionInstID) by the new ones. A warrior is recognised by
// the skill that he has used.
void ReplaceOldPirateIDs(BattleManager& battle, const std::vector<RecordPtr<ActionInst>>& log) {
  const std::map<int, int> skills_by_old_id = SkillsOfTemporaryWarriors(log);
  std::map<int, int> new_ids;  // by old ID
  for (const BuildingInst* hut : battle.TribeInstList[DefendingTeam]->BuildingInstList()) {
    const AvatarInst* warrior = hut->WarriorID > 0 ? battle.BattleRecord(hut->WarriorID, hut->Grade) : nullptr;
    if (!warrior) continue;
    for (const auto& [old_id, skill] : skills_by_old_id) {
      if (warrior->CheckSkillInUse(skill)) new_ids[old_id] = warrior->ID;
    }
  }
  for (ActionInst* action : log) {
    const auto new_id = new_ids.find(action->ActionInstID);
    if (new_id != new_ids.end()) action->ActionInstID = new_id->second;
  }
}

}  // namespace

// Starts the replay of a log. In the log, each unit has the ID that it had in the recorded battle. In the replay, the
// units have other IDs, so this class has to find out which unit is meant:
//
// - If the log says that a unit comes into the field, CreateUnit creates it and stores its ID from the log.
// - All other units are unidentified at first: those that are on the field from the start, and those that a skill
//   summons later. ActorOf identifies such a unit when the log lets it act for the first time.
void BattleReplay::Begin(BattleManager& battle, std::vector<RecordPtr<ActionInst>> log) {
  ReplaceOldPirateIDs(battle, log);  // the records of pirates have new IDs in each battle
  m_battle = &battle;
  m_log = std::move(log);
  std::ranges::stable_sort(m_log, std::ranges::less(), [](const ActionInst* each) { return each->ActionTime; });
  std::ranges::reverse(m_log);  // so that the next action can be taken from the end
  m_units_by_old_id.clear();
  m_unidentified_units.clear();
  for (const UnitList& team : battle.TotalAvatarList) {
    for (Avatar* unit : team.Units()) m_unidentified_units.emplace_back(unit);
  }
  StopListening();
  // From now on, each new unit is added to m_unidentified_units. CreateUnit removes the units that it creates itself,
  // because it knows already which units of the log they are.
  Listen(Avatar::OnAvatarSpawn, [this](Avatar& unit) { m_unidentified_units.emplace_back(&unit); });
}

void BattleReplay::PlayUntil(float time) {
  while (!m_log.empty() && m_log.back()->ActionTime <= time) {
    const RecordPtr<ActionInst> next = m_log.back();
    m_log.pop_back();
    Repeat(*next);
  }
}

// Repeats a logged action with the same unit or building.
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

// Creates a unit that has come into the field during the original battle. Units that a skill has summoned have no
// record any more; they are left out, because the skill summons them again.
void BattleReplay::CreateUnit(const ActionInst& action) {
  const AvatarInst* record = AvatarInfo::GetInst(action.ActionInstID);
  if (!record) return;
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
  // The listener in Begin has added the new unit to m_unidentified_units, which contains the units whose IDs in the log
  // are not known yet. But the ID of this unit is known (ActionGameID), so the unit moves to m_units_by_old_id.
  std::erase(m_unidentified_units, PooledRef<Avatar>(unit));
  m_units_by_old_id[action.ActionGameID] = unit;
}

// Returns the unit that has to repeat a logged action, or null if it is not on the field. The log contains two IDs:
// ActionGameID is the ID that the unit had in the recorded battle, and ActionInstID is the ID of the unit's record.
//
// Usually m_units_by_old_id already contains the unit for ActionGameID. Otherwise the function searches
// m_unidentified_units:
//
// - If the record with the ID ActionInstID still exists, it takes the unit that has this record.
// - If not, it assumes that the record was temporary, like those of summoned units. It then takes the first unit that
//   has a temporary record.
//
// It moves the unit that it has found to m_units_by_old_id, for later actions.
Avatar* BattleReplay::ActorOf(const ActionInst& action) {
  const auto known = m_units_by_old_id.find(action.ActionGameID);
  if (known != m_units_by_old_id.end()) return known->second.Get();

  const AvatarInst* wanted_record = AvatarInfo::GetInst(action.ActionInstID);
  const auto match = std::ranges::find_if(m_unidentified_units, [wanted_record](const PooledRef<Avatar>& unit) {
    const AvatarInst* record = unit ? unit->MyInst() : nullptr;
    if (!record) return false;
    const bool has_temporary_record = !record->Permanent;
    return wanted_record ? record == wanted_record : has_temporary_record;
  });
  if (match == m_unidentified_units.end()) return nullptr;
  Avatar* unit = match->Get();
  m_unidentified_units.erase(match);
  m_units_by_old_id[action.ActionGameID] = unit;
  return unit;
}

// Returns the target for a skill in the log, such as an attack. The log contains the ID that the target had in the
// recorded battle. If a unit of the replay is already known by this ID (m_units_by_old_id), returns that unit.
// Otherwise, for example if the target was a building, returns an enemy unit in front of `actor`. If there is none in
// range, returns an enemy building in range, or null.
GameBehaviour* BattleReplay::TargetOf(const ActionInst& action, const Avatar& actor) const {
  const auto known = m_units_by_old_id.find(action.TargetGameID);
  if (known != m_units_by_old_id.end() && known->second) return known->second.Get();
  return m_battle->FindNearestTarget(actor, true, actor.CurEdgeFrontPos(), actor.ShootDistance, true);
}
