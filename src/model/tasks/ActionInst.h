#pragma once

#include "model/base/BaseInfo.h"

class ActionInfo;
class CombatInst;

ENUM(ActionType, None = 0, CreateAvatar = 1, UseSkill = 2, Movement = 3, AvatarDeath = 4, BuildingDeath = 5,
     HeroRespawn = 6, BuildngUseSkill = 7, StopMove = 8)

// One entry in the log of a battle: what a unit, a building or the player did, and when. Replays repeat these actions.
class ActionInst : public RecordOf<ActionInst, ActionInfo, RecordKind::ActionInst> {
 public:
  int CombatInstID = 0;
  float ActionTime = 0;  // seconds since the battle started
  int ActionTypeValue = 0;
  int ActionInstID = 0;  // id of the record of the avatar or building that acts
  int ActionGameID = 0;  // id of the scene object (GameBehaviorID) of the avatar or building that acts
  // What this number means depends on the type of the action:
  // - UseSkill, BuildngUseSkill: id of the skill's table row
  // - CreateAvatar: 1 for a boss, otherwise 0
  // - BuildingDeath: the team of the building
  int TargetObjcetID = 0;
  int TargetGameID = 0;  // for UseSkill and BuildngUseSkill: id of the target's scene object (GameBehaviorID)
  float PosX = 0, PosY = 0, PosZ = 0;
  int Team = 0;  // the team of the avatar or building that acts (AttackingTeam or DefendingTeam)

  ActionType PlayerActionType() const { return ActionType(ActionTypeValue); }
  CombatInst* MyCombatInst() const;
};

// This collection does not store its records. To keep an action, point a RecordPtr at it.
class ActionInfo : public BaseInfo<ActionInst> {
 public:
  static inline Event<ActionInst&> OnCreateActionInst;

  static bool UpdateInst(ActionInst& inst);
  static bool RemoveInst(ActionInst& inst, bool delete_db);

  // Gives a new action an id, adds it to the children of its battle, and raises OnCreateActionInst. Returns false if
  // the battle does not exist.
  static bool GenerateActionInst(ActionInst& inst);
};
