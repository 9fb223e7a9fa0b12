#include <algorithm>

#include "battle/BattleManager.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tasks/ActionInst.h"
#include "scene/UIHpBar.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "scene/skills/FightSkill.h"
#include "world/HomeManager.h"

// Damage, death, and how an avatar leaves the field.

namespace {

// The record ID of an avatar, or 0 if its record only exists for a while, such as for one battle. Also returns 0 for
// buildings and null.
int PermanentRecordID(const GameBehaviour* fighter) {
  const AvatarInst* inst = fighter && fighter->AsAvatar() ? fighter->AsAvatar()->MyInst() : nullptr;
  return inst && inst->Permanent ? inst->ID : 0;
}

// Lets a soul fly to its counter on the screen, unless the player has all souls of this battle already.
void ReleaseSoul(const Vec3& from) {
  constexpr Vec3 AboveTheScreen{0, 1000, 0};
  BattleManager* battle = BattleManager::Instance.Get();
  if (!battle || !Common::Instance) return;
  // Despite its name, RemainSoulCount does not shrink: it is the most souls that the player can collect here.
  const bool has_all_souls = battle->CurSoulCount >= battle->RemainSoulCount;
  if (has_all_souls) return;
  SceneObject* root = battle->DynamicRoot.Get();
  EffectBase* soul = EffectManager::CreateEffect(Common::Instance->PrefabEffectFlyingSoul, root);
  if (!soul) return;
  const Sprite* counter = battle->UISpriteCollection.Get();
  soul->Fly(from, counter ? counter->Object().WorldPosition() : root->WorldPosition() + AboveTheScreen, soul->Duration);
  // A collected soul counts as one piece of the product ExpWaterProductID.
  const auto count_soul = [battle] { battle->AddCollect(CommonManager::ExpWaterProductID, 1); };
  battle->Listen(soul->OnEffectInstDestroy, count_soul);
}

}  // namespace

void Avatar::AppendOutOfControl() {
  GameBehaviour::AppendOutOfControl();
  if (!CurLiveStateMachine.IsIn(OutofControlState)) CurLiveStateMachine.ChangeState(OutofControlState);
}

void Avatar::ReleaseOutOfControl() {
  GameBehaviour::ReleaseOutOfControl();
  if (OutOfControlCount() == 0 && CurLiveStateMachine.IsIn(OutofControlState)) CurLiveStateMachine.RevertToPrevState();
}

// Returns the damage that is left after the defence, which never stops all damage. The defence is less effective
// against attackers of a higher grade.
float Avatar::DamageAfterDefence(float damage, int att_type, const GameBehaviour* attacker) const {
  const bool is_physical = att_type == 0;
  float defence = is_physical ? CurDefPhysx : CurDefMagic;
  float grade = 1;
  if (const Avatar* striker = attacker ? attacker->AsAvatar() : nullptr) {
    defence -= striker->CurDeDef;  // the attacker ignores this part of the defence
    if (const AvatarInst* inst = striker->MyInst()) grade = static_cast<float>(inst->Grade);
  }
  defence = std::max(defence, 0.0f);
  // A defence of 50 + 5 * grade stops half of the damage.
  return (1 - defence / (defence + 50 + 5 * grade)) * damage;
}

// Damages the avatar by what its defence lets through.
void Avatar::TakeDamage(float damage, int att_type, GameBehaviour* attacker, FightSkill* att_skill, bool is_reflect) {
  const float taken = DamageAfterDefence(damage, att_type, attacker);
  if (!(taken > 0)) return;  // also returns if `taken` is NaN
  SetCurHP(CurHP() - taken);
  OnAvatarTakeDamage(*this, taken, attacker, is_reflect);     // for listeners that watch all avatars
  OnTheAvatarTakeDamage(*this, taken, attacker, is_reflect);  // for listeners that watch only this one
  const bool is_special_skill = att_skill && att_skill->MyData->Type > SkillType::NormalAttack;
  FloatUpHurt(taken, /*big=*/is_special_skill);
  if (CurHP() > 0) return ReactToHit(att_skill);

  BattleManager* battle = BattleManager::Instance.Get();
  if (IsDead() || (battle && battle->IsReplay())) return;  // in a replay, the combat log decides who dies
  ToDie(attacker);
  const Avatar* killer = attacker ? attacker->AsAvatar() : nullptr;
  // After the battle, the player can see what each kind of attacker has killed. Kills by heroes are left out.
  const bool counts_for_killer = Team == DefendingTeam && killer && killer->Team == AttackingTeam && !killer->IsHero();
  if (battle && counts_for_killer) battle->AddVictim(killer->InstID, ProtoID);
}

