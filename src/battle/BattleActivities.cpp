#include <algorithm>

#include "app/network/BossStrikes.h"
#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Log.h"
#include "platform/draw/Screen.h"
#include "platform/storage/Preferences.h"
#include "platform/ui/DisplayText.h"
#include "platform/ui/Ui.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "scene/buffs/Buff.h"
#include "world/WorldManager.h"
#include "world/buildings/kinds/BuildingSpawn.h"

namespace {

const char* TextKeyOf(PlayerAction action) {
  switch (action) {
    case PlayerAction::AttackBoss:
      return "SyncWorldBossAttack";
    case PlayerAction::Death:
      return "SyncWorldBossDeath";
    case PlayerAction::Respawn:
      return "SyncWorldBossRespawn";
    default:
      return nullptr;
  }
}

}  // namespace

ActivityInst* BattleManager::MyActivityInst() const { return m_activity_inst; }
PlayerInst* BattleManager::MyPlayerInst() const { return m_player_inst; }
bool BattleManager::IsWorldBoss() const { return m_activity_inst && m_activity_inst->MyType() == ActivityType::World; }

void BattleManager::ListenToActivity() {
  const auto is_running = [this](int id) {
    return m_activity_inst && m_activity_inst->ID == id && m_stage != BattleStage::Over;
  };
  Listen(ActivityMessages::OnGetPushActivityData, [=, this](const ActivityInst& activity) {
    if (is_running(activity.ID) && IsRunning()) OnGetPushActivityData();
  });
  // What was pushed during a break in the connection is in the record.
  Listen(TribeMessages::OnValidateLoginToken, [this] {
    if (m_activity_inst && IsRunning()) ActivityMessages::SubmitGetActivityInst(m_activity_inst->ID);
  });
  Listen(RecordEvents::OnGetActivityInstData, [=, this](const ActivityInst& activity) {
    if (is_running(activity.ID) && IsRunning()) ShowActivityRanking();
  });
  Listen(ActivityMessages::OnGetPushActivityResultData, [=, this](const ActivityInst& activity) {
    if (!is_running(activity.ID)) return;
    SetFinishStars(activity.PlayerWin ? AllStars : 0);
    GameOver();
  });
  Listen(ActivityMessages::OnPlayerActionData, [=, this](int activity_inst_id, PlayerAction action, bool ok) {
    if (!is_running(activity_inst_id)) return;
    if (action == PlayerAction::Death && m_player_inst) {
      m_death_report.Cancel();
      m_player_inst->DoPlayerAction(action, 0);  // anew where an older record has come meanwhile, in which he lives
      ShowWorldBossSpawn();
    }
    if (action == PlayerAction::Respawn && ok) CreateHeroAvatar(0, CurHeroInstList[0]);
  });
  Listen(BattleMessages::OnGetPlayerActionData, [this](ActionType action, int team) {
    const bool is_down = !HeroAvatarList[0] || HeroAvatarList[0]->IsDead();
    if (action != ActionType::HeroRespawn || team != 0 || !is_down || !IsRunning()) return;
    Avatar* hero = CreateHeroAvatar(0, CurHeroInstList[0]);
    if (!hero) return;
    hero->SetCurFood(std::exchange(m_remain_food[0], 0.0f));
    DriveEnemiesOff(*hero);
    GuardReturned(*hero);
  });
  Listen(BattleMessages::OnReduceCombatPointData, [this](int, int point) { m_target_point = std::max(point, 0); });
}

bool BattleManager::InitialActivity() {
  const BattleInfo& ticket = BattleInfo::Instance();
  m_activity_inst = ticket.CurCombatInst ? ActivityInfo::GetInst(ticket.CurCombatInst->BindID) : nullptr;
  const ActivityData* row = m_activity_inst ? m_activity_inst->MyData() : nullptr;
  if (!row) {
    Warn("NoActivityInst");
    return false;
  }
  m_player_inst = ticket.CurPlayerInst;
  TribeInstList[1] = m_activity_inst->TargetTribeInst();
  SuperTime = IsWorldBoss() ? m_activity_inst->RemainTime() : row->BattleTime;
  m_double_time = row->DoubleTime;
  return true;
}

void BattleManager::StartActivity() {
  if (!m_activity_inst) return;
  SetClockRight();
  ShowActivityRanking();
  ActivityMessages::SubmitGetActivityInst(m_activity_inst->ID);  // others have struck since he chose to join them
  KeepFallenHeroDown();
}

// As the record has it, and what was heard since.
void BattleManager::ShowActivityRanking() {
  ClearRankDatas();
  for (const ActivityInst::SyncData& rank : m_activity_inst->RankDataList) {
    if (rank.Value > 0) AddRankDatas(rank.Name, rank.Value);
  }
  OnGetPushActivityData();
}

// --- their time ---

