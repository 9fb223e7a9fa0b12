#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/tasks/ActionInst.h"

class AvatarInst;
class CombatInfo;
class TaskInst;

ENUM(CombatType, None = 0, Task = 1, PK = 2, Pirate = 3, Island = 5, Train = 6, ThreeStar = 9, Act = 10, HelpMe = 11)
ENUM(CombatErrorEnum, None = 0, TargetInPK = 1, InPKCD = 2, NoPKCount = 3, NoPower = 4, NoMoney = 5, AttackerInPK = 6)

// The record of one battle, either running or past. TribeInstID is the attacker.
class CombatInst : public RecordOf<CombatInst, CombatInfo, RecordKind::CombatInst> {
 public:
  int TargetTribeInstID = 0;
  double StartTimeOA = 0;
  float TotalTime = 0;  // seconds
  bool AttackWin = false;
  int FinishStars = 0;
  int CombatTypeValue = 0;
  bool Rewarded = false;
  std::vector<int> AttackRewardIDs;
  std::vector<int> AttackRewardNums;
  std::vector<int> TargetRewardIDs;
  std::vector<int> TargetRewardNums;
  // What the battle is about, depending on its type:
  // - Task: row ID of the task
  // - Pirate, ThreeStar: id of the box (BoxInst) that stands for the opponent
  // - Island: id of the IslandInst, or 0 if the battle was for a home
  // - Act: id of the ActivityInst
  // - HelpMe: id of the ShareInst in which another player asks for help
  // - PK (arena): above 0 if the attacker has taken the defender's rank
  int BindID = 0;
  std::string MyTribeName;
  std::string TargetTribeName;
  int DefenceDiamonds = 0;     // diamonds that the defender can still claim for a successful defence
  double LastCheckTimeOA = 0;  // when the player last looked at the report; a date in the future means "not yet"
  bool IsFake = false;
  bool IsFinished = true;  // false while the battle is running

  static inline Event<CombatInst&> OnCombatInstFinish;
  static inline Event<CombatInst&, TaskInst&, float /*total_time*/, bool /*att_win*/, int /*stars*/, int /*souls*/>
      OnPirateCombatForceFinish;

  CombatType MyType() const { return CombatType(CombatTypeValue); }
  DateTime StartTime() const { return ToDate(StartTimeOA); }
  DateTime LastCheckTime() const { return ToDate(LastCheckTimeOA); }
  TribeInst* TargetTribeInst() const;
  // Whether there was a fight for an island or a home (both have the type Island). Without a fight, TotalTime is 0.
  bool IsPVP() const { return CombatTypeValue == CombatType::Island && TotalTime > 0; }

  ProductStacks GetAttackRewards() const;
  ProductStacks GetTargetRewards() const;
  // Stores the rewards of the attacker or of the defender in this record, in place of those that it had before.
  void SaveRewards(bool is_attacker, const ProductStacks& rewards);
  // Despite its name, replaces the earlier rewards instead of adding to them. Leaves out stacks without a product or
  // with a count of 0.
  void AddRewards(bool is_attacker, ProductStacks rewards);
  ProductStacks GetDefenceRewards();             // gives the defender his DefenceDiamonds, and returns them
  void DoCheckInfo();                            // notes that the player has looked at the report
  static ProductStack GetHeroRespawnResource();  // the price for bringing a dead hero back, in diamonds
  bool CanRespawnHero() const;                   // a dead hero can be brought back once, in some types of battle

  // Lets one of the attacker's bosses join the battle, which costs the boss some power. Only one boss can join.
  bool CallBoss(AvatarInst& boss);

  // Applies an action and adds it to the log of the battle. Returns false if the player wants to revive his hero but
  // cannot.
  bool DoPlayerAction(ActionInst& action);
  bool ApplyAction(const ActionInst& action);  // like DoPlayerAction, but without adding to the log
  // Ends the battle. Returns the attacker's rewards, or an empty list if only the server computes them. `host_inst`
  // gets the task that the battle was about, or null.
  ProductStacks FinishCombat(float total_time, bool attack_win, int stars, TaskInst*& host_inst);
  // Takes `point` coins from the ship that pirates attack in this battle. Returns how many coins are still on board.
  int ReducePoint(int point);

 private:
  bool RespawnHero();

  bool m_att_hero_dead = false, m_has_respawned = false, m_has_boss = false;
};

class CombatInfo : public BaseInfo<CombatInst> {
 public:
  // Lets the tribe pay for a battle, and creates the battle's record. If the tribe may not start the battle, returns
  // null and sets `error` to the reason.
  static CombatInst* GenerateCombatInst(CombatType ctype, int tribe_inst_id, int target_tribe_inst_id, int bind_id,
                                        CombatErrorEnum& error);
};
