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

// A scene in the village, which has to be seen: it waits until the player is done with what lies over that.
class MissionStoryBase : public GuidedMission {
 protected:
  bool HasToWait() const override {
    return GuidedMission::HasToWait() || Opened::IsAnythingShown(UIManager::CurBuildingPopMenu()) ||
           UIFogBoard::HidesScene() || !Common::CheckCurrentMyTribe();
  }
};
COMPONENT(MissionStoryBase)

// Raiders come ashore, and the towers and the boss of the village drive them off while the player looks on.
class MissionStoryDefence : public MissionStoryBase {
  // The guidance steps of a raid.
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
  void BeginAnew();
  void CallDefenders();
  void Spawn(float seconds);
  void Fight();
  void KeepInSight();
  void FinishOffRaiders();
  void OnEnermyDeath(Avatar& raider);
  Routine CountVictory();
  void EndRaid();
  void OnCheeringFinish();
  void SendDefendersAway();

  int EnermyProtoID = 2000;
  int EnermyCount = 2;       // who are out at the same time when no more come
  float EnermyInterval = 1;  // seconds
  int DefenceBuildingProtoID = 1003;
  int BossProtoID = 0;
  Template<SceneObject> PrefabEffectDestoyAvatar;  // the defenders vanish in it

  std::optional<Raid> m_raid;
  bool m_is_spawning = false;
  TemporaryAvatar m_enermy_inst;
  Ticker m_ticker;
  float m_spawn_tick = 10;  // since the last raider came
  TimedCall m_latest_end;
  std::vector<Ref<Building>> m_defence_building_list;
  std::vector<PooledRef<Avatar>> m_enermy_list, m_friend_list;

  FIELDS(MissionStoryDefence, EnermyProtoID, EnermyCount, EnermyInterval, DefenceBuildingProtoID, BossProtoID)
  OPTIONAL_FIELDS(MissionStoryDefence, PrefabEffectDestoyAvatar)
};
COMPONENT(MissionStoryDefence)

namespace {

void TakeUpArms(Avatar& unit) {
  unit.SetAIFighter(true);
  if (AvatarAIWorker* worker = unit.CurAIWorker()) worker->SetEnable(false);
}

void LetThink(const PooledRef<Avatar>& unit) {
  if (unit && !unit->IsDead() && unit->CurAIFighter()) unit->CurAIFighter()->UpdateBattleStatus(unit->TargetTeam());
}

void SendAway(std::vector<PooledRef<Avatar>>& units) {
  for (const PooledRef<Avatar>& each : std::exchange(units, {})) {
    if (each) each->RemoveAvatar(false);
  }
}

}  // namespace

void MissionStoryDefence::Created() {
  MissionStoryBase::Created();
  Listen(HomeManager::OnHomeLoadTribeFinish, &MissionStoryDefence::BeginAnew);
}

// Until the tribe has grown, nobody would drive the raiders off.
bool MissionStoryDefence::IsTowerLocked() const {
  const Building* tower = WorldManager::OldestBuilding(DefenceBuildingProtoID);
  return tower && tower->TitleState() == BuildingInstState::Locked;
}

// Once the player is back from his visit, or done with what lies over the raid.
void MissionStoryDefence::BeginAnew() {
  const bool waits_at_home = m_cur_step == MStep::WaitUITribeInfo;
  if (!m_raid && !waits_at_home) return;
  EndRaid();
  SendAway(m_friend_list);
  UpdateIndicator();
}

void MissionStoryDefence::Create(MissionInst& inst) {
  if (EnermyProtoID > 0 && !m_enermy_inst) {
    m_enermy_inst = TemporaryAvatar(AvatarInfo::GenerateAvatarInst(EnermyProtoID, 0, 1, "", false, false));
  }
  MissionStoryBase::Create(inst);
}

void MissionStoryDefence::Destroyed() {
  MissionStoryBase::Destroyed();
  EndRaid();
}

// Whoever taps at it hears what it waits for.
void MissionStoryDefence::StartIndicator(bool show_warning, bool force_indicator) {
  if (!force_indicator || !IsTowerLocked()) return MissionStoryBase::StartIndicator(show_warning, force_indicator);
  const Building& tower = *WorldManager::OldestBuilding(DefenceBuildingProtoID);
  Warn("TaskLockedByHomeGrade", Texts::Get("Tribe"), tower.MyData()->HomeGrade);
}

void MissionStoryDefence::UpdateIndicator() {
  constexpr float LongestRaid = 60;  // the longest village takes 40 to run through
  if (HasToWait()) return Run(AfterWaiting([this] { UpdateIndicator(); }));
  MissionStoryBase::UpdateIndicator();
  if (!IsOpen() || m_raid || TryPointBackToHome() || !m_enermy_inst || !WorldManager::Instance) return;
  ShowHelpTips();  // which holds the village still
  CallDefenders();
  m_raid.emplace();
  m_is_spawning = true;
  m_latest_end = After(LongestRaid, &MissionStoryDefence::FinishOffRaiders);
  m_cur_step = RaidersAreLanding;
  UIBaseMask::OnMaskOpened(true);
}

void MissionStoryDefence::CallDefenders() {
  constexpr int DefendersTeam = 1;
  constexpr float GuardedRange = 1500;
  for (Building* each : WorldManager::Instance->FindBuildingsByID(DefenceBuildingProtoID)) {
    if (!dynamic_cast<BuildingBattle*>(each)) continue;
    each->UpdateSkill();
    m_defence_building_list.push_back(each);
  }
  for (Building* each : WorldManager::Instance->FindBuildingsByID(CommonManager::BossIdolProtoID)) {
    const auto* pedestal = dynamic_cast<const BuildingBoss*>(each);
    const AvatarInst* record = pedestal ? pedestal->MyAvatarInst() : nullptr;
    if (!record || record->ProtoID != BossProtoID) continue;
    Avatar* boss = each->TryCreateAvatarInBattle(DefendersTeam, GuardedRange);
    if (!boss) continue;
    TakeUpArms(*boss);
    m_friend_list.push_back(boss);
  }
}

