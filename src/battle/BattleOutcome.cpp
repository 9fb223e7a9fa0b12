#include <algorithm>

#include "app/network/BossStrikes.h"
#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "battle/UIStarRuleItem.h"
#include "data/rows/CommonData.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/messages/BattleMessages.h"
#include "platform/base/DateTime.h"
#include "scene/UIHpBar.h"
#include "scene/avatars/Avatar.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// How a battle ends:
//
// 1. WaitToGameOver decides the outcome and shows the last moment in slow motion. Some endings skip this step, such as
//    a surrender.
// 2. GameOver stops the fight and reports it to the server.
// 3. DoFinishBattle receives the rewards, and DoShowResultUI shows the result.
// 4. DoContinue leaves the scene, or TryReplayGame starts the same battle again.

namespace {

constexpr float SecondsToRead = 2;  // how long a warning stays visible before the scene changes

bool IsAnswerOverdue(double asked_at) { return Clock::SecondsSinceStart() - asked_at >= Requests::AnswerTimeout; }

}  // namespace

// --- what ends a battle ---

// Removes a unit that has died or left the field. Ends the battle if this loss decides it.
void BattleManager::OnAvatarDeath(Avatar& avatar) {
  if (avatar.OnlyForDisp) return;  // a figure that a panel shows, not a unit on the field
  for (UnitList* list : {&TotalAvatarList[AttackingTeam], &TotalAvatarList[DefendingTeam], &m_temporary_units}) {
    list->Remove(avatar);
  }
  if (!IsRunning()) return;

  if (AvatarInst* record = avatar.MyInst()) ++record->Count;  // despite its name, Count is the number of units lost
  Avatar* enemy_hero = HeroAvatarList[avatar.TargetTeam()].Get();
  if (enemy_hero) {
    const float rage = avatar.MyData()->Nu;  // each death makes the enemy's hero angrier
    if (rage > 0) enemy_hero->AddNu(rage);
  }

  if (avatar.MyAvatarType() == AvatarType::Boss) OnBossDeath(avatar);
  if (avatar.IsHero()) {
    OnHeroDeath(avatar);
  } else if (avatar.Team == AttackingTeam) {
    AddAvatarResultValue(avatar.InstID, {.DeathCount = 1});  // for the statistics of the attackers' warriors
  } else {
    CountKill(avatar);  // can end the battle
  }

  const bool was_followed = m_followed_unit.Get() == &avatar;
  if (!was_followed) return;
  WorldManager::Instance->StopBindingCamera();
  FollowForemostUnit(/*seconds=*/1);
}

// If the first objective is to kill a number of certain enemies, counts them and ends the battle after the last one.
void BattleManager::CountKill(const Avatar& enemy) {
  const bool counts = m_finish_rule.Rule == StarRule::KillTarget && enemy.ProtoID == m_finish_rule.TargetID;
  if (!counts) return;
  ++m_finish_rule.Count;
  if (m_finish_rule.Count >= m_finish_rule.TargetValue) WaitToGameOver(EndingSeconds, CountStarsLater);
}

// Decides what follows a hero's death, such as a new hero or the end of the battle.
void BattleManager::OnHeroDeath(Avatar& hero) {
  const int team = hero.Team;
  if (HeroAvatarList[team].Get() != &hero) return;  // the next hero has replaced him already
  m_inherited_food[team] = hero.CurFood();          // the next hero takes over the food
  ClearSkillButtonList(team);
  if (DoHeroesWalkOnField()) {
    StopListeningTo(hero);
    HeroAvatarList[team] = nullptr;
  }
  if (team == AttackingTeam && IsWorldBoss()) return OnWorldBossHeroDeath();
  if (!DoHeroesWalkOnField()) return;  // the battle goes on

  const bool is_next_waiting = !WaitHeroInstList[team].empty();
  // StepWaitingHeroes brings the next hero in when these seconds are over.
  if (is_next_waiting) m_next_hero_seconds[team] = CommonManager::MyCommonData().HeroSpawnCD;
  if (team == DefendingTeam) return;  // the battle goes on, even if the defenders have no other hero
  if (is_next_waiting) return ShowNextHeroCountdown(m_next_hero_seconds[team]);
  const bool is_respawn_offered = !IsDecided() && OfferRespawn();
  if (!is_respawn_offered) WaitToGameOver(EndingSeconds, NoStars);
}

