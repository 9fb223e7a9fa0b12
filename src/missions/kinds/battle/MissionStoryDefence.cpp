#include "app/network/CommonNetwork.h"
#include "app/openers/BuildingOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIBaseMask.h"
#include "app/panels/UIGameBehavier.h"
#include "app/scenes/UIFogBoard.h"
#include "battle/Raid.h"
#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "net/protocol/CanSend.h"
#include "scene/Ticker.h"
#include "scene/ai/AvatarAIFighter.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "scene/skills/FightSkill.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/kinds/BuildingBoss.h"
#include "world/buildings/kinds/SimpleBuildings.h"
#include "world/scenery/MineEggBlock.h"

// Base class of missions that show the player a short story in his village, such as a raid. The story waits until he
// can see the village.
class MissionStoryBase : public GuidedMission {
 protected:
  bool HasToWait() const override {
    return GuidedMission::HasToWait() || Opened::IsAnythingShown(UIManager::CurBuildingPopMenu()) ||
           UIFogBoard::HidesScene() || !Common::CheckCurrentMyTribe();
  }
};
COMPONENT(MissionStoryBase)

// Raiders come ashore, and the defenders of the village fight them while the player watches. If he stops watching, the
// raid starts anew later.
class MissionStoryDefence : public MissionStoryBase {
  // MStep has no values for the steps of a raid. So this mission uses two other values for them.
  static constexpr MStep RaidersAreLanding = MStep::WaitUIMain, EnoughAreAshore = MStep::WaitUIBuildingPop;

  void Created() override;
  void Create(MissionInst& inst) override;
  void Step(float seconds) override;
  void Destroyed() override;
  void StartIndicator(bool show_warning, bool force_indicator) override;
  void UpdateIndicator() override;
  void DoFinishMission() override;
  bool HasToWait() const override { return IsTowerLocked() || MissionStoryBase::HasToWait(); }
  bool ShowsWay() const override { return !IsTowerLocked(); }

  bool IsTowerLocked() const;
  void StartRaidAgain();
  void CallDefenders();
  void Spawn(float seconds);
  void Fight();
  void FollowRaiders();
  void FinishOffRaiders();
  void OnEnermyDeath(Avatar& raider);
  Routine CountVictory();
  void EndRaid();
  void OnCheeringFinish();
  void SendDefendersAway();

  int EnermyProtoID = 2000;
  int EnermyCount = 2;                // no more raiders come when this many are in the village at the same time
  float EnermyInterval = 1;           // seconds between two raiders
  int DefenceBuildingProtoID = 1003;  // ID of the table row that describes the towers
  int BossProtoID = 0;
  Template<SceneObject> PrefabEffectDestoyAvatar;  // shown when the defenders disappear

  std::optional<Raid> m_raid;       // empty if there is no raid now
  bool m_is_spawning = false;       // whether more raiders will come
  TemporaryAvatar m_raider_record;  // the record that all raiders share
  Ticker m_ticker;
  float m_since_last_raider = 10;  // seconds since the last raider came; high, so that the first one comes immediately
  TimedCall m_latest_end;          // kills the raiders if the raid takes too long
  std::vector<Ref<Building>> m_towers;
  std::vector<PooledRef<Avatar>> m_raiders;    // all raiders who are in the village now
  std::vector<PooledRef<Avatar>> m_defenders;  // the boss of the village; the towers are in m_towers

  FIELDS(MissionStoryDefence, EnermyProtoID, EnermyCount, EnermyInterval, DefenceBuildingProtoID, BossProtoID)
  OPTIONAL_FIELDS(MissionStoryDefence, PrefabEffectDestoyAvatar)
};
COMPONENT(MissionStoryDefence)

