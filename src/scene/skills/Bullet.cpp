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

Vec2 Normalised(Vec2 vector) {
  const float length = vector.Length();
  return length > 0 ? vector * (1 / length) : Vec2{};
}

bool IsInTheAir(const GameBehaviour& unit) { return unit.AsAvatar() && unit.AsAvatar()->IsFlying(); }

bool BlocksRoad(const GameBehaviour& target) {
  return target.IsBuilding() && static_cast<const Building&>(target).IsBlockRoad;
}

}  // namespace

void Bullet::Created() {
  GameBehaviour::Created();
  m_update_inteval = 0;
}

const SkillData& Bullet::Row() const { return *OwnerSkill->MyData; }
GameBehaviour& Bullet::Shooter() const { return *OwnerSkill->Owner; }
void Bullet::SetLocalPosition(Vec2 place) { Object().Position = {place.x, place.y, FightSkill::InFront}; }

// Shoots the projectile from `position`, at `target` if that is not null. Projectiles are reused, so this sets all
// values.
void Bullet::Create(FightSkill& skill, Vec2 position, GameBehaviour* target) {
  OwnerSkill = &skill;
  Team = Shooter().Team;
  CurTarget = target;
  CurFaceToLeft = Shooter().CurFaceToLeft;
  m_cur_step = BulletStep::Fly;
  m_cur_fly_dist = m_cur_life_time = m_cur_tick_time = m_pause_time = 0;
  m_explose_count = 0;
  m_hit_list.clear();
  SetLocalPosition(position);
  DrawOffset = Shooter().DrawOffset;
  // The reach of a blow does not fly. It stays in front of the shooter.
  const bool moves_with_shooter = skill.FlytDistanceMax == 0 && !skill.SelectTarget;
  m_from_shooter.reset();
  if (moves_with_shooter) m_from_shooter = position - Vec2{Shooter().CurPos().x, Shooter().CurPos().y};

  ChooseFlyingStyle(target);
  ChoosePath(target);
  m_speed = m_cur_dir * m_fly_speed;
  Object().Scale.x = CurFaceToLeft ? -1 : 1;
  TurnTo(m_cur_dir);

  m_cur_effect_obj = EffectManager::CreateEffect(skill.PrefabEffectBullet, &Object());
  if (AudioOnBullet) PlaySound(AudioOnBullet, /*loop=*/true);
  OnBulletCreated(skill, *this);
}

// Level shots hit units on the ground and in the air. All others hit either the one or the other, depending on the
// target. A shot from the ground at a flying unit is straight, whatever the skill's row says.
void Bullet::ChooseFlyingStyle(const GameBehaviour* target) {
  const bool is_level = Row().MyFlyingType() == FlyingStyle::Horizontal;
  const bool aims_up = target && IsInTheAir(*target);
  m_on_air = is_level || aims_up;
  m_on_ground = is_level || !aims_up;
  const bool is_straight = is_level || (aims_up && !IsInTheAir(Shooter()));
  m_gravity = is_straight ? 0 : Row().Gravity;
  m_shoot_angle = is_straight ? 0 : Row().ShootAngle;
  m_drop_bullect = m_shoot_angle < 0 || m_gravity > 0;
}

// The point at which the projectile is aimed: the middle of a unit, or the far end of a building at half its height.
// Projectiles that fly through their targets (ThroughBlock) are aimed at the ground there.
Vec2 Bullet::AimAt(const GameBehaviour& target) const {
  const float to_far_end = target.IsBuilding() ? -Forward(target.Team) * target.BodyRect.x / 2 : 0;
  const float height = Row().ThroughBlock ? 0 : target.BodyRect.y / 2;
  return {target.CurPos().x + to_far_end, target.CurPos().y + height};
}

// The height at which a falling projectile reaches the ground: at the feet of a shooter on foot, at the foot of a
// building beside the road, or else in the middle of the lanes.
float Bullet::FloorFor(const GameBehaviour* target) const {
  if (Shooter().AsAvatar() && !IsInTheAir(Shooter())) return Shooter().CurPos().y;
  if (m_gravity > 0 && target && target->IsBuilding() && !BlocksRoad(*target)) return target->CurPos().y;
  return WorldManager::Instance->MaxAvatarY * 0.5f;
}

// Moves the aim to where a walking target will be, and changes the speed so that projectile and target arrive together.
void Bullet::LeadTarget(const GameBehaviour& target, Vec2& aim) {
  constexpr float MinDistance = 100;
  const Avatar* walker = target.AsAvatar();
  if (!walker || !walker->CurActStateMachine.IsIn(WalkState)) return;
  const bool walks_away = walker->CurFaceToLeft == (Team == DefendingTeam);
  const float away = walks_away ? 1 : -1;
  const float lead = m_target_dist / m_fly_speed * away * walker->CurMoveSpeed;
  if (m_target_dist + lead <= MinDistance) return;  // the target will be so close that no lead is needed
  m_fly_speed += away * walker->CurMoveSpeed;
  m_target_dist += lead;
  aim.x += Forward(Team) * lead;
}

// Computes distance, speed, direction and, if needed, the curve of the flight.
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

// Chooses the starting direction, and how the projectile reaches its aim: on a curve, by falling, or in a straight
// line.
void Bullet::ChooseDirection(const GameBehaviour* target, Vec2 aim) {
  const float facing = CurFaceToLeft ? -1 : 1;
  const float angle = m_shoot_angle * RadiansInDegree;  // positive angles point down
  m_cur_dir = angle == 0 ? Vec2{facing, 0} : Vec2{facing * std::cos(angle), -std::sin(angle)};
  m_bezier.reset();
  if (!target || m_fly_speed <= 0) return;
  if (m_gravity > 0) {
    if (m_target_dist > 0) FallOnto(aim, angle);
  } else if (angle == 0 && ShouldAimAt(*target)) {
    m_cur_dir = Normalised(aim - GetLocalPosition());
  }
}

