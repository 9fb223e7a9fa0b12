// Animations, effects and sounds of skills.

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

// Returns whether another small effect may start in this frame. Each call counts as a start; six are allowed.
bool FightSkill::TryStartSmallEffect() {
  constexpr int MaxPerFrame = 6;
  static long last_frame = 0;
  static int count = 0;
  const bool is_new_frame = last_frame != Engine::FrameNumber();
  last_frame = Engine::FrameNumber();
  if (is_new_frame) count = 0;
  ++count;
  return count <= MaxPerFrame;
}

// Plays a sound, unless the same sound has just begun. Many units often strike at the same time.
void FightSkill::PlaySound(const SoundClip& sound) {
  constexpr double MinPause = 0.08;
  static std::unordered_map<std::string, double> next_times;
  if (!sound) return;
  double& next_time = next_times[sound.Name()];
  if (Engine::Time() < next_time) return;
  next_time = Engine::Time() + MinPause * Engine::TimeScale;
  Common::PlaySound(sound);
}

void FightSkill::ShakeCamera() const {
  const bool is_enemy_warrior = Owner->MyAvatarType() == AvatarType::Warrior && Owner->Team != AttackingTeam;
  if (PrefabCameraShake && !is_enemy_warrior) Common::CreateCameraShake(PrefabCameraShake.Original(), &Object());
}

// --- the owner's animation ---

// Returns the name of the owner's animation for this skill. With gen_next, chooses the next name in ActionNameList.
const std::string& FightSkill::GetActionName(bool gen_next) {
  if (!gen_next && !m_cur_action_anim_name.empty()) return m_cur_action_anim_name;
  if (m_cur_action_idx >= ActionNameList.size()) return ActionAnimName;
  return ActionNameList[std::exchange(m_cur_action_idx, (m_cur_action_idx + 1) % ActionNameList.size())];
}

// Starts the owner's animation for this skill.
void FightSkill::PlayFireAnimation() {
  if (!m_continues_series) m_cur_action_anim_name.clear();  // makes GetActionName begin with the first animation
  m_cur_action_anim_name = GetActionName(/*gen_next=*/m_continues_series);
  std::string& name = m_cur_action_anim_name;
  if (name.empty()) return;
  const bool is_against_building = m_cur_target && m_cur_target->IsBuilding();
  if (is_against_building && Owner->HasAnimationClip(name + "Building")) name += "Building";

  AvatarSkeletonController* skeleton = Owner->MySkeleton.Get();
  if (skeleton) {
    skeleton->PlayAnimation(name, MyData->ActionTime);
    ListenToShootMoment(*skeleton);
  } else {
    Owner->PlayAnimation(name, ActionFlip);  // if ActionFlip is set, the owner turns its back on the enemy meanwhile
  }
}

// Some animations have a moment "Shoot". If it comes before the ShootDelay is over, the skill shoots at once.
void FightSkill::ListenToShootMoment(const AvatarSkeletonController& skeleton) {
  const bool listens_already = m_clip_player == skeleton.skeletonAnimation;
  if (listens_already) return;
  m_clip_player = skeleton.skeletonAnimation;
  if (!m_clip_player) return;
  Listen(m_clip_player->OnClipEvent, [this](const ClipPlayer::Playing&, const std::string& moment) {
    if (m_cur_use_step == UseStep::Start && moment == "Shoot") TryShootBullet(/*first_bullet=*/true);
  });
}

// Stops the skill's animation if it loops. Clears CurAnimName, so that the next use can play the same animation again.
void FightSkill::StopFireAnimation() {
  const std::string& name = m_cur_action_anim_name;
  if (name.empty() || Owner->IsDying()) return;
  if (Owner->IsAnimClipLooping(name) && Owner->IsAnimationPlaying(name)) Owner->PlayAnimation("Idle");
  if (Owner->CurAnimName() == name) Owner->SetCurAnimName("");
}

// --- positions ---

SceneObject* FightSkill::FindShootPoint() const {
  const AvatarSkeletonController* skeleton = Owner->MySkeleton.Get();
  return skeleton && skeleton->FireBone ? skeleton->FireBone.Get() : Owner->ShootPoint.Get();
}

// Returns where a part of the owner's model is, such as a weapon. Returns the owner's position if `part` is null or
// belongs to something else.
Vec2 FightSkill::PositionOf(SceneObject* part) const {
  const SceneObject& owner = Owner->Object();
  if (!part || !part->IsBelow(&owner)) return {Owner->CurPos().x, Owner->CurPos().y};
  // Updates the poses before the position is read, because a model off the screen may still have an old pose.
  for (const SceneObject* each = part; each != &owner; each = each->Parent()) {
    if (ClipPlayer* player = each->Get<ClipPlayer>()) player->Pose();
  }
  // Converts the part's origin into the coordinates of the owner's parent.
  Vec2 position;
  for (const SceneObject* each = part; each != owner.Parent(); each = each->Parent()) {
    position = each->LocalPlacement()(position);
  }
  return position;
}