// Removes a dead boss from the list of his team, and checks whether his death ends the battle.
void BattleManager::OnBossDeath(Avatar& boss) {
  std::erase(boss.Team == AttackingTeam ? m_attacking_bosses : m_defending_bosses, PooledRef<Avatar>(&boss));
  if (boss.Team == AttackingTeam) return;
  const bool was_last = m_defending_bosses.empty();
  // In an activity, the server has its own count of the boss's hit points. AddDefeat brings this count to 0.
  if (was_last && m_activity_inst && IsNormalPlay()) BossStrikes::Instance->AddDefeat(*m_activity_inst);

  const bool shows_tribe = was_last || IsPlayersTeam(boss.Team);
  SetText(UILabelTargetName,
          shows_tribe ? EscapeMarkup(TribeInstList[DefendingTeam]->Name) : m_defending_bosses.front()->MyData()->Name);

  // If the goal is to destroy the enemy's home, but he has none, the attackers win when his last boss dies.
  const bool is_home_the_goal = m_finish_rule.Rule == StarRule::DestoryHome;
  const bool is_enemy_beaten = was_last && !IsWorldBoss() && is_home_the_goal && !HasEnemyHome();
  if (is_enemy_beaten) WaitToGameOver(EndingSeconds, CountStarsLater);
}

// Called when a building is destroyed. The battle ends if it was the home of a team.
void BattleManager::OnBuildingDestroied(Building& building) {
  if (!building.MyInst) return;
  if (m_activity_inst && IsRunning()) {
    ActivityMessages::SubmitDoPlayerAction(m_activity_inst->ID, PlayerAction::BuildingDestroy, building.InstID);
  }
  const bool is_home = std::ranges::count(WorldManager::Instance->HomeList, Ref<Building>(building)) > 0;
  if (is_home && IsUndecided()) EndAtDestroyedHome(building);
  OnBattleInfoUpdated();
}

// Ends the battle, because a team has lost its home. Turns the camera to this home.
void BattleManager::EndAtDestroyedHome(Building& home) {
  WorldManager& world = *WorldManager::Instance;
  const bool has_attacker_won = home.Team == DefendingTeam;
  if (has_attacker_won) {
    // The camera may now move farther to the right than during the fight, by the width of the home.
    const float home_width = home.BodyRect.x;
    world.SetRightPointMargin(world.RightPointMargin() + home_width);
  }
  m_followed_unit = nullptr;
  world.SetBindingCamera(home, /*move_time=*/1);
  if (has_attacker_won) {
    WaitToGameOver(EndingSeconds, CountStarsLater);
  } else {
    WaitToGameOver(EndingSeconds, NoStars);
  }
}

// Ends the fight after `delay` seconds of slow motion, unless the outcome is decided already. If `stars` is empty,
// GameOver computes the stars.
void BattleManager::WaitToGameOver(float delay, std::optional<int> stars) {
  if (!IsUndecided()) return;
  m_outcome.Phase = EndPhase::Decided;
  m_outcome.Stars = stars;
  ApplyStageSpeed();
  Run(Later(delay, &BattleManager::GameOver));
}

Routine BattleManager::Later(float delay, void (BattleManager::*step)()) {
  co_await Seconds(delay);
  (this->*step)();
}

void BattleManager::SetFinishStars(int stars) {
  if (IsDecided()) return;
  m_outcome.Phase = EndPhase::Decided;
  m_outcome.Stars = stars;
}

// Returns the stars of a victory: one bit for each objective that is met or, in a battle without objectives, a number
// from 1 to 3.
int BattleManager::CalcStarsByWinner() const {
  if (m_star_rules.empty()) {
    constexpr float LeftForTwoStars = 60;  // seconds
    // SuperTime is the time limit of the battle.
    const bool is_in_first_half = m_cur_battle_time / SuperTime <= 0.5f;
    if (is_in_first_half) return 3;
    return SuperTime - m_cur_battle_time >= LeftForTwoStars ? 2 : 1;
  }
  int stars = 0;
  for (std::size_t i = 0; i < m_star_rules.size(); ++i) {
    if (m_star_rules[i]->Finished()) stars |= 1 << i;
  }
  return stars;
}

// --- the end ---

