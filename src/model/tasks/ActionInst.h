#pragma once

#include "model/base/BaseInfo.h"

class ActionInfo;
class CombatInst;

ENUM(ActionType, None = 0, CreateAvatar = 1, UseSkill = 2, Movement = 3, AvatarDeath = 4, BuildingDeath = 5,
     HeroRespawn = 6, BuildngUseSkill = 7, StopMove = 8)

// One entry of a combat's log.
class ActionInst : public RecordOf<ActionInst, ActionInfo, RecordKind::ActionInst> {
 public:
  int CombatInstID = 0;
  float ActionTime = 0;  // seconds since the battle started
  int ActionTypeValue = 0;
  int ActionInstID = 0;  // the record of the avatar or building that acts
  int ActionGameID = 0;  // and its scene object
  int TargetObjcetID = 0;
  int TargetGameID = 0;
  float PosX = 0, PosY = 0, PosZ = 0;
  int Team = 0;

  ActionType PlayerActionType() const { return ActionType(ActionTypeValue); }
  CombatInst* MyCombatInst() const;
};

// Actions are not stored: who wants one later holds it.
class ActionInfo : public BaseInfo<ActionInst> {
 public:
  static inline Event<ActionInst&> OnCreateActionInst;

  static bool UpdateInst(ActionInst& inst);
  static bool RemoveInst(ActionInst& inst, bool delete_db);

  // Numbers an action of this device, enters it into the log of its combat and announces it. False without that combat.
  static bool GenerateActionInst(ActionInst& inst);
};