// --- the fight, which runs on whoever guides meanwhile ---

void MissionStoryDefence::Step(float seconds) {
  if (m_raid) KeepInSight();
  const float tick = m_raid ? m_ticker.Reach(0.1f, seconds) : 0;
  if (tick <= 0) return;
  if (m_is_spawning) Spawn(tick);
  Fight();
}

void MissionStoryDefence::Spawn(float seconds) {
  if (std::ssize(m_enermy_list) >= EnermyCount) {
    m_is_spawning = false;
    m_cur_step = EnoughAreAshore;
    return;
  }
  if ((m_spawn_tick += seconds) < EnermyInterval) return;
  m_spawn_tick = 0;
  const Ref<MineEggBlock>& shore = HomeManager::Instance->MineEggRoot;
  Avatar* raider = AvatarManager::CreateAvatar(
      m_enermy_inst->ID,
      {.Pooled = true, .Team = Raid::Team, .HasAI = true, .StartPos = shore ? shore->Object().Position : Vec3()});
  if (!raider) return;
  TakeUpArms(*raider);
  raider->InitialHPBar();
  ListenOnce(raider->OnTheAvatarDeath, &MissionStoryDefence::OnEnermyDeath);
  m_raid->Raiders().Add(*raider);
  m_enermy_list.push_back(raider);
}

// A raider whom nobody stops leaves at the far end.
void MissionStoryDefence::Fight() {
  const float far_end = WorldManager::Instance->MarginRight();
  m_raid->Raiders().Sort(far_end);
  for (const Ref<Building>& tower : m_defence_building_list) {
    if (tower) tower->UpdateBattleStatus(Raid::Team);
  }
  std::ranges::for_each(m_friend_list, LetThink);
  for (const PooledRef<Avatar>& raider : std::vector(m_enermy_list)) {
    LetThink(raider);
    if (raider && raider->CurPos().x > far_end) raider->RemoveAvatar(false);
  }
}

// Whatever leads elsewhere, be it a hand or a tap on a building, is over at once.
void MissionStoryDefence::KeepInSight() {
  constexpr float CameraAhead = 250;
  const auto first =
      std::ranges::find_if(m_enermy_list, [](const PooledRef<Avatar>& each) { return each && !each->IsDead(); });
  WorldManager& world = *WorldManager::Instance;
  const GameBehaviour* followed = world.CurBindTarget();
  const bool is_raider = followed && followed->Team == Raid::Team;
  if (first == m_enermy_list.end()) return;
  if (HasToWait() || IsOnMap()) return BeginAnew();
  Common::CloseUIPointer();
  if (is_raider || world.IsCameraDragged()) return;
  UIManager::CloseBuildingPopMenu();
  world.SetBindingCamera(**first, CameraAhead, 1, true);
}

// They may have stopped where no tower reaches them, as before one that is still being built.
void MissionStoryDefence::FinishOffRaiders() {
  for (const PooledRef<Avatar>& raider : std::vector(m_enermy_list)) {
    if (raider) raider->ToDie(nullptr);
  }
}

void MissionStoryDefence::OnEnermyDeath(Avatar& raider) {
  if (!m_raid) return;
  m_raid->Raiders().Remove(raider);
  std::erase_if(m_enermy_list, [&raider](const PooledRef<Avatar>& each) { return !each || each.Get() == &raider; });
  if (m_enermy_list.empty()) Run(CountVictory());
}

// Once the server can hear of it, and has sent the tribe after a break, or the raid would come again.
Routine MissionStoryDefence::CountVictory() {
  while (!CanSend(Guard::GameWithoutReconnect) || CommonNetwork::IsConnectingShown()) co_await NextFrame();
  DoMissionAction(1);
  if (m_is_spawning && IsOpen()) co_return;  // the next one is on his way
  // Not from within the arrow that has struck him.
  After(0, &MissionStoryDefence::EndRaid);
}

void MissionStoryDefence::EndRaid() {
  if (!m_raid) return;
  for (const Ref<Building>& tower : std::exchange(m_defence_building_list, {})) {
    if (tower && tower->CurSkill()) tower->CurSkill()->ClearBullet();
    if (tower) tower->SetCurHP(tower->MaxHP);
  }
  m_raid.reset();
  CloseHelpTips();
  SendAway(m_enermy_list);
  if (WorldManager::Instance) WorldManager::Instance->StopBindingCamera();
  UIBaseMask::OnMaskOpened(false);
}

// --- afterwards ---

void MissionStoryDefence::DoFinishMission() {
  constexpr float CheeringTime = 2;
  std::erase(m_friend_list, PooledRef<Avatar>());
  if (m_friend_list.empty()) return MissionStoryBase::DoFinishMission();
  for (const PooledRef<Avatar>& each : m_friend_list) each->StartCheering(CheeringTime);
  After(CheeringTime, &MissionStoryDefence::OnCheeringFinish);
}

void MissionStoryDefence::OnCheeringFinish() {
  const PooledRef<Avatar>& first = m_friend_list.front();
  EffectBase* effect = first ? EffectManager::CreateEffect(PrefabEffectDestoyAvatar, &first->Object()) : nullptr;
  if (!effect) return SendDefendersAway();
  ListenOnce(effect->OnEffectInstDestroy, &MissionStoryDefence::SendDefendersAway);
}

void MissionStoryDefence::SendDefendersAway() {
  SendAway(m_friend_list);
  MissionStoryBase::DoFinishMission();
}
