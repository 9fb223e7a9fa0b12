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

// The parts of BattleManager for attacks by pirates, for heroes who return to life, and for activities, in which
// several players can fight the same boss.

namespace {

// Returns the key of the text that announces what a player has done in the fight against the world boss, or null if
// this action is not announced.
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

// Texts that report the players' actions fly from RightEndOfSky to LeftEndOfSky. Both functions return x coordinates.
float RightEndOfSky() {
  constexpr float BossShare = 0.3f;  // of the screen's width
  return Screen::Units().x * (0.5f - BossShare);
}
float LeftEndOfSky() {
  constexpr float RankingWidth = 330;
  return RankingWidth - Screen::Units().x / 2;
}

}  // namespace

ActivityInst* BattleManager::MyActivityInst() const { return m_activity_inst; }
PlayerInst* BattleManager::MyPlayerInst() const { return m_player_inst; }
bool BattleManager::IsWorldBoss() const { return m_activity_inst && m_activity_inst->MyType() == ActivityType::World; }

// In an activity, several players can fight the same boss. The server reports what they do, and whether they have won.
void BattleManager::ListenToActivity() {
  Listen(ActivityMessages::OnGetPushActivityData, [this](const ActivityInst& activity) {
    if (IsPartOf(activity.ID) && IsRunning()) OnGetPushActivityData();  // updates the ranking and the boss's hit points
  });
  // After a break in the connection, fetches the whole record of the activity, because the changes that the server sent
  // during the break are lost.
  Listen(TribeMessages::OnValidateLoginToken, [this] {
    if (m_activity_inst && IsRunning()) ActivityMessages::SubmitGetActivityInst(m_activity_inst->ID);
  });
  Listen(RecordEvents::OnGetActivityInstData, [this](const ActivityInst& activity) {
    if (IsPartOf(activity.ID) && IsRunning()) ShowActivityRanking();
  });
  Listen(ActivityMessages::OnGetPushActivityResultData, [this](const ActivityInst& activity) {
    if (!IsPartOf(activity.ID) || m_stage == BattleStage::Over) return;
    SetFinishStars(activity.PlayerWin ? AllStars : NoStars);
    GameOver();
  });
  Listen(ActivityMessages::OnPlayerActionData, [this](int activity_id, PlayerAction action, bool ok) {
    if (!IsPartOf(activity_id) || m_stage == BattleStage::Over) return;
    if (action == PlayerAction::Death) OnHeroDeathConfirmed();
    if (action == PlayerAction::Respawn && ok) CreateHeroAvatar(AttackingTeam, CurHeroInstList[AttackingTeam]);
  });
}

// Whether this battle belongs to the activity.
bool BattleManager::IsPartOf(int activity_id) const { return m_activity_inst && m_activity_inst->ID == activity_id; }

// Brings the player's hero back to life when the server has confirmed the payment.
void BattleManager::ListenToRespawn() {
  Listen(BattleMessages::OnGetPlayerActionData, [this](ActionType action, int team) {
    const bool is_respawn_paid = action == ActionType::HeroRespawn && team == AttackingTeam;
    const bool is_hero_dead = !AttackingHero() || AttackingHero()->IsDead();
    if (is_respawn_paid && is_hero_dead && IsRunning()) ReviveHero();
  });
}

// Brings the player's hero back to life, and makes sure that he does not die again at once.
void BattleManager::ReviveHero() {
  // Creates a new figure for the dead hero, and gives it the food that he had when he died.
  Avatar* hero = CreateHeroAvatar(AttackingTeam, CurHeroInstList[AttackingTeam]);
  if (!hero) return;
  hero->SetCurFood(m_inherited_food[AttackingTeam]);
  m_inherited_food[AttackingTeam] = 0;
  DriveEnemiesOff(*hero);
  GuardReturned(*hero);
}

// The server reports how much gold the attacked ship still has. StepShownGold then lets the shown number follow.
void BattleManager::ListenToPirates() {
  Listen(BattleMessages::OnReduceCombatPointData, [this](int, int point) { m_gold = std::max(point, 0); });
}

// Prepares a battle against the boss of an activity: takes the enemy and the time limit from the activity. Returns
// false if the activity's record or its table row is missing.
bool BattleManager::InitialActivity() {
  const BattleInfo& info = BattleInfo::Instance();
  m_activity_inst = info.CurCombatInst ? ActivityInfo::GetInst(info.CurCombatInst->BindID) : nullptr;
  const ActivityData* row = m_activity_inst ? m_activity_inst->MyData() : nullptr;
  if (!row) {
    Warn("NoActivityInst");
    return false;
  }
  m_player_inst = info.CurPlayerInst;
  TribeInstList[DefendingTeam] = m_activity_inst->TargetTribeInst();
  SuperTime = IsWorldBoss() ? m_activity_inst->RemainTime() : row->BattleTime;  // the time limit
  m_super_food_seconds = row->DoubleTime;  // when only this many seconds are left, food grows twice as fast
  return true;
}