// Starts the avatar's skills that are triggered by low HP. Also ends skills in use if their ActionWeight is lower
// than that of the attacker's skill.
void Avatar::ReactToHit(const FightSkill* att_skill) {
  for (const Ref<FightSkill>& each : m_skills.OnDamage) {
    // Power is the part of MaxHP below which the skill starts.
    const bool is_triggered = each && each->IsEnable && CurHP() < MaxHP * each->Power;
    if (!is_triggered) continue;
    each->IsEnable = false;  // can start only once in each life
    each->UseSkill(this);
  }
  const int weight = att_skill ? att_skill->MyData->ActionWeight : 0;
  if (weight <= 0) return;
  SkillList lighter;
  for (const Ref<FightSkill>& each : CurUsingSkillList) {
    if (each && each->MyData->ActionWeight < weight) lighter.push_back(each);
  }
  FinishSkills(std::move(lighter));
}

// Lets the avatar die. Usually, it falls down, and disappears when that animation is over.
void Avatar::ToDie(GameBehaviour* killer) {
  GameBehaviour::ToDie(killer);  // ends buffs and hides the HP bar
  if (IsDead() || m_cur_death_step != DeathStep::None) return;
  m_cur_death_step = DeathStep::PlayAnim;
  Common::PlaySound(AudioOnDeath);
  EndRage();
  CurLiveStateMachine.ChangeState(DeadState);  // from now on, IsDead is true
  StopCurSkills(/*include_internal=*/true);
  if (BattleManager::Instance && BattleManager::Instance->CurBattleStage() == BattleStage::Over) return Disappear();

  UseSkillsOn(*this, m_skills.OnDeath);
  if (MyInst()) LogAction(ActionType::AvatarDeath, PermanentRecordID(killer), m_cur_pos);
  if (MyAvatarType() == AvatarType::Warrior) ThrowBackAndFade();
}

void Avatar::EndRage() {
  if (!m_cur_rage_state) return;
  m_cur_rage_state = false;
  OnAvatarChangeRageState(*this, /*to_rage=*/false);
}

// Lets the dead warrior fade, and throws it back unless NoBack forbids that. Flying warriors, and those with the flag
// NoBackToDie, disappear at once instead.
void Avatar::ThrowBackAndFade() {
  constexpr int ThrownBackBuff = 902, FadingBuff = 903;
  if (NoBackToDie) return RemoveAvatar(/*delay_remove=*/true);
  if (IsFlying()) return Disappear();
  AddBuff(ThrownBackBuff, nullptr, TargetType::Enemy);
  AddBuff(FadingBuff, nullptr, TargetType::Enemy);
}

void Avatar::DisappearOnceFallen() {
  if (m_cur_death_step == DeathStep::PlayAnim && !IsAnimationPlaying("Die")) Disappear();
}

void Avatar::Disappear() {
  m_cur_death_step = DeathStep::FadeOut;
  PlayDeathEffect();
  RemoveAvatar(/*delay_remove=*/true);
}

// Shows a puff of smoke. Some enemies leave a soul behind, which flies to the player's counter after the smoke.
void Avatar::PlayDeathEffect() {
  const Common* common = Common::Instance.Get();
  EffectBase* effect =
      common ? EffectManager::CreateEffect(common->PrefabEffectDeathOnly, AvatarRoot(), DrawnPos()) : nullptr;
  if (Team != DefendingTeam || m_has_soul <= 0) return;
  const Vec3 place = Object().WorldPosition() + DrawnPos() - CurPos();
  if (!effect) return ReleaseSoul(place);
  effect->Listen(effect->OnEffectInstDestroy, [place] { ReleaseSoul(place); });  // the avatar may be gone by then
}

// Takes the avatar off the field at once, even if it is alive.
void Avatar::RemoveAvatar(bool delay_remove) {
  constexpr float Delay = 5;  // so that its projectiles can still hit
  if (m_cur_death_step == DeathStep::Destroy) return;
  m_cur_death_step = DeathStep::Destroy;
  LastDeathTimeOA = CommonManager::CurDateTimeOA();
  EndRage();
  ClearBuffs();
  ClearTargetRefs();
  if (CurHPBar()) CurHPBar()->SetVisible(false);
  if (!AddToManager) SetVisible(false);  // a pooled avatar (AddToManager) is hidden by its pool
  OnTheAvatarDeath(*this);               // for listeners that watch only this avatar
  OnAvatarDeath(*this);                  // for listeners that watch all avatars, such as the manager of the pool

  // A hero who does not walk on the field, but only casts skills, keeps his object.
  const bool is_hero_off_field = IsHero() && BattleManager::Instance && !BattleManager::Instance->ShowHero;
  // True if a listener of the events above has revived the avatar.
  const bool was_revived = m_cur_death_step != DeathStep::Destroy;
  if (AddToManager || is_hero_off_field || was_revived) return;
  if (delay_remove) {
    m_removal = After(Delay, [this] { Object().Destroy(); });
  } else {
    Object().Destroy();
  }
}
