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
  m_cur_block_target = m_cur_attack_target = m_last_attack_target = m_moving_to_building = {};
  m_initialized = m_always_go = false;
  CurWaitingTime = 0;
  m_ticker.Reset();
}

// Not before the first thought: whoever makes a guard sets its range after its reset.
void AvatarAIFighter::InitializeOnce() {
  if (!std::exchange(m_initialized, true)) Initialize();
}

void AvatarAIFighter::Initialize() {
  m_always_go = Owner->SearchRange <= 0;
  m_attack_distance = Owner->ShootDistance;
}

bool AvatarAIFighter::IsFighting() const {
  const BattleManager* battle = BattleManager::Instance.Get();
  return battle && battle->IsFighting() && Owner && !Owner->IsDead() && Owner->MyData();
}

void AvatarAIFighter::Step(float seconds) {
  if (!IsFighting() || BattleManager::Instance->IsReplay()) return;
  const float tick = m_ticker.Reach(TickInterval, seconds);
  if (tick == 0) return;
  if (CurWaitingTime > 0) {
    CurWaitingTime -= tick;
  } else if (HasLeftField()) {
    return Owner->RemoveAvatar(true);
  }
  if (Owner->CurLiveStateMachine.IsIn(RunAwayState)) {
    Owner->CurActStateMachine.ChangeState(WalkState);
  } else if (Owner->CurLiveStateMachine.IsIn(NormalState) && !Owner->CurActStateMachine.IsIn(BornState)) {
    UpdateBattleStatus(Owner->TargetTeam());
  }
}

bool AvatarAIFighter::HasLeftField() const {
  constexpr float Beyond = 1500;
  const WorldManager* world = WorldManager::Instance.Get();
  if (!world || Owner->MyData()->MyType() == AvatarType::Hero) return false;
  const float end = Owner->Team == DefendingTeam ? world->MarginLeft() : world->MarginRight();
  return (Owner->CurPos().x - end) * Forward(Owner->Team) > Beyond;
}

void AvatarAIFighter::UpdateBattleStatus(int target_team) {
  if (!CurrentField() || !Owner->MyData()) return;
  InitializeOnce();
  if (!Owner->CurUsingSkillList.empty() || IsRushing() || Owner->IsDead() ||
      Owner->CurActStateMachine.IsIn(HardState)) {
    return;
  }
  const Vec3 front = Owner->CurEdgeFrontPos();
  const Sighting sighting = Search(target_team, front);
  if (sighting.IsNew && ShouldRushBuilding()) return RushBuilding();

  GameBehaviour* target = ChooseAttackTarget(front);
  GameBehaviour* last = m_last_attack_target.Get();
  if (last && last != target) RemoveAttackList(*last);
  Owner->CurTarget = m_cur_attack_target = target;

  const bool is_too_far = last && last->FarFromHere(front) > Owner->MyData()->ShootDistance;
  const bool faces_it = (Owner->CurFaceToLeft != (Owner->Team == DefendingTeam)) == sighting.IsBehind;
  const bool can_reach = m_cur_block_target && !is_too_far && faces_it;
  if (can_reach) {
    AttackOrStand();
  } else {
    LeaveAutoAttack();
    Advance(sighting.IsBehind, faces_it);
  }
}

bool AvatarAIFighter::TryFindNewTarget(bool only_front, const Vec3& pos, float search_range, bool include_building) {
  GameBehaviour* nearest = CurrentField()->FindNearestTarget(*Owner, only_front, pos, search_range, include_building);
  const bool is_new = nearest && nearest != m_cur_block_target.Get();
  m_cur_block_target = nearest;
  return is_new;
}