// A projectile that is shot at an angle follows a curve to its aim. One that is shot level gets just enough gravity to
// reach the ground at its aim.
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

// Rotates the picture, which is mirrored for a projectile that flies to the left.
void Bullet::TurnTo(Vec2 direction) {
  const Vec2 in_picture = CurFaceToLeft ? direction * -1 : direction;
  Object().Rotation = in_picture.y == 0 ? 0 : std::atan2(in_picture.y, in_picture.x) / RadiansInDegree;
}

// Called in each frame: the projectile flies, or its explosion continues. A mine that lies on the ground explodes at
// the end of its lifetime.
void Bullet::Step(float seconds) {
  const BattleManager* battle = BattleManager::Instance.Get();
  const bool is_fight_running = battle ? battle->CurBattleStage() != BattleStage::Pause : CurrentField() != nullptr;
  if (!OwnerSkill || !is_fight_running) return;
  if (m_pause_time > 0) {
    m_pause_time -= seconds;
    return;
  }
  if (m_from_shooter) SetLocalPosition(Vec2{Shooter().CurPos().x, Shooter().CurPos().y} + *m_from_shooter);
  m_cur_life_time += seconds;
  if (m_cur_step == BulletStep::Fly) {
    Fly(seconds);
  } else if (m_cur_step == BulletStep::Explode) {
    StepExplosion(seconds);
  } else if (m_cur_life_time >= Row().Lifetime) {
    ExplodeBullet();
  }
}

// One step of the flight. Mines only wait until they are on the ground; all other projectiles can hit something on
// their way.
void Bullet::Fly(float seconds) {
  if (CurTarget && CurTarget->CurHP() <= 0) CurTarget = nullptr;
  const bool has_reached_ground = m_drop_bullect && m_speed.y < 0 && Object().Position.y <= m_floor_y;
  if (has_reached_ground) {
    Land();
  } else if (IsMoving()) {
    Move(seconds);
  }

  const bool is_mine = Row().IsTimer;
  if (is_mine) {
    if (HasLeftField() || IsLaidDown()) Land();
    return;
  }
  EndFlightWhenDue();
  if (m_cur_step != BulletStep::Destroy) CheckContact();
}

// Explodes at the end of the range. A projectile that does not fall disappears when its lifetime is over.
void Bullet::EndFlightWhenDue() {
  if (HasLeftField() || m_cur_fly_dist >= m_max_fly_dist) ExplodeBullet();
  const bool is_spent = !m_drop_bullect && Row().Lifetime > 0 && m_cur_life_time >= Row().Lifetime;
  if (is_spent && m_cur_step == BulletStep::Fly) RemoveBullet();
}

// Whether the projectile has flown farther than the strip is long.
bool Bullet::HasLeftField() const { return m_cur_fly_dist >= WorldManager::Instance->MovementLength(); }
bool Bullet::IsMoving() const { return Row().BulletSpeed > 0 && m_max_fly_dist > 0; }

// Whether a mine is on the ground from the start, because it is not thrown.
bool Bullet::IsLaidDown() const {
  const bool will_fall = m_gravity > 0 && IsMoving();
  return !will_fall && m_cur_fly_dist == 0 && m_cur_step == BulletStep::Fly;
}

// In a crowd, shooter and target may be drawn beside their positions. The offset of the projectile changes from the one
// to the other during the flight.
void Bullet::AdjustDrawOffset(float distance) {
  const float distance_left = m_target_dist - m_cur_fly_dist;
  if (!CurTarget || distance_left <= 0) return;
  DrawOffset = Lerp(DrawOffset, CurTarget->DrawOffset, std::min(distance / distance_left, 1.0f));
}

// Moves the projectile along its curve, or in its direction and down by gravity.
void Bullet::Move(float seconds) {
  const Vec2 last = GetLocalPosition();
  AdjustDrawOffset(seconds * std::abs(m_speed.x));
  m_cur_fly_dist += seconds * std::abs(m_speed.x);
  if (m_bezier && m_cur_fly_dist <= m_target_dist) {
    SetLocalPosition(m_bezier->GetPointAtTime(m_cur_fly_dist / m_target_dist));
    if (GetLocalPosition() != last) m_speed = Normalised(GetLocalPosition() - last) * m_fly_speed;
  } else {
    if (!m_bezier) m_speed.y -= seconds * std::max(m_gravity, 0.0f);
    SetLocalPosition(last + m_speed * seconds);
  }
  if (m_gravity > 0) TurnTo(m_speed);
}

// Explodes on the ground. A mine first waits there until its time has come.
void Bullet::Land() {
  const bool is_mine = Row().IsTimer && Row().Lifetime > 0;
  if (!is_mine) return ExplodeBullet();
  if (m_cur_step != BulletStep::Fly) return;
  m_cur_step = BulletStep::WaitExplode;
  m_cur_life_time = 0;
}

// Ends the projectile and its effects, and returns the object to its pool.
void Bullet::RemoveBullet() {
  if (m_cur_step == BulletStep::Destroy) return;
  if (m_cur_step == BulletStep::Explode) OwnerSkill->RemoveEffectExplosion(/*force=*/false);
  m_cur_step = BulletStep::Destroy;
  StopSound();
  if (const Ref<EffectBase> effect = std::exchange(m_cur_effect_obj, nullptr)) effect->RemoveEffect();
  OwnerSkill->OnBulletInstRemoved(*this);
  OnBulletRemoved(*OwnerSkill, *this);
  BulletManager::OnBulletRemoved(*this);
}
