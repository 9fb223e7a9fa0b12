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

// Prepares the scene. The battle itself is set up later (InitialBattle), while the curtain still covers the screen.
void BattleManager::Created() {
  Instance = this;
  SceneController::Created();
  Engine::HasFixedSteps = true;  // the course of a fight must not depend on the frame rate
  UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Closed);
  if (curtain) curtain->ShowTips(true);
  // Some battles change the time limit (SuperTime). ResetBattle then restores the scene's own limit.
  m_default_super_time = SuperTime;

  Listen(WorldManager::OnCameraStopBind, &BattleManager::OnCameraStopBind);
  Listen(Avatar::OnAvatarSpawn, &BattleManager::OnAvatarSpawn);
  Listen(Avatar::OnAvatarDeath, &BattleManager::OnAvatarDeath);
  Listen(Building::OnBuidDestroied, &BattleManager::OnBuildingDestroied);
  Listen(BattleMessages::OnFinishCombatData, &BattleManager::OnFinishCombatData);
  Listen(TribeMessages::OnPlayerWasAway, [this](float seconds) {
    constexpr float LongestAbsence = 300;  // seconds without a connection to the server
    if (seconds > LongestAbsence) DoQuit();
  });
  ListenToActivity();
  ListenToRespawn();
  ListenToPirates();

  ShowControls(false);  // until the fight begins
  SetShown(RankRoot, false);
  if (Common::IsChannelVersion()) SetShown(UILabelFPS, false);  // hides the frame rate in versions for a sales channel
}

void BattleManager::Start() {
  LogLine("Start BattleManager Start.");
  Common::Instance->SetCurGameState(Common::GameState::Battle);
  Common::LoadTablesIfNeeded();
  After(0.1f, [this] { InitialBattle(BattlePlayMode::Normal); });
  SceneObject::Create("HeartTick", &Object())->Add<CommonHeartTick>();
  LogLine("Finish BattleManager Start.");
}

void BattleManager::Destroyed() {
  StopListening();
  m_stage = BattleStage::Over;
  ClearTempDatas();
}

TribeInst* BattleManager::ShownTribe() const { return TribeInstList[AttackingTeam]; }
UIFogBoard* BattleManager::PutUpCurtain() { return Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Open); }

// Starts the next battle in this scene, without loading it again. Returns false if that battle needs another scene.
bool BattleManager::TryRestartInPlace(const std::string& scene_name) {
  if (scene_name != Engine::SceneName()) return false;  // "battle" and "battle_hero" are different scenes
  InitialBattle(BattlePlayMode::Normal);
  return true;
}

void BattleManager::ShowControls(bool shown) {
  for (const Ref<SceneObject>& root : {TopRoot, BottomRoot, DynamicRoot}) SetShown(root, shown);
}

bool BattleManager::IsPlayersTeam(int team) {
  const bool is_player_defending = Instance && BattleInfo::Instance().IsDefence();
  return team == (is_player_defending ? DefendingTeam : AttackingTeam);
}

// --- stages ---

void BattleManager::ChangeBattleStatus(BattleStage stage) {
  const bool is_too_late_to_pause = m_stage == BattleStage::Over && stage == BattleStage::Pause;
  if (stage == m_stage || is_too_late_to_pause) return;
  m_stage_before = m_stage;
  m_stage = stage;
  ApplyStageSpeed();
  if (stage == BattleStage::Pause) StopHero();
  OnChangeBattleStatus(stage);
}

void BattleManager::RevertBattleStatus() {
  if (m_stage != BattleStage::Pause) return;
  m_stage = m_stage_before;
  ApplyStageSpeed();
}

// Units stand still in a pause. When the outcome is decided, they also stop, but their animations go on slowly.
void BattleManager::ApplyStageSpeed() {
  constexpr float SlowMotion = 0.25f;
  const bool is_paused = m_stage == BattleStage::Pause;
  const bool is_ending = IsFighting() && IsDecided();
  const float speed = is_paused ? 0 : is_ending ? SlowMotion : 1;
  ChangeAllAnimationSpeed(is_paused || is_ending, speed);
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
  for (const UnitList* list : {&TotalAvatarList[AttackingTeam], &TotalAvatarList[DefendingTeam], &m_temporary_units}) {
    for (Avatar* unit : list->Units()) all.push_back(unit);
  }
  return all;
}

