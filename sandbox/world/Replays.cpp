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

// Returns references to those fields of an action that the log contains.
template <class Action>
auto ValuesOf(Action& action) {
  return std::tie(action.TribeInstID, action.ActionTime, action.ActionTypeValue, action.ActionInstID,
                  action.ActionGameID, action.TargetObjcetID, action.TargetGameID, action.PosX, action.PosY,
                  action.PosZ);
}

// Creates a copy of a tribe for a replay, with the tribe's current buildings. If there is a copy from an earlier
// replay, clears and reuses it.
TribeInst& CopyTribe(const TribeInst& tribe) {
  TribeInst* old_copy = TribeInfo::GetInst(tribe.ID + CommonManager::CombatDeltaID);
  if (old_copy) old_copy->ClearTribeDatas();
  TribeInst& copy = old_copy ? *old_copy : *Create<TribeInst>();
  copy.ID = copy.TribeInstID = tribe.ID + CommonManager::CombatDeltaID;
  copy.ProtoID = tribe.ProtoID;
  copy.AccountID = tribe.AccountID;
  copy.MasterInstID = 0;  // the chief is copied later
  if (!old_copy) TribeInfo::UpdateInst(copy);
  for (const BuildingInst* each : tribe.BuildingInstList()) {
    if (!CommonManager::ValidInBattle(each->MyData())) continue;
    BuildingInfo::PlaceBuildingInst(copy.ID, each->ProtoID, each->Position, each->Grade, each->MyState(),
                                    /*permanent=*/true);
  }
  return copy;
}

}  // namespace

// Adds an action to the log of its battle. Only the last logs are kept.
void SaveAction(const CombatInst& combat, const ActionInst& action) {
  constexpr std::size_t MaxLogs = 30;
  if (!HasReport(combat)) return;
  const auto log = fight_logs->try_emplace(combat.ID).first;
  if (fight_logs->size() > MaxLogs) {
    const auto oldest = fight_logs->begin();
    fight_logs->erase(log == oldest ? std::next(log) : oldest);
  }
  log->second.SetWriteOffsetEnd();
  WriteSaved(log->second, ValuesOf(action));
}

namespace {

// Adds a copy of an avatar to the copy of its tribe.
AvatarInst& CopyAvatar(TribeInst& tribe_copy, const AvatarInst& avatar) {
  Enlist(tribe_copy, avatar.ProtoID, avatar.Grade);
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

// Returns the id of the copy of the avatar or building that acts. If the server does not know the original, returns its
// id unchanged.
int CopyOfActor(const ActionInst& action) {
  const int id = action.ActionInstID;
  const auto copy_of = [](const BaseInst& record) {
    return TribeInfo::GetInst(record.TribeInstID + CommonManager::CombatDeltaID);
  };
  if (action.ActionTypeValue == ActionType::BuildingDeath || action.ActionTypeValue == ActionType::BuildngUseSkill) {
    const BuildingInst* building = BuildingInfo::GetInst(id);
    const TribeInst* copy = building ? copy_of(*building) : nullptr;
    for (const BuildingInst* each : copy ? copy->BuildingInstList() : std::vector<BuildingInst*>()) {
      if (each->ProtoID == building->ProtoID && each->Position == building->Position) return each->ID;
    }
    return id;
  }
  const AvatarInst* actor = AvatarInfo::GetInst(id);
  TribeInst* copy = actor ? copy_of(*actor) : nullptr;
  if (!copy) return id;
  const AvatarInst* actor_copy = copy->FindAvatarInstByProtoID(actor->ProtoID);
  // Avatars that have left the formation since the battle were not copied with the tribe.
  return actor_copy ? actor_copy->ID : CopyAvatar(*copy, *actor).ID;
}

}  // namespace

// Reads the log of a battle for its replay. The log has the ids of the real avatars and buildings. The replay shows
// copies, so the ids are replaced.
std::vector<ActionInst*> ActionsForReplay(CombatInst& combat) {
  if (!fight_logs->contains(combat.ID)) SimulateKnownFight(combat);
  const auto found = fight_logs->find(combat.ID);
  if (found == fight_logs->end()) return {};
  QoNetwork::QoBuffer log = found->second;
  std::vector<ActionInst*> actions;
  while (log.GetUnreadSize() > 0) {
    ActionInst& action = CreateRecord<ActionInst>(combat.TribeInstID, 0);
    auto values = ValuesOf(action);
    if (!ReadSaved(log, values)) break;
    action.CombatInstID = combat.ID;
    action.ActionInstID = CopyOfActor(action);
    actions.push_back(&action);
  }
  return actions;
}

// Copies everything of a tribe that can be seen in a battle: its buildings, its defenders, and the bosses on their
// pedestals.
TribeInst* CopyForReplay(const CombatInst& combat, int tribe_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_id);
  if (!tribe) return nullptr;
  const bool defends_island =
      combat.MyType() == CombatType::Island && combat.BindID > 0 && tribe_id == combat.TargetTribeInstID;
  TribeInst* copy = &CopyTribe(*tribe);
  int huts = 0;
  for (const AvatarInst* each : DefendersOf(*tribe)) {
    CopyAvatar(*copy, *each);
    // In a battle for an island, the first kinds of warriors come out of huts.
    if (defends_island && each->Type == AvatarType::Warrior && huts < MaxIslandHuts) {
      BuildIslandHut(*copy, tribe->GetHomeGrade(), huts);
      ++huts;
    }
  }
  for (BuildingInst* pedestal : copy->FindBuildingInstsByProtoID(CommonManager::BossIdolProtoID)) {
    const BuildingInst* original = tribe->FindBuildingInstByPosition(pedestal->Position);
    const AvatarInst* boss = original ? AvatarInfo::GetInst(original->BindFighterInstID) : nullptr;
    pedestal->BindFighterInstID = boss ? copy->FindAvatarInstByProtoID(boss->ProtoID)->ID : 0;
  }
  copy->Name = tribe->Name;
  copy->Grade = tribe->Grade;
  copy->CurRank = tribe->CurRank;
  return copy;
}
