#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/PayWith.h"

class IslandInfo;
struct IslandTributeData;

ENUM(IslandType, None = 0, PVE = 2, Tribe = 4, BOSS = 5)

// An island on a route of the tribe. It pays a tribute while the tribe holds it. ProtoID is the route's id in TaskData.
class IslandInst : public RecordOf<IslandInst, IslandInfo, RecordKind::IslandInst> {
 public:
  // Who holds the island:
  // - 0: the tribe to which this record belongs
  // - above 0: id of another tribe's record or, if MyType() is PVE or BOSS, of a row of TribeData
  int TargetID = -1;  // -1: not set yet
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
  // Despite its name: the seconds since the tribute was last collected or the island changed hands, whichever was
  // later.
  float WaitToGatherTime() const;
  void SetWaitToGatherTime(float seconds);
  float RemainTime() const;  // if MyType() is BOSS: seconds until the boss leaves the island; otherwise 0
  void SetRemainTime(float seconds);
  // If another tribe holds the island: seconds until the player can get a different opponent there for free.
  float GetResetIslandRemainTime() const;

  TribeInst* TargetTribe() const;
  void RefreshTargetTribeInfo();
  // Changes the holder of the island. If the tribe of this record has won the island in a battle, the island's grade
  // can rise.
  void SetTargetID(int holder_id, bool was_won_in_battle);
  bool CheckTargetAvailable();
  // With IfTooEarly::PayDiamonds, pays for skipping the wait until the next opponent. Returns null, because the server
  // chooses the opponent.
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
