#include "model/tasks/CombatInst.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/Boss.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/social/FriendInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"

TribeInst* CombatInst::TargetTribeInst() const { return TribeInfo::GetInst(TargetTribeInstID); }
ProductStacks CombatInst::GetAttackRewards() const { return MakeStacks(AttackRewardIDs, AttackRewardNums); }
ProductStacks CombatInst::GetTargetRewards() const { return MakeStacks(TargetRewardIDs, TargetRewardNums); }

// Stores what the attacker or the defender gets for the battle. Replaces what was stored before.
void CombatInst::SaveRewards(bool is_attacker, const ProductStacks& rewards) {
  SplitStacks(rewards, is_attacker ? AttackRewardIDs : TargetRewardIDs,
              is_attacker ? AttackRewardNums : TargetRewardNums);
  UpdateToDB();
}

void CombatInst::AddRewards(bool is_attacker, ProductStacks rewards) {
  std::erase_if(rewards, [](const ProductStack& each) { return each.ProtoID <= 0 || each.Count <= 0; });
  SaveRewards(is_attacker, rewards);
}

// Claims the diamonds for a successful defence.
ProductStacks CombatInst::GetDefenceRewards() {
  TribeInst* defender = TargetTribeInst();
  if (DefenceDiamonds <= 0 || !defender) return {};
  const ProductStack reward{CommonManager::DiamondProductID, DefenceDiamonds};
  DefenceDiamonds = 0;
  defender->AddDiamond(reward.Count, DiamondEventType::DefenseReward);
  UpdateToDB();
  return {reward};
}

void CombatInst::DoCheckInfo() {
  LastCheckTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
}

ProductStack CombatInst::GetHeroRespawnResource() {
  const ProductData* rebirth = DataBank().GetProductData(CommonManager::RebirthProductID);
  return {CommonManager::DiamondProductID, CommonManager::ConvertMoneyToDiamond(rebirth ? rebirth->Money : 0)};
}

// A dead hero can return once in a battle, and only in these types of battle. Fights against the world boss have rules
// of their own: see PlayerInst::Respawn.
bool CombatInst::CanRespawnHero() const {
  switch (MyType()) {
    case CombatType::Task:
    case CombatType::Pirate:
    case CombatType::ThreeStar:
    case CombatType::Act:
    case CombatType::HelpMe:
      return !m_has_respawned;
    default:
      return false;
  }
}

// Brings the attacker's dead hero back for diamonds.
bool CombatInst::RespawnHero() {
  TribeInst* tribe = CanRespawnHero() ? MyTribeInst() : nullptr;
  if (!tribe || !tribe->UseStorage(GetHeroRespawnResource(), DiamondEventType::WorldBossSpawn)) return false;
  m_att_hero_dead = false;
  m_has_respawned = true;
  return true;
}

// Lets one of the attacker's own bosses join the battle. Fails if the boss is tired, or if one has joined already.
bool CombatInst::CallBoss(AvatarInst& boss) {
  const bool is_own_boss = boss.Type == AvatarType::Boss && boss.Permanent && boss.TribeInstID == TribeInstID;
  if (IsFinished || m_has_boss || !is_own_boss || Boss::IsTired(boss)) return false;
  Boss::Fight(boss);
  m_has_boss = true;
  return true;
}

// Keeps track of whether the attacker's hero is alive. Returns false if the player wants to revive him but cannot.
bool CombatInst::ApplyAction(const ActionInst& action) {
  const ActionType type = action.PlayerActionType();
  if (type == ActionType::HeroRespawn) {
    const bool is_alive = !m_att_hero_dead;
    return is_alive || RespawnHero();  // for a living hero, there is nothing to do or to pay
  }
  if (type != ActionType::AvatarDeath && type != ActionType::CreateAvatar) return true;
  const AvatarInst* avatar = AvatarInfo::GetInst(action.ActionInstID);
  const bool is_attackers_hero = avatar && avatar->Type == AvatarType::Hero && avatar->TribeInstID == TribeInstID;
  // With the type CreateAvatar, the hero has just entered the battle, so he is alive.
  if (is_attackers_hero) m_att_hero_dead = type == ActionType::AvatarDeath;
  return true;
}

