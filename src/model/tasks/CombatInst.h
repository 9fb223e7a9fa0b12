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
  // What the battle is about. Depending on the type: id of a task's row, or id of the record of a box, an island, an
  // activity or a request for help. In the arena, servers store the rank that the defender has lost to the attacker.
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
  // Whether this was a real battle for a tribe's island or home; both have the type Island. A tribe can also lose an
  // island without a battle. The record of such a loss has a TotalTime of 0.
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

  // Applies an action of the battle and adds it to the log. If the action would bring a dead hero back to life, but
  // that is not allowed or the tribe cannot pay for it, does nothing and returns false.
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
  // Creates the record of a new battle, if the tribe may start it and can pay for it. Otherwise returns null, and sets
  // `error` to the reason. If there is no tribe `tribe_inst_id`, returns null and sets `error` to None.
  static CombatInst* GenerateCombatInst(CombatType ctype, int tribe_inst_id, int target_tribe_inst_id, int bind_id,
                                        CombatErrorEnum& error);
};
