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

namespace {

constexpr float TimeToRead = 2;  // seconds

// For a server that has been asked then.
bool IsTooLong(double sent_at) { return Clock::SecondsSinceStart() - sent_at >= Requests::Patience; }

}  // namespace

// --- what ends a battle ---

void BattleManager::OnAvatarDeath(Avatar& avatar) {
  if (avatar.OnlyForDisp) return;
  for (UnitList* list : {&TotalAvatarList[0], &TotalAvatarList[1], &m_tmp_avatar_list}) list->Remove(avatar);
  if (!IsRunning()) return;

  if (AvatarInst* record = avatar.MyInst()) ++record->Count;
  if (Avatar* foe = HeroAvatarList[avatar.TargetTeam()].Get(); foe && avatar.MyData()->Nu > 0) {
    foe->AddNu(avatar.MyData()->Nu);
  }
  if (avatar.MyAvatarType() == AvatarType::Boss) OnBossDeath(avatar);
  if (avatar.IsHero()) {
    OnHeroDeath(avatar);
  } else if (avatar.Team == 0) {
    AddAvatarResultValue(avatar.InstID, 0, 1, 0);
  } else if (m_finish_rule.Rule == StarRule::KillTarget && avatar.ProtoID == m_finish_rule.TargetID) {
    if (++m_finish_rule.Count >= m_finish_rule.TargetValue) WaitToGameOver(1, StarsEarned);
  }

  if (m_cur_bind_avatar.Get() != &avatar) return;
  WorldManager::Instance->StopBindingCamera();
  TryUpdateBindingCamera(nullptr, false, 1);
}

void BattleManager::OnHeroDeath(Avatar& hero) {
  const int team = hero.Team == 0 ? 0 : 1;
  if (HeroAvatarList[team].Get() != &hero) return;  // another has taken his place
  m_remain_food[team] = hero.CurFood();
  ClearSkillButtonList(team);
  if (ShowHero) {
    StopListeningTo(hero);
    HeroAvatarList[team] = nullptr;
    const bool returns_himself = team == 0 && IsWorldBoss();
    if (!returns_himself && !WaitHeroInstList[team].empty())
      m_wait_hero_spawns[team] = CommonManager::MyCommonData().HeroSpawnCD;
  }
  if (team != 0) return;
  if (IsWorldBoss()) return OnWorldBossHeroDeath();
  if (!ShowHero) return;

  if (!WaitHeroInstList[0].empty()) return ShowNextHeroCountdown(m_wait_hero_spawns[0]);
  if (m_decided_stars || !OfferRespawn()) WaitToGameOver(1, 0);
}

void BattleManager::OnBossDeath(Avatar& boss) {
  std::erase(boss.Team == 0 ? m_friend_boss_list : m_enermy_boss_list, PooledRef<Avatar>(&boss));
  if (boss.Team == 0) return;
  const bool is_last = m_enermy_boss_list.empty();
  if (is_last && m_activity_inst && IsNormalPlay()) BossStrikes::Instance->Fell(*m_activity_inst);
  const bool shows_tribe = is_last || IsPlayersTeam(boss.Team);
  SetText(UILabelTargetName,
          shows_tribe ? EscapeMarkup(TribeInstList[1]->Name) : m_enermy_boss_list.front()->MyData()->Name);
  if (is_last && !IsWorldBoss() && m_finish_rule.Rule == StarRule::DestoryHome && !HasEnemyHome()) {
    WaitToGameOver(1, StarsEarned);
  }
}

void BattleManager::OnBuildingDestroied(Building& building) {
  if (!building.MyInst) return;
  if (m_activity_inst && IsRunning()) {
    ActivityMessages::SubmitDoPlayerAction(m_activity_inst->ID, PlayerAction::BuildingDestroy, building.InstID);
  }
  WorldManager& world = *WorldManager::Instance;
  if (std::ranges::count(world.HomeList, Ref<Building>(building)) > 0 && IsRunning() && !m_decided_stars) {
    if (building.Team == 1) world.SetRightPointMargin(world.RightPointMargin() + building.BodyRect.x);
    m_cur_bind_avatar = nullptr;
    world.SetBindingCamera(building, 1);
    WaitToGameOver(1, building.Team == 1 ? StarsEarned : 0);
  }
  OnBattleInfoUpdated();
}

