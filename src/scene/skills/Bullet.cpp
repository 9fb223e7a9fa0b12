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

Vec2 PlaceOf(const GameBehaviour& unit) { return {unit.CurPos().x, unit.CurPos().y}; }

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

// Shoots the projectile from `position`, at `target` if that is not null. The object may come from the pool, so this
// resets what its last flight has left.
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
  m_from_shooter.reset();
  // If a skill has no range, its projectile moves with the shooter, unless it is aimed at a place (SelectTarget).
  const bool stays_with_shooter = skill.FlytDistanceMax == 0 && !skill.SelectTarget;
  if (stays_with_shooter) m_from_shooter = position - PlaceOf(Shooter());

  ChooseFlyingStyle(target);
  ChoosePath(target);
  m_speed = m_cur_dir * m_fly_speed;
  Object().Scale.x = CurFaceToLeft ? -1 : 1;
  TurnTo(m_cur_dir);

  m_cur_effect_obj = EffectManager::CreateEffect(skill.PrefabEffectBullet, &Object());
  if (AudioOnBullet) PlaySound(AudioOnBullet, /*loop=*/true);
  OnBulletCreated(skill, *this);
}

// Decides which units the projectile can hit, and whether it flies in a straight line.
void Bullet::ChooseFlyingStyle(const GameBehaviour* target) {
  const bool is_horizontal = Row().MyFlyingType() == FlyingStyle::Horizontal;
  const bool is_target_in_air = target && IsInTheAir(*target);
  // Only horizontal shots can hit enemy units both in the air and on the ground.
  m_hits_air = is_horizontal || is_target_in_air;
  m_hits_ground = is_horizontal || !is_target_in_air;
  const bool is_shot_upwards = is_target_in_air && !IsInTheAir(Shooter());
  const bool is_straight = is_horizontal || is_shot_upwards;
  m_gravity = is_straight ? 0 : Row().Gravity;
  m_shoot_angle = is_straight ? 0 : Row().ShootAngle;
  m_falls = m_shoot_angle < 0 || m_gravity > 0;
}

// Returns the point at which the projectile is aimed. For buildings in battle, this is the end farther from the enemy.
Vec2 Bullet::AimAt(const GameBehaviour& target) const {
  const float to_far_end = target.IsBuilding() ? -Forward(target.Team) * target.BodyRect.x / 2 : 0;
  const float height = Row().ThroughBlock ? 0 : target.BodyRect.y / 2;
  return {target.CurPos().x + to_far_end, target.CurPos().y + height};
}

// Returns the y coordinate at which a falling projectile reaches the ground.
float Bullet::FloorFor(const GameBehaviour* target) const {
  // A projectile from a unit on the ground lands at the height of that unit.
  if (Shooter().AsAvatar() && !IsInTheAir(Shooter())) return Shooter().CurPos().y;
  // A projectile that falls onto a building beside the road ends at the foot of that building.
  if (m_gravity > 0 && target && target->IsBuilding() && !BlocksRoad(*target)) return target->CurPos().y;
  return WorldManager::Instance->MaxAvatarY * 0.5f;  // the middle of the road on which units walk
}

// If the target walks, aims at the place where it will be, and adapts the speed to keep the same time of flight.
void Bullet::LeadTarget(const GameBehaviour& target, Vec2& aim) {
  constexpr float MinDistance = 100;
  const Avatar* walker = target.AsAvatar();
  if (!walker || !walker->CurActStateMachine.IsIn(WalkState)) return;
  const bool is_enemy_side_left = Team == DefendingTeam;
  const bool walks_away = walker->CurFaceToLeft == is_enemy_side_left;
  const float speed_away = walks_away ? walker->CurMoveSpeed : -walker->CurMoveSpeed;
  const float seconds_of_flight = m_target_dist / m_fly_speed;
  const float distance_walked = seconds_of_flight * speed_away;
  // A very short flight is aimed at the target's present place.
  if (m_target_dist + distance_walked <= MinDistance) return;
  m_fly_speed += speed_away;
  m_target_dist += distance_walked;
  aim.x += Forward(Team) * distance_walked;
}