// Only what flies looks behind itself, and stays with a target that it has flown past.
AvatarAIFighter::Sighting AvatarAIFighter::Search(int target_team, const Vec3& front) {
  if (!m_always_go) {
    m_always_go = TryFindNewTarget(true, front, Owner->SearchRange, false);
    return {.IsNew = m_always_go};
  }
  const bool flies = Owner->IsFlying();
  const Avatar* last = flies && m_last_attack_target ? m_last_attack_target->AsAvatar() : nullptr;
  if (last && BattleManager::CheckTargetIsBack(*Owner, *last) &&
      BattleManager::CheckTargetAvalibe(
          *last, target_team, {.AvatarTypes = Owner->MyData()->TargetAvatarTypes, .OnAir = Owner->CanHitAir()})) {
    return {.IsBehind = true};
  }
  m_last_attack_target = {};
  const bool is_new = TryFindNewTarget(!flies, front, m_attack_distance, true);
  return {is_new, flies && m_cur_block_target && BattleManager::CheckTargetIsBack(*Owner, *m_cur_block_target)};
}

// The nearest, unless that is too near for its weapon.
GameBehaviour* AvatarAIFighter::ChooseAttackTarget(const Vec3& front) const {
  GameBehaviour* nearest = m_cur_block_target.Get();
  const float least = Owner->MyData()->RangeMin;
  if (least <= 0 || !nearest || nearest->FarFromHere(front) >= least) return nearest;
  const std::vector<Avatar*> farther = CurrentField()->FindAvatarListByRange(
      front, Owner->TargetTeam(), {.IncludeGhost = true, .OnAir = Owner->CanHitAir()},
      {.Max = m_attack_distance, .Min = least, .OnlyFront = true}, 1);
  return !farther.empty() && BattleManager::IsTargetValid(*Owner, *farther.front()) ? farther.front() : nullptr;
}

void AvatarAIFighter::AttackOrStand() {
  m_last_attack_target = m_cur_attack_target;
  if (!m_cur_attack_target) Owner->StopWalk(true);
  Owner->CurActStateMachine.ChangeState(m_cur_attack_target ? AutoAttackState : IdleState);
}

void AvatarAIFighter::LeaveAutoAttack() {
  if (Owner->CurActStateMachine.IsIn(AutoAttackState)) Owner->CurActStateMachine.RevertToPrevState();
}

void AvatarAIFighter::Advance(bool is_behind, bool faces_it) {
  if (!m_always_go || Owner->CurMoveSpeed <= 0) return;
  if (faces_it && Owner->CurActStateMachine.IsIn(WalkState)) return;
  if (is_behind && !faces_it) {
    Owner->MoveBackward();
  } else {
    Owner->MoveForward();
  }
}

// --- buildings beside the road, which one who fights by hand has to walk up to ---

bool AvatarAIFighter::ShouldRushBuilding() const {
  if (!m_cur_block_target->IsBuilding() || static_cast<const Building&>(*m_cur_block_target).IsBlockRoad) return false;
  return !Owner->IsHero() && !Owner->LongShot() && Owner->CurMoveSpeed > 0 && !Owner->NoDamageSkill;
}

void AvatarAIFighter::RushBuilding() {
  LeaveAutoAttack();
  Owner->MoveToTarget(m_cur_block_target.Get(), {}, false, true, true);
  m_moving_to_building = m_cur_block_target;
  Owner->CurTarget = m_cur_attack_target = {};
}

// One who was thrown off the way looks around anew.
bool AvatarAIFighter::IsRushing() {
  if (!m_moving_to_building) return false;
  const std::vector<Avatar::MovePosition>& way = Owner->MoveTarPosQueue;
  if (!way.empty() && way.back().Target.Get() == m_moving_to_building.Get()) return true;
  m_moving_to_building = m_cur_block_target = {};
  return false;
}

void AvatarAIFighter::ArrivedTarget(GameBehaviour& target) {
  if (m_moving_to_building.Get() != &target) return;
  RemoveAttackList(target);
  target.AttakerList.push_back(Owner);
  m_cur_block_target = m_cur_attack_target = &target;
  m_moving_to_building = {};
}

void AvatarAIFighter::RemoveAttackList(GameBehaviour& target) { std::erase(target.AttakerList, Owner); }

void AvatarAIFighter::OnBuidDestroied(Building& building) {
  if (m_cur_block_target.Get() != &building) return;
  m_moving_to_building = m_cur_block_target = {};
  if (Owner->CurMoveSpeed > 0) LeaveAutoAttack();
}
