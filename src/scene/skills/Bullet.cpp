#include "scene/skills/Bullet.h"

#include <algorithm>
#include <cmath>

#include "battle/BattleManager.h"
#include "battle/Raid.h"
#include "data/rows/SkillRows.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "scene/skills/BulletManager.h"
#include "scene/skills/FightSkill.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(Bullet)

class BulletHeal : public Bullet {};
COMPONENT(BulletHeal)

namespace {

constexpr float RadiansInDegree = 0.017453292f;

Vec2 Normalised(Vec2 way) {
  const float length = way.Length();
  return length > 0 ? way * (1 / length) : Vec2{};
}

bool IsInTheAir(const GameBehaviour& who) { return who.AsAvatar() && who.AsAvatar()->IsFlying(); }

bool BlocksRoad(const GameBehaviour& who) { return who.IsBuilding() && static_cast<const Building&>(who).IsBlockRoad; }

}  // namespace

void Bullet::Created() {
  GameBehaviour::Created();
  m_update_inteval = 0;
}

const SkillData& Bullet::Row() const { return *OwnerSkill->MyData; }
GameBehaviour& Bullet::Shooter() const { return *OwnerSkill->Owner; }
void Bullet::PutAt(Vec2 place) { Object().Position = {place.x, place.y, FightSkill::InFront}; }

void Bullet::Create(FightSkill& skill, Vec2 position, GameBehaviour* target) {
  OwnerSkill = &skill;
  Team = Shooter().Team;
  CurTarget = target;
  CurFaceToLeft = Shooter().CurFaceToLeft;
  m_cur_step = BulletStep::Fly;
  m_cur_fly_dist = m_cur_life_time = m_cur_tick_time = m_pause_time = 0;
  m_explose_count = 0;
  m_hit_list.clear();
  PutAt(position);
  DrawOffset = Shooter().DrawOffset;
  m_from_shooter.reset();
  if (skill.FlytDistanceMax == 0 && !skill.SelectTarget) {
    m_from_shooter = position - Vec2{Shooter().CurPos().x, Shooter().CurPos().y};
  }

  ChooseLayers(target);
  ChoosePath(target);
  m_speed = m_cur_dir * m_fly_speed;
  Object().Scale.x = CurFaceToLeft ? -1 : 1;
  Turn(m_cur_dir);

  m_cur_effect_obj = EffectManager::CreateEffect(skill.PrefabEffectBullet, &Object());
  if (AudioOnBullet) PlaySound(AudioOnBullet, true);
  OnBulletCreated(skill, *this);
}

void Bullet::ChooseLayers(const GameBehaviour* target) {
  const bool is_level = Row().MyFlyingType() == FlyingStyle::Horizontal;
  const bool aims_up = target && IsInTheAir(*target);
  m_on_air = is_level || aims_up;
  m_on_ground = is_level || !aims_up;
  const bool is_straight = is_level || (aims_up && !IsInTheAir(Shooter()));
  m_gravity = is_straight ? 0 : Row().Gravity;
  m_shoot_angle = is_straight ? 0 : Row().ShootAngle;
  m_drop_bullect = m_shoot_angle < 0 || m_gravity > 0;
}

// The middle of a unit; the far end of a building.
Vec2 Bullet::AimAt(const GameBehaviour& target) const {
  const float beyond = target.IsBuilding() ? -Forward(target.Team) * target.BodyRect.x / 2 : 0;
  return {target.CurPos().x + beyond, target.CurPos().y + (Row().ThroughBlock ? 0 : target.BodyRect.y / 2)};
}

float Bullet::FloorFor(const GameBehaviour* target) const {
  if (Shooter().AsAvatar() && !IsInTheAir(Shooter())) return Shooter().CurPos().y;
  if (m_gravity > 0 && target && target->IsBuilding() && !BlocksRoad(*target)) return target->CurPos().y;
  return WorldManager::Instance->MaxAvatarY * 0.5f;
}

