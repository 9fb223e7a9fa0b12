#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/PayWith.h"

class IslandInfo;
struct IslandTributeData;

ENUM(IslandType, None = 0, PVE = 2, Tribe = 4, BOSS = 5)

// The record of an island on one of the tribe's routes. ProtoID is the id of the route's row in the table of tasks. The
// island pays a tribute while the tribe itself holds it (TargetID is 0). Else it is held by another player, a tribe of
// the computer or a boss, and has to be conquered.
class IslandInst : public RecordOf<IslandInst, IslandInfo, RecordKind::IslandInst> {
 public:
  // The holder: 0 for the tribe of this record, else the id of another tribe's record. For islands of the types PVE and
  // BOSS, the id of a table row (TribeData). -1 until the first holder is set.
  int TargetID = -1;
  int Grade = 1;
  int Position = 0;
  int CombatCount = 0;          // how often the tribe has conquered the island
  double CreateTime0A = 0;      // when the current holder came
  std::vector<int> ProductIDs;  // the reward for beating the holder, if the table has none for the island's grade
  std::vector<int> ProductNums;
  int ProductID = 0;  // what the island pays as tribute: money or wood
  double LastGatherTimeOA = 0;
  double LastUpdateTimeOA = 0;
  std::string TribeName;  // name of the tribe that holds the island
  int TribeGrade = 0;     // grade of the holder's tribe
  int MasterSex = 0;      // sex of the holder's chief

  IslandType MyType() const { return IslandType(Type); }
  DateTime CreateTime() const { return ToDate(CreateTime0A); }
  DateTime LastGatherTime() const { return ToDate(LastGatherTimeOA); }
  float WaitToGatherTime() const;  // seconds since the last collection, or since the holder has changed
  void SetWaitToGatherTime(float seconds);
  float RemainTime() const;  // seconds until a boss leaves; 0 for other islands
  void SetRemainTime(float seconds);
  float GetResetIslandRemainTime() const;  // seconds until the player can search for another holder for free

  TribeInst* TargetTribe() const;
  void RefreshTargetTribeInfo();
  void SetTargetID(int holder_id, bool can_upgrade);
  bool CheckTargetAvailable();
  // With IfTooEarly::PayDiamonds, pays diamonds to search for another holder of the island before the waiting time is
  // over. Always returns null, because only servers know which tribes can be found.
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

 private:
  void CountVictory();
};

class IslandInfo : public BaseInfo<IslandInst> {
 public:
  static inline Event<IslandInst&, int /*target_id*/> OnIslandChangeTarget;

  static bool UpdateInst(IslandInst& inst);
  static IslandInst* GenerateIslandInst(int tribe_inst_id, int task_id, int position, IslandType itype);
};
