#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/panels/UIManager.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "data/rows/SkillRows.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/base/Log.h"
#include "scene/effects/EffectBase.h"
#include "scene/skills/FightSkill.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"
#include "world/buildings/BuildingOverlays.h"

// Unlocking, construction, upgrades and destruction of a building.

// Unlocks the building if its tribe has reached the necessary grade.
void Building::TryUnlock(int tribe_inst_id, int grade) {
  constexpr float GlideTime = 1.5f;
  const bool is_due = MyInst->TribeInstID == tribe_inst_id && grade >= MyData()->HomeGrade;
  if (!is_due || !CurStateMachine.Is<BuildingLockedState>()) return;
  CurStateMachine.ChangeState(BuildingIdleState::Instance());
  Announce(FormatText(Texts::Get("UnlockTarget"), Name()));
  FocusCamera(GlideTime);
}

// --- building ---

// Shows the building site, and a marker with the remaining time.
template <class Marker>
void Building::ShowBuildMarker() {
  ShowInBuild();
  if (!HomeManager::Instance || !Common::CheckCurrentMyTribe()) return;
  if (!m_cur_inbuild_obj) {
    Marker* marker = UIManager::Add<Marker>({.Parent = &Object()}, *this);
    m_cur_inbuild_obj = marker ? &marker->Object() : nullptr;
  }
  HomeManager::OnBuildingQueueUpdated();
}

void Building::StartInBuild() { ShowBuildMarker<UIBuildingInBuild>(); }
void Building::StartBuildingUpgrading() { ShowBuildMarker<UIBuildingUpgrading>(); }

// Marks the building as under construction until CloseInBuild is called. If the construction or the upgrade still takes
// time, also shows the model of a building site, and calls workers.
void Building::ShowInBuild() {
  if (!HomeManager::Instance || !PrefabMeshInBuild || m_is_in_build) return;
  m_is_in_build = true;
  const bool is_time_over = MyInst->RemainTime() <= 0;
  if (is_time_over) return;
  UpdateMesh(PrefabMeshInBuild.Original(), /*calc_bounds=*/false);
  PlayAnimation("Work");
  m_cur_in_build_effect = CreateEffectAt(PrefabEffectInBuild);
  UpdateBuildSound();
  ClearWorkers();
  UpdateWorkers(CommonManager::WorkerProtoID);
}

// Removes the marker with the remaining time, and ends the work, the effect and the sound of the building site. The
// model of the site stays until UpdateIdleState replaces it.
void Building::CloseInBuild() {
  if (const Ref<SceneObject> marker = std::exchange(m_cur_inbuild_obj, {})) marker->Destroy();
  if (!m_is_in_build) return;
  m_is_in_build = false;
  CloseEffect(m_cur_in_build_effect);
  ClearWorkers();
  StopSound();
}

// Plays the hammering of a building site in the village, and stops it while the sea map is shown.
void Building::UpdateBuildSound() {
  if (!HomeManager::Instance) return;
  const bool is_site =
      MyInst->MyState() == BuildingInstState::InBuild || MyInst->MyState() == BuildingInstState::Upgrade;
  if (Common::Instance->CurGameState() == Common::GameState::Map) {
    StopSound();
  } else if (is_site && !AudioOnBuilding.empty()) {
    PlaySound(SoundClip(AudioOnBuilding), /*loop=*/true);  // CloseInBuild stops it
  }
}

// Ends the construction or the upgrade of the building.
void Building::FinishBuild() {
  ShowUI(false);
  CloseInBuild();
  const bool is_upgrade = CurStateMachine.Is<BuildingUpgradeState>();
  CurStateMachine.ChangeState(BuildingIdleState::Instance());
  const auto announce = [text = Name() + Texts::Get("FinishBuild")] { Announce(text); };
  // True if FinishBuildImmediately has sent its request, and the server has not answered yet.
  const bool is_construction_unconfirmed = static_cast<bool>(m_finish_by_diamonds);
  if (is_construction_unconfirmed) {
    m_finish_by_diamonds.OnConfirmed(announce);
  } else if (!is_upgrade) {  // OnBuildingUpgrade has already announced an upgrade
    announce();
  }
  OnBuildingFinishBuild(*this);
  PlayAnimation("Click");
  if (!is_upgrade) PlaySoundByName(AudioOnFinishBuild);
  PlayEffectFinishBuild();
  LogLine(Object().Name() + " Build Finish!");
}

// Finishes the construction for diamonds, without waiting for the answer of the server. Returns false if the player
// lacks diamonds or the request cannot be sent.
bool Building::FinishBuildImmediately() {
  if (!MyInst || !MyInst->CanFinishBuildImmediately()) {
    UIManager::ShowDiamondNotEnoughDialog();
    return false;
  }
  m_finish_by_diamonds = BuildingMessages::SubmitBuildingFinishNow(InstID);
  if (!m_finish_by_diamonds) return false;
  FinishBuild();
  return true;
}

// --- upgrading ---

bool Building::CanUpgradeNow() const {
  return IsRecordIdle() && MyInst->CanUpgradeByHomeGrade() &&
         MyTribe()->ValidStorage(MyNextGrowthData()->NeedResources());
}

void Building::DoUpgrade() {
  if (MyInst) BuildingMessages::SubmitBuildingUpgradeNow(InstID);
}

// The building has reached a new grade: announces that, and updates its values and its model.
void Building::OnBuildingUpgrade() {
  CloseInBuild();  // ends the work at the building site, if there is one
  Announce(Name() + Texts::Get("BuildingUpgrade"));
  PlaySoundByName(AudioOnUpgrade);
  CurStateMachine.ChangeState(BuildingIdleState::Instance());
  ResetData();
  // Shows the model of the new grade. `Building::` skips the overrides, which would also restart the building's work.
  Building::UpdateIdleState();
  UpdateMakeups();
  PlayEffectFinishBuild();
}

