// The kinds of buffs, which templates refer to by name. Most kinds override AffectBuff, which is called at each tick.

#include <algorithm>

#include "battle/BattleManager.h"
#include "platform/ui/motion/Tween.h"
#include "scene/MeshColor.h"
#include "scene/UIHpBar.h"
#include "scene/avatars/Avatar.h"
#include "scene/buffs/Buff.h"
#include "scene/effects/EffectBase.h"
#include "scene/skills/FightSkill.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

// Leaves the state that a buff has caused, unless the avatar has changed its state in the meantime or is dead.
void RevertFrom(StateMachine& machine, const State& state, const Avatar& avatar) {
  if (machine.IsIn(state) && !avatar.IsDead()) machine.RevertToPrevState();
}

void MoveAlongStrip(Avatar& avatar, float x) { avatar.SetPosition({x, avatar.CurPos().y, avatar.CurPos().z}); }

const Building* EnemyHomeOf(const Avatar& avatar) {
  return WorldManager::Instance
             ? WorldManager::Instance->HomeList[avatar.TargetTeam() == AttackingTeam ? AttackingTeam : DefendingTeam]
                   .Get()
             : nullptr;
}

}  // namespace

// Heals its target, which the base class Buff can already do.
class BuffHeal : public Buff {};
COMPONENT(BuffHeal)

// Raises the chance that a warrior uses a special skill instead of its normal attack.
class BuffBoost : public Buff {
  void AffectBuff() override {
    if (!TargetAvatar) return;
    Buff::AffectBuff();
    TargetAvatar->BoostSkillChance(/*boost=*/true, MyData->AffectValue);
  }
  void Undo() override { TargetAvatar->BoostSkillChance(/*boost=*/false, 0); }
};
COMPONENT(BuffBoost)

// Tints the target.
class BuffColor : public Buff {
  void AffectBuff() override {
    if (!TargetAvatar) return;
    Buff::AffectBuff();
    Tint(TargetColor);
  }
  void Undo() override { Tint({}); }
  void Tint(const Color& color) const {
    if (MeshColor* look = TargetAvatar->CurMeshColor())
      look->ChangeColor(color, /*fadein_time=*/0, /*dur_time=*/0, ExcludeEyes);
  }

  Color TargetColor;
  bool ExcludeEyes = false;
  FIELDS(BuffColor, TargetColor, ExcludeEyes)
};
COMPONENT(BuffColor)

// Makes the target invisible.
class BuffGhost : public Buff {
  void AffectBuff() override {
    if (!TargetAvatar) return;
    Buff::AffectBuff();
    AppendState(BuffStateType::Ghost);
    TargetAvatar->CurLiveStateMachine.ChangeState(HiddenState);
    FadeTo(0);
  }
  void Undo() override {
    if (TargetAvatar->CheckBuffState(BuffStateType::Ghost)) return;
    RevertFrom(TargetAvatar->CurLiveStateMachine, HiddenState, *TargetAvatar);
    FadeTo(1);
  }
  void FadeTo(float alpha) const {
    if (MeshColor* look = TargetAvatar->CurMeshColor())
      look->ChangeColor({1, 1, 1, alpha}, /*fadein_time=*/1, /*dur_time=*/0, /*excluded=*/false);
  }
};
COMPONENT(BuffGhost)

// Turns the target into a thief, who does not march up to the buildings that block the road, but still attacks those
// within reach.
class BuffThief : public Buff {
  void AffectBuff() override {
    if (!TargetAvatar) return;
    Buff::AffectBuff();
    AppendState(BuffStateType::Thief);
    TargetAvatar->CurLiveStateMachine.ChangeState(ThiefState);
  }
  void Undo() override {
    if (TargetAvatar->CheckBuffState(BuffStateType::Thief)) return;
    RevertFrom(TargetAvatar->CurLiveStateMachine, ThiefState, *TargetAvatar);
  }
};
COMPONENT(BuffThief)

// Stuns the target, which stands still meanwhile. Unlike BuffDizzy, this buff also stuns units that are immune to being
// stunned (NoDizzy).
class BuffDizzyIdle : public Buff {
 protected:
  void AffectBuff() override {
    if (!TargetAvatar) return;
    Buff::AffectBuff();
    HoldOutOfControl(*TargetAvatar);
    AppendState(BuffStateType::Dizzy);
    if (const State* pose = Pose()) TargetAvatar->CurActStateMachine.ChangeState(*pose);
    ShowBar(true);
  }

