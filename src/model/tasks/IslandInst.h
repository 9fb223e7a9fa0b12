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
  // Who holds the island:
  // - 0: the tribe to which this record belongs (TribeInstID).
  // - Above 0, if MyType() is Tribe: another tribe. The number is the id of its record (TribeInst).
  // - Above 0, if MyType() is PVE or BOSS: a tribe of the computer, or a boss. The number is the id of a row of
  //   TribeData.
  // - -1: not set yet.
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
  // Despite its name: the seconds since the tribute was last collected or, if that was later, since the island got its
  // present holder.
  float WaitToGatherTime() const;
  void SetWaitToGatherTime(float seconds);
  float RemainTime() const;  // if MyType() is BOSS: seconds until the boss leaves the island; otherwise 0
  void SetRemainTime(float seconds);
  // If another tribe holds the island: seconds until the player can get a different opponent there for free.
  float GetResetIslandRemainTime() const;

  TribeInst* TargetTribe() const;
  void RefreshTargetTribeInfo();
  // Changes the holder of the island. `was_won_in_battle` is true if the tribe that owns this record (TribeInstID) has
  // just won the island in a battle. Such a victory can raise the island's grade.
  void SetTargetID(int holder_id, bool was_won_in_battle);
  bool CheckTargetAvailable();
  // Despite its name, only pays for a different opponent on the island: diamonds if it is too early to get him for free
  // and `if_too_early` is PayDiamonds, otherwise nothing. Always returns null, because the server chooses the opponent.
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