// Ends the fight at once. Reports the result to the server, except in a replay, which has the result of the original
// battle.
void BattleManager::GameOver() {
  Engine::TimeScale = 1;  // the player may have chosen a higher speed for the fight
  if (m_stage == BattleStage::Over) return;
  if (m_stage == BattleStage::None) InitialStarRules();  // the result panel needs them, even without a fight

  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  const bool has_known_result = IsReplay() && combat;
  m_outcome.Stars = has_known_result ? combat->FinishStars : StarsOfFight();
  BattleInfo::Instance().FinishStars = FinishStars();
  // Stops all units, and stores which team has won.
  ReallyGameOver(has_known_result ? combat->AttackWin : FinishStars() > 0);

  const bool must_be_reported = combat && !IsReplay();
  // When the server has confirmed the result, OnFinishCombatData calls DoFinishBattle.
  if (must_be_reported) return Run(TryFinishCombat());
  // Otherwise, the result can be shown now.
  DoFinishBattle(combat ? combat->GetAttackRewards() : ProductStacks());
}

// Returns the attackers' stars. If the fight has stopped before its outcome was decided, they get none.
int BattleManager::StarsOfFight() const {
  if (!IsDecided()) return NoStars;
  return m_outcome.Stars ? *m_outcome.Stars : CalcStarsByWinner();
}

// Stops all units and stores which team has won, but reports nothing to the server.
void BattleManager::ReallyGameOver(bool att_win) {
  if (!IsDecided()) m_outcome.Phase = EndPhase::Decided;
  m_outcome.HasAttackerWon = att_win;
  ChangeBattleStatus(BattleStage::Over);
  CloseUIPause();
  for (Avatar* unit : AllUnits()) EndFightOf(*unit);
  Avatar* winner = att_win ? AttackingHero() : nullptr;
  if (winner) TryUpdateBindingCamera(winner, 0.3f);  // the camera may still show the destroyed home
}

// Stops a unit after the battle. Unless it is a hero, it then cheers, stands still or dies, depending on the result.
void BattleManager::EndFightOf(Avatar& unit) {
  unit.ClearBuffs();
  unit.StopCurSkills(/*include_internal=*/true);
  unit.ClearAllBullets();
  if (UIHpBar* bar = unit.CurHPBar()) bar->SetVisible(false);
  if (unit.IsDead()) return;
  unit.CancelWalk(/*to_idle=*/true);
  if (unit.IsHero()) return;
  const bool is_attacker = unit.Team == AttackingTeam;
  const bool has_won = is_attacker == m_outcome.HasAttackerWon;
  if (has_won) {
    unit.CurActStateMachine.ChangeState(CheerState);
  } else if (!is_attacker && !m_is_first_battle) {
    unit.ToDie(nullptr);
  } else {
    unit.CurActStateMachine.ChangeState(IdleState);
  }
}

// Reports the result to the server until the server confirms it; OnFinishCombatData then stops this routine. After two
// reports without an answer, or five in all, the player returns home.
Routine BattleManager::TryFinishCombat() {
  constexpr int MostReports = 5, MostUnanswered = 2;
  constexpr float BetweenReports = 3;  // seconds
  const int combat_id = BattleInfo::Instance().CurCombatInst->ID;
  // Waits until a tap that ended the battle is over. A report sent during the tap would show a warning if it failed.
  co_await NextFrame();
  ShowThatResultIsReported();
  int unanswered = 0;
  for (int reports = 0; reports < MostReports && unanswered < MostUnanswered; ++reports) {
    while (!Requests::CheckGameServerConnect()) co_await NextFrame();  // until the connection is restored
    const double begin = Clock::SecondsSinceStart();
    // In an activity, the server must know the damage to the boss before it gets the result.
    while (m_activity_inst) {
      const bool is_damage_confirmed = !BossStrikes::Instance->Report();  // Report: whether an answer is pending
      if (is_damage_confirmed || IsAnswerOverdue(begin)) break;
      co_await NextFrame();
    }
    if (!IsAnswerOverdue(begin)) {
      const PendingRequest pending_report = BattleMessages::SubmitCombatInstFin(
          combat_id, m_cur_battle_time, m_outcome.HasAttackerWon, FinishStars(), CurSoulCount);
      const double next_report = Engine::Time() + BetweenReports;
      // Waits for the answer. If the server confirms the result, OnFinishCombatData stops this routine. If it refuses
      // the report or does not answer, the loop goes on and sends another report.
      while (pending_report) co_await NextFrame();
      while (Engine::Time() < next_report && Requests::GameLink.IsConnected()) co_await NextFrame();
    }
    if (IsAnswerOverdue(begin)) ++unanswered;
  }
  CommonNetwork::CloseConnecting(*this);
  Warn("BattleUnanswered");
  co_await Seconds(SecondsToRead);
  BattleInfo::LoadHome();
}