void BattleManager::WaitToGameOver(float delay, int stars) {
  if (m_decided_stars || !IsRunning()) return;
  m_decided_stars = stars;
  ApplyStageSpeed();
  Run(Later(delay, &BattleManager::GameOver));
}

Routine BattleManager::Later(float delay, void (BattleManager::*step)()) {
  co_await Seconds(delay);
  (this->*step)();
}

void BattleManager::SetFinishStars(int stars) {
  if (m_decided_stars || m_stage == BattleStage::Over) return;
  m_decided_stars = m_finish_stars = stars;
}

int BattleManager::CalcStarsByWinner() const {
  if (m_starrule_item_list.empty()) {
    constexpr float LeftForTwoStars = 60;
    if (m_cur_battle_time / SuperTime <= 0.5f) return 3;
    return SuperTime - m_cur_battle_time >= LeftForTwoStars ? 2 : 1;
  }
  int stars = 0;
  for (std::size_t i = 0; i < m_starrule_item_list.size(); ++i) stars |= m_starrule_item_list[i]->Finished() << i;
  return stars;
}

// --- the end ---

void BattleManager::GameOver() {
  Engine::TimeScale = 1;
  if (m_stage == BattleStage::Over) return;
  if (m_stage == BattleStage::None) InitialStarRules();  // the result names them also to who leaves before the fight
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  const bool is_stored = IsReplay() && combat;
  const int decided = m_decided_stars.value_or(0);
  m_finish_stars = is_stored ? combat->FinishStars : decided < 0 ? CalcStarsByWinner() : decided;
  BattleInfo::Instance().FinishStars = m_finish_stars;
  ReallyGameOver(is_stored ? combat->AttackWin : m_finish_stars > 0);

  if (combat && !is_stored) return Run(TryFinishCombat());
  DoFinishBattle(combat ? combat->GetAttackRewards() : ProductStacks());
}

void BattleManager::ReallyGameOver(bool att_win) {
  m_is_win = att_win;
  ChangeBattleStatus(BattleStage::Over);
  CloseUIPause();
  for (Avatar* unit : AllUnits()) {
    unit->ClearBuffs();
    unit->StopCurSkills(true);
    unit->ClearAllBullets();
    if (UIHpBar* bar = unit->CurHPBar()) bar->SetVisible(false);
    if (unit->IsDead()) continue;
    unit->CancelWalk(true);
    if (unit->IsHero()) continue;
    if ((unit->Team == 0) == att_win) {
      unit->CurActStateMachine.ChangeState(CheerState);
    } else if (att_win && !m_is_first_battle) {
      unit->ToDie(nullptr);
    } else {
      unit->CurActStateMachine.ChangeState(IdleState);
    }
  }
  Avatar* winner = att_win ? HeroAvatarList[0].Get() : nullptr;
  if (winner) TryUpdateBindingCamera(winner, true, 0.3f);  // back from the fallen home
}

// The answer stops this routine. A connection that was lost is waited for, and a refusal is no last word; a server that
// does not answer is asked twice. What a boss has suffered is heard first, so that the report finds him fallen.
Routine BattleManager::TryFinishCombat() {
  constexpr int MostTries = 5, MostSilences = 2;
  constexpr float BetweenTries = 3;  // seconds
  const int combat_id = BattleInfo::Instance().CurCombatInst->ID;
  co_await NextFrame();  // or who has tapped "quit" would be told to try again himself
  // What a boss has suffered is told also after a new login.
  const bool is_at_stake = m_is_win && !m_activity_inst;
  CommonNetwork::ShowConnecting(*this, Texts::Get("Waiting"), is_at_stake ? Texts::Get("VictoryAtStake") : "");
  int silences = 0;
  for (int tries = 0; tries < MostTries && silences < MostSilences; ++tries) {
    while (!Requests::CheckGameServerConnect()) co_await NextFrame();
    const double sent_at = Clock::SecondsSinceStart();
    while (m_activity_inst && BossStrikes::Instance->Tell() && !IsTooLong(sent_at)) co_await NextFrame();
    if (!IsTooLong(sent_at)) {
      const PendingRequest report =
          BattleMessages::SubmitCombatInstFin(combat_id, m_cur_battle_time, m_is_win, m_finish_stars, CurSoulCount);
      const double next_try = Engine::Time() + BetweenTries;
      while (report || (Engine::Time() < next_try && Requests::GameLink.IsConnected())) co_await NextFrame();
    }
    silences += IsTooLong(sent_at);
  }
  CommonNetwork::CloseConnecting(*this);
  Warn("BattleUnanswered");
  co_await Seconds(TimeToRead);
  BattleInfo::Instance().LoadScene(Common::Instance->SceneHome, true);
}

