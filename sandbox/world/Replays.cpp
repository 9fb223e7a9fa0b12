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
#include "sandbox/world/Kept.h"
#include "sandbox/world/Skirmish.h"
#include "sandbox/world/World.h"

bool IsReported(const CombatInst& combat) {
  const CombatType type = combat.MyType();
  return type == CombatType::Island || type == CombatType::PK || type == CombatType::Pirate;
}

namespace {

// Of the last fights, by combat: the values of all actions.
Kept<std::map<int, QoNetwork::QoBuffer>> fight_logs("FightLogs");

template <class Action>
auto ValuesOf(Action& action) {
  return std::tie(action.TribeInstID, action.ActionTime, action.ActionTypeValue, action.ActionInstID,
                  action.ActionGameID, action.TargetObjcetID, action.TargetGameID, action.PosX, action.PosY,
                  action.PosZ);
}

// With the buildings as they are now.
TribeInst& MakeReplayTribe(const TribeInst& tribe) {
  TribeInst* known = TribeInfo::GetInst(tribe.ID + CommonManager::CombatDeltaID);
  if (known) known->ClearTribeDatas();
  TribeInst& copy = known ? *known : *Create<TribeInst>();
  copy.ID = copy.TribeInstID = tribe.ID + CommonManager::CombatDeltaID;
  copy.ProtoID = tribe.ProtoID;
  copy.AccountID = tribe.AccountID;
  copy.MasterInstID = 0;  // the chief of an earlier replay is gone, and the next one takes his place
  if (!known) TribeInfo::UpdateInst(copy);
  for (const BuildingInst* each : tribe.BuildingInstList()) {
    if (!CommonManager::ValidInBattle(each->MyData())) continue;
    BuildingInfo::PlaceBuildingInst(copy.ID, each->ProtoID, each->Position, each->Grade, each->MyState(), true);
  }
  return copy;
}

}  // namespace

void KeepAction(const CombatInst& combat, const ActionInst& action) {
  constexpr std::size_t MostLogs = 30;
  if (!IsReported(combat)) return;
  const auto log = fight_logs->try_emplace(combat.ID).first;
  if (fight_logs->size() > MostLogs)
    fight_logs->erase(log == fight_logs->begin() ? std::next(log) : fight_logs->begin());
  log->second.SetWriteOffsetEnd();
  WriteKept(log->second, ValuesOf(action));
}

namespace {

AvatarInst& MakeTwin(TribeInst& copy, const AvatarInst& avatar) {
  Enlist(copy, avatar.ProtoID, avatar.Grade);
  AvatarInst& twin = *copy.FindAvatarInstByProtoID(avatar.ProtoID);
  twin.Name = avatar.Name;
  twin.Grade = avatar.Grade;
  twin.Stars = avatar.Stars;
  twin.Level = avatar.Level;
  twin.HorseInstID = avatar.HorseInstID;
  twin.MySkillIDs = avatar.MySkillIDs;
  twin.CurSkillIDs = avatar.CurSkillIDs;
  twin.SkillGrades = avatar.SkillGrades;
  return twin;
}

// The record of who acts, in the copy of his tribe. The same again for one that nobody else knows.
int TwinOf(const ActionInst& action) {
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
  const AvatarInst* twin = copy->FindAvatarInstByProtoID(actor->ProtoID);
  return twin ? twin->ID : MakeTwin(*copy, *actor).ID;  // he has left his seat since
}

}  // namespace

std::vector<ActionInst*> ActionsForReplay(CombatInst& combat) {
  if (!fight_logs->contains(combat.ID)) ImagineFightAgain(combat);
  const auto found = fight_logs->find(combat.ID);
  if (found == fight_logs->end()) return {};
  QoNetwork::QoBuffer log = found->second;
  std::vector<ActionInst*> actions;
  while (log.GetUnreadSize() > 0) {
    ActionInst& action = MakeRecord<ActionInst>(combat.TribeInstID, 0);
    auto values = ValuesOf(action);
    if (!ReadKept(log, values)) break;
    action.CombatInstID = combat.ID;
    action.ActionInstID = TwinOf(action);
    actions.push_back(&action);
  }
  return actions;
}

TribeInst* CopyForReplay(const CombatInst& combat, int tribe_id) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_id);
  if (!tribe) return nullptr;
  const bool guards_island =
      combat.MyType() == CombatType::Island && combat.BindID > 0 && tribe_id == combat.TargetTribeInstID;
  TribeInst* copy = &MakeReplayTribe(*tribe);
  int huts = 0;
  for (const AvatarInst* each : DefendersOf(*tribe)) {
    MakeTwin(*copy, *each);
    if (guards_island && each->Type == AvatarType::Warrior && huts < MostIslandHuts)
      RaiseIslandHut(*copy, tribe->GetHomeGrade(), huts++);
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