bool CombatInst::DoPlayerAction(ActionInst& action) {
  if (!ApplyAction(action)) return false;
  action.TribeInstID = TribeInstID;
  action.CombatInstID = ID;
  ActionInfo::GenerateActionInst(action);
  return true;
}

namespace {

// The Win... functions return the attacker's rewards, or an empty list if only the server computes them.

// Unlocks the next elite level, and returns the reward for this one. The tribe's task of the type EliteHost
// (`battle_task`) stores which level can be played now.
ProductStacks WinEliteLevel(const TaskData& level, const TribeInst& tribe, TaskInst*& battle_task) {
  battle_task = tribe.FindTaskInstByEnermyID(TaskType::EliteHost, level.ID);
  if (battle_task) {
    battle_task->FinishStars = 0;  // elite levels have no stars
    const bool is_first_level = level.ParentID <= 0;
    if (is_first_level) battle_task->UpdateStartTime();  // on a new day, begins a new count of victories
    const auto& next_levels = DataBank().GetTasksByParent(level.ID);
    battle_task->SetEnermyID(next_levels.empty() ? 0 : next_levels.front()->ID, /*update_time=*/false);
    battle_task->AddFinishCountWithoutReset();
  }
  return level.GetBaseRewards(level.Grade, std::nullopt, CommonManager::MyCommonData().TaskGradeRewardRate);
}

ProductStacks WinTask(const CombatInst& combat, const TribeInst& tribe, TaskInst*& battle_task) {
  const TaskData* level = DataBank().TaskDB.Find(combat.BindID);
  if (!level) return {};
  if (level->Type == TaskType::Elite) return WinEliteLevel(*level, tribe, battle_task);
  battle_task = tribe.FindTaskInstByProtoID(level->ID);
  return {};
}

// The attacker has won in the arena. The victory is counted in the arena's task on the sea map.
ProductStacks WinPK(const CombatInst& combat, const TribeInst& tribe, TaskInst*& battle_task) {
  const auto tasks = DataBank().GetTasksByType(TaskType::PKRank, /*only_top=*/false);
  if (combat.TargetTribeInst() && !tasks.empty()) battle_task = tribe.FindTaskInstByProtoID(tasks.front()->ID);
  if (battle_task) battle_task->AddFinishCount();
  return {};
}

ProductStacks WinPirate(const CombatInst& combat, TaskInst*& battle_task) {
  BoxInst* pirates = BoxInfo::GetInst(combat.BindID);
  if (!pirates) return {};
  battle_task = pirates->MyTaskInst();
  BoxInfo::RemoveInst(*pirates, /*delete_db=*/true);
  return combat.GetAttackRewards();
}

// Counts a victory in the trial of stars, and returns the reward.
ProductStacks WinThreeStar(const CombatInst& combat, TaskInst*& battle_task) {
  BoxInst* opponent = BoxInfo::GetInst(combat.BindID);
  battle_task = opponent ? opponent->MyTaskInst() : nullptr;
  if (!battle_task) return {};
  battle_task->AddFinishCount();
  return opponent->Prices().value_or(ProductStacks());  // for an opponent, Prices returns the reward for beating him
}

// Counts the victory in the task whose BindID is the id of the activity's record, if there is one.
ProductStacks WinActivity(const CombatInst& combat, const TribeInst& tribe) {
  if (!ActivityInfo::GetInst(combat.BindID)) return {};
  const auto tasks = DataBank().GetTasksByType(TaskType::Act, /*only_top=*/false);
  const auto task = std::ranges::find(tasks, combat.BindID, &TaskData::BindID);
  TaskInst* played = task == tasks.end() ? nullptr : tribe.FindTaskInstByProtoID((*task)->ID);
  if (played) played->AddFinishCount();
  return {};
}

// Returns the tribe's rewards for winning a battle in which it has helped another tribe.
ProductStacks WinForFriend(const CombatInst& combat, const TribeInst& tribe) {
  ShareInst* share = ShareInfo::GetInst(combat.BindID);
  if (!share) return {};
  if (share->TryFinishShare(tribe.ID)) return combat.GetAttackRewards();
  return share->Rewards().value_or(ProductStacks());
}

// Applies the attacker's victory and returns his rewards. In some types of battle, sets `battle_task` to the task that
// the battle was about.
ProductStacks Win(const CombatInst& combat, const TribeInst& tribe, TaskInst*& battle_task) {
  switch (combat.MyType()) {
    case CombatType::Task:
      return WinTask(combat, tribe, battle_task);
    case CombatType::PK:
      return WinPK(combat, tribe, battle_task);
    case CombatType::Pirate:
      return WinPirate(combat, battle_task);
    case CombatType::ThreeStar:
      return WinThreeStar(combat, battle_task);
    case CombatType::Act:
      return WinActivity(combat, tribe);
    case CombatType::HelpMe:
      return WinForFriend(combat, tribe);
    default:
      return {};
  }
}

// Lets the tribe's fans fight the boss of a task as well, because the tribe has lost against him.
void CallFans(const TribeInst& tribe, ActivityInst& activity) {
  const std::vector<FansInst*> fans = tribe.FansInstList();
  for (const FansInst* fan : fans) {
    if (activity.GetPlayerInstByTribeInstID(fan->ProtoID)) continue;
    activity.CreateNewPlayer(fan->ProtoID, /*set_current=*/false);
    activity.PushActivity(fan->ProtoID);
  }
  if (!fans.empty()) activity.PushActivity(tribe.ID);
}

// Applies the attacker's defeat. After a battle against pirates, sets `battle_task` to the task that they belong to.
void Lose(const CombatInst& combat, const TribeInst& tribe, TaskInst*& battle_task) {
  if (combat.MyType() == CombatType::Act) {
    ActivityInst* activity = ActivityInfo::GetInst(combat.BindID);
    const bool is_own_boss = activity && activity->Type == ActivityType::BossTask && activity->TribeInstID == tribe.ID;
    if (is_own_boss) CallFans(tribe, *activity);
  } else if (combat.MyType() == CombatType::Pirate) {
    const BoxInst* box_of_pirates = BoxInfo::GetInst(combat.BindID);
    battle_task = box_of_pirates ? box_of_pirates->MyTaskInst() : nullptr;
  }
}

}  // namespace

