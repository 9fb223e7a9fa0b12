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

// How an avatar is hurt, falls and leaves the field.

namespace {

// Of one who is no passing guest of the battle; else 0.
int LastingRecordOf(const GameBehaviour* fighter) {
  const AvatarInst* inst = fighter && fighter->AsAvatar() ? fighter->AsAvatar()->MyInst() : nullptr;
  return inst && inst->Permanent ? inst->ID : 0;
}

// By now its owner may be living another life, so the soul knows nothing of it.
void ReleaseSoul(const Vec3& from) {
  constexpr Vec3 AboveTheScreen{0, 1000, 0};
  BattleManager* battle = BattleManager::Instance.Get();
  if (!battle || battle->CurSoulCount >= battle->RemainSoulCount || !Common::Instance) return;
  SceneObject* root = battle->DynamicRoot.Get();
  EffectBase* soul = EffectManager::CreateEffect(Common::Instance->PrefabEffectFlyingSoul, root);
  if (!soul) return;
  const Sprite* counter = battle->UISpriteCollection.Get();
  soul->Fly(from, counter ? counter->Object().WorldPosition() : root->WorldPosition() + AboveTheScreen, soul->Duration);
  battle->Listen(soul->OnEffectInstDestroy, [battle] { battle->AddCollect(CommonManager::ExpWaterProductID, 1); });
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

float Avatar::DamageAfterDefence(float damage, int att_type, const GameBehaviour* attacker) const {
  float defence = att_type == 0 ? CurDefPhysx : CurDefMagic;
  float grade = 1;
  if (const Avatar* striker = attacker ? attacker->AsAvatar() : nullptr) {
    defence -= striker->CurDeDef;
    if (const AvatarInst* inst = striker->MyInst()) grade = static_cast<float>(inst->Grade);
  }
  defence = std::max(defence, 0.0f);
  return (1 - defence / (defence + 50 + 5 * grade)) * damage;
}

void Avatar::TakeDamage(float damage, int att_type, GameBehaviour* attacker, FightSkill* att_skill, bool is_reflect) {
  const float taken = DamageAfterDefence(damage, att_type, attacker);
  if (!(taken > 0)) return;
  SetCurHP(CurHP() - taken);
  OnAvatarTakeDamage(*this, taken, attacker, is_reflect);
  OnTheAvatarTakeDamage(*this, taken, attacker, is_reflect);
  FloatUpHurt(taken, att_skill && att_skill->MyData->Type > SkillType::NormalAttack);
  if (CurHP() > 0) return AnswerHit(att_skill);

  BattleManager* battle = BattleManager::Instance.Get();
  if (IsDead() || (battle && battle->IsReplay())) return;
  ToDie(attacker);
  const Avatar* killer = attacker ? attacker->AsAvatar() : nullptr;
  if (battle && Team == DefendingTeam && killer && killer->Team == AttackingTeam && !killer->IsHero()) {
    battle->AddVictim(killer->InstID, ProtoID);
  }
}

// A hit may wake a last resort, and interrupts what weighs less than it.
void Avatar::AnswerHit(const FightSkill* att_skill) {
  for (const Ref<FightSkill>& each : m_skills.OnDamage) {
    if (!each || !each->IsEnable || CurHP() >= MaxHP * each->Power) continue;
    each->IsEnable = false;
    each->UseSkill(this, false, false);
  }
  const int weight = att_skill ? att_skill->MyData->ActionWeight : 0;
  if (weight <= 0) return;
  SkillList lighter;
  for (const Ref<FightSkill>& each : CurUsingSkillList) {
    if (each && each->MyData->ActionWeight < weight) lighter.push_back(each);
  }
  FinishSkills(std::move(lighter));
}

void Avatar::ToDie(GameBehaviour* killer) {
  GameBehaviour::ToDie(killer);
  if (IsDead() || m_cur_death_step != DeathStep::None) return;
  m_cur_death_step = DeathStep::PlayAnim;
  Common::PlaySound(AudioOnDeath);
  if (std::exchange(m_cur_rage_state, false)) OnAvatarChangeRageState(*this, false);
  CurLiveStateMachine.ChangeState(DeadState);
  StopCurSkills(true);
  if (BattleManager::Instance && BattleManager::Instance->CurBattleStage() == BattleStage::Over) return Vanish();

  UseSkillsOn(*this, m_skills.OnDeath);
  if (MyInst()) LogAction(ActionType::AvatarDeath, LastingRecordOf(killer), m_cur_pos);
  if (MyAvatarType() == AvatarType::Warrior) Fall();
}

void Avatar::Fall() {
  constexpr int ThrownBackBuff = 902, FadingBuff = 903;
  if (NoBackToDie) return RemoveAvatar(true);
  if (IsFlying()) return Vanish();
  AddBuff(ThrownBackBuff, nullptr, TargetType::Enemy);
  AddBuff(FadingBuff, nullptr, TargetType::Enemy);
}

void Avatar::VanishOnceFallen() {
  if (m_cur_death_step == DeathStep::PlayAnim && !IsAnimationPlaying("Die")) Vanish();
}

void Avatar::Vanish() {
  m_cur_death_step = DeathStep::FadeOut;
  PlayDeathEffect();
  RemoveAvatar(true);
}

void Avatar::PlayDeathEffect() {
  const Common* common = Common::Instance.Get();
  EffectBase* effect =
      common ? EffectManager::CreateEffect(common->PrefabEffectDeathOnly, AvatarRoot(), DrawnPos(), true) : nullptr;
  if (Team != DefendingTeam || m_has_soul <= 0) return;
  const Vec3 place = Object().WorldPosition() + DrawnPos() - CurPos();
  if (!effect) return ReleaseSoul(place);
  effect->Listen(effect->OnEffectInstDestroy, [place] { ReleaseSoul(place); });
}

void Avatar::RemoveAvatar(bool delay_remove) {
  constexpr float Delay = 5;  // for its projectiles to arrive
  if (std::exchange(m_cur_death_step, DeathStep::Destroy) == DeathStep::Destroy) return;
  LastDeathTimeOA = CommonManager::CurDateTimeOA();
  if (std::exchange(m_cur_rage_state, false)) OnAvatarChangeRageState(*this, false);  // he may leave without dying
  ClearBuffs();
  LeaveTargets();
  if (CurHPBar()) CurHPBar()->SetVisible(false);
  if (!AddToManager) SetVisible(false);
  OnTheAvatarDeath(*this);
  OnAvatarDeath(*this);

  // The pool takes back its own, and a battle its heroes behind the lines; somebody may have revived it, too.
  const bool stays = IsHero() && BattleManager::Instance && !BattleManager::Instance->ShowHero;
  if (AddToManager || stays || m_cur_death_step != DeathStep::Destroy) return;
  if (delay_remove) {
    m_removal = After(Delay, [this] { Object().Destroy(); });
  } else {
    Object().Destroy();
  }
}
