#include "scene/ai/AvatarAIFighter.h"

#include <algorithm>

#include "battle/BattleManager.h"
#include "battle/Raid.h"
#include "scene/avatars/Avatar.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(AvatarAIFighter)

void AvatarAIFighter::Created() { Listen(Building::OnBuidDestroied, &AvatarAIFighter::OnBuidDestroied); }

void AvatarAIFighter::ResetState() {
  m_nearest_target = m_cur_attack_target = m_last_attack_target = m_moving_to_building = {};
  m_initialized = m_may_advance = false;
  CurWaitingTime = 0;
  m_ticker.Reset();
}

// Calls Initialize in the first update. ResetState would be too early: a building sets its guard's SearchRange later.
void AvatarAIFighter::InitializeOnce() {
  if (m_initialized) return;
  m_initialized = true;
  Initialize();
}

void AvatarAIFighter::Initialize() {
  m_may_advance = Owner->SearchRange <= 0;  // an avatar with a SearchRange guards its post
  m_attack_distance = Owner->ShootDistance;
}

bool AvatarAIFighter::IsFighting() const {
  const BattleManager* battle = BattleManager::Instance.Get();
  return battle && battle->IsFighting() && Owner && !Owner->IsDead() && Owner->MyData();
}

// Ten times a second: removes an avatar that has left the battlefield, or lets it decide what to do. In a replay, the
// combat log decides instead.
void AvatarAIFighter::Step(float seconds) {
  if (!IsFighting() || BattleManager::Instance->IsReplay()) return;
  const float tick = m_ticker.Reach(TickInterval, seconds);  // 0 until the next tick is due
  if (tick == 0) return;
  // During its CurWaitingTime, an avatar is not removed here, even if it has left the battlefield.
  if (CurWaitingTime > 0) {
    CurWaitingTime -= tick;
  } else if (HasLeftField()) {
    return Owner->RemoveAvatar(/*delay_remove=*/true);
  }
  if (Owner->CurLiveStateMachine.IsIn(RunAwayState)) {
    Owner->CurActStateMachine.ChangeState(WalkState);
  } else if (Owner->CurLiveStateMachine.IsIn(NormalState) && !Owner->CurActStateMachine.IsIn(BornState)) {
    UpdateBattleStatus(Owner->TargetTeam());
  }
}

// Whether the avatar has marched out of the battlefield, far beyond the enemy's end. Always false for heroes.
bool AvatarAIFighter::HasLeftField() const {
  constexpr float Beyond = 1500;
  const WorldManager* world = WorldManager::Instance.Get();
  if (!world || Owner->MyData()->MyType() == AvatarType::Hero) return false;
  const float end = Owner->Team == DefendingTeam ? world->MarginLeft() : world->MarginRight();
  return (Owner->CurPos().x - end) * Forward(Owner->Team) > Beyond;
}

// Looks for a target, and attacks it if it is within reach. Otherwise the avatar marches on.
void AvatarAIFighter::UpdateBattleStatus(int target_team) {
  if (!CurrentField() || !Owner->MyData()) return;
  InitializeOnce();
  const bool is_busy = !Owner->CurUsingSkillList.empty() || IsWalkingToBuilding();
  if (is_busy || Owner->IsDead()) return;
  const bool is_held_by_buff = Owner->CurActStateMachine.IsIn(HardState);
  if (is_held_by_buff) return;

  const Vec3 front = Owner->CurEdgeFrontPos();
  const SearchResult found = SearchTarget(target_team, front);
  if (found.IsNew && ShouldWalkToBuilding()) return WalkToBuilding();

  // If m_nearest_target is too close for the avatar's weapon, ChooseAttackTarget looks for a target farther away.
  SetAttackTarget(ChooseAttackTarget(front));
  // A flying unit may have flown past the target that it attacked last. It may then face away from the target, or be
  // too far away.
  const bool enemy_is_left = Owner->Team == DefendingTeam;
  const bool looks_behind = Owner->CurFaceToLeft != enemy_is_left;
  const bool faces_target = looks_behind == found.IsBehind;
  const bool can_reach = m_nearest_target && faces_target && !IsLastTargetOutOfRange(front);
  if (can_reach) {
    AttackOrStand();  // stands if ChooseAttackTarget has found no target
  } else {
    LeaveAutoAttack();
    Advance(found.IsBehind, faces_target);
  }
}

// Attacks this target from now on, or none if it is null.
void AvatarAIFighter::SetAttackTarget(GameBehaviour* target) {
  GameBehaviour* last = m_last_attack_target.Get();
  if (last && last != target) RemoveAttackList(*last);
  Owner->CurTarget = m_cur_attack_target = target;
}

// Whether a flying unit has flown past the target that it attacked last, and is too far away to attack it again.
bool AvatarAIFighter::IsLastTargetOutOfRange(const Vec3& front) const {
  const GameBehaviour* last = m_last_attack_target.Get();
  return last && last->FarFromHere(front) > Owner->MyData()->ShootDistance;
}

bool AvatarAIFighter::TryFindNewTarget(const Vec3& pos, const View& view) {
  GameBehaviour* nearest =
      CurrentField()->FindNearestTarget(*Owner, view.OnlyFront, pos, view.Range, view.IncludeBuildings);
  const bool is_new = nearest && nearest != m_nearest_target.Get();
  m_nearest_target = nearest;
  return is_new;
}

