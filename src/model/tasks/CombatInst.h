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

// One battle that a tribe fought or fights.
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
  int BindID = 0;  // what it is about, by its type: a task's row, or the record of a box, island, activity or share
  std::string MyTribeName;
  std::string TargetTribeName;
  int DefenceDiamonds = 0;     // that the defender may still collect
  double LastCheckTimeOA = 0;  // looked at by the player
  bool IsFake = false;
  bool IsFinished = true;  // false from the server's word that it began until its end

  static inline Event<CombatInst&> OnCombatInstFinish;
  static inline Event<CombatInst&, TaskInst&, float /*total_time*/, bool /*att_win*/, int /*stars*/, int /*souls*/>
      OnPirateCombatForceFinish;

  CombatType MyType() const { return CombatType(CombatTypeValue); }
  DateTime StartTime() const { return ToDate(StartTimeOA); }
  DateTime LastCheckTime() const { return ToDate(LastCheckTimeOA); }
  TribeInst* TargetTribeInst() const;
  bool IsPVP() const { return CombatTypeValue == CombatType::Island && TotalTime > 0; }

  ProductStacks GetAttackRewards() const;
  ProductStacks GetTargetRewards() const;
  void SaveRewards(bool is_attacker, const ProductStacks& rewards);
  void AddRewards(bool is_attacker, ProductStacks rewards);  // saves those that name a product and a count
  ProductStacks GetDefenceRewards();
  void DoCheckInfo();
  static ProductStack GetHeroRespawnResource();  // diamonds
  bool CanRespawnHero() const;                   // once in a battle, and not in all kinds

  // A boss of the attacker joins the battle, which costs him power. One does, unless he is tired.
  bool CallBoss(AvatarInst& boss);

  // Logs what the player did, as action describes it: its type, time, place and who acts on what. False for a hero who
  // may not come back or is not paid for.
  bool DoPlayerAction(ActionInst& action);
  bool Admit(const ActionInst& action);  // the same without the log
  // Hands out the attacker's rewards and, in host_inst, the task that the battle was about.
  ProductStacks FinishCombat(float total_time, bool attack_win, int stars, TaskInst*& host_inst);
  int ReducePoint(int point);  // of a pirate's task; gives those left

 private:
  bool RespawnHero();

  bool m_att_hero_dead = false, m_has_respawned = false, m_has_boss = false;
};

class CombatInfo : public BaseInfo<CombatInst> {
 public:
  // A combat of this device alone, after the checks that the server makes for others. Null with the error.
  static CombatInst* GenerateCombatInst(CombatType ctype, int tribe_inst_id, int target_tribe_inst_id, int bind_id,
                                        CombatErrorEnum& error);
};