// Where the effect of a shot appears: at the owner's weapon, or at the place that the skill is aimed at.
Vec3 FightSkill::FireEffectPosition() const {
  Vec2 place = m_cur_target_pos;
  if (!SelectTarget) {
    SceneObject* named = FirePointName.empty() ? nullptr : Owner->FindPointByName(FirePointName);
    place = PositionOf(named ? named : FindShootPoint()) + Owner->DrawOffset;
  }
  return {place.x, place.y, Owner->OnlyForDisp ? Owner->CurPos().z - 1 : InFront};
}

// --- effects ---

// Creates an effect that looks in the same direction as the owner. It is not a child of the owner, so it does not move
// with him.
EffectBase* FightSkill::CreateEffect(const Template<EffectBase>& prefab, Vec3 place) const {
  EffectBase* effect = EffectManager::CreateEffect(prefab, Owner->Object().Parent(), place);
  if (effect && Owner->CurFaceToLeft) effect->Object().Scale.x *= -1;
  return effect;
}

EffectBase* FightSkill::PlayEffectFire(const Template<EffectBase>& prefab, const SoundClip& sound) {
  PlaySound(sound);
  if (SelectTarget && m_cur_target) m_cur_target_pos = {m_cur_target->CurPos().x, m_cur_target->CurPos().y};
  if (!prefab || !IsWithinEffectLimit()) return nullptr;
  EffectBase* effect = CreateEffect(prefab, FireEffectPosition());
  if (effect && FirePointBindRotation) effect->Object().Rotation = 0;
  return effect;
}

// Returns false for a warrior if too many small effects have started in this frame.
bool FightSkill::IsWithinEffectLimit() const {
  return Owner->MyAvatarType() != AvatarType::Warrior || TryStartSmallEffect();
}

void FightSkill::RemoveEffectPrepare() {
  const Ref<EffectBase> effect = std::exchange(m_effect_prepare, nullptr);
  const bool is_endless = effect && effect->Duration <= 0;
  if (is_endless) effect->RemoveEffect();
}

void FightSkill::PlaySkyEffect() {
  if (!PrefabEffectSkyOnFire || m_cur_sky_effect || !WorldManager::Instance) return;
  m_cur_sky_effect = WorldManager::Instance->CreateSkyEffect(PrefabEffectSkyOnFire);
  if (!m_cur_sky_effect) return;
  if (MyData->Duration > 0) m_cur_sky_effect->Duration = MyData->Duration;
  if (m_cur_sky_effect->Duration <= 0) m_cur_sky_effect->Duration = 1;
}

void FightSkill::PlayEffectExplosion(Vec2 position) {
  RemoveEffectExplosion(/*force=*/true);
  PlaySound(AudioOnExplosion);
  if (!PrefabEffectExplosion || !IsWithinEffectLimit()) return;
  m_explosion_effect = CreateEffect(PrefabEffectExplosion, {position.x, position.y, InFront});
  if (m_explosion_effect && m_explosion_effect->Duration == 0) m_explosion_effect->Duration = MyData->Duration;
}

void FightSkill::RemoveEffectExplosion(bool force) {
  if (!m_explosion_effect || (!force && m_explosion_effect->Duration > 0)) return;
  std::exchange(m_explosion_effect, nullptr)->RemoveEffect();
}

// Shows the effect of a hit on the target. Lightning connects the target with the one that was hit before, or with the
// caster.
void FightSkill::PlayEffectHit(GameBehaviour& target) {
  PlaySound(AudioOnHit);
  const TargetRef previous = std::exchange(m_last_hit_target, &target);
  if (!PrefabEffectHit || !IsWithinEffectLimit()) return;
  const Vec3 place = target.HitPosInWorld();
  EffectBase* effect = CreateEffect(PrefabEffectHit, {place.x, place.y, InFront});
  auto* lightning = dynamic_cast<EffectLightening*>(effect);
  if (!lightning) return;

  lightning->Object().Scale = {1, 1, 1};  // CreateEffect may have mirrored it, but lightning turns to its target itself
  const bool has_hit_another = previous && previous.Get() != &target;
  lightning->Create(target, has_hit_another ? *previous : *Owner);
  const bool is_beam = MyData->LockTarget;  // stays on its target
  if (is_beam) lightning->Duration = 0;     // no time limit; ClearBullet removes it
  m_hit_effects.push_back(lightning);
}