 private:
  virtual const State* Pose() const { return &IdleState; }
  void Undo() override {
    if (TargetAvatar->CheckBuffState(BuffStateType::Dizzy)) return;
    if (const State* pose = Pose()) RevertFrom(TargetAvatar->CurActStateMachine, *pose, *TargetAvatar);
    ShowBar(false);
  }
  void ShowBar(bool shown) const {
    if (UIHpBar* bar = TargetAvatar->CurHPBar()) bar->SetVisible(shown);
  }
};
COMPONENT(BuffDizzyIdle)

// Stuns the target and knocks it down, unless it is immune (NoDizzy). Flying targets are stunned in the air.
class BuffDizzy : public BuffDizzyIdle {
  void AffectBuff() override {
    if (TargetAvatar && !TargetAvatar->NoDizzy()) BuffDizzyIdle::AffectBuff();
  }
  const State* Pose() const override { return TargetAvatar->IsFlying() ? nullptr : &DieState; }
};
COMPONENT(BuffDizzy)

// Interrupts the target for a moment, as a hard blow does. An avatar in the middle of a skill is not interrupted.
class BuffHard : public Buff {
  void AffectBuff() override {
    Buff::AffectBuff();
    if (!TargetAvatar) return;
    AppendState(BuffStateType::Hard);
    if (TargetAvatar->CurActStateMachine.IsIn(HardState) || !TargetAvatar->CurUsingSkillList.empty()) return;
    TargetAvatar->CurActStateMachine.ChangeState(HardState);
    if (!TargetAvatar->IsHero()) HoldOutOfControl(*TargetAvatar);
  }
  void Undo() override {
    if (!TargetAvatar || TargetAvatar->CheckBuffState(BuffStateType::Hard)) return;
    if (TargetAvatar->CurActStateMachine.IsIn(HardNoAnimState)) return;
    RevertFrom(TargetAvatar->CurActStateMachine, HardState, *TargetAvatar);
  }
};
COMPONENT(BuffHard)

// Interrupts the target, even in the middle of a skill. The target then plays the animation ActionName, if the buff's
// template sets it.
class BuffHardNoAnim : public Buff {
  void AffectBuff() override {
    if (!TargetAvatar) return;
    Buff::AffectBuff();
    if (TargetAvatar->CurActStateMachine.IsIn(HardNoAnimState)) return;
    if (!ActionName.empty()) SetAction(ActionName, ActionFlip);
    TargetAvatar->CurActStateMachine.ChangeState(HardNoAnimState);
    HoldOutOfControl(*TargetAvatar);
  }
  void Undo() override {
    if (!TargetAvatar->CurActStateMachine.IsIn(HardNoAnimState)) return;
    SetAction("", false);
    RevertFrom(TargetAvatar->CurActStateMachine, HardNoAnimState, *TargetAvatar);
  }
  void SetAction(const std::string& name, bool flip) const {
    TargetAvatar->TempActionName = name;
    TargetAvatar->TempActionFlip = flip;
  }

  std::string ActionName;
  bool ActionFlip = false;
  FIELDS(BuffHardNoAnim, ActionName, ActionFlip)
};
COMPONENT(BuffHardNoAnim)

// Petrifies the target: its animation stops.
class BuffStone : public Buff {
  void AffectBuff() override {
    if (TargetAvatar && TargetAvatar->NoStone()) return;
    Buff::AffectBuff();
    AppendState(BuffStateType::Stone);
    TargetBehavior->ChangeAnimSpeed(0);
    HoldOutOfControl(*TargetBehavior);
  }
  void Undo() override {
    if (!TargetBehavior->CheckBuffState(BuffStateType::Stone)) TargetBehavior->ChangeAnimSpeed(1);
  }
};
COMPONENT(BuffStone)