// Aims where a walking target will be, and flies at such a speed that it is there at the same time.
void Bullet::LeadTarget(const GameBehaviour& target, Vec2& aim) {
  const Avatar* walker = target.AsAvatar();
  if (!walker || !walker->CurActStateMachine.IsIn(WalkState)) return;
  const float away = walker->CurFaceToLeft == (Team == DefendingTeam) ? 1 : -1;
  const float lead = m_target_dist / m_fly_speed * away * walker->CurMoveSpeed;
  if (m_target_dist + lead <= 100) return;
  m_fly_speed += away * walker->CurMoveSpeed;
  m_target_dist += lead;
  aim.x += Forward(Team) * lead;
}

void Bullet::ChoosePath(const GameBehaviour* target) {
  const Vec2 start = GetLocalPosition();
  Vec2 aim = target ? AimAt(*target) : start;
  m_target_dist = std::abs(aim.x - start.x);
  m_fly_speed = Row().BulletSpeed;
  if (target && m_gravity > 0 && m_fly_speed > 0) LeadTarget(*target, aim);
  m_max_fly_dist = OwnerSkill->FlytDistanceMax;
  if (target && !Row().ThroughBlock && m_max_fly_dist > 0) m_max_fly_dist = m_target_dist;
  m_floor_y = FloorFor(target);
  ChooseDirection(target, aim);
}

void Bullet::ChooseDirection(const GameBehaviour* target, Vec2 aim) {
  const float facing = CurFaceToLeft ? -1 : 1;
  const float angle = m_shoot_angle * RadiansInDegree;  // above 0 it points down
  m_cur_dir = angle == 0 ? Vec2{facing, 0} : Vec2{facing * std::cos(angle), -std::sin(angle)};
  m_bezier.reset();
  if (!target || m_fly_speed <= 0) return;
  if (m_gravity > 0) {
    if (m_target_dist > 0) FallOnto(aim, angle);
  } else if (angle == 0 && ShouldAimAt(*target)) {
    m_cur_dir = Normalised(aim - GetLocalPosition());
  }
}

// A projectile that is shot at an angle follows a curve to its aim. One that is shot level gets the gravity that brings
// it to the ground just there.
void Bullet::FallOnto(Vec2 aim, float angle) {
  constexpr float LowestFall = 10;
  const Vec2 start = GetLocalPosition();
  const float drop = start.y - m_floor_y;
  if (angle != 0) {
    const float facing = CurFaceToLeft ? -1 : 1;
    const float half = m_target_dist / 2, height = -half * std::tan(angle);
    m_bezier = {start, {facing * half, std::max(height, aim.y)}, {-facing * half, std::max(height, start.y)}, aim};
  } else if (drop > LowestFall) {
    const float time = m_target_dist / m_fly_speed;
    m_gravity = 2 * drop / (time * time);
  }
}

// A shot without gravity flies straight at its target. Between units on foot, and at a building that blocks the road,
// it stays level instead.
bool Bullet::ShouldAimAt(const GameBehaviour& target) const {
  if (Row().MyFlyingType() == FlyingStyle::Horizontal) return false;
  const bool are_on_foot = Shooter().AsAvatar() && target.AsAvatar() && !IsInTheAir(target);
  const bool stays_level = !IsInTheAir(Shooter()) && (are_on_foot || BlocksRoad(target));
  return !stays_level && target.FarFromHere(Object().Position) > 1;
}

void Bullet::Turn(Vec2 direction) {
  const Vec2 own = CurFaceToLeft ? direction * -1 : direction;
  Object().Rotation = own.y == 0 ? 0 : std::atan2(own.y, own.x) / RadiansInDegree;
}