// Computes the speed, the greatest distance and the direction of the flight.
void Bullet::ChoosePath(const GameBehaviour* target) {
  const Vec2 start = GetLocalPosition();
  Vec2 aim = target ? AimAt(*target) : start;
  m_target_dist = std::abs(aim.x - start.x);
  m_fly_speed = Row().BulletSpeed;
  const bool is_thrown = m_gravity > 0 && m_fly_speed > 0;
  if (target && is_thrown) LeadTarget(*target, aim);  // also changes m_target_dist and m_fly_speed

  m_max_fly_dist = OwnerSkill->FlytDistanceMax;
  const bool has_range = m_max_fly_dist > 0;  // without a range, the projectile does not fly
  const bool ends_at_target = target && !Row().ThroughBlock;
  if (has_range && ends_at_target) m_max_fly_dist = m_target_dist;
  m_floor_y = FloorFor(target);  // where a falling projectile reaches the ground
  ChooseDirection(target, aim);
}

// Sets the direction in which the flight begins. Projectiles with gravity then fall, usually onto their target. All
// others fly in a straight line, some of them directly at the target.
void Bullet::ChooseDirection(const GameBehaviour* target, Vec2 aim) {
  const float facing = CurFaceToLeft ? -1 : 1;
  const float angle = m_shoot_angle * RadiansInDegree;  // positive angles point down
  const bool starts_level = angle == 0;
  m_cur_dir = starts_level ? Vec2{facing, 0} : Vec2{facing * std::cos(angle), -std::sin(angle)};
  m_bezier.reset();  // FallOnto may set a new curve
  if (!target || m_fly_speed <= 0) return;
  if (m_gravity > 0) {
    if (m_target_dist > 0) FallOnto(aim, angle);
  } else if (starts_level && ShouldAimAt(*target)) {
    m_cur_dir = Normalised(aim - GetLocalPosition());
  }
}

// Lets a projectile with gravity fall towards its aim. If it is shot at an angle, it follows a curve.
void Bullet::FallOnto(Vec2 aim, float angle) {
  constexpr float LowestFall = 10;
  if (angle != 0) {
    m_bezier = CurveTo(aim, angle);
    return;
  }
  const float height = GetLocalPosition().y - m_floor_y;
  const bool is_near_ground = height <= LowestFall;
  if (is_near_ground) return;  // the projectile keeps its usual gravity, and may fall short of the target
  const float seconds_to_aim = m_target_dist / m_fly_speed;
  m_gravity = 2 * height / (seconds_to_aim * seconds_to_aim);  // so that it reaches the ground at the aim
}

// Returns a curve that rises from the projectile and then falls onto the aim.
Bezier Bullet::CurveTo(Vec2 aim, float angle) const {
  const Vec2 start = GetLocalPosition();
  const float half = m_target_dist / 2, height = -half * std::tan(angle);
  const float to_middle = CurFaceToLeft ? -half : half;
  return {start, {to_middle, std::max(height, aim.y)}, {-to_middle, std::max(height, start.y)}, aim};
}

// Whether a shot without gravity flies directly at its target. Otherwise, it stays level.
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

// Called in each frame: the projectile flies, or its explosion continues. A mine that is waiting on the ground explodes
// at the end of its lifetime.
void Bullet::Step(float seconds) {
  const BattleManager* battle = BattleManager::Instance.Get();
  // Without a BattleManager, this is the village. There, CurrentField returns null unless raiders attack the village.
  const bool is_fight_running = battle ? battle->CurBattleStage() != BattleStage::Pause : CurrentField() != nullptr;
  if (!OwnerSkill || !is_fight_running) return;
  if (m_pause_time > 0) {  // the projectile has just hit something
    m_pause_time -= seconds;
    return;
  }
  const bool moves_with_shooter = m_from_shooter.has_value();
  if (moves_with_shooter) SetLocalPosition(PlaceOf(Shooter()) + *m_from_shooter);
  m_cur_life_time += seconds;
  if (m_cur_step == BulletStep::Fly) {
    Fly(seconds);
  } else if (m_cur_step == BulletStep::Explode) {
    StepExplosion(seconds);
  } else if (m_cur_life_time >= Row().Lifetime) {  // a mine on the ground explodes at the end of its lifetime
    ExplodeBullet();
  }
}