// Sets the speed of the units' animations. If out_of_control is true, the units also stop walking and fighting. The
// next call with false releases them.
void BattleManager::ChangeAllAnimationSpeed(bool out_of_control, float speed) {
  for (Avatar* unit : AllUnits()) {
    const bool is_petrified = unit->CheckBuffState(BuffStateType::Stone);
    unit->ChangeAnimSpeed(is_petrified ? 0 : speed);
  }
  const bool are_units_held = m_held_units.has_value();
  if (out_of_control && !are_units_held) HoldUnits();
  if (!out_of_control && are_units_held) ReleaseUnits();
}

void BattleManager::HoldUnits() {
  const std::vector<Avatar*> units = AllUnits();
  m_held_units.emplace(units.begin(), units.end());
  for (Avatar* unit : units) unit->AppendOutOfControl();
}

// Gives the held units back to the player and the AI. Units that came into the field after HoldUnits were never held,
// so they are left alone.
void BattleManager::ReleaseUnits() {
  for (const PooledRef<Avatar>& unit : *m_held_units) {
    if (unit) unit->ReleaseOutOfControl();
  }
  m_held_units.reset();
}

void BattleManager::AddAvatarResultValue(int avatar_inst_id, const AvatarResult& counts) {
  if (counts.SpawnCount <= 0 && !AvatarResultDB.contains(avatar_inst_id)) return;
  AvatarResult& result = AvatarResultDB[avatar_inst_id];
  result.SpawnCount += counts.SpawnCount;
  result.DeathCount += counts.DeathCount;
  result.KillCount += counts.KillCount;
}

void BattleManager::AddVictim(int avatar_inst_id, int victim_proto_id) {
  AddAvatarResultValue(avatar_inst_id, {.KillCount = 1});
  const auto result = AvatarResultDB.find(avatar_inst_id);
  if (result != AvatarResultDB.end()) ++result->second.Victims[victim_proto_id];
}

// --- the clock ---

// Advances the fight by `seconds`. During a pause, only corrects the countdown of battles whose end the server has set.
void BattleManager::Step(float seconds) {
  if (m_stage == BattleStage::Pause) SetClockRight();
  if (!IsFighting()) return;
  StepBattleMissions();
  StepShownGold(seconds);
  StepWaitingHeroes(seconds);
  m_cur_battle_time += seconds;
  if (IsReplay()) m_replay.PlayUntil(m_cur_battle_time);

  // Reach and Pass return 0 until the given interval is over. Then they return how many seconds have passed.
  const bool is_next_second = m_second_tick.Reach(1, seconds) > 0;
  if (is_next_second) TickSecond();
  const float since_last_tick = m_field_tick.Pass(0.1f, seconds);
  const bool is_field_due = since_last_tick > 0;
  if (is_field_due && IsFighting()) TickField(since_last_tick);  // TickSecond may have ended the fight

  // If the first objective of a level is to survive for some time, the attackers win when this time is over.
  if (IsNormalPlay() && HasSurvived()) WaitToGameOver(EndingSeconds, CountStarsLater);
}

// Whether the first objective is to survive for a number of seconds, and this time is over.
bool BattleManager::HasSurvived() const {
  return m_finish_rule.Rule == StarRule::SurviveTime &&
         m_cur_battle_time >= static_cast<float>(m_finish_rule.TargetValue);
}

// Shows the frames per second: green if the game runs smoothly, else red.
void BattleManager::ShowFrameRate() {
  if (!UILabelFPS || Engine::RealFrameTime() <= 0) return;
  constexpr int LowestSmoothRate = 15;
  constexpr Color Green{0, 1, 0, 1}, Red{1, 0, 0, 1};
  const int fps = FloorToInt(1 / Engine::RealFrameTime());
  UILabelFPS->SetText(fps);
  UILabelFPS->SetColor(fps >= LowestSmoothRate ? Green : Red);
}

// Called once a second: updates the countdown, and checks whether the time is up.
void BattleManager::TickSecond() {
  ShowFrameRate();
  PlayNextCard();

  SetClockRight();  // corrects the countdown if the server has set the end of the battle
  const int remaining = std::max(CeilToInt(TimeLeft()), 0);
  ShowTime(UILabelCountDown, remaining);
  if (remaining == 0) {
    // The time is up. The server itself ends the fight against the world boss.
    if (!IsWorldBoss() && !IsDecided()) GameOver();
    return;
  }
  const bool is_super_food_due = static_cast<float>(remaining) <= m_super_food_seconds;
  if (is_super_food_due && !m_super_food) {
    m_super_food = true;  // from now on, food grows twice as fast
    Warn("SuperFoodTime");
    UpdateFighterIcons();
  }
}