// Chooses m_nearest_target. Returns whether it is new, and whether it is behind the avatar. Flying units may keep a
// target that they have flown past.
AvatarAIFighter::SearchResult AvatarAIFighter::SearchTarget(int target_team, const Vec3& front) {
  const bool is_guard_at_post = !m_may_advance;
  if (is_guard_at_post) {
    const bool sees_enemy = TryFindNewTarget(front, {.Range = Owner->SearchRange, .OnlyFront = true});
    m_may_advance = sees_enemy;  // the guard then leaves its post for good
    return {.IsNew = sees_enemy};
  }
  if (HasFlownPastLastTarget(target_team)) return {.IsBehind = true};  // keeps m_nearest_target
  m_last_attack_target = {};
  const bool flies = Owner->IsFlying();
  const bool is_new =
      TryFindNewTarget(front, {.Range = m_attack_distance, .OnlyFront = !flies, .IncludeBuildings = true});
  const bool is_behind = flies && m_nearest_target && BattleManager::CheckTargetIsBack(*Owner, *m_nearest_target);
  return {.IsNew = is_new, .IsBehind = is_behind};
}

// Whether a flying unit has flown past the avatar that it attacked last, and may turn back to attack it again.
bool AvatarAIFighter::HasFlownPastLastTarget(int target_team) const {
  if (!Owner->IsFlying() || !m_last_attack_target) return false;
  const Avatar* last = m_last_attack_target->AsAvatar();
  if (!last || !BattleManager::CheckTargetIsBack(*Owner, *last)) return false;
  const UnitFilter attackable{.AvatarTypes = Owner->MyData()->TargetAvatarTypes, .OnAir = Owner->CanHitAir()};
  return BattleManager::CheckTargetAvalibe(*last, target_team, attackable);
}

// Returns m_nearest_target. If that is too close for the avatar's weapon, returns one farther away, or null if there is
// none.
GameBehaviour* AvatarAIFighter::ChooseAttackTarget(const Vec3& front) const {
  GameBehaviour* nearest = m_nearest_target.Get();
  const float min_range = Owner->MyData()->RangeMin;
  if (min_range <= 0 || !nearest || nearest->FarFromHere(front) >= min_range) return nearest;
  const std::vector<Avatar*> farther = CurrentField()->FindAvatarListByRange(
      front, Owner->TargetTeam(), {.IncludeGhost = true, .OnAir = Owner->CanHitAir()},
      {.Max = m_attack_distance, .Min = min_range, .OnlyFront = true}, 1);
  return !farther.empty() && BattleManager::IsTargetValid(*Owner, *farther.front()) ? farther.front() : nullptr;
}

void AvatarAIFighter::AttackOrStand() {
  m_last_attack_target = m_cur_attack_target;
  if (!m_cur_attack_target) Owner->StopWalk(/*arrive_target=*/true);
  Owner->CurActStateMachine.ChangeState(m_cur_attack_target ? AutoAttackState : IdleState);
}

void AvatarAIFighter::LeaveAutoAttack() {
  if (Owner->CurActStateMachine.IsIn(AutoAttackState)) Owner->CurActStateMachine.RevertToPrevState();
}

// Walks on, or turns back if the target is behind the avatar.
void AvatarAIFighter::Advance(bool is_target_behind, bool faces_target) {
  if (!m_may_advance || Owner->CurMoveSpeed <= 0) return;
  if (faces_target && Owner->CurActStateMachine.IsIn(WalkState)) return;
  if (is_target_behind && !faces_target) {
    Owner->MoveBackward();
  } else {
    Owner->MoveForward();
  }
}

// --- buildings beside the road, which fighters without a long-range weapon have to walk up to ---

bool AvatarAIFighter::ShouldWalkToBuilding() const {
  if (!m_nearest_target->IsBuilding() || static_cast<const Building&>(*m_nearest_target).IsBlockRoad) return false;
  return !Owner->IsHero() && !Owner->LongShot() && Owner->CurMoveSpeed > 0 && !Owner->NoDamageSkill;
}

void AvatarAIFighter::WalkToBuilding() {
  LeaveAutoAttack();
  Owner->MoveToTarget(m_nearest_target.Get(), {.Directly = true});
  m_moving_to_building = m_nearest_target;
  Owner->CurTarget = m_cur_attack_target = {};
}

// Whether the avatar is still on its way to a building. If its path leads elsewhere by now, it forgets the building and
// looks for a target again.
bool AvatarAIFighter::IsWalkingToBuilding() {
  if (!m_moving_to_building) return false;
  const std::vector<Avatar::MovePosition>& path = Owner->MoveTarPosQueue;
  if (!path.empty() && path.back().Target.Get() == m_moving_to_building.Get()) return true;
  m_moving_to_building = m_nearest_target = {};
  return false;
}

void AvatarAIFighter::ArrivedTarget(GameBehaviour& target) {
  if (m_moving_to_building.Get() != &target) return;
  RemoveAttackList(target);
  target.AttakerList.push_back(Owner);
  m_nearest_target = m_cur_attack_target = &target;
  m_moving_to_building = {};
}

// Removes the avatar from the list of those that attack the target.
void AvatarAIFighter::RemoveAttackList(GameBehaviour& target) { std::erase(target.AttakerList, Owner); }

void AvatarAIFighter::OnBuidDestroied(Building& building) {
  if (m_nearest_target.Get() != &building) return;
  m_moving_to_building = m_nearest_target = {};
  if (Owner->CurMoveSpeed > 0) LeaveAutoAttack();
}