// The world boss leaves and the voyage ends when it is time, also while the player prepares for the fight, pauses it,
// is away or lets it run faster. The fight's own clock decides as long as it is hardly off, so that the same fight goes
// the same way on every machine.
void BattleManager::SetClockRight() {
  constexpr float Off = 0.4f;  // at X2, a second in the fight makes half a one
  if (!IsWorldBoss() && !m_voyage) return;
  const float left = std::max(IsWorldBoss() ? m_activity_inst->RemainTime() : m_voyage->RemainTime(), 0.0f);
  if (std::abs(TimeLeft() - left) < Off) return;
  m_lost_time += TimeLeft() - left;
  ShowTime(UILabelCountDown, CeilToInt(left));
}

// --- the boss ---

void BattleManager::OnActivityBossSpawn(Avatar& boss) {
  UpdateBossHPByActivity();
  LogLine(FormatText("Boss {0}, HP = {1}", boss.MyData()->Name, boss.CurHP()));
  Listen(boss.OnTheAvatarTakeDamage, [this](const Avatar&, float damage) {
    BossStrikes::Instance->Add(*m_activity_inst, damage);
    m_my_score += damage;
    SetText(UILabelMyScore, ToInt(m_my_score));
  });
  const TribeData* enemy = TribeInstList[1]->MyData();
  if (IsWorldBoss() && enemy && enemy->MasterID == boss.ProtoID) InitialWordBossSkillList(boss);
}

// The server does not know yet of the latest blows.
void BattleManager::UpdateBossHPByActivity() {
  Avatar* boss = m_enermy_boss_list.empty() ? nullptr : m_enermy_boss_list.front().Get();
  if (!boss || boss->IsDead()) return;
  boss->MaxHP = static_cast<float>(m_activity_inst->TotalScore);
  boss->SetCurHP(static_cast<float>(m_activity_inst->TargetScore) - BossStrikes::Instance->UntoldTo(*m_activity_inst));
}

// --- the player's hero ---

// Those who felled him stand where he lands, and would fell him again before he has looked around.
void BattleManager::DriveEnemiesOff(const Avatar& hero) const {
  constexpr int ThrownOffBuff = 904, StunnedBuff = 905, MostEnemies = 100;
  constexpr float Reach = 500;
  for (Avatar* enemy : FindAvatarListByRange(hero.CurPos(), hero.TargetTeam(), {.IncludeGhost = true, .OnAir = true},
                                             {.Max = Reach}, MostEnemies)) {
    for (const int buff : {ThrownOffBuff, StunnedBuff}) enemy->AddBuff(buff, nullptr, TargetType::Enemy);
  }
}

// Against who strikes him from afar. Until the guard ends the fight runs at X1, as its 8 seconds are 2 at X4, and those
// pass before the player has found him.
void BattleManager::GuardReturned(Avatar& hero) {
  constexpr int GuardingBuff = 906;
  TryUpdateBindingCamera(&hero, true, 0.5f);  // from his enemies, as he has come in a pause
  hero.AddBuff(GuardingBuff, nullptr, TargetType::Friend);
  Buff* guard = hero.FindBuff(GuardingBuff);
  if (!guard) return;
  ApplySpeed(1);
  ListenOnce(guard->OnBuffDestroy, [this] {
    if (IsRunning()) ApplySpeed(Preferences::Float(SpeedKey, 1));
  });
}

// Who fell in an earlier battle of the activity has to wait for his return as well.
void BattleManager::KeepFallenHeroDown() {
  if (m_player_inst && !m_player_inst->IsLive && HeroAvatarList[0]) HeroAvatarList[0]->ToDie(nullptr);
}

void BattleManager::OnWorldBossHeroDeath() {
  if (m_player_inst && !m_player_inst->IsLive) {
    ShowWorldBossSpawn();
  } else {
    constexpr float BetweenTries = 3;  // seconds
    ReportHeroDeath();
    m_death_report = Every(BetweenTries, &BattleManager::ReportHeroDeath);
  }
  SetEnemyAwake(false);
  for (Avatar* unit : TotalAvatarList[0].Copy()) unit->ToDie(nullptr);
}

// Until the server has heard of it, as his return begins with its word.
void BattleManager::ReportHeroDeath() {
  if (!m_player_inst || !CanSend()) return;
  BossStrikes::Instance->Tell();  // as the dead strike nobody
  m_player_inst->DoPlayerAction(PlayerAction::Death, 0);
  ActivityMessages::SubmitDoPlayerAction(m_activity_inst->ID, PlayerAction::Death, 0);
}

void BattleManager::SetEnemyAwake(bool awake) {
  for (Avatar* unit : TotalAvatarList[1].Units()) {
    unit->SetAIFighter(awake);
    unit->CancelWalk(true);
    if (awake && unit->MyAvatarType() == AvatarType::Boss) unit->SetPosition(unit->StartPosition());
  }
  for (const Ref<Building>& each : WorldManager::Instance->BuildingList()) {
    if (auto* spawner = dynamic_cast<BuildingSpawn*>(each.Get())) spawner->SetOn(awake);
  }
}