// Prevents the target from acting, and can also shake its model.
class BuffShake : public Buff {
  void Created() override {
    if (TweenPosition* pattern = Get<TweenPosition>()) pattern->Stop();
  }
  void AffectBuff() override {
    if (!TargetAvatar) return;
    Buff::AffectBuff();
    if (!TargetAvatar->NoBack() || TargetAvatar->IsDead()) {
      const bool is_first = !TargetAvatar->CheckBuffState(BuffStateType::Shake);
      AppendState(BuffStateType::Shake);
      if (is_first && !TargetAvatar->IsHero()) ShakeModel();
    }
    HoldOutOfControl(*TargetAvatar);
    const BattleManager* battle = BattleManager::Instance.Get();
    if (battle && battle->HeroAvatarList[AttackingTeam].Get() == TargetAvatar && PrefabCameraShake) {
      m_shake_obj = Common::CreateCameraShake(PrefabCameraShake.Original(), &TargetAvatar->Object());
    }
  }
  void Undo() override {
    if (const Ref<SceneObject> shake = std::exchange(m_shake_obj, nullptr)) shake->Destroy();
  }
  void ShakeModel() const {
    const TweenPosition* pattern = Get<TweenPosition>();  // how the buff moves its target
    if (!pattern || pattern->Duration <= 0) return;
    TweenPosition& tween = TargetAvatar->GetModelRoot()->GetOrAdd<TweenPosition>();
    if (!TargetAvatar->IsFlying()) {  // flying units play their own TweenPosition, if they have one
      tween.From = pattern->From;
      tween.To = pattern->To;
      tween.Curve = pattern->Curve;
      tween.Duration = m_values.Duration;
    }
    tween.Restart();
  }

  Template<SceneObject> PrefabCameraShake;
  Ref<SceneObject> m_shake_obj;
  OPTIONAL_FIELDS(BuffShake, PrefabCameraShake)
};
COMPONENT(BuffShake)

// Makes the target larger or smaller.
class BuffSize : public Buff {
  void AffectBuff() override {
    if (!TargetAvatar) return;
    Buff::AffectBuff();
    SceneObject& model = *TargetAvatar->GetModelRoot();
    m_tween = model.Get<TweenScale>();
    if (!m_tween) m_tween = TweenScale::Begin(model, 1.5f, model.Scale * ScaleRate);
    m_tween->PlayForward();
  }
  void Undo() override {
    if (m_tween) m_tween->PlayReverse();
  }

  float ScaleRate = 1;
  Ref<TweenScale> m_tween;
  FIELDS(BuffSize, ScaleRate)
};
COMPONENT(BuffSize)

// Pushes the target back. The buff ends when the target has moved by the distance AffectValue.
class BuffBack : public Buff {
  void AffectBuff() override {
    if (!TargetAvatar || TargetAvatar->NoBack()) return;
    Buff::AffectBuff();
    HoldOutOfControl(*TargetAvatar);
    TargetAvatar->CurIsWalking = false;
    m_cur_back_dist = 0;
  }
  void UpdateBuffState(float seconds) override {
    if (!HasTakenEffect() || TargetAvatar->NoBack()) return Buff::UpdateBuffState(seconds);
    const float left = MyData->AffectValue - m_cur_back_dist;
    const float step = m_values.Duration > 0 ? std::min(MyData->AffectValue / m_values.Duration * seconds, left) : left;
    MoveAlongStrip(*TargetAvatar, TargetAvatar->CurPos().x - Forward(TargetAvatar->Team) * step);
    m_cur_back_dist += step;
    if (step >= left) ReleaseBuff();
  }

  float m_cur_back_dist = 0;
};
COMPONENT(BuffBack)

// Makes the target invisible. When the buff ends, the target appears again further ahead, but not beyond the enemy's
// home. Does nothing to a target that is attacking a building.
class BuffTrasnport : public Buff {
  void AffectBuff() override {
    if (!TargetAvatar || (TargetAvatar->CurTarget && TargetAvatar->CurTarget->IsBuilding())) return;
    Buff::AffectBuff();
    TargetAvatar->SetModelVisible(false);
    TargetAvatar->SetAIFighter(false);
    TargetAvatar->StopWalk(/*arrive_target=*/true);
  }
  void Undo() override {
    Avatar& avatar = *TargetAvatar;
    const float forward = Forward(avatar.Team);
    float x = avatar.CurPos().x + forward * TransportDist;
    if (const Building* home = EnemyHomeOf(avatar); home && forward * (x - home->CurPos().x) > 0) x = home->CurPos().x;
    MoveAlongStrip(avatar, x);
    avatar.SetModelVisible(true);
    avatar.MoveForward();
    avatar.SetAIFighter(true);
  }

