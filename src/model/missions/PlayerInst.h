#pragma once

#include <string>
#include <vector>

#include "model/base/BaseInfo.h"
#include "model/base/PayWith.h"

class ActivityInst;
class PlayerInfo;

// What happens in a tribe's battle against the boss of an activity: for example, the boss is hit, or the hero dies.
ENUM(PlayerAction, None = 0, AttackBoss = 1, Death = 2, Respawn = 3, BuildingDestroy = 4, ExitBattle = 5)

// How one tribe takes part in an activity: whether its hero is alive, its score and its rank.
class PlayerInst : public RecordOf<PlayerInst, PlayerInfo, RecordKind::PlayerInst> {
 public:
  int ActivityInstID = 0;
  int Score = 0;
  int Rank = 0;
  std::vector<int> RewardIDs;   // not used: rewards are computed from the rank (ActivityInfo::GetRewardsByRank)
  std::vector<int> RewardNums;  // not used
  bool IsLive = true;           // false while the tribe's hero is dead in the fight against the world boss
  bool PlayerWin = false;       // the players have defeated the boss
  int RespawnCount = 0;         // how often the hero has returned to life in the fight against the world boss
  int PlayCount = 0;            // always 0, because AddPlayCount is never called
  double CreateTimeOA = 0;      // like the next two dates, in days since 30 December 1899
  double LastDeathTimeOA = 0;
  double LastLeaveTimeOA = 0;

  ActivityInst* MyActivityInst() const;
  BaseInst* SecondParent() const override;  // the activity; the first parent is the tribe
  std::string PlayerName() const;           // the name of the tribe; if the tribe is not loaded, its last known name
  void SetPlayerName(const std::string& name) { m_player_name = name; }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  DateTime LastDeathTime() const { return ToDate(LastDeathTimeOA); }
  DateTime LastLeaveTime() const { return ToDate(LastLeaveTimeOA); }

  float GetRespawnTime() const;   // the waiting time after a death, in seconds; grows with each respawn
  float RemainSpawnTime() const;  // how many seconds of this waiting time are left
  int GetRespawnDiamonds() const;
  // For AttackBoss, `act_value` is the damage. For Respawn, 1 means: pay diamonds if the waiting time is not over.
  bool DoPlayerAction(PlayerAction act_type, int act_value);
  bool Respawn(IfTooEarly if_too_early);
  void AddPlayCount();

 private:
  bool PayRespawn();

  mutable std::string m_player_name;  // the last known name
};

class PlayerInfo : public BaseInfo<PlayerInst> {
 public:
  static PlayerInst* GeneratePlayerInst(ActivityInst& activity_inst, int tribe_inst_id);
};
