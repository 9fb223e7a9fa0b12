#include "battle/BattleManager.h"

#include "app/network/CommonHeartTick.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/UIFogBoard.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"
#include "battle/UIStarRuleItem.h"
#include "data/rows/TaskRows.h"
#include "model/missions/ActivityInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/base/Log.h"
#include "scene/UIHpBar.h"
#include "scene/avatars/Avatar.h"
#include "world/DragController.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(BattleManager)

void BattleManager::Created() {
  Instance = this;
  SceneController::Created();
  Engine::HasFixedSteps = true;  // the same fight on every machine, and at every speed
  if (UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), true)) curtain->ShowTips(true);
  m_scene_super_time = SuperTime;

  Listen(WorldManager::OnCameraStopBind, &BattleManager::OnCameraStopBind);
  Listen(Avatar::OnAvatarSpawn, &BattleManager::OnAvatarSpawn);
  Listen(Avatar::OnAvatarDeath, &BattleManager::OnAvatarDeath);
  Listen(Building::OnBuidDestroied, &BattleManager::OnBuildingDestroied);
  Listen(BattleMessages::OnFinishCombatData, &BattleManager::OnFinishCombatData);
  Listen(TribeMessages::OnPlayerWasAway, [this](float seconds) {
    constexpr float LongestAbsence = 300;
    if (seconds > LongestAbsence) DoQuit();
  });
  ListenToActivity();

  ShowRoots(false);
  SetShown(RankRoot, false);
  if (Common::IsChannelVersion()) SetShown(UILabelFPS, false);
}

void BattleManager::Start() {
  LogLine("Start BattleManager Start.");
  Common::Instance->SetCurGameState(Common::GameState::Battle);
  Common::InitialLocalData();
  After(0.1f, [this] { InitialBattle(BattlePlayMode::Normal); });
  SceneObject::Create("HeartTick", &Object())->Add<CommonHeartTick>();
  LogLine("Finish BattleManager Start.");
}

void BattleManager::Destroyed() {
  StopListening();
  m_stage = BattleStage::Over;
  ClearTempDatas();
}

TribeInst* BattleManager::ShownTribe() const { return TribeInstList[0]; }
UIFogBoard* BattleManager::LayFogBoard() { return Common::Instance->ShowFogBoard(FogRoot.Get(), false); }

bool BattleManager::RestartInPlace(const std::string& scene_name) {
  if (scene_name != Engine::SceneName()) return false;  // the chief fights in a scene of his own
  InitialBattle(BattlePlayMode::Normal);
  return true;
}

void BattleManager::ShowRoots(bool shown) {
  for (const Ref<SceneObject>& root : {TopRoot, BottomRoot, DynamicRoot}) SetShown(root, shown);
}

bool BattleManager::IsPlayersTeam(int team) { return team == (Instance && BattleInfo::Instance().IsDefence() ? 1 : 0); }

// --- stages ---

void BattleManager::ChangeBattleStatus(BattleStage stage) {
  const bool is_past_pausing = m_stage == BattleStage::Over && stage == BattleStage::Pause;
  if (stage == m_stage || is_past_pausing) return;
  m_org_battle_status = std::exchange(m_stage, stage);
  ApplyStageSpeed();
  if (stage == BattleStage::Pause) StopHero();
  OnChangeBattleStatus(stage);
}

void BattleManager::RevertBattleStatus() {
  if (m_stage != BattleStage::Pause) return;
  m_stage = m_org_battle_status;
  ApplyStageSpeed();
}

void BattleManager::ApplyStageSpeed() {
  constexpr float SlowMotion = 0.25f;
  if (m_stage == BattleStage::Pause) return ChangeAllAnimationSpeed(true, 0);
  const bool is_ending = IsFighting() && m_decided_stars;
  ChangeAllAnimationSpeed(is_ending, is_ending ? SlowMotion : 1);
}