// --- the other players ---

void BattleManager::OnGetPushActivityData() {
  UpdateBossHPByActivity();
  ActivityInst& activity = *m_activity_inst;
  for (const ActivityInst::SyncData& deed : activity.WaitToSyncActions) {
    if (deed.ActType == PlayerAction::AttackBoss && deed.Value > 0) AddRankDatas(deed.Name, deed.Value);
    const char* key = TextKeyOf(deed.ActType);
    if (!key || !IsWorldBoss()) continue;
    FlyText(deed.TribeInstID, FormatText(Texts::Get(key), DisplayName(deed.Name), activity.TargetName(), deed.Value));
  }
  activity.ChangeBoarcastState(false);
}

// One text for each player, which says his latest deed. It glides through the sky between the ranking and the boss,
// behind all fighters and their bars, and is read from its first moment on. Who finds no room has his next deed told.
void BattleManager::FlyText(int tribe_inst_id, const std::string& text) {
  constexpr int Lanes = 2;
  constexpr float BelowTheTop = 190, LaneHeight = 34, Gap = 40, BesideTheRanking = 330, Seconds = 5, Unrolling = 0.3f;
  constexpr float BeforeTheScenery = -10, PartOfTheBoss = 0.3f;
  std::erase_if(m_flying_texts, [](const FlyingText& each) { return !each.What; });
  const auto own = std::ranges::find(m_flying_texts, tribe_inst_id, &FlyingText::TribeInstID);
  if (own != m_flying_texts.end()) return own->What->SetText(text);

  const Vec2 screen = Screen::Units();
  const float left = BesideTheRanking - screen.x / 2, right = screen.x * (0.5f - PartOfTheBoss);
  const auto is_free = [&](int lane) {
    return std::ranges::none_of(m_flying_texts, [&](const FlyingText& each) {
      const auto width = static_cast<float>(each.What->Width());
      return each.Lane == lane && each.What->Object().Position.x + width > right - width - Gap;
    });
  };
  int lane = 0;
  while (lane < Lanes && !is_free(lane)) ++lane;
  Label* label = lane < Lanes ? PrefabFlyingText.Create(WorldManager::Instance->WorldBGRoot.Get()) : nullptr;
  if (!label) return;
  label->SetText(text);
  m_flying_texts.push_back({tribe_inst_id, lane, label});
  const float y = screen.y / 2 - BelowTheTop - LaneHeight * static_cast<float>(lane);
  const float start = std::max(right - static_cast<float>(label->Width()), left);
  TweenScale::Begin(label->Object(), Unrolling, {0, 1, 1}, {1, 1, 1});
  Tween& flight =
      TweenPosition::Begin(label->Object(), Seconds, {start, y, BeforeTheScenery}, {left, y, BeforeTheScenery});
  flight.Curve = TweenCurve::Linear;
  label->Listen(flight.OnEnd, [label] { label->Object().Destroy(); });
}

// --- pirates ---

// Behind a camp the chest could not be reached until the battle was lost, so it stands before it.
void BattleManager::StartPirates() {
  constexpr float BeforeTheCamp = 100, WithoutCamp = -1000;
  if (const AvatarInst* chest = BattleRecord(CommonManager::BlockMoneyProtoID, 1)) {
    const Building* camp = WorldManager::Instance->HomeList[0].Get();
    const float x = camp ? camp->CurEdgeFrontPos().x + BeforeTheCamp : WithoutCamp;
    AvatarManager::CreateAvatar(chest->ID, {.StartPos = {x}});
  }
  const BoxInst* box = BoxInfo::GetInst(BattleInfo::Instance().TargetID);
  TaskInst* voyage = box ? box->MyTaskInst() : nullptr;
  // A boat that explores has neither gold nor a clock.
  const bool carries_gold = voyage && voyage->MyData()->MyEventType() == TaskEventType::Transport;
  SetShown(MoneyRoot, carries_gold);
  if (!carries_gold) return;
  m_voyage = voyage;
  m_last_point = m_target_point = std::max(voyage->Point, 0);
  SuperTime = std::max(voyage->RemainTime(), 0.0f);
  ShowTime(UILabelCountDown, CeilToInt(SuperTime));
  SetText(UILabelMoney, m_last_point);
  constexpr float LastPointsRoll = 1.5f;  // seconds
  Listen(CombatInst::OnPirateCombatForceFinish, [this] { WaitToGameOver(LastPointsRoll, 0); });
}

// The points roll towards what the server says, the faster the farther they are from it.
void BattleManager::StepPiratePoints(float seconds) {
  const int difference = m_target_point - m_last_point;
  if (difference == 0) return;
  m_money_tick += seconds;
  const int step = FloorToInt(m_money_tick * static_cast<float>(std::max(std::abs(difference), 10)));
  if (step < 1) return;
  m_money_tick = 0;
  m_last_point += std::clamp(difference, -step, step);
  SetText(UILabelMoney, m_last_point);
}