// Ends the battle. Returns the attacker's rewards, or an empty list if only the server computes them.
ProductStacks CombatInst::FinishCombat(float total_time, bool attack_win, int stars, TaskInst*& host_inst) {
  host_inst = nullptr;
  if (IsFinished) return {};
  IsFinished = true;
  TotalTime = total_time;
  AttackWin = attack_win && !m_att_hero_dead;
  FinishStars = stars;
  ProductStacks rewards;
  const TribeInst* attacker = MyTribeInst();
  if (attacker && stars > 0) {
    rewards = Win(*this, *attacker, host_inst);
    SaveRewards(/*is_attacker=*/true, rewards);
  } else if (attacker && stars == 0) {
    Lose(*this, *attacker, host_inst);
  }
  OnCombatInstFinish(*this);
  ForgetChildren();  // the log of the battle is no longer needed
  UpdateToDB();
  return rewards;
}

// Takes money (`point`) from the transport that pirates are attacking, and returns how much is left. If nothing is
// left, the pirates have won, and the transport and the battle end.
int CombatInst::ReducePoint(int point) {
  const BoxInst* pirates = MyType() == CombatType::Pirate ? BoxInfo::GetInst(BindID) : nullptr;
  TaskInst* transport = pirates ? pirates->MyTaskInst() : nullptr;
  if (!transport) return 0;
  transport->ReducePoint(point);
  const int money_left = transport->Point;
  if (money_left <= 0) {
    std::optional<ProductStacks> no_rewards;
    transport->TryFinishPortEvent(no_rewards);  // a ship without money brings no rewards
    // The player has lost against the pirates. In this battle, he is the attacker, so att_win is false.
    OnPirateCombatForceFinish(*this, *transport, CommonManager::CompareDateTime(StartTime()), /*att_win=*/false,
                              /*stars=*/0, /*souls=*/0);
  }
  return money_left;
}
