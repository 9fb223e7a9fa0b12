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
  // Who holds the island. 0: the tribe to which this record belongs (TribeInstID). Above 0: for the type Tribe, the id
  // of another tribe's record (TribeInst); for the types PVE and BOSS, the id of a table row (TribeData). -1: not set
  // yet.
  int TargetID = -1;
  int Grade = 1;
  int Position = 0;
  int CombatCount = 0;      // how often the tribe to which this record belongs has won the island in a battle
  double CreateTime0A = 0;  // when the current holder came
  // The reward for beating the island's holder. Only used if there is no row for the island's grade in the table with
  // the rewards of islands (IslandTributeData).
  std::vector<int> ProductIDs;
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
  float RemainTime() const;  // for the type BOSS: seconds until the boss leaves; for other types: 0
  void SetRemainTime(float seconds);
  // If another tribe holds the island: seconds until the player can get a different opponent there for free.
  float GetResetIslandRemainTime() const;

  TribeInst* TargetTribe() const;
  void RefreshTargetTribeInfo();
  // Changes the holder of the island. `can_upgrade` is true if the tribe that owns this record (TribeInstID) has just
  // won the island in a battle. Such a victory can raise the island's grade.
  void SetTargetID(int holder_id, bool can_upgrade);
  bool CheckTargetAvailable();
  // The player wants a different opponent on the island. If it is too early to get one for free, and `if_too_early` is
  // PayDiamonds, pays diamonds for it. Always returns null, because only the server can choose the new opponent.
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