// At the start of the fight: shows the ranking of the players, and fetches the boss's present hit points. Does nothing
// in battles that are not part of an activity.
void BattleManager::StartActivity() {
  if (!m_activity_inst) return;
  SetClockRight();
  ShowActivityRanking();
  // Other players may have hit the boss since this player opened the battle.
  ActivityMessages::SubmitGetActivityInst(m_activity_inst->ID);
  KeepFallenHeroDown();
}

// Rebuilds the list of the players who have done most damage to the boss: first from the stored ranking, then from the
// actions that the server has pushed since.
void BattleManager::ShowActivityRanking() {
  ClearRankDatas();
  for (const ActivityInst::SyncData& rank : m_activity_inst->RankDataList) {
    if (rank.Value > 0) AddRankDatas(rank.Name, rank.Value);
  }
  OnGetPushActivityData();
}

// --- the countdown ---

// Corrects the countdown of battles that end at a time set by the server. A pause or a higher speed of the fight makes
// it wrong.
void BattleManager::SetClockRight() {
  constexpr float LargestIgnoredError = 0.4f;  // seconds
  if (!IsWorldBoss() && !m_robbed_ship) return;
  const float left = std::max(IsWorldBoss() ? m_activity_inst->RemainTime() : m_robbed_ship->RemainTime(), 0.0f);
  if (std::abs(TimeLeft() - left) < LargestIgnoredError) return;
  m_lost_time += TimeLeft() - left;  // TimeLeft() subtracts m_lost_time, so it now returns `left`
  ShowTime(UILabelCountDown, CeilToInt(left));
}

// --- the boss ---

// Called when a boss of an activity comes into the field. From now on, all damage to the boss is reported to the
// server (BossStrikes) and counts for the player's score.
void BattleManager::OnActivityBossSpawn(Avatar& boss) {
  UpdateBossHPByActivity();  // other players may have hit the boss already
  LogLine(FormatText("Boss {0}, HP = {1}", boss.MyData()->Name, boss.CurHP()));
  Listen(boss.OnTheAvatarTakeDamage, [this](const Avatar&, float damage) {
    BossStrikes::Instance->Add(*m_activity_inst, damage);
    m_my_score += damage;
    SetText(UILabelMyScore, ToInt(m_my_score));
  });
  const TribeData* enemy = TribeInstList[DefendingTeam]->MyData();
  const bool is_main_boss = enemy && enemy->MasterID == boss.ProtoID;  // not one of its companions
  if (IsWorldBoss() && is_main_boss) InitialWordBossSkillList(boss);   // shows icons of the boss's skills
}

// Sets the boss's hit points to the server's value, less the player's damage that has not been reported yet.
void BattleManager::UpdateBossHPByActivity() {
  Avatar* boss = m_defending_bosses.empty() ? nullptr : m_defending_bosses.front().Get();
  if (!boss || boss->IsDead()) return;
  boss->MaxHP = static_cast<float>(m_activity_inst->TotalScore);
  boss->SetCurHP(static_cast<float>(m_activity_inst->TargetScore) -
                 BossStrikes::Instance->UnreportedDamage(*m_activity_inst));
}

// --- the player's hero ---

// Throws back and stuns the enemies around a hero who has just returned to life.
void BattleManager::DriveEnemiesOff(const Avatar& hero) const {
  constexpr int ThrownOffBuff = 904, StunnedBuff = 905, MostEnemies = 100;
  constexpr float Reach = 500;
  const UnitFilter all{.IncludeGhost = true, .OnAir = true};
  for (Avatar* enemy : FindAvatarListByRange(hero.CurPos(), hero.TargetTeam(), all, {.Max = Reach}, MostEnemies)) {
    for (const int buff : {ThrownOffBuff, StunnedBuff}) enemy->AddBuff(buff, nullptr, TargetType::Enemy);
  }
}

// Protects a hero who has just returned to life. If the player has sped up the fight, it slows down to normal speed
// until the protection ends.
void BattleManager::GuardReturned(Avatar& hero) {
  constexpr int GuardingBuff = 906;
  // Lets the camera follow the hero. It ignored him when he appeared, because the battle was paused.
  TryUpdateBindingCamera(&hero, /*seconds=*/0.5f);
  hero.AddBuff(GuardingBuff, /*owner_skill=*/nullptr, TargetType::Friend);
  Buff* guard = hero.FindBuff(GuardingBuff);
  if (!guard) return;
  ApplySpeed(1);
  ListenOnce(guard->OnBuffDestroy, [this] {
    const float chosen_speed = Preferences::Float(SpeedKey, 1);
    if (IsRunning()) ApplySpeed(chosen_speed);
  });
}

