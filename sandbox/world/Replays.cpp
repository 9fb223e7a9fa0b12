#include "sandbox/world/Replays.h"

#include <map>
#include <tuple>

#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInfo.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/FightSimulation.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/World.h"

bool HasReport(const CombatInst& combat) {
  const CombatType type = combat.MyType();
  return type == CombatType::Island || type == CombatType::PK || type == CombatType::Pirate;
}

namespace {

// The logs of the last battles, by the id of the combat. A log consists of the values of all actions.
Persistent<std::map<int, QoNetwork::QoBuffer>> fight_logs("FightLogs");

// Returns references to those fields of an action that SaveAction writes to the log of the battle.
template <class Action>
auto FieldsInLog(Action& action) {
  return std::tie(action.TribeInstID, action.ActionTime, action.ActionTypeValue, action.ActionInstID,
                  action.ActionGameID, action.TargetObjcetID, action.TargetGameID, action.PosX, action.PosY,
                  action.PosZ);
}

// Returns the copy of a tribe for replays, or null if there is none yet.
TribeInst* FindCopy(int tribe_id) { return TribeInfo::GetInst(tribe_id + CommonManager::CombatDeltaID); }

// Copies a tribe for a replay, with the buildings that take part in battles. Reuses the copy from an earlier replay.
TribeInst& CopyTribe(const TribeInst& tribe) {
  TribeInst* old_copy = FindCopy(tribe.ID);
  if (old_copy) old_copy->ClearTribeDatas();
  TribeInst& copy = old_copy ? *old_copy : *Create<TribeInst>();
  copy.ID = copy.TribeInstID = tribe.ID + CommonManager::CombatDeltaID;  // differs from the real tribe's id
  copy.ProtoID = tribe.ProtoID;
  copy.AccountID = tribe.AccountID;
  copy.MasterInstID = 0;  // the copy has no chief yet
  if (!old_copy) TribeInfo::UpdateInst(copy);
  for (const BuildingInst* building : tribe.BuildingInstList()) {
    const bool is_in_battles = CommonManager::ValidInBattle(building->MyData());
    if (!is_in_battles) continue;
    BuildingInfo::PlaceBuildingInst(copy.ID, building->ProtoID, building->Position, building->Grade,
                                    building->MyState(), /*permanent=*/true);
  }
  return copy;
}

}  // namespace

// Adds an action to the log of its battle, if players can read a report of the battle.
void SaveAction(const CombatInst& combat, const ActionInst& action) {
  constexpr std::size_t MaxLogs = 30;
  const bool has_report = HasReport(combat);
  if (!has_report) return;
  const auto log = fight_logs->try_emplace(combat.ID).first;
  if (fight_logs->size() > MaxLogs) {
    // Removes the log of the oldest battle, but never the log of the current one.
    const auto oldest = fight_logs->begin();  // the logs are sorted by the ids of the battles
    const bool is_current = oldest == log;
    fight_logs->erase(is_current ? std::next(oldest) : oldest);
  }
  log->second.SetWriteOffsetEnd();  // the new action follows the actions that are already in the log
  WriteSaved(log->second, FieldsInLog(action));
}