namespace {

// Lets a unit fight. In the village, units work, so this switches off the AI for work.
void LetFight(Avatar& unit) {
  unit.SetAIFighter(true);
  if (AvatarAIWorker* worker = unit.CurAIWorker()) worker->SetEnable(false);
}

// Lets a unit look for an enemy to attack. In battles, its AI does this regularly; in the village, this function has to
// be called.
void ThinkOfFight(const PooledRef<Avatar>& unit) {
  if (unit && !unit->IsDead() && unit->CurAIFighter()) unit->CurAIFighter()->UpdateBattleStatus(unit->TargetTeam());
}

void RemoveAll(std::vector<PooledRef<Avatar>>& units) {
  for (const PooledRef<Avatar>& each : std::exchange(units, {})) {
    if (each) each->RemoveAvatar(false);
  }
}

}  // namespace

void MissionStoryDefence::Created() {
  MissionStoryBase::Created();
  // Raised when a village was loaded, for example because the player visits another tribe.
  Listen(HomeManager::OnHomeLoadTribeFinish, &MissionStoryDefence::StartRaidAgain);
}

// Whether the towers are still locked, because the tribe's grade is too low. Then they could not stop the raiders, so
// the raid waits.
bool MissionStoryDefence::IsTowerLocked() const {
  const Building* tower = WorldManager::OldestBuilding(DefenceBuildingProtoID);
  return tower && tower->TitleState() == BuildingInstState::Locked;
}

// Ends an interrupted raid and starts it again from the beginning, as soon as the player can see the village.
void MissionStoryDefence::StartRaidAgain() {
  const bool waits_until_player_is_home = m_cur_step == MStep::WaitUITribeInfo;
  if (!m_raid && !waits_until_player_is_home) return;
  EndRaid();
  RemoveAll(m_defenders);
  UpdateIndicator();
}

void MissionStoryDefence::Create(MissionInst& inst) {
  if (EnermyProtoID > 0 && !m_raider_record) {
    m_raider_record = TemporaryAvatar(AvatarInfo::GenerateTemporary(EnermyProtoID));
  }
  MissionStoryBase::Create(inst);
}

void MissionStoryDefence::Destroyed() {
  MissionStoryBase::Destroyed();
  EndRaid();
}

// Starts the mission. But if the player has tapped the mission (force_indicator) while the towers are still locked,
// only shows a warning with the grade that unlocks the towers.
void MissionStoryDefence::StartIndicator(bool show_warning, bool force_indicator) {
  if (!force_indicator || !IsTowerLocked()) return MissionStoryBase::StartIndicator(show_warning, force_indicator);
  const Building& tower = *WorldManager::OldestBuilding(DefenceBuildingProtoID);
  Warn("TaskLockedByHomeGrade", Texts::Get("Tribe"), tower.MyData()->HomeGrade);
}

// Starts the raid if none is running.
void MissionStoryDefence::UpdateIndicator() {
  constexpr float LongestRaid = 60;  // seconds
  // Waits, for example until the towers are unlocked or an open panel is closed.
  if (HasToWait()) return Run(AfterWaiting([this] { UpdateIndicator(); }));
  MissionStoryBase::UpdateIndicator();
  if (!IsOpen() || m_raid) return;
  const bool is_on_map = TryPointBackToHome();  // if so, the raid starts when the player is back
  if (is_on_map || !m_raider_record || !WorldManager::Instance) return;
  ShowHelpTips();  // while it is shown, the player cannot drag the village
  CallDefenders();
  m_raid.emplace();
  m_is_spawning = true;  // Step now lets the raiders come ashore
  m_latest_end = After(LongestRaid, &MissionStoryDefence::FinishOffRaiders);
  m_cur_step = RaidersAreLanding;
  UIBaseMask::OnMaskOpened(true);  // hides the buttons at the edges of the screen, as a modal panel would
}

