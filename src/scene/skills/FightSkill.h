#pragma once

#include <string>
#include <vector>

#include "platform/base/Enum.h"
#include "platform/scene/Component.h"
#include "platform/scene/Template.h"
#include "scene/GameBehaviour.h"

class Avatar;
class Building;
class Bullet;
class ClipPlayer;
class EffectBase;
struct BuffData;
struct SkillData;

// One skill of a unit or building, made by Common::CreateSkillObj. Its owner says when it is used; it then plays its
// animation, fires its projectiles, and deals the damage and the buffs of those that hit.
class FightSkill : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  ENUM(UseStep, None, Start, ShootBullet)
  ENUM(ShootingStep, None, StartShooting, WaitShooting, FinishShooting)

  Event<FightSkill&, bool /*inrow*/> OnTheSkillUse, OnTheSkillFinished;

  void Create(GameBehaviour& owner, const SkillData& row, FightSkill* parent_skill);

  // It hangs on its owner, and so does not outlive it.
  GameBehaviour* Owner = nullptr;
  Avatar* OwnerAvatar = nullptr;
  Building* OwnerBuilding = nullptr;
  const SkillData* MyData = nullptr;

  // Of the row, grown by the grade
  int SkillID = 0;
  float Power = 0, Damage = 0, MaxTotalDamage = 0;
  float ActionChance = 1, DefaultChance = 1;
  float Cost = 0, CooldownTime = 0, FlytDistanceMax = 0;
  int TargetTypes = 0, AvatarTypes = 0;  // bits
  bool Explosion = false;                // it works on an area, not by contact
  bool CollideTarget = true;             // its projectiles hit what is in their way
  bool SelectTarget = false;             // it is aimed at a place
  bool IsEnable = true;                  // a skill that answers damage is still armed

  // False while it cools down. A use that is only for display hits nothing.
  bool UseSkill(GameBehaviour* target, bool only_disp, bool inrow);
  bool UseSkill(Vec2 pos, bool only_disp, bool inrow);
  bool ActionChangeUseSkill();  // on the owner's target, by its chance
  void FinishUsingSkill(bool inrow);
  void Renew() {  // for another life of its owner
    ActionChance = DefaultChance;
    IsEnable = true;
    m_cooling_time = 0;
    m_cur_auto_chance_nums = 0;
  }
  void ClearBullet();  // those of its children, too

  bool CooldownFinished() const { return m_cooling_time <= 0; }
  int CurGrade() const { return m_cur_grade; }
  GameBehaviour* CurTarget() const { return m_cur_target.Get(); }
  UseStep CurUseStep() const { return m_cur_use_step; }
  ShootingStep CurShootingStep() const { return m_cur_shooting_step; }
  bool OnlyForDisp() const { return m_only_disp; }
  const std::vector<Ref<Bullet>>& CurBulletList() const { return m_cur_bullet_list; }
  const std::string& GetActionName(bool gen_next);

  // For its projectiles and buffs
  float OwnersAttack() const;  // of the kind that the skill strikes with
  float TotalDamage() const;
  void DamageTarget(GameBehaviour& target);
  void AttatchBuffs(GameBehaviour& target, bool self);
  void TryTickPlus();
  void PlayEffectHit(GameBehaviour& target);
  void PlayEffectExplosion(Vec2 position);
  void RemoveEffectExplosion(bool force);
  void ShakeCamera() const;
  void OnBulletInstRemoved(const Bullet& bullet);

  // Only so many small effects begin in one frame: more would not be told apart, and an army would drown in them.
  static bool MayAddToSpectacle();
  static constexpr float InFront = -200;  // the z of projectiles and effects

  // Set on the template
  SoundClip AudioOnFire;
  Template<EffectBase> PrefabEffectBullet;

 private:
  void Step(float seconds) override;
  void Destroyed() override;

  int OwnersGrade() const;
  void GrowByGrade();
  void PrepareForBattle();
  void CreateChildren();
  bool UseTriggeredChildren(GameBehaviour* target, bool only_disp);
  bool RollChance();
  bool CanShootBullet() const;

  void StepShooting(float seconds);
  bool IsUseOver();
  bool KeepsLock();
  void TryShootBullet(bool first_bullet);
  void CreateBulletAfterFire();
  Vec2 BulletStart() const;

  void PlayFireAnimation();
  void StopFireAnimation();
  SceneObject* ShootPart() const;
  Vec2 PlaceOfPart(SceneObject* part) const;
  Vec3 FirePlace() const;
  bool IsWorthShowing() const;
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
  float m_shoot_bullect_time = 0;  // until the next step of shooting
  int m_total_fired_bullect_count = 0;
  int m_cur_auto_chance_nums = 0;  // attempts that failed since the last use by chance
  float m_power_plus = 0, m_damage_plus = 0;
  bool m_only_disp = false;
  bool m_is_continus_skll = false;
  bool m_is_pop_fullscreen = false;
  TargetRef m_cur_target, m_last_hit_target;
  Vec2 m_cur_target_pos;

  std::size_t m_cur_action_idx = 0;
  std::string m_cur_action_anim_name;
  Ref<ClipPlayer> m_heard_player;  // whose moment "Shoot" fires
  std::vector<Ref<Bullet>> m_cur_bullet_list;
  std::vector<Ref<EffectBase>> m_hit_effects;
  Ref<EffectBase> m_effect_prepare, m_explosion_effect, m_cur_sky_effect;

  bool FirePointBindRotation = false;
  std::string FirePointName;
  SoundClip AudioOnPrepare, AudioOnExplosion, AudioOnHit, AudioClipOnBuff;
  Template<SceneObject> PrefabEffectSkyOnFire;
  Template<EffectBase> PrefabEffectPrepare, PrefabEffectFire, PrefabEffectExplosion, PrefabEffectHit;
  Template<Bullet> PrefabBullet;  // without one the skill hits nobody
  Template<SceneObject> PrefabCameraShake;
  std::string ActionAnimName;
  std::vector<std::string> ActionNameList;  // played in turn by uses in a row
  bool ActionAnimLooping = false, ActionFlip = false;

  FIELDS(FightSkill, FirePointBindRotation, FirePointName, AudioOnPrepare, AudioOnFire, AudioOnExplosion, AudioOnHit,
         AudioClipOnBuff, ActionAnimName, ActionNameList, ActionAnimLooping, ActionFlip)
  OPTIONAL_FIELDS(FightSkill, PrefabEffectSkyOnFire, PrefabEffectPrepare, PrefabEffectFire, PrefabEffectBullet,
                  PrefabEffectExplosion, PrefabEffectHit, PrefabBullet, PrefabCameraShake)
};