namespace {

// Copies an avatar for a replay. `tribe_copy` is the replay's copy of the avatar's tribe.
AvatarInst& CopyAvatar(TribeInst& tribe_copy, const AvatarInst& avatar) {
  Enlist(tribe_copy, avatar.ProtoID, avatar.Grade);  // does nothing if the avatar was copied before
  AvatarInst& copy = *tribe_copy.FindAvatarInstByProtoID(avatar.ProtoID);
  copy.Name = avatar.Name;
  copy.Grade = avatar.Grade;
  copy.Stars = avatar.Stars;
  copy.Level = avatar.Level;
  copy.HorseInstID = avatar.HorseInstID;
  copy.MySkillIDs = avatar.MySkillIDs;
  copy.CurSkillIDs = avatar.CurSkillIDs;
  copy.SkillGrades = avatar.SkillGrades;
  return copy;
}

// Returns the id of the building's copy in a replay, or `id` if there is no copy.
int BuildingInReplay(int id) {
  const BuildingInst* building = BuildingInfo::GetInst(id);
  const TribeInst* tribe_copy = building ? FindCopy(building->TribeInstID) : nullptr;
  if (!tribe_copy) return id;
  for (const BuildingInst* copy : tribe_copy->BuildingInstList()) {
    if (copy->ProtoID == building->ProtoID && copy->Position == building->Position) return copy->ID;
  }
  return id;
}

// Returns the id of the avatar's copy in a replay, or `id` if the avatar or the copy of its tribe does not exist.
int AvatarInReplay(int id) {
  const AvatarInst* avatar = AvatarInfo::GetInst(id);
  TribeInst* tribe_copy = avatar ? FindCopy(avatar->TribeInstID) : nullptr;
  if (!tribe_copy) return id;
  const AvatarInst* copy = tribe_copy->FindAvatarInstByProtoID(avatar->ProtoID);
  return copy ? copy->ID : CopyAvatar(*tribe_copy, *avatar).ID;
}

// Returns the id that the acting avatar or building has in the replay.
int ActorInReplay(const ActionInst& action) {
  const bool is_building =
      action.ActionTypeValue == ActionType::BuildingDeath || action.ActionTypeValue == ActionType::BuildngUseSkill;
  return is_building ? BuildingInReplay(action.ActionInstID) : AvatarInReplay(action.ActionInstID);
}

// Copies a tribe's defenders for a replay. If they defend an island, also builds the island's huts.
void CopyDefenders(const TribeInst& tribe, TribeInst& copy, bool defends_island) {
  int hut_count = 0;
  for (const AvatarInst* avatar : DefendersOf(tribe)) {
    CopyAvatar(copy, *avatar);
    const bool needs_hut = defends_island && avatar->Type == AvatarType::Warrior && hut_count < MaxIslandHuts;
    if (!needs_hut) continue;
    BuildIslandHut(copy, tribe.GetHomeGrade(), /*index=*/hut_count);
    ++hut_count;
  }
}

// `copy` is the copy of a tribe for a replay. Puts its bosses on the same pedestals as in the original tribe.
void PlaceBosses(const TribeInst& tribe, const TribeInst& copy) {
  for (BuildingInst* pedestal : copy.FindBuildingInstsByProtoID(CommonManager::BossIdolProtoID)) {
    const BuildingInst* original = tribe.FindBuildingInstByPosition(pedestal->Position);
    const AvatarInst* boss = original ? AvatarInfo::GetInst(original->BindFighterInstID) : nullptr;
    pedestal->BindFighterInstID = boss ? copy.FindAvatarInstByProtoID(boss->ProtoID)->ID : 0;
  }
}

}  // namespace

// Reads the log of a battle for its replay. The log has the ids of the real avatars and buildings. The replay shows
// copies, so the ids are replaced.
std::vector<ActionInst*> ActionsForReplay(CombatInst& combat) {
  // If the battle has no log, tries to create one by simulating the battle.
  if (!fight_logs->contains(combat.ID)) SimulateKnownFight(combat);
  const auto found = fight_logs->find(combat.ID);
  if (found == fight_logs->end()) return {};
  QoNetwork::QoBuffer log = found->second;
  std::vector<ActionInst*> actions;
  while (log.GetUnreadSize() > 0) {
    ActionInst& action = CreateRecord<ActionInst>(combat.TribeInstID, /*proto_id=*/0);
    auto fields = FieldsInLog(action);             // references to fields of `action`
    const bool is_valid = ReadSaved(log, fields);  // fills these fields with the values from the log
    if (!is_valid) break;                          // ignores the rest of a damaged log
    action.CombatInstID = combat.ID;
    action.ActionInstID = ActorInReplay(action);
    actions.push_back(&action);
  }
  return actions;
}

// Copies what a replay needs of a tribe, such as its defenders.
TribeInst* CopyForReplay(const CombatInst& combat, int tribe_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_id);
  if (!tribe) return nullptr;
  const bool is_for_island = combat.MyType() == CombatType::Island && combat.BindID > 0;  // not for a home
  const bool is_defender = tribe_id == combat.TargetTribeInstID;
  TribeInst& copy = CopyTribe(*tribe);
  CopyDefenders(*tribe, copy, /*defends_island=*/is_for_island && is_defender);
  PlaceBosses(*tribe, copy);
  copy.Name = tribe->Name;
  copy.Grade = tribe->Grade;
  copy.CurRank = tribe->CurRank;
  return &copy;
}
