// What is seen and heard of a skill. Its effect templates face right.

#include <unordered_map>

#include "battle/BattleManager.h"
#include "data/rows/SkillRows.h"
#include "platform/model/ClipPlayer.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarSkeletonController.h"
#include "scene/effects/EffectKinds.h"
#include "scene/effects/EffectManager.h"
#include "scene/skills/FightSkill.h"
#include "world/WorldManager.h"

bool FightSkill::MayAddToSpectacle() {
  constexpr int MostInAFrame = 6;
  static long frame = 0;
  static int count = 0;
  if (std::exchange(frame, Engine::FrameNumber()) != Engine::FrameNumber()) count = 0;
  return ++count <= MostInAFrame;
}

// A hundred blows at once sound like one.
void FightSkill::PlaySound(const SoundClip& sound) {
  constexpr double ShortestPause = 0.08;
  static std::unordered_map<std::string, double> next_times;
  if (!sound) return;
  double& next_time = next_times[sound.Name()];
  if (Engine::Time() < next_time) return;
  next_time = Engine::Time() + ShortestPause * Engine::TimeScale;
  Common::PlaySound(sound);
}

void FightSkill::ShakeCamera() const {
  const bool is_enemy_warrior = Owner->MyAvatarType() == AvatarType::Warrior && Owner->Team != AttackingTeam;
  if (PrefabCameraShake && !is_enemy_warrior) Common::CreateCameraShake(PrefabCameraShake.Original(), &Object());
}

// --- the owner's movement ---

const std::string& FightSkill::GetActionName(bool gen_next) {
  if (!gen_next && !m_cur_action_anim_name.empty()) return m_cur_action_anim_name;
  if (m_cur_action_idx >= ActionNameList.size()) return ActionAnimName;
  return ActionNameList[std::exchange(m_cur_action_idx, (m_cur_action_idx + 1) % ActionNameList.size())];
}

void FightSkill::PlayFireAnimation() {
  if (!m_is_continus_skll) m_cur_action_anim_name.clear();  // a row begins with its first movement
  std::string& name = m_cur_action_anim_name = GetActionName(m_is_continus_skll);
  if (name.empty()) return;
  if (m_cur_target && m_cur_target->IsBuilding() && Owner->HasAnimationClip(name + "Building")) name += "Building";

  AvatarSkeletonController* skeleton = Owner->MySkeleton.Get();
  if (!skeleton) {
    Owner->PlayAnimation(name, ActionFlip);
    return;
  }
  skeleton->PlayAnimation(name, MyData->ActionTime, true);
  if (m_heard_player == skeleton->skeletonAnimation) return;
  m_heard_player = skeleton->skeletonAnimation;
  if (!m_heard_player) return;
  Listen(m_heard_player->OnMoment, [this](const ClipPlayer::Playing&, const std::string& moment) {
    if (m_cur_use_step == UseStep::Start && moment == "Shoot") TryShootBullet(true);
  });
}

void FightSkill::StopFireAnimation() {
  const std::string& name = m_cur_action_anim_name;
  if (name.empty() || Owner->IsDying()) return;
  if (Owner->IsAnimClipLooping(name) && Owner->IsAnimationPlaying(name)) Owner->PlayAnimation("Idle");
  if (Owner->CurAnimName() == name) Owner->SetCurAnimName("");
}

// --- places ---

SceneObject* FightSkill::ShootPart() const {
  const AvatarSkeletonController* skeleton = Owner->MySkeleton.Get();
  return skeleton && skeleton->FireBone ? skeleton->FireBone.Get() : Owner->ShootPoint.Get();
}

// On the strip, wherever that stands on the screen, and whether or not the model has been drawn. Without a part it is
// the owner's own place.
Vec2 FightSkill::PlaceOfPart(SceneObject* part) const {
  const SceneObject& owner = Owner->Object();
  if (!part || !part->IsBelow(&owner)) return {Owner->CurPos().x, Owner->CurPos().y};
  for (const SceneObject* each = part; each != &owner; each = each->Parent()) {
    if (ClipPlayer* player = each->Get<ClipPlayer>()) player->Pose();
  }
  Vec2 place;
  for (const SceneObject* each = part; each != owner.Parent(); each = each->Parent()) {
    place = each->LocalPlacement()(place);
  }
  return place;
}

