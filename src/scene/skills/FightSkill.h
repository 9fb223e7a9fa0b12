#pragma once

#include <string>
#include <vector>

#include "platform/base/Enum.h"
#include "platform/scene/Component.h"
#include "platform/scene/Template.h"
#include "scene/GameBehaviour.h"

class Avatar;
class AvatarSkeletonController;
class Building;
class Bullet;
class ClipPlayer;
class EffectBase;
struct BuffData;
struct SkillData;

// One skill of a unit or building. Using it can play an animation and shoot projectiles, which deal damage or give
// buffs where they hit.
class FightSkill : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  ENUM(UseStep, None, Start, ShootBullet)  // Start: until the first shot
  ENUM(ShootingStep, None, StartShooting, WaitShooting, FinishShooting)

  Event<FightSkill&, bool /*in_a_row*/> OnTheSkillUse;
  Event<FightSkill&, bool /*another_follows*/> OnTheSkillFinished;

  void Create(GameBehaviour& owner, const SkillData& row, FightSkill* parent_skill);

  // The unit or building that has the skill. The skill never outlives it, so these pointers stay valid.
  GameBehaviour* Owner = nullptr;
  Avatar* OwnerAvatar = nullptr;      // the owner if it is an avatar, otherwise null
  Building* OwnerBuilding = nullptr;  // the owner if it is a building, otherwise null

  const SkillData* MyData = nullptr;  // the skill's row in the table of skills

  // Calculated from the skill's table row and its grade
  int SkillID = 0;
  float Power = 0, Damage = 0, MaxTotalDamage = 0;
  float ActionChance = 1, DefaultChance = 1;
  float Cost = 0, CooldownTime = 0, FlytDistanceMax = 0;
  int TargetTypes = 0, AvatarTypes = 0;  // bits of TargetType and AvatarType
  bool Explosion = false;                // affects an area, and not only what the projectile touches
  bool CollideTarget = true;             // whether projectiles without a target hit what is in their way

  bool SelectTarget = false;  // despite its name: whether the skill is aimed at a place, not at a unit or building
  // Skills of the type OnDamage can be used once in each life of their owner. IsEnable is false after that use.
  bool IsEnable = true;

  // Returns false during the cool-down, or if another skill is used in place of this one.
  // only_disp: the skill is only shown, for example on a panel, and hits nothing.
  // in_a_row: the use continues a series without a break, and plays the skill's next animation.
  bool UseSkill(GameBehaviour* target, bool only_disp = false, bool in_a_row = false);
  bool UseSkill(Vec2 pos, bool only_disp = false, bool in_a_row = false);
  bool ActionChangeUseSkill();                          // randomly decides whether to use the skill on the target
  void FinishUsingSkill(bool another_follows = false);  // another_follows: the owner uses another skill at once
  void ResetForNewLife() {
    ActionChance = DefaultChance;
    IsEnable = true;
    m_cooling_time = 0;
    m_failed_attempts = 0;
  }
  void ClearBullet();  // removes all projectiles, also those of child skills

  bool CooldownFinished() const { return m_cooling_time <= 0; }
  int CurGrade() const { return m_cur_grade; }
  GameBehaviour* CurTarget() const { return m_cur_target.Get(); }
  UseStep CurUseStep() const { return m_cur_use_step; }
  ShootingStep CurShootingStep() const { return m_cur_shooting_step; }
  bool OnlyForDisp() const { return m_only_disp; }
  const std::vector<Ref<Bullet>>& CurBulletList() const { return m_cur_bullet_list; }
  const std::string& GetActionName(bool gen_next);

  // Called by the skill's projectiles and buffs
  float OwnerAttack() const;  // physical or magical, depending on the skill
  float TotalDamage() const;
  void DamageTarget(GameBehaviour& target);
  void AttatchBuffs(GameBehaviour& target, bool self);
  void TryTickPlus();
  void PlayEffectHit(GameBehaviour& target);
  void PlayEffectExplosion(Vec2 position);
  void RemoveEffectExplosion(bool force);
  void ShakeCamera() const;
  void OnBulletInstRemoved(const Bullet& bullet);

  // Returns whether one more small effect may start in this frame, and counts it. If not, the caller has to show the
  // effect later or leave it out.
  static bool TryStartSmallEffect();
  static constexpr float InFront = -200;  // z coordinate of projectiles and effects, in front of the figures

  // Set on the template
  SoundClip AudioOnFire;
  Template<EffectBase> PrefabEffectBullet;

 private:
  void Step(float seconds) override;
  void Destroyed() override;

  int OwnerGrade() const;
  void CopyValues(const SkillData& row);
  void GrowByGrade();
  void PrepareForBattle();
  void CreateChildren();
  void BeginUse(GameBehaviour* target, bool only_disp);
  bool UseTriggeredChildren(GameBehaviour* target, bool only_disp);
  void ShowBanner();
  void LogUse(const GameBehaviour* target) const;
  bool RollChance();
  bool CanShootBullet() const;

  void StepUse(float seconds);
  void StepShooting(float seconds);
  bool IsUseOver();
  bool TryHoldTarget();
  void TryShootBullet(bool first_bullet);
  void CreateBulletAfterFire();
  Vec2 BulletStart() const;

  void PlayFireAnimation();
  void ListenToShootMoment(const AvatarSkeletonController& skeleton);
  void StopFireAnimation();
  SceneObject* FindShootPoint() const;
  Vec2 PositionOf(SceneObject* part) const;
  Vec3 FireEffectPosition() const;
  bool IsWithinEffectLimit() const;
  EffectBase* CreateEffect(const Template<EffectBase>& prefab, Vec3 place) const;
  void RemoveEffectPrepare();
  EffectBase* PlayEffectFire(const Template<EffectBase>& prefab, const SoundClip& sound);
  void PlaySkyEffect();
  static void PlaySound(const SoundClip& sound);

  int m_cur_grade = 1;
  std::vector<Ref<FightSkill>> m_child_skill_list;
  std::vector<const BuffData*> m_buff_data_list;

  UseStep m_cur_use_step;
  ShootingStep m_cur_shooting_step;
  float m_cooling_time = 0, m_using_time = 0;
  float m_until_next_step = 0;  // seconds until m_cur_shooting_step is over
  int m_shots_fired = 0;        // since the present use of the skill began
  int m_failed_attempts = 0;    // how often in succession ActionChangeUseSkill has tried in vain to use the skill
  // These bonuses are added to Power and Damage. For a beam, they grow with each tick that it stays on its target. For
  // all other skills, they are 0.
  float m_power_plus = 0, m_damage_plus = 0;
  bool m_only_disp = false;  // the present use of the skill is only shown, for example on a panel, and hits nothing
  bool m_continues_series = false;  // in_a_row of the present use: see UseSkill
  bool m_has_banner = false;
  TargetRef m_cur_target, m_last_hit_target;
  Vec2 m_cur_target_pos;

  std::size_t m_cur_action_idx = 0;
  std::string m_cur_action_anim_name;
  Ref<ClipPlayer> m_clip_player;  // plays the owner's animation, and raises an event when it is time to shoot
  std::vector<Ref<Bullet>> m_cur_bullet_list;
  std::vector<Ref<EffectBase>> m_hit_effects;
  Ref<EffectBase> m_effect_prepare, m_explosion_effect, m_cur_sky_effect;

  bool FirePointBindRotation = false;
  std::string FirePointName;
  SoundClip AudioOnPrepare, AudioOnExplosion, AudioOnHit, AudioClipOnBuff;
  Template<SceneObject> PrefabEffectSkyOnFire;
  Template<EffectBase> PrefabEffectPrepare, PrefabEffectFire, PrefabEffectExplosion, PrefabEffectHit;
  Template<Bullet> PrefabBullet;  // the skill's projectile; even a blow at close range needs one to hit somebody
  Template<SceneObject> PrefabCameraShake;
  std::string ActionAnimName;
  // Names of animations. If the owner uses the skill several times without a break, each use plays the next one.
  std::vector<std::string> ActionNameList;
  bool ActionAnimLooping = false, ActionFlip = false;

  FIELDS(FightSkill, FirePointBindRotation, FirePointName, AudioOnPrepare, AudioOnFire, AudioOnExplosion, AudioOnHit,
         AudioClipOnBuff, ActionAnimName, ActionNameList, ActionAnimLooping, ActionFlip)
  OPTIONAL_FIELDS(FightSkill, PrefabEffectSkyOnFire, PrefabEffectPrepare, PrefabEffectFire, PrefabEffectBullet,
                  PrefabEffectExplosion, PrefabEffectHit, PrefabBullet, PrefabCameraShake)
};