// Shows a waiting sign. If the connection is lost and the player could lose his victory, the sign warns him not to
// leave.
void BattleManager::ShowThatResultIsReported() {
  const bool can_be_lost = m_outcome.HasAttackerWon && !m_activity_inst;  // BossStrikes also reports after the battle
  CommonNetwork::ShowConnecting(*this, Texts::Get("Waiting"), can_be_lost ? Texts::Get("VictoryAtStake") : "");
}

// Called when the server has confirmed the result and sent the rewards.
void BattleManager::OnFinishCombatData(int combat_inst_id, const ProductStacks& rewards) {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  if (!combat || combat->ID != combat_inst_id || m_outcome.Phase >= EndPhase::Rewarded) return;
  StopRoutines();  // stops TryFinishCombat, which would report the result again
  DoFinishBattle(rewards);
}

// Stores the rewards, and shows the closing dialog of a level that was won. If there is no such dialog, shows the
// result of the battle instead.
void BattleManager::DoFinishBattle(const ProductStacks& rewards) {
  if (m_outcome.Phase >= EndPhase::Rewarded) return;
  m_outcome.Phase = EndPhase::Rewarded;
  m_outcome.Rewards = rewards;
  CommonNetwork::CloseConnecting(*this);
  const int dialog = m_outcome.HasAttackerWon && m_task_data ? m_task_data->WinDialogID : 0;
  const bool is_dialog_shown = dialog > 0 && ShowWinDialog(dialog);
  if (!is_dialog_shown) Run(Later(0.75f, &BattleManager::DoShowResultUI));
}

void BattleManager::OnWinDialogFinish() {
  if (m_is_first_battle) return DoContinue();  // after its closing dialog, the first battle shows no result
  DoShowResultUI();
}

bool BattleManager::HasPlayerWon() const {
  const bool is_player_attacking = IsPlayersTeam(AttackingTeam);
  return m_outcome.HasAttackerWon == is_player_attacking;
}

// Shows the result with the rewards, or leaves the scene if there is nothing to show.
void BattleManager::DoShowResultUI() {
  constexpr float SecondsUntilLeft = 120;  // the scene is left after this time if the player has not left it himself
  ChangeBattleStatus(BattleStage::Over);
  Common::PlaySound(HasPlayerWon() ? AudioOnWin : AudioOnLose);
  if (m_outcome.SkipsResult || !ShowResult()) return DoContinue();
  ShowControls(false);
  if (IsNormalPlay()) Run(Later(SecondsUntilLeft, &BattleManager::OnCloseBattleResult));
}

int BattleManager::RisenFromGrade() {
  const int grade = TribeInstList[AttackingTeam] ? TribeInstList[AttackingTeam]->Grade : 0;
  const int old_grade = m_known_tribe_grade;
  if (grade <= old_grade) return 0;
  m_known_tribe_grade = grade;
  return old_grade;
}

// --- leaving ---

void BattleManager::DoContinue() {
  if (m_outcome.Phase == EndPhase::Left) return;
  m_outcome.Phase = EndPhase::Left;
  // After a victory in the first battle, a new player chooses his chief.
  const bool needs_chief =
      m_is_first_battle && m_outcome.HasAttackerWon && !TribeInstList[AttackingTeam]->MasterAvatarInst();
  if (needs_chief) return BattleInfo::LoadScene(Common::Instance->SceneCreateRole);
  BattleInfo::LoadHome();
}

void BattleManager::ContinueOnceRead() { Run(Later(SecondsToRead, &BattleManager::DoContinue)); }

void BattleManager::DoQuit() {
  m_outcome.SkipsResult = IsWorldBoss();  // no result yet, as other players still fight against the boss
  GameOver();
}

// Starts the same battle again, from the result panel. Returns false if that is impossible.
bool BattleManager::TryReplayGame() {
  if (IsReplay() || m_outcome.Phase == EndPhase::Left || !BeginAgain()) return false;
  StopRoutines();  // stops the timer that would leave the scene
  return true;
}

// Asks the server for another battle of the same kind against the same enemy. Returns false if that is impossible.
bool BattleManager::BeginAgain() {
  BattleInfo& info = BattleInfo::Instance();
  switch (info.CurCombatType) {
    case CombatType::Task:
      return m_task_data && info.BeginTask(TaskID);
    case CombatType::HelpMe: {
      const ShareInst* call_for_help = ShareInfo::GetInst(info.TargetID);
      return call_for_help && info.BeginCombatHelpMeTask(*call_for_help);
    }
    case CombatType::Pirate:
    case CombatType::ThreeStar:
      return info.BeginCombatBoxInst(BoxInfo::GetInst(info.TargetID));
    default:
      return false;
  }
}