void Bullet::Step(float seconds) {
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!OwnerSkill || (battle ? battle->CurBattleStage() == BattleStage::Pause : !CurrentField())) return;
  if (m_pause_time > 0) {
    m_pause_time -= seconds;
    return;
  }
  if (m_from_shooter) PutAt(Vec2{Shooter().CurPos().x, Shooter().CurPos().y} + *m_from_shooter);
  m_cur_life_time += seconds;
  if (m_cur_step == BulletStep::Fly) {
    Fly(seconds);
  } else if (m_cur_step == BulletStep::Explode) {
    Linger(seconds);
  } else if (m_cur_life_time >= Row().Lifetime) {
    ExplodeBullet();
  }
}

void Bullet::Fly(float seconds) {
  if (CurTarget && CurTarget->CurHP() <= 0) CurTarget = nullptr;
  const bool is_down = m_drop_bullect && m_speed.y < 0 && Object().Position.y <= m_floor_y;
  if (is_down) {
    Land();
  } else if (IsMoving()) {
    Move(seconds);
  }

  if (Row().IsTimer) {
    if (HasLeftField() || IsLaidDown()) Land();
    return;
  }
  EndFlightWhenDue();
  if (m_cur_step != BulletStep::Destroy) CheckContact();
}

void Bullet::EndFlightWhenDue() {
  if (HasLeftField() || m_cur_fly_dist >= m_max_fly_dist) ExplodeBullet();
  const bool is_spent = !m_drop_bullect && Row().Lifetime > 0 && m_cur_life_time >= Row().Lifetime;
  if (is_spent && m_cur_step == BulletStep::Fly) RemoveBullet();
}

bool Bullet::HasLeftField() const { return m_cur_fly_dist >= WorldManager::Instance->MovementLength(); }
bool Bullet::IsMoving() const { return Row().BulletSpeed > 0 && m_max_fly_dist > 0; }

// A mine that is not thrown starts on the ground.
bool Bullet::IsLaidDown() const {
  const bool will_fall = m_gravity > 0 && IsMoving();
  return !will_fall && m_cur_fly_dist == 0 && m_cur_step == BulletStep::Fly;
}

// It comes from where its shooter is seen, and hits where its target is.
void Bullet::DrawTowardsTarget(float way) {
  const float way_left = m_target_dist - m_cur_fly_dist;
  if (CurTarget && way_left > 0) DrawOffset = Lerp(DrawOffset, CurTarget->DrawOffset, std::min(way / way_left, 1.0f));
}

void Bullet::Move(float seconds) {
  const Vec2 last = GetLocalPosition();
  DrawTowardsTarget(seconds * std::abs(m_speed.x));
  m_cur_fly_dist += seconds * std::abs(m_speed.x);
  if (m_bezier && m_cur_fly_dist <= m_target_dist) {
    PutAt(m_bezier->GetPointAtTime(m_cur_fly_dist / m_target_dist));
    if (GetLocalPosition() != last) m_speed = Normalised(GetLocalPosition() - last) * m_fly_speed;
  } else {
    if (!m_bezier) m_speed.y -= seconds * std::max(m_gravity, 0.0f);
    PutAt(last + m_speed * seconds);
  }
  if (m_gravity > 0) Turn(m_speed);
}

// A mine waits on the ground for its time.
void Bullet::Land() {
  if (!Row().IsTimer || Row().Lifetime <= 0) return ExplodeBullet();
  if (m_cur_step != BulletStep::Fly) return;
  m_cur_step = BulletStep::WaitExplode;
  m_cur_life_time = 0;
}

void Bullet::RemoveBullet() {
  if (m_cur_step == BulletStep::Destroy) return;
  if (m_cur_step == BulletStep::Explode) OwnerSkill->RemoveEffectExplosion(false);
  m_cur_step = BulletStep::Destroy;
  StopSound();
  if (const Ref<EffectBase> effect = std::exchange(m_cur_effect_obj, nullptr)) effect->RemoveEffect();
  OwnerSkill->OnBulletInstRemoved(*this);
  OnBulletRemoved(*OwnerSkill, *this);
  BulletManager::OnBulletRemoved(*this);
}