void BattleManager::OnFinishCombatData(int combat_inst_id, const ProductStacks& rewards) {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  if (!combat || combat->ID != combat_inst_id || m_has_do_finish) return;
  StopRoutines();
  DoFinishBattle(rewards);
}

void BattleManager::DoFinishBattle(const ProductStacks& rewards) {
  if (std::exchange(m_has_do_finish, true)) return;
  CommonNetwork::CloseConnecting(*this);
  m_reward_list = rewards;
  const int dialog = m_is_win && m_task_data ? m_task_data->WinDialogID : 0;
  if (dialog <= 0 || !ShowWinDialog(dialog)) Run(Later(0.75f, &BattleManager::DoShowResultUI));
}

void BattleManager::OnWinDialogFinish() { m_is_first_battle ? DoContinue() : DoShowResultUI(); }

bool BattleManager::HasPlayerWon() const { return m_is_win == IsPlayersTeam(0); }

void BattleManager::DoShowResultUI() {
  constexpr float LongestLook = 120;
  ChangeBattleStatus(BattleStage::Over);
  Common::PlaySound(HasPlayerWon() ? AudioOnWin : AudioOnLose);
  if (m_skip_game_result || !ShowResult()) return DoContinue();
  ShowRoots(false);
  if (IsNormalPlay()) Run(Later(LongestLook, &BattleManager::OnCloseBattleResult));
}

int BattleManager::RisenFromGrade() {
  const int grade = TribeInstList[0] ? TribeInstList[0]->Grade : 0;
  const int old_grade = std::exchange(m_last_tribe_grade, std::max(grade, m_last_tribe_grade));
  return grade > old_grade ? old_grade : 0;
}

// --- leaving ---

void BattleManager::DoContinue() {
  if (std::exchange(m_has_continue, true)) return;
  const bool needs_chief = m_is_first_battle && m_is_win && !TribeInstList[0]->MasterAvatarInst();
  if (needs_chief) return BattleInfo::Instance().LoadScene(Common::Instance->SceneCreateRole, false);
  BattleInfo::Instance().LoadScene(Common::Instance->SceneHome, true);
}

void BattleManager::ContinueOnceRead() { Run(Later(TimeToRead, &BattleManager::DoContinue)); }

void BattleManager::DoQuit() {
  m_skip_game_result = IsWorldBoss();
  GameOver();
}

bool BattleManager::TryReplayGame() {
  if (IsReplay() || m_has_continue || !BeginAgain()) return false;
  StopRoutines();  // among them the one that would leave
  return true;
}

bool BattleManager::BeginAgain() {
  BattleInfo& ticket = BattleInfo::Instance();
  switch (ticket.CurCombatType) {
    case CombatType::Task:
      return m_task_data && ticket.BeginTask(TaskID);  // or says that the power is missing
    case CombatType::HelpMe: {
      const ShareInst* share = ShareInfo::GetInst(ticket.TargetID);
      return share && ticket.BeginCombatHelpMeTask(*share);
    }
    case CombatType::Pirate:
    case CombatType::ThreeStar:
      return ticket.BeginCombatBoxInst(BoxInfo::GetInst(ticket.TargetID));
    default:
      return false;
  }
}