// Where that is seen. A hero who casts from behind the lines is not: his effects are, where he aims.
Vec3 FightSkill::FirePlace() const {
  Vec2 place = m_cur_target_pos;
  if (!SelectTarget) {
    SceneObject* named = FirePointName.empty() ? nullptr : Owner->FindPointByName(FirePointName);
    place = PlaceOfPart(named ? named : ShootPart()) + Owner->DrawOffset;
  }
  return {place.x, place.y, Owner->OnlyForDisp ? Owner->CurPos().z - 1 : InFront};
}

// --- effects ---

// Beside the owner, and turned as that faces.
EffectBase* FightSkill::CreateEffect(const Template<EffectBase>& prefab, Vec3 place) const {
  EffectBase* effect = EffectManager::CreateEffect(prefab, Owner->Object().Parent(), place, true);
  if (effect && Owner->CurFaceToLeft) effect->Object().Scale.x *= -1;
  return effect;
}

EffectBase* FightSkill::PlayEffectFire(const Template<EffectBase>& prefab, const SoundClip& sound) {
  PlaySound(sound);
  if (SelectTarget && m_cur_target) m_cur_target_pos = {m_cur_target->CurPos().x, m_cur_target->CurPos().y};
  if (!prefab || !IsWorthShowing()) return nullptr;
  EffectBase* effect = CreateEffect(prefab, FirePlace());
  if (effect && FirePointBindRotation) effect->Object().Rotation = 0;
  return effect;
}

bool FightSkill::IsWorthShowing() const { return Owner->MyAvatarType() != AvatarType::Warrior || MayAddToSpectacle(); }

void FightSkill::RemoveEffectPrepare() {
  const Ref<EffectBase> effect = std::exchange(m_effect_prepare, nullptr);
  if (effect && effect->Duration <= 0) effect->RemoveEffect();
}

void FightSkill::PlaySkyEffect() {
  if (!PrefabEffectSkyOnFire || m_cur_sky_effect || !WorldManager::Instance) return;
  m_cur_sky_effect = WorldManager::Instance->CreateSkyEffect(PrefabEffectSkyOnFire);
  if (!m_cur_sky_effect) return;
  if (MyData->Duration > 0) m_cur_sky_effect->Duration = MyData->Duration;
  if (m_cur_sky_effect->Duration <= 0) m_cur_sky_effect->Duration = 1;
}

void FightSkill::PlayEffectExplosion(Vec2 position) {
  RemoveEffectExplosion(true);
  PlaySound(AudioOnExplosion);
  if (!PrefabEffectExplosion || !IsWorthShowing()) return;
  m_explosion_effect = CreateEffect(PrefabEffectExplosion, {position.x, position.y, InFront});
  if (m_explosion_effect && m_explosion_effect->Duration == 0) m_explosion_effect->Duration = MyData->Duration;
}

void FightSkill::RemoveEffectExplosion(bool force) {
  if (!m_explosion_effect || (!force && m_explosion_effect->Duration > 0)) return;
  std::exchange(m_explosion_effect, nullptr)->RemoveEffect();
}

void FightSkill::PlayEffectHit(GameBehaviour& target) {
  PlaySound(AudioOnHit);
  const TargetRef last = std::exchange(m_last_hit_target, &target);
  if (!PrefabEffectHit || !IsWorthShowing()) return;
  const Vec3 place = target.HitPosInWorld();
  EffectBase* effect = CreateEffect(PrefabEffectHit, {place.x, place.y, InFront});
  auto* lightning = dynamic_cast<EffectLightening*>(effect);
  if (!lightning) return;
  lightning->Object().Scale = {1, 1, 1};
  lightning->Create(target, last && last.Get() != &target ? *last : *Owner);
  if (MyData->LockTarget) lightning->Duration = 0;
  m_hit_effects.push_back(lightning);
}