// Chooses the defenders of the village: all towers, and the boss BossProtoID if he is on one of the village's
// pedestals.
void MissionStoryDefence::CallDefenders() {
  constexpr float GuardedRange = 1500;  // the boss looks for raiders at least up to this distance
  for (Building* each : WorldManager::Instance->FindBuildingsByID(DefenceBuildingProtoID)) {
    if (!dynamic_cast<BuildingBattle*>(each)) continue;
    each->UpdateSkill();  // gives the tower its weapon, which towers otherwise get only in battles
    m_towers.push_back(each);
  }
  for (Building* each : WorldManager::Instance->FindBuildingsByID(CommonManager::BossIdolProtoID)) {
    const auto* pedestal = dynamic_cast<const BuildingBoss*>(each);
    const AvatarInst* record = pedestal ? pedestal->MyAvatarInst() : nullptr;
    if (!record || record->ProtoID != BossProtoID) continue;
    Avatar* boss = each->TryCreateAvatarInBattle(DefendingTeam, GuardedRange);
    if (!boss) continue;
    LetFight(*boss);
    m_defenders.push_back(boss);
  }
}

// --- the fight ---

// Runs the raid, if there is one. Does not depend on m_cur_step: when another mission starts to guide the player,
// m_cur_step changes to None, but the raid continues.
void MissionStoryDefence::Step(float seconds) {
  if (m_raid) FollowRaiders();
  const float tick = m_raid ? m_ticker.Reach(0.1f, seconds) : 0;
  if (tick <= 0) return;
  if (m_is_spawning) Spawn(tick);
  Fight();
}

// Lets a raider come ashore after each EnermyInterval, until EnermyCount raiders are in the village at the same time.
void MissionStoryDefence::Spawn(float seconds) {
  if (std::ssize(m_raiders) >= EnermyCount) {
    m_is_spawning = false;
    m_cur_step = EnoughAreAshore;
    return;
  }
  m_since_last_raider += seconds;
  if (m_since_last_raider < EnermyInterval) return;
  m_since_last_raider = 0;
  // The rock with eggs stands at the left end of the village. From there, the raiders walk to the right.
  const Ref<MineEggBlock>& rock_with_eggs = HomeManager::Instance->MineEggRoot;
  const Vec3 landing_place = rock_with_eggs ? rock_with_eggs->Object().Position : Vec3();
  Avatar* raider = AvatarManager::CreateAvatar(
      m_raider_record->ID, {.Pooled = true, .Team = Raid::Team, .HasAI = true, .StartPos = landing_place});
  if (!raider) return;
  LetFight(*raider);
  raider->InitialHPBar();
  ListenOnce(raider->OnTheAvatarDeath, &MissionStoryDefence::OnEnermyDeath);
  m_raid->Raiders().Add(*raider);  // the towers and the boss look for targets in this list
  m_raiders.push_back(raider);
}

// Lets all towers, defenders and raiders fight. A raider who reaches the far end of the village is removed.
void MissionStoryDefence::Fight() {
  const float far_end = WorldManager::Instance->MarginRight();
  // A tower chooses the first raider within range from this list as its target. So the one who has come farthest is put
  // first.
  m_raid->Raiders().Sort(far_end);
  for (const Ref<Building>& tower : m_towers) {
    if (tower) tower->UpdateBattleStatus(/*target_team=*/Raid::Team);
  }
  std::ranges::for_each(m_defenders, ThinkOfFight);
  for (const PooledRef<Avatar>& raider : std::vector(m_raiders)) {  // a copy, because raiders who die leave the list
    ThinkOfFight(raider);
    const bool has_crossed_village = raider && raider->CurPos().x > far_end;
    if (has_crossed_village) raider->RemoveAvatar(/*delay_remove=*/false);
  }
}