// A hero who died in an earlier battle against the same boss must not fight until he is revived.
void BattleManager::KeepFallenHeroDown() {
  if (m_player_inst && !m_player_inst->IsLive && AttackingHero()) AttackingHero()->ToDie(nullptr);
}

// Called when the player's hero dies against the world boss. His warriors die with him. Until he returns, the enemies
// stand still.
void BattleManager::OnWorldBossHeroDeath() {
  // A hero who is still dead from an earlier battle falls again when this one begins. His death is already reported.
  const bool was_dead_before_battle = m_player_inst && !m_player_inst->IsLive;
  if (was_dead_before_battle) {
    OpenHeroReturnPanel();
  } else {
    constexpr float BetweenReports = 3;  // seconds
    ReportHeroDeath();
    m_death_report = Every(BetweenReports, &BattleManager::ReportHeroDeath);  // until OnHeroDeathConfirmed
  }
  SetEnemyAwake(false);
  for (Avatar* unit : TotalAvatarList[AttackingTeam].Copy()) unit->ToDie(nullptr);
}

// Reports the death of the player's hero. Repeated until the server has answered, because the panel for the hero's
// return opens only then.
void BattleManager::ReportHeroDeath() {
  if (!m_player_inst || !CanSend()) return;
  BossStrikes::Instance->Report();  // first, because damage by a dead hero is refused
  m_player_inst->DoPlayerAction(PlayerAction::Death, 0);
  ActivityMessages::SubmitDoPlayerAction(m_activity_inst->ID, PlayerAction::Death, 0);
}

void BattleManager::OnHeroDeathConfirmed() {
  if (!m_player_inst) return;
  m_death_report.Cancel();
  // Marks the hero as dead again, because an older record from the server may have removed the mark.
  m_player_inst->DoPlayerAction(PlayerAction::Death, 0);
  OpenHeroReturnPanel();
}

// Lets all enemies fight or stand still. While they stand still, their buildings produce no warriors. A boss that wakes
// up returns to its first position.
void BattleManager::SetEnemyAwake(bool awake) {
  for (Avatar* unit : TotalAvatarList[DefendingTeam].Units()) {
    unit->SetAIFighter(awake);
    unit->CancelWalk(/*to_idle=*/true);
    const bool is_boss = unit->MyAvatarType() == AvatarType::Boss;
    if (awake && is_boss) unit->SetPosition(unit->StartPosition());
  }
  for (const Ref<Building>& each : WorldManager::Instance->BuildingList()) {
    if (auto* spawner = dynamic_cast<BuildingSpawn*>(each.Get())) spawner->SetOn(awake);
  }
}

// --- showing the players' actions ---

// Updates the ranking with the latest damage to the boss. Against the world boss, also shows texts about the players'
// actions.
void BattleManager::OnGetPushActivityData() {
  UpdateBossHPByActivity();
  ActivityInst& activity = *m_activity_inst;
  for (const ActivityInst::SyncData& action : activity.WaitToSyncActions) {
    if (action.ActType == PlayerAction::AttackBoss && action.Value > 0) AddRankDatas(action.Name, action.Value);
    const char* text_key = IsWorldBoss() ? TextKeyOf(action.ActType) : nullptr;
    if (!text_key) continue;
    const std::string player = DisplayName(action.Name);
    FlyText(action.TribeInstID, FormatText(Texts::Get(text_key), player, activity.TargetName(), action.Value));
  }
  activity.ChangeBoarcastState(false);  // forgets the actions, as they have been shown
}

// Lets a text about a player fly across the sky, if there is room. If an older text about him is still there, changes
// that one.
void BattleManager::FlyText(int tribe_inst_id, const std::string& text) {
  std::erase_if(m_flying_texts, [](const FlyingText& each) { return !each.What; });  // removes texts that have left
  const auto own = std::ranges::find(m_flying_texts, tribe_inst_id, &FlyingText::TribeInstID);
  if (own != m_flying_texts.end()) return own->What->SetText(text);

  const std::optional<int> lane = FreeLaneForText();
  if (!lane) return;
  Label* label = PrefabFlyingText.Create(WorldManager::Instance->WorldBGRoot.Get());
  if (!label) return;
  label->SetText(text);
  m_flying_texts.push_back({tribe_inst_id, *lane, label});
  StartFlight(*label, *lane);
}

