#include "scene/ai/FighterKinds.h"

#include <algorithm>

#include "battle/BattleManager.h"
#include "battle/Raid.h"
#include "scene/avatars/Avatar.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(AvatarAIFighterHero)
COMPONENT(AvatarAIFighterQiQiu)
COMPONENT(AvatarAIHero)

namespace {

constexpr float Tolerance = 10;  // distances up to this one count as 0

bool IsSamePlace(float a, float b) { return std::abs(a - b) < 0.01f; }
bool IsBattleTeam(int team) { return team == AttackingTeam || team == DefendingTeam; }

}  // namespace

// --- AvatarAIFighterHero ---

void AvatarAIFighterHero::Initialize() {
  m_last_first_line = {};
  m_org_movespeed = Owner->CurMoveSpeed;
  m_last_stop_pos_x = m_last_target_pos_x = Nowhere;
  m_hurt_time = 0;
  AvatarAIFighter::Initialize();
}

// The AI may have given the hero the speed of the unit that he follows. When the AI is switched off, he gets his own
// speed back.
void AvatarAIFighterHero::SetEnable(bool enable) {
  if (!enable && m_org_movespeed > 0) Owner->CurMoveSpeed = m_org_movespeed;
  AvatarAIFighter::SetEnable(enable);
}

// Decides what the hero does next: he attacks an enemy within reach, uses a skill, or walks to his place.
void AvatarAIFighterHero::UpdateBattleStatus(int) {  // the number of the target team is not needed
  if (!BattleManager::Instance || !IsBattleTeam(Owner->Team)) return;
  InitializeOnce();
  const bool is_hurt = Common::Instance && Owner->CurHP() < Common::Instance->HeroDangerRate * Owner->MaxHP;
  // For RestTime seconds, FollowFrontLine lets a badly hurt hero stay farther behind the front line.
  m_hurt_time = is_hurt ? m_hurt_time + TickInterval : 0;
  if (!Owner->CurUsingSkillList.empty()) return;
  Owner->CurTarget = {};
  const float goal = FollowFrontLine();  // the x at which the hero should stand
  const bool is_ahead_of_goal = (Owner->CurPos().x - goal) * Forward(Owner->Team) > Tolerance;
  if (!is_ahead_of_goal) {
    TryFindNewTarget(Owner->CurEdgeFrontPos(), {.Range = Owner->ShootDistance, .OnlyFront = !Owner->IsFlying()});
    Owner->CurTarget = m_nearest_target;
    if (Owner->CurTarget) return Owner->CurActStateMachine.ChangeState(AutoAttackState);
  }
  LeaveAutoAttack();  // ends his attack, if he was attacking
  if (CastOverTheFront()) return;
  const bool has_arrived = IsSamePlace(Owner->CurPos().x, goal);
  if (has_arrived) {
    m_last_stop_pos_x = goal;
  } else {
    WalkTo(goal);
  }
}

// Lets an idle hero use a skill, even if the enemy is too far away for a normal attack. Returns whether he did.
bool AvatarAIFighterHero::CastOverTheFront() {
  if (!Owner->CurActStateMachine.IsIn(IdleState)) return false;
  const float reach = NormalDist + ZoneDist + Owner->ShootDistance;
  Owner->CurTarget = CurrentField()->FindNearestTarget(*Owner, !Owner->IsFlying(), Owner->CurEdgeFrontPos(), reach,
                                                       /*include_building=*/false);
  if (Owner->CurTarget) Owner->AutoUseSkill();
  Owner->CurTarget = {};
  return !Owner->CurUsingSkillList.empty();
}

// Returns the foremost unit of the hero's team that can attack buildings, or null if there is none. Heroes and
// temporary units do not count.
Avatar* AvatarAIFighterHero::FindFrontLine() const {
  return BattleManager::Instance->TotalAvatarList[Owner->Team].First([](const Avatar& each) {
    return !each.IsHero() && !each.IsTempLife && each.MyData() &&
           each.MyData()->CheckTargetAvatarTypes(AvatarType::Building);
  });
}

// Returns the x at which the hero stands while his team has no unit that he can follow.
float AvatarAIFighterHero::PlaceAtHome() const {
  constexpr float BeforeHome = 100;
  const Building* home = WorldManager::Instance ? WorldManager::Instance->HomeList[Owner->Team].Get() : nullptr;
  return home ? home->CurPos().x + Forward(Owner->Team) * BeforeHome : 0;
}

