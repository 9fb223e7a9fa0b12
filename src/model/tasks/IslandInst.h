#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/PayWith.h"

class IslandInfo;
struct IslandTributeData;

ENUM(IslandType, None = 0, PVE = 2, Tribe = 4, BOSS = 5)

// One island of a sea task (ProtoID) that the tribe holds. Without a target it pays a tribute; the target is a
// computer's tribe, a player's or a boss.
class IslandInst : public RecordOf<IslandInst, IslandInfo, RecordKind::IslandInst> {
 public:
  int TargetID = -1;
  int Grade = 1;
  int Position = 0;
  int CombatCount = 0;
  double CreateTime0A = 0;      // the target set
  std::vector<int> ProductIDs;  // the reward for beating the target
  std::vector<int> ProductNums;
  int ProductID = 0;  // the tribute: money or woods
  double LastGatherTimeOA = 0;
  double LastUpdateTimeOA = 0;
  std::string TribeName;  // of the target
  int TribeGrade = 0;
  int MasterSex = 0;

  IslandType MyType() const { return IslandType(Type); }
  DateTime CreateTime() const { return ToDate(CreateTime0A); }
  DateTime LastGatherTime() const { return ToDate(LastGatherTimeOA); }
  float WaitToGatherTime() const;  // seconds since the last tribute
  void SetWaitToGatherTime(float seconds);
  float RemainTime() const;  // of a boss, in seconds
  void SetRemainTime(float seconds);
  float GetResetIslandRemainTime() const;  // until another target is free

  TribeInst* TargetTribe() const;
  void RefreshTargetTribeInfo();
  void SetTargetID(int target_id, bool can_upgrade);
  bool CheckTargetAvailable();
  // Pays for the rest of the wait if asked to. Always returns null: only servers know which tribes can be found.
  TribeInst* SearchPKTribe(IfTooEarly if_too_early);

  ProductStacks Rewards() const;
  ProductStack GetBattlePrice() const;
  ProductStacks GetTargetTribeRewards() const;
  void RefreshTargetTribeRewards();
  const IslandTributeData* CurIslandTributeData() const;
  int GetCurrentTribute() const;
  int GetTributeCountByHours(float hours) const;
  int GatherTribute();

  void SetRootPosition(int pos);
  void InitialProductID();
};

class IslandInfo : public BaseInfo<IslandInst> {
 public:
  static inline Event<IslandInst&, int /*target_id*/> OnIslandChangeTarget;

  static bool UpdateInst(IslandInst& inst);
  static IslandInst* GenerateIslandInst(int tribe_inst_id, int task_id, int position, IslandType itype);
};