// Lets a text glide through the sky, and then removes it. Lane 0 is above lane 1.
void BattleManager::StartFlight(Label& text, int lane) {
  constexpr float TopMargin = 190, LaneHeight = 34;
  constexpr float FlightSeconds = 5, UnrollSeconds = 0.3f;
  constexpr float Z = -10;  // in front of the scenery, but behind all fighters and their bars
  const float y = Screen::Units().y / 2 - TopMargin - LaneHeight * static_cast<float>(lane);
  const float end = LeftEndOfSky();
  const float start = std::max(RightEndOfSky() - static_cast<float>(text.Width()), end);
  TweenScale::Begin(text.Object(), UnrollSeconds, {0, 1, 1}, {1, 1, 1});  // the text first grows to its full width
  Tween& flight = TweenPosition::Begin(text.Object(), FlightSeconds, {start, y, Z}, {end, y, Z});
  flight.Curve = TweenCurve::Linear;
  text.Listen(flight.OnEnd, [label = &text] { label->Object().Destroy(); });
}

// Returns the first of the two lanes in the sky that has room for another flying text.
std::optional<int> BattleManager::FreeLaneForText() const {
  constexpr int Lanes = 2;
  constexpr float Gap = 40;
  for (int lane = 0; lane < Lanes; ++lane) {
    const bool is_full = std::ranges::any_of(m_flying_texts, [lane](const FlyingText& each) {
      const auto width = static_cast<float>(each.What->Width());
      const float right_edge = each.What->Object().Position.x + width;
      // The width of the new text is not known yet, so it is taken to be that of the text in the lane.
      const float start_of_new_text = RightEndOfSky() - width;
      return each.Lane == lane && right_edge > start_of_new_text - Gap;
    });
    if (!is_full) return lane;
  }
  return std::nullopt;
}

// --- pirates ---

// Prepares a battle against pirates. If they rob a trading ship, the battle ends at the latest when the ship arrives or
// has lost all its gold.
void BattleManager::StartPirates() {
  PlaceMoneyChest();
  const BoxInst* pirates = BoxInfo::GetInst(BattleInfo::Instance().TargetID);  // pirate attacks are stored as boxes
  TaskInst* voyage = pirates ? pirates->MyTaskInst() : nullptr;
  const bool is_trading_ship = voyage && voyage->MyData()->MyEventType() == TaskEventType::Transport;
  SetShown(MoneyRoot, is_trading_ship);
  if (!is_trading_ship) return;

  m_robbed_ship = voyage;
  m_shown_gold = m_gold = std::max(voyage->Point, 0);
  SetText(UILabelMoney, m_shown_gold);
  SuperTime = std::max(voyage->RemainTime(), 0.0f);  // the time limit
  ShowTime(UILabelCountDown, CeilToInt(SuperTime));
  // When the pirates have taken all gold, the shown gold still needs a moment to run down to 0.
  constexpr float SecondsToShowLoss = 1.5f;
  Listen(CombatInst::OnPirateCombatForceFinish, [this] { WaitToGameOver(SecondsToShowLoss, NoStars); });
}

// Places the chest of money that the player's side has to defend. The chest is in front of the camp, so the
// pirates come to it first.
void BattleManager::PlaceMoneyChest() {
  constexpr float BeforeTheCamp = 100;
  constexpr float WithoutCamp = -1000;  // x of the chest if there is no camp
  const AvatarInst* chest = BattleRecord(CommonManager::BlockMoneyProtoID, 1);
  if (!chest) return;
  const Building* camp = WorldManager::Instance->HomeList[AttackingTeam].Get();
  const float x = camp ? camp->CurEdgeFrontPos().x + BeforeTheCamp : WithoutCamp;
  AvatarManager::CreateAvatar(chest->ID, {.StartPos = {x}});
}

// Lets the shown gold of the ship run up or down until it is equal to the server's value. The larger the difference,
// the faster it runs.
void BattleManager::StepShownGold(float seconds) {
  constexpr int LeastSpeed = 10;  // gold per second
  const int difference = m_gold - m_shown_gold;
  if (difference == 0) return;
  const int speed = std::max(std::abs(difference), LeastSpeed);
  m_gold_roll_seconds += seconds;
  const int step = FloorToInt(m_gold_roll_seconds * static_cast<float>(speed));
  if (step < 1) return;  // too early to change the number by 1
  m_gold_roll_seconds = 0;
  m_shown_gold += std::clamp(difference, -step, step);
  SetText(UILabelMoney, m_shown_gold);
}