void Building::OnBuildingStartUpgradeData(bool ret) {
  if (ret) {
    CurStateMachine.ChangeState(BuildingUpgradeState::Instance());
  } else {
    Warn("UpgradeFailed");
  }
}

bool Building::FinishUpgradeImmediately(bool manual) {
  if (!MyInst) return false;
  if (MyInst->CanFinishUpgradingImmediately()) {
    return static_cast<bool>(BuildingMessages::SubmitBuildingUpgradeFinNow(InstID));
  }
  if (manual) UIManager::ShowDiamondNotEnoughDialog();
  return false;
}

// --- damage and death ---

// Buildings have no defence: the whole damage counts, whatever the type of the attack.
void Building::TakeDamage(float damage, int /*att_type*/, GameBehaviour* attacker, FightSkill* owner_skill,
                          bool /*is_reflect*/) {
  // A building with 0 HP can be hit again: in a replay or in the village, it still stands.
  if (IsDestroyed() || CurHP() < 0) return;
  const float hp_left = CurHP() - damage;
  SetCurHP(hp_left);  // stores 0 if hp_left is negative
  OnBuildingTakeDamage(*this, damage, attacker);
  // In a replay, the combat log says when the building is destroyed. In the village, attacks cannot destroy buildings.
  const bool is_replay = BattleManager::Instance && BattleManager::Instance->IsReplay();
  if (hp_left <= 0 && !is_replay && !HomeManager::Instance) ToDie(attacker);
  if (IsAnimationPlaying("Idle")) PlayAnimation("Hard");  // how a building looks when it is hit
  CreateEffectAt(PrefabEffectHit);
  const bool is_special_skill =
      owner_skill && owner_skill->MyData && owner_skill->MyData->Type > SkillType::NormalAttack;
  FloatUpHurt(damage, /*big=*/is_special_skill);
  if (!IsDestroyed()) PlaySoundByName(AudioOnHit);  // this sound would cut off the sound of the destruction
}

// Destroys the building, and shows its ruin if it has one.
void Building::ToDie(GameBehaviour* killer) {
  if (IsDestroyed()) return;
  GameBehaviour::ToDie(killer);
  PlaySoundByName(AudioOnDestroy);
  ClearMakeup();
  CurStateMachine.ChangeState(BuildingDestroyState::Instance());
  if (PrefabMeshDestroy) {
    ShowDestroyMesh(/*show_effect=*/true);
  } else {
    PlayAnimation("Die");
  }
  ClearWorkers();
  // Logs the destruction for replays. In a log entry of the type BuildingDeath, obj_id is the number of the team.
  if (MyInst) {
    BattleInfo::Instance().AddPlayerAction(ActionType::BuildingDeath, Team, InstID, GameBehaviorID, /*obj_id=*/Team,
                                           /*target_id=*/0, CurPos());
  }
  OnBuidDestroied(*this);
}

void Building::ShowDestroyMesh(bool show_effect) {
  if (!show_effect) return UpdateMesh(PrefabMeshDestroy.Original(), /*calc_bounds=*/false);
  Run(CollapseAfter(CreateEffectAt(PrefabEffectPreDestroy, DestroyPoint.Get())));
}

// Shows the ruin as soon as the effect is over.
Routine Building::CollapseAfter(PooledRef<EffectBase> effect) {
  while (effect) co_await NextFrame();
  ShowDestroyMesh(/*show_effect=*/false);
  PlayEffectDestroy();
}

void Building::AppendOutOfControl() {
  GameBehaviour::AppendOutOfControl();
  if (!IsDestroyed()) CurStateMachine.ChangeState(BuildingFreezeState::Instance());
}

void Building::ReleaseOutOfControl() {
  GameBehaviour::ReleaseOutOfControl();
  if (OutOfControlCount() == 0 && CurStateMachine.Is<BuildingFreezeState>()) CurStateMachine.RevertToPrevState();
}

// --- functions that template files can call by name; the macro OPERATIONS in Building.h lists them ---

// In the player's own village, shows a mark on the building if it can be upgraded now, and removes the mark otherwise.
void Building::UpdateCanUpgradeStatus() {
  constexpr float MarkHeight = 120;
  if (!HomeManager::Instance || OnlyForDisp || !Common::CheckCurrentMyTribe()) return;
  const bool can_upgrade = IsRecordIdle() && !MyInst->IsUpgrading && CanUpgradeNow();
  if (!can_upgrade) {
    if (m_can_upgrade_icon) m_can_upgrade_icon->Destroy();
    m_can_upgrade_icon = nullptr;
    return;
  }
  if (m_can_upgrade_icon) return;
  m_can_upgrade_icon = PrefabCanUpgradeIcon.Create(&Object());
  if (!m_can_upgrade_icon) return;
  m_can_upgrade_icon->Position = {BodyRect.x / 2, MarkHeight, 0};
  if (Button* button = m_can_upgrade_icon->GetBelow<Button>()) Listen(button->OnClick, [this] { OnClick(); });
}

void Building::OnEffectWoodsFinish() {
  if (!BattleManager::Instance || !MyInst) return;
  BattleManager::Instance->AddRewardWoods(BuildingInfo::GetWoodsByDestroy(ProtoID, MyInst->Grade));
}

void Building::OnDlgConfirmProductStoreFull(bool confirmed) {
  if (!confirmed || !HomeManager::Instance) return;
  if (Building* store = WorldManager::OldestBuilding(CommonManager::StoreProtoID)) store->OnClick();
}
