#pragma once

#include <optional>
#include <vector>

#include "scene/GameBehaviour.h"
#include "scene/skills/Bezier.h"

struct SkillData;
struct UnitFilter;

// A projectile of a skill, such as an arrow or a bomb. Even a blow hits its targets with an invisible projectile.
class Bullet : public GameBehaviour {
 public:
  ENUM(BulletStep, None, Fly, Explode, WaitExplode, Destroy)

  static inline Event<FightSkill&, Bullet&> OnBulletCreated, OnBulletRemoved;

  // Valid until RemoveBullet. A skill removes all its projectiles before it is destroyed.
  FightSkill* OwnerSkill = nullptr;

  void Create(FightSkill& skill, Vec2 position, GameBehaviour* target);
  void RemoveBullet();  // without an explosion
  BulletStep CurStep() const { return m_cur_step; }
  Vec2 GetLocalPosition() const { return {Object().Position.x, Object().Position.y}; }
  Vec2 CurDirection() const { return m_cur_dir; }
  int RemainCount() const;  // how many more targets the projectile may hit

 private:
  using Targets = std::vector<GameBehaviour*>;
  struct Hit {
    int ID = 0;
    TargetRef Target;
  };

  void Created() override;
  void Step(float seconds) override;
  const SkillData& Row() const;
  GameBehaviour& Shooter() const;
  void SetLocalPosition(Vec2 place);

  // The flight (Bullet.cpp)
  void ChooseFlyingStyle(const GameBehaviour* target);
  Vec2 AimAt(const GameBehaviour& target) const;
  float FloorFor(const GameBehaviour* target) const;
  void LeadTarget(const GameBehaviour& target, Vec2& aim);
  void ChoosePath(const GameBehaviour* target);
  void ChooseDirection(const GameBehaviour* target, Vec2 aim);
  void FallOnto(Vec2 aim, float angle);
  Bezier CurveTo(Vec2 aim, float angle) const;
  bool ShouldAimAt(const GameBehaviour& target) const;
  void TurnTo(Vec2 direction);
  void Fly(float seconds);
  void CheckRangeAndLifetime();
  bool HasLeftField() const;
  bool IsMoving() const;
  bool IsLaidDown() const;
  void AdjustDrawOffset(float distance);
  void Move(float seconds);
  void Land();

  // Hits (BulletHits.cpp)
  UnitFilter ReachableUnits(bool include_ghost) const;
  bool Touches(const GameBehaviour& target) const;
  bool HasHit(const GameBehaviour& target) const;
  bool TryAddToHitTargets(GameBehaviour& target);
  void CheckContact();
  void CheckCollideTargets();
  void HitIfTouched(GameBehaviour& target, Targets& hits);
  void HitTouchedUnits(Targets& hits);
  void HitBuildingInTheWay(Targets& hits);
  bool IsForBuildings() const;  // whether the skill can affect buildings
  void HitTargets(const Targets& targets);
  void ExplodeBullet();
  void UpdateBulletExplosive();
  void SummonUnit() const;
  int GradeOfSummoner() const;
  float ChooseSummonX() const;
  void AffectArea();
  Targets FindTargetsInArea() const;
  Vec3 CentreOfArea() const;
  void AddUnitsInArea(Targets& found, int team, const UnitFilter& filter, float range) const;
  void AddEnemyBuildingInArea(Targets& found) const;
  Targets PickTargets(Targets candidates);
  Targets LivingHitTargets() const;
  void StepExplosion(float seconds);

  BulletStep m_cur_step;
  Vec2 m_cur_dir, m_speed;
  std::optional<Bezier> m_bezier;      // the path, if the projectile is thrown at an angle
  std::optional<Vec2> m_from_shooter;  // offset from the shooter, for a projectile that moves along with him
  float m_fly_speed = 0;               // the speed at which it was shot
  float m_target_dist = 0, m_cur_fly_dist = 0, m_max_fly_dist = 0;
  float m_gravity = 0, m_shoot_angle = 0, m_floor_y = 0;
  bool m_falls = false;
  bool m_hits_ground = true, m_hits_air = false;  // whether it can hit units on the ground, and in the air
  float m_cur_life_time = 0;  // seconds since the flight, the wait on the ground or the explosion began
  float m_cur_tick_time = 0;  // seconds since a lasting explosion last affected its targets
  float m_pause_time = 0;     // seconds that the projectile still rests after a hit
  int m_explose_count = 0;
  std::vector<Hit> m_hit_list;
  Ref<EffectBase> m_cur_effect_obj;

  float CollideDistance = 50;
  SoundClip AudioOnBullet;

  FIELDS(Bullet, CollideDistance, AudioOnBullet)
};