// Called in each frame of the flight. A thrown mine hits nothing until it explodes.
void Bullet::Fly(float seconds) {
  if (CurTarget && CurTarget->CurHP() <= 0) CurTarget = nullptr;
  const bool has_reached_ground = m_falls && m_speed.y < 0 && Object().Position.y <= m_floor_y;
  if (has_reached_ground) {
    Land();
  } else if (IsMoving()) {
    Move(seconds);
  }

  const bool is_mine = Row().IsTimer;
  if (is_mine) {
    if (HasLeftField() || IsLaidDown()) Land();  // the mine begins to wait for its explosion
    return;
  }
  CheckRangeAndLifetime();
  if (m_cur_step != BulletStep::Destroy) CheckContact();
}

// The projectile explodes when it has flown its full distance or the battlefield's length. If it does not fall, it
// disappears after its lifetime.
void Bullet::CheckRangeAndLifetime() {
  if (HasLeftField() || m_cur_fly_dist >= m_max_fly_dist) ExplodeBullet();
  const bool is_spent = !m_falls && Row().Lifetime > 0 && m_cur_life_time >= Row().Lifetime;
  if (is_spent && m_cur_step == BulletStep::Fly) RemoveBullet();
}

// Whether the projectile has flown farther than the battlefield is long.
bool Bullet::HasLeftField() const { return m_cur_fly_dist >= WorldManager::Instance->MovementLength(); }
bool Bullet::IsMoving() const { return Row().BulletSpeed > 0 && m_max_fly_dist > 0; }

// Only called for mines. Returns whether this mine was laid on the ground instead of thrown.
bool Bullet::IsLaidDown() const {
  const bool will_fall = m_gravity > 0 && IsMoving();
  return !will_fall && m_cur_fly_dist == 0 && m_cur_step == BulletStep::Fly;
}

// DrawOffset is the distance between an object's position and its drawn picture. During the flight, the projectile's
// DrawOffset changes from the shooter's to the target's.
void Bullet::AdjustDrawOffset(float distance) {
  const float distance_left = m_target_dist - m_cur_fly_dist;
  if (!CurTarget || distance_left <= 0) return;
  DrawOffset = Lerp(DrawOffset, CurTarget->DrawOffset, std::min(distance / distance_left, 1.0f));
}

// Moves the projectile along its curve, and straight on behind the end of the curve. Without a curve, only gravity
// changes its direction.
void Bullet::Move(float seconds) {
  const Vec2 last_place = GetLocalPosition();
  const float distance = seconds * std::abs(m_speed.x);  // distances are measured along the ground
  AdjustDrawOffset(distance);                            // only changes where the projectile is drawn
  m_cur_fly_dist += distance;
  const bool is_on_curve = m_bezier && m_cur_fly_dist <= m_target_dist;
  if (is_on_curve) {
    SetLocalPosition(m_bezier->GetPointAtTime(m_cur_fly_dist / m_target_dist));
    const bool has_moved = GetLocalPosition() != last_place;
    if (has_moved) m_speed = Normalised(GetLocalPosition() - last_place) * m_fly_speed;
  } else {
    if (!m_bezier) m_speed.y -= seconds * std::max(m_gravity, 0.0f);
    SetLocalPosition(last_place + m_speed * seconds);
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

// Ends the projectile, and returns its object to the pool.
void Bullet::RemoveBullet() {
  if (m_cur_step == BulletStep::Destroy) return;
  if (m_cur_step == BulletStep::Explode) OwnerSkill->RemoveEffectExplosion(/*force=*/false);
  m_cur_step = BulletStep::Destroy;
  StopSound();
  if (m_cur_effect_obj) m_cur_effect_obj->RemoveEffect();
  m_cur_effect_obj = nullptr;
  OwnerSkill->OnBulletInstRemoved(*this);  // the skill forgets the projectile
  OnBulletRemoved(*OwnerSkill, *this);     // raises the event
  BulletManager::OnBulletRemoved(*this);   // returns it to the pool
}