  float TransportDist = 300;
  FIELDS(BuffTrasnport, TransportDist)
};
COMPONENT(BuffTrasnport)

// When an avatar with this buff is hurt, deals the buff's damage to the attacker, if the buff's table row lists the
// attacker's type (AvatarType).
class BuffReflection : public Buff {
  void DoDamage() override {}
  void AffectBuff() override {
    if (!TargetAvatar || !OwnerSkill) return;
    if (!HasTakenEffect()) Listen(TargetAvatar->OnTheAvatarTakeDamage, &BuffReflection::OnTakeDamage);
    Buff::AffectBuff();
  }
  void Undo() override { StopListening(); }
  void OnTakeDamage(Avatar& avatar, float, GameBehaviour* attacker, bool is_reflect) {
    if (is_reflect || !attacker || !OwnerSkill || (attacker->MyAvatarType() & ~MyData->AvatarType) != 0) return;
    attacker->TakeDamage(m_values.Damage, OwnerSkill->MyData->AttType, &avatar, OwnerSkill.Get(), /*is_reflect=*/true);
  }
};
COMPONENT(BuffReflection)

// Makes a fighter invisible and lets him jump to an enemy warrior. He attacks the warrior, who cannot move, until the
// buff ends, and then jumps back.
class BuffNinja : public Buff {
  void AffectBuff() override {
    if (!TargetAvatar || !OwnerSkill || HasTakenEffect()) return;
    Avatar* enemy = ChooseEnemy();
    if (!enemy) return ReleaseBuff();

    Avatar& striker = *TargetAvatar;
    m_cur_bind_target = enemy;
    m_org_pos = striker.CurPos();
    Listen(enemy->OnTheAvatarDeath, [this] { ReleaseBuff(); });
    HoldOutOfControl(*enemy);
    striker.CurTarget = enemy;
    striker.SetModelVisible(false);
    striker.SetPosition({enemy->CurEdgeFrontPos().x - Forward(striker.Team) * 50, enemy->CurPos().y, m_org_pos.z});
    striker.FaceTo(!enemy->CurFaceToLeft);
    Buff::AffectBuff();
  }
  void UpdateBuffState(float seconds) override {
    FightSkill* skill = HasTakenEffect() && m_cur_bind_target ? TargetAvatar->CurNormalSkill() : nullptr;
    bool in_a_row = false;
    if (skill && TargetAvatar->TryCoverCurUsingSkill(*skill, in_a_row)) {
      skill->UseSkill(m_cur_bind_target.Get(), /*only_disp=*/false, in_a_row);
    }
    Buff::UpdateBuffState(seconds);
  }
  void Undo() override {
    StopListening();
    m_cur_bind_target = nullptr;
    TargetAvatar->SetPosition(m_org_pos);
    TargetAvatar->SetModelVisible(true);
  }
  SceneObject* EffectRoot() const override { return m_cur_bind_target ? &m_cur_bind_target->Object() : nullptr; }

  // Returns an enemy warrior within reach whom the ninja can attack, or null.
  Avatar* ChooseEnemy() const {
    if (!BattleManager::Instance) return nullptr;
    const Avatar& striker = *TargetAvatar;
    const std::vector<Avatar*> near = BattleManager::Instance->FindAvatarListByRange(
        striker.CurPos(), striker.TargetTeam(), {.AvatarTypes = AvatarType::Warrior},
        {.Max = MyData->AffectValue > 0 ? MyData->AffectValue : 500}, 10);
    if (near.empty()) return nullptr;
    std::vector<GameBehaviour*> sorted(near.begin(), near.end());
    BattleManager::TrySortTargets(OwnerSkill->MyData->MySortType(), sorted);
    const Building* home = EnemyHomeOf(striker);
    const bool is_behind_home = home && Forward(striker.Team) * (sorted[0]->CurPos().x - home->CurPos().x) >= 0;
    return is_behind_home ? nullptr : sorted[0]->AsAvatar();
  }

  TargetRef m_cur_bind_target;
  Vec3 m_org_pos;
};
COMPONENT(BuffNinja)