// Keeps the camera on the first raider. If something hides the village, such as a panel, the raid starts anew when the
// player sees the village again.
void MissionStoryDefence::FollowRaiders() {
  constexpr float CameraAhead = 250, GlideTime = 1;
  const auto first =
      std::ranges::find_if(m_raiders, [](const PooledRef<Avatar>& each) { return each && !each->IsDead(); });
  if (first == m_raiders.end()) return;
  const bool is_hidden = HasToWait() || IsOnMap();
  if (is_hidden) return StartRaidAgain();
  Common::CloseUIPointer();

  WorldManager& world = *WorldManager::Instance;
  const GameBehaviour* followed = world.CurBindTarget();
  const bool follows_raider = followed && followed->Team == Raid::Team;
  if (follows_raider || world.IsCameraDragged()) return;
  UIManager::CloseBuildingPopMenu();
  world.SetBindingCamera(**first, CameraAhead, GlideTime, /*check_bound=*/true);
}

// Kills all raiders. Called when the raid takes too long: the raiders may be attacking something out of reach of the
// towers, such as an unfinished tower.
void MissionStoryDefence::FinishOffRaiders() {
  for (const PooledRef<Avatar>& raider : std::vector(m_raiders)) {
    if (raider) raider->ToDie(nullptr);
  }
}

// A raider has died. If he was the last one, the village has won.
void MissionStoryDefence::OnEnermyDeath(Avatar& raider) {
  if (!m_raid) return;
  m_raid->Raiders().Remove(raider);
  std::erase_if(m_raiders, [&raider](const PooledRef<Avatar>& each) { return !each || each.Get() == &raider; });
  if (m_raiders.empty()) Run(CountVictory());
}

// Counts the victory over the raiders. Ends the raid if the goal is reached or no more raiders are to come.
Routine MissionStoryDefence::CountVictory() {
  // Without a connection, the server would not learn of the victory, and the raid would start again.
  while (!CanSend(Guard::GameWithoutReconnect) || CommonNetwork::IsConnectingShown()) co_await NextFrame();
  DoMissionAction(1);
  if (m_is_spawning && IsOpen()) co_return;  // the raid continues: the next raider is about to come
  // Waits for the next frame, because the arrow that killed the last raider is still inside its hit callback.
  After(0, &MissionStoryDefence::EndRaid);
}

// Ends the raid: repairs the towers, removes the raiders and releases the camera.
void MissionStoryDefence::EndRaid() {
  if (!m_raid) return;
  const std::vector<Ref<Building>> towers = std::exchange(m_towers, {});
  for (const Ref<Building>& tower : towers) {
    if (!tower) continue;
    if (tower->CurSkill()) tower->CurSkill()->ClearBullet();
    tower->SetCurHP(tower->MaxHP);
  }
  m_raid.reset();
  CloseHelpTips();
  RemoveAll(m_raiders);
  if (WorldManager::Instance) WorldManager::Instance->StopBindingCamera();
  UIBaseMask::OnMaskOpened(false);  // shows the buttons at the edges of the screen again
}

// --- after the victory ---

// If a boss has defended the village, he cheers for a moment before the mission is finished.
void MissionStoryDefence::DoFinishMission() {
  constexpr float CheeringTime = 2;
  std::erase(m_defenders, PooledRef<Avatar>());  // removes defenders that no longer exist
  if (m_defenders.empty()) return MissionStoryBase::DoFinishMission();
  for (const PooledRef<Avatar>& each : m_defenders) each->StartCheering(CheeringTime);
  After(CheeringTime, &MissionStoryDefence::OnCheeringFinish);
}

void MissionStoryDefence::OnCheeringFinish() {
  const PooledRef<Avatar>& first = m_defenders.front();
  EffectBase* effect = first ? EffectManager::CreateEffect(PrefabEffectDestoyAvatar, &first->Object()) : nullptr;
  if (!effect) return SendDefendersAway();
  ListenOnce(effect->OnEffectInstDestroy, &MissionStoryDefence::SendDefendersAway);
}

void MissionStoryDefence::SendDefendersAway() {
  RemoveAll(m_defenders);
  MissionStoryBase::DoFinishMission();
}