// Returns the x at which the hero should stand, usually behind the foremost unit of his team. Also sets his speed.
float AvatarAIFighterHero::FollowFrontLine() {
  const bool has_to_rest = Owner->IsHero() && m_hurt_time > 0 && m_hurt_time < RestTime;
  const float distance = has_to_rest ? SafetyDist : NormalDist;

  Avatar* front = FindFrontLine();  // the foremost unit
  const bool is_same_front = front == m_last_first_line.Get();
  m_last_first_line = front;
  Owner->CurMoveSpeed = m_org_movespeed;
  if (!front) return PlaceAtHome();
  const float forward = Forward(Owner->Team);  // 1 if the team marches to the right, -1 if it marches to the left
  const float lead = (front->CurPos().x - m_last_target_pos_x) * forward;  // how far the unit is ahead of the goal
  // The hero keeps his last goal while the same unit is foremost, and is ahead of the goal by no more than `distance`.
  const bool is_last_goal_good = is_same_front && lead >= -Tolerance && lead <= distance;
  if (is_last_goal_good) return m_last_target_pos_x;  // set by WalkTo
  Owner->CurMoveSpeed = front->CurMoveSpeed;
  // The hero stands `distance` behind his team's foremost unit, but never farther back than PlaceAtHome().
  const float behind_front = front->CurPos().x * forward - distance;  // a higher number is farther ahead
  return std::max(PlaceAtHome() * forward, behind_front) * forward;
}

// Lets the hero walk to x. If he is standing and x is only a little ahead, he stays where he is.
void AvatarAIFighterHero::WalkTo(float x) {
  ActionStateMachine& action = Owner->CurActStateMachine;
  if (action.IsIn(WalkState)) {
    if (IsSamePlace(m_last_target_pos_x, x)) return;
  } else {
    const float way_forward = (x - m_last_stop_pos_x) * Forward(Owner->Team);
    const bool is_not_worth_it = way_forward >= 0 && way_forward <= ZoneDist;
    if (is_not_worth_it) return;
  }
  Owner->MoveToPosContinuous({x, Owner->CurPos().y, Owner->CurPos().z});
  m_last_target_pos_x = x;
}

// --- AvatarAIFighterQiQiu ---

// Balloons attack while they fly on. Only buildings and bosses stop them.
void AvatarAIFighterQiQiu::UpdateBattleStatus(int) {  // the number of the target team is not needed
  if (!BattleManager::Instance) return;
  InitializeOnce();
  m_last_att_tick_time += TickInterval;  // seconds since the balloon last tried to attack
  if (!Owner->CurUsingSkillList.empty()) return;
  TryFindNewTarget(Owner->CurEdgeFrontPos(), {.Range = m_attack_distance, .OnlyFront = true, .IncludeBuildings = true});
  const bool is_held_up = CheckBlockTargetValid();  // whether the target just found is a building or a boss
  if (is_held_up && Owner->CurActStateMachine.IsIn(WalkState)) return Owner->StopWalk(/*arrive_target=*/true);
  if (!is_held_up && Owner->CurActStateMachine.IsIn(IdleState)) return Owner->MoveForward();
  const bool is_attack_due = m_last_att_tick_time >= 60 / Owner->CurAttSpeed;  // CurAttSpeed counts attacks per minute
  if (!m_nearest_target || !is_attack_due) return;
  Owner->CurTarget = m_nearest_target;
  Owner->TryAutoAttack(/*only_normal=*/false);
  m_last_att_tick_time = 0;
}

// Whether the nearest target stops the balloon: buildings and bosses do.
bool AvatarAIFighterQiQiu::CheckBlockTargetValid() const {
  const GameBehaviour* target = m_nearest_target.Get();
  return target && (target->IsBuilding() || target->MyAvatarType() == AvatarType::Boss);
}

// --- AvatarAIHero ---

void AvatarAIHero::ResetState() {
  AvatarAIFighter::ResetState();
  m_last_pos_x = 0;
}

// Lets an attacking hero follow his team's foremost warrior at a distance. Without warriors, he returns to where he
// started.
void AvatarAIHero::Step(float seconds) {
  constexpr float Interval = 0.5f, BehindFront = 400;
  constexpr float NoFront = 10000;  // NearestWarriorsDist is greater than this if the attackers have no warriors
  constexpr float MinAdvance = 300, MinRetreat = 50;
  const WorldManager* world = WorldManager::Instance.Get();
  if (!IsFighting() || !world || !IsBattleTeam(Owner->Team)) return;
  if (!m_start_pos_x) m_start_pos_x = Owner->CurPos().x;
  if (m_ticker.Pass(Interval, seconds) == 0) return;

  const BattleManager& battle = *BattleManager::Instance;
  const bool is_alone = battle.TotalAvatarList[Owner->Team].size() <= 1;
  if (is_alone || battle.NearestWarriorsDist >= NoFront) {
    const bool has_advanced = m_last_pos_x > *m_start_pos_x;
    if (has_advanced) WalkTo(*m_start_pos_x);
    return;
  }
  // NearestWarriorsDist is the distance from the foremost warrior to the right edge of the battlefield.
  const float front_x = world->MarginRight() - battle.NearestWarriorsDist;
  const float x = front_x - BehindFront;
  const float distance = x - m_last_pos_x;  // from the last goal to the new one
  const bool is_worth_it = distance > MinAdvance || distance < -MinRetreat;
  if (is_worth_it && x > world->MarginLeft() && x > *m_start_pos_x) WalkTo(x);
}

void AvatarAIHero::WalkTo(float x) {
  Owner->MoveToPos({x, Owner->DefaultY, 0});
  m_last_pos_x = x;
}