void BattleManager::ChangePauseState() {
  if (m_stage == BattleStage::Pause) return ChangeBattleStatus(BattleStage::Start);
  if (IsFighting()) ChangeBattleStatus(BattleStage::Pause);
}

void BattleManager::OnClickPause() {
  ChangePauseState();
  if (m_stage == BattleStage::Pause) {
    ShowUIPause();
  } else {
    CloseUIPause();
  }
}

void BattleManager::OnBackKey() {
  if (IsFighting()) OnClickPause();
}

std::vector<Avatar*> BattleManager::AllUnits() const {
  std::vector<Avatar*> all;
  for (const UnitList* list : {&TotalAvatarList[0], &TotalAvatarList[1], &m_tmp_avatar_list}) {
    for (Avatar* unit : list->Units()) all.push_back(unit);
  }
  return all;
}

void BattleManager::ChangeAllAnimationSpeed(bool out_of_control, float speed) {
  const std::vector<Avatar*> units = AllUnits();
  for (Avatar* unit : units) unit->ChangeAnimSpeed(unit->CheckBuffState(BuffStateType::Stone) ? 0 : speed);
  if (out_of_control == m_held_units.has_value()) return;
  if (out_of_control) {
    m_held_units.emplace(units.begin(), units.end());
    for (Avatar* unit : units) unit->AppendOutOfControl();
    return;
  }
  for (const PooledRef<Avatar>& unit : *m_held_units) {
    if (unit) unit->ReleaseOutOfControl();
  }
  m_held_units.reset();
}

void BattleManager::AddAvatarResultValue(int avatar_inst_id, int spawn, int death, int kill) {
  if (spawn <= 0 && !AvatarResultDB.contains(avatar_inst_id)) return;
  AvatarResult& result = AvatarResultDB[avatar_inst_id];
  result.SpawnCount += spawn;
  result.DeathCount += death;
  result.KillCount += kill;
}

void BattleManager::AddVictim(int avatar_inst_id, int victim_proto_id) {
  AddAvatarResultValue(avatar_inst_id, 0, 0, 1);
  const auto line = AvatarResultDB.find(avatar_inst_id);
  if (line != AvatarResultDB.end()) ++line->second.Victims[victim_proto_id];
}

// --- the clock ---

void BattleManager::Step(float seconds) {
  if (m_stage == BattleStage::Pause) SetClockRight();
  if (!IsFighting()) return;
  StepBattleMissions();
  StepPiratePoints(seconds);
  StepWaitingHeroes(seconds);
  m_cur_battle_time += seconds;
  if (IsReplay()) m_replay.PlayUntil(m_cur_battle_time);
  if (m_second_tick.Reach(1, seconds) > 0) TickSecond();
  if (const float tick = m_field_tick.Pass(0.1f, seconds); tick > 0 && IsFighting()) TickField(tick);

  const bool has_survived =
      m_finish_rule.Rule == StarRule::SurviveTime && m_cur_battle_time >= static_cast<float>(m_finish_rule.TargetValue);
  if (has_survived && IsNormalPlay()) WaitToGameOver(1, StarsEarned);
}

void BattleManager::TickSecond() {
  if (UILabelFPS && Engine::RealFrameTime() > 0) {
    const int fps = FloorToInt(1 / Engine::RealFrameTime());
    UILabelFPS->SetText(fps);
    UILabelFPS->SetColor(fps > 14 ? Color{0, 1, 0, 1} : Color{1, 0, 0, 1});
  }
  SendNextInTurn();

  SetClockRight();
  const int remaining = std::max(CeilToInt(TimeLeft()), 0);
  ShowTime(UILabelCountDown, remaining);
  if (remaining == 0) {
    if (!IsWorldBoss() && !m_decided_stars) GameOver();
  } else if (!m_super_food && static_cast<float>(remaining) <= m_double_time) {
    m_super_food = true;
    Warn("SuperFoodTime");
    UpdateFighterIcons();
  }
}
