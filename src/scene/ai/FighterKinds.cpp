#include "scene/ai/FighterKinds.h"

#include <algorithm>

#include "battle/BattleManager.h"
#include "scene/avatars/Avatar.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(AvatarAIFighterHero)
COMPONENT(AvatarAIFighterQiQiu)
COMPONENT(AvatarAIHero)

namespace {

constexpr float Leeway = 10;  // so much ahead or behind is as good as there

bool IsSamePlace(float a, float b) { return std::abs(a - b) < 0.01f; }
bool IsSide(int team) { return team == AttackingTeam || team == DefendingTeam; }

}  // namespace

// --- AvatarAIFighterHero ---

void AvatarAIFighterHero::Initialize() {
  m_last_first_line = {};
  m_org_movespeed = Owner->CurMoveSpeed;
  m_last_stop_pos_x = m_last_target_pos_x = Nowhere;
  m_hurt_time = 0;
  AvatarAIFighter::Initialize();
}

// Who takes over moves at his own pace.
void AvatarAIFighterHero::SetEnable(bool enable) {
  if (!enable && m_org_movespeed > 0) Owner->CurMoveSpeed = m_org_movespeed;
  AvatarAIFighter::SetEnable(enable);
}

void AvatarAIFighterHero::UpdateBattleStatus(int) {
  if (!BattleManager::Instance || !IsSide(Owner->Team)) return;
  InitializeOnce();
  const bool is_hurt = Common::Instance && Owner->CurHP() < Common::Instance->HeroDangerRate * Owner->MaxHP;
  m_hurt_time = is_hurt ? m_hurt_time + TickInterval : 0;
  if (!Owner->CurUsingSkillList.empty()) return;
  Owner->CurTarget = {};
  const float goal = FollowFrontLine();
  if ((Owner->CurPos().x - goal) * Forward(Owner->Team) <= Leeway) {
    TryFindNewTarget(!Owner->IsFlying(), Owner->CurEdgeFrontPos(), Owner->ShootDistance, false);
    Owner->CurTarget = m_cur_block_target;
    if (Owner->CurTarget) return Owner->CurActStateMachine.ChangeState(AutoAttackState);
  }
  LeaveAutoAttack();
  if (CastOverTheFront()) return;
  if (IsSamePlace(Owner->CurPos().x, goal)) {
    m_last_stop_pos_x = goal;
  } else {
    WalkTo(goal);
  }
}

// Who stands behind the front line reaches those whom it fights with his skill only.
bool AvatarAIFighterHero::CastOverTheFront() {
  if (!Owner->CurActStateMachine.IsIn(IdleState)) return false;
  const float reach = NormalDist + ZoneDist + Owner->ShootDistance;
  Owner->CurTarget =
      CurrentField()->FindNearestTarget(*Owner, !Owner->IsFlying(), Owner->CurEdgeFrontPos(), reach, false);
  if (Owner->CurTarget) Owner->AutoUseSkill();
  Owner->CurTarget = {};
  return !Owner->CurUsingSkillList.empty();
}

Avatar* AvatarAIFighterHero::FindFrontLine() const {
  return BattleManager::Instance->TotalAvatarList[Owner->Team].First([](const Avatar& each) {
    return !each.IsHero() && !each.IsTempLife && each.MyData() &&
           each.MyData()->CheckTargetAvatarTypes(AvatarType::Building);
  });
}

float AvatarAIFighterHero::FollowFrontLine() {
  constexpr float BeforeHome = 100;
  const float forward = Forward(Owner->Team);
  const Building* home = WorldManager::Instance ? WorldManager::Instance->HomeList[Owner->Team].Get() : nullptr;
  const float at_home = home ? home->CurPos().x + forward * BeforeHome : 0;
  const bool has_to_rest = Owner->IsHero() && m_hurt_time > 0 && m_hurt_time < RestTime;
  const float distance = has_to_rest ? SafetyDist : NormalDist;

  Avatar* front = FindFrontLine();
  const bool is_same = front == std::exchange(m_last_first_line, front).Get();
  Owner->CurMoveSpeed = m_org_movespeed;
  if (!front) return at_home;
  const float lead = (front->CurPos().x - m_last_target_pos_x) * forward;
  if (is_same && lead >= -Leeway && lead <= distance) return m_last_target_pos_x;
  Owner->CurMoveSpeed = front->CurMoveSpeed;
  return std::max(at_home * forward, front->CurPos().x * forward - distance) * forward;
}

void AvatarAIFighterHero::WalkTo(float x) {
  ActionStateMachine& action = Owner->CurActStateMachine;
  if (action.IsIn(WalkState)) {
    if (IsSamePlace(m_last_target_pos_x, x)) return;
  } else {
    const float way = (x - m_last_stop_pos_x) * Forward(Owner->Team);
    if (way >= 0 && way <= ZoneDist) return;
  }
  Owner->MoveToPosContinuous({x, Owner->CurPos().y, Owner->CurPos().z});
  m_last_target_pos_x = x;
}

// --- AvatarAIFighterQiQiu ---

void AvatarAIFighterQiQiu::UpdateBattleStatus(int) {
  if (!BattleManager::Instance) return;
  InitializeOnce();
  m_last_att_tick_time += TickInterval;
  if (!Owner->CurUsingSkillList.empty()) return;
  TryFindNewTarget(true, Owner->CurEdgeFrontPos(), m_attack_distance, true);
  const bool is_held_up = CheckBlockTargetValid();
  if (is_held_up && Owner->CurActStateMachine.IsIn(WalkState)) return Owner->StopWalk(true);
  if (!is_held_up && Owner->CurActStateMachine.IsIn(IdleState)) return Owner->MoveForward();
  if (!m_cur_block_target || m_last_att_tick_time < 60 / Owner->CurAttSpeed) return;
  Owner->CurTarget = m_cur_block_target;
  Owner->TryAutoAttack(false);
  m_last_att_tick_time = 0;
}

bool AvatarAIFighterQiQiu::CheckBlockTargetValid() const {
  const GameBehaviour* target = m_cur_block_target.Get();
  return target && (target->IsBuilding() || target->MyAvatarType() == AvatarType::Boss);
}

// --- AvatarAIHero ---

void AvatarAIHero::ResetState() {
  AvatarAIFighter::ResetState();
  m_last_pos_x = 0;
}

void AvatarAIHero::Step(float seconds) {
  constexpr float Interval = 0.5f, BehindFront = 400, NoFront = 10000;
  constexpr float WorthAdvancing = 300, WorthRetreating = 50;
  const WorldManager* world = WorldManager::Instance.Get();
  if (!IsFighting() || !world || !IsSide(Owner->Team)) return;
  if (!m_start_pos_x) m_start_pos_x = Owner->CurPos().x;
  if (m_ticker.Pass(Interval, seconds) == 0) return;

  const BattleManager& battle = *BattleManager::Instance;
  if (battle.TotalAvatarList[Owner->Team].size() <= 1 || battle.NearestWarriorsDist >= NoFront) {
    if (m_last_pos_x > *m_start_pos_x) WalkTo(*m_start_pos_x);
    return;
  }
  const float x = world->MarginRight() - battle.NearestWarriorsDist - BehindFront, way = x - m_last_pos_x;
  if (x > world->MarginLeft() && x > *m_start_pos_x && (way > WorthAdvancing || way < -WorthRetreating)) WalkTo(x);
}

void AvatarAIHero::WalkTo(float x) {
  Owner->MoveToPos({x, Owner->DefaultY, 0});
  m_last_pos_x = x;
}
