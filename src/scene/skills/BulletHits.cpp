#include <algorithm>

#include "battle/BattleManager.h"
#include "battle/Raid.h"
#include "data/rows/SkillRows.h"
#include "model/buildings/BuildingInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "scene/skills/Bullet.h"
#include "scene/skills/FightSkill.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

int Bullet::RemainCount() const { return Row().AffectNums - static_cast<int>(m_hit_list.size()); }

UnitFilter Bullet::ReachableUnits(bool include_ghost) const {
  return {.AvatarTypes = OwnerSkill->AvatarTypes,
          .IncludeGhost = include_ghost,
          .OnGround = m_hits_ground,
          .OnAir = m_hits_air};
}

bool Bullet::Touches(const GameBehaviour& target) const {
  return BattleManager::TryCollideBody(GetLocalPosition(), GetLocalPosition(), target.MyRect(), CollideDistance);
}

bool Bullet::HasHit(const GameBehaviour& target) const {
  return std::ranges::find(m_hit_list, target.GameBehaviorID, &Hit::ID) != m_hit_list.end();
}

// Returns false if the projectile has hit this target before, may not hit it, or may hit no more targets at all.
bool Bullet::TryAddToHitTargets(GameBehaviour& target) {
  if (RemainCount() <= 0 || HasHit(target)) return false;
  const Avatar *shooter = OwnerSkill->OwnerAvatar, *unit = target.AsAvatar();
  if (shooter && unit && !BattleManager::IsTargetValid(*shooter, *unit)) return false;
  m_hit_list.push_back({target.GameBehaviorID, &target});
  return true;
}

// Hits what the projectile touches on its way. A projectile with a target flies through everything else.
void Bullet::CheckContact() {
  if (GameBehaviour* target = CurTarget.Get()) {
    if (Touches(*target) && TryAddToHitTargets(*target)) HitTargets({target});
  } else if (OwnerSkill->CollideTarget) {
    CheckCollideTargets();
  }
}

// Hits the enemies that the projectile touches, up to the number of targets that it may hit.
void Bullet::CheckCollideTargets() {
  Targets hits;
  GameBehaviour* target = CurTarget.Get();
  const bool is_enemy_building = target && target->IsBuilding() && target->Team != Team && target->CurHP() > 0;
  if (is_enemy_building && IsForBuildings()) HitIfTouched(*target, hits);
  if (RemainCount() > 0) HitTouchedUnits(hits);
  if (RemainCount() > 0) HitBuildingInTheWay(hits);
  if (!hits.empty()) HitTargets(hits);
}

void Bullet::HitIfTouched(GameBehaviour& target, Targets& hits) {
  if (Touches(target) && TryAddToHitTargets(target)) hits.push_back(&target);
}

// Hits the enemy units that the projectile touches now, up to the number of targets that it may still hit.
void Bullet::HitTouchedUnits(Targets& hits) {
  const Vec2 here = GetLocalPosition();
  // The search only finds hidden units (ghosts) if the shooter is a building or fights from a distance.
  const UnitFilter filter = ReachableUnits(/*include_ghost=*/Shooter().LongShot());
  // RemainCount() would be too few, because the search also finds units that the projectile has hit before.
  const int max_count = Row().AffectNums;
  for (Avatar* unit :
       CurrentField()->FindAvatarListByRange(here, here, CollideDistance, TargetTeam(), filter, max_count)) {
    HitIfTouched(*unit, hits);  // does nothing once the projectile may hit no more targets
  }
}

// Hits the nearest enemy building if the projectile touches it. A building beside the road is only hit by a hero's
// skill that can affect buildings.
void Bullet::HitBuildingInTheWay(Targets& hits) {
  Building* building = WorldManager::Instance->FindNearestBuilding(CurPos(), TargetTeam());
  const bool is_in_the_way = building && (building->IsBlockRoad || (IsForBuildings() && Shooter().IsHero()));
  if (is_in_the_way && building->FarFromHere(CurPos()) <= CollideDistance) HitIfTouched(*building, hits);
}

bool Bullet::IsForBuildings() const { return (OwnerSkill->AvatarTypes & AvatarType::Building) != 0; }

// Damages the targets. The projectile flies on after a short pause, unless it explodes, was stopped by a building or
// may hit no more targets.
void Bullet::HitTargets(const Targets& targets) {
  FightSkill& skill = *OwnerSkill;
  const bool is_stopped_by_building = skill.CollideTarget && std::ranges::any_of(targets, &GameBehaviour::IsBuilding);
  for (GameBehaviour* target : targets) {
    skill.DamageTarget(*target);
    skill.PlayEffectHit(*target);
    if (!skill.Explosion) skill.AttatchBuffs(*target, /*self=*/false);  // AffectArea gives the buffs of explosions
  }
  if (!skill.Explosion) m_pause_time = Row().BulletHitPauseTime;
  if (skill.Explosion || is_stopped_by_building || RemainCount() <= 0) ExplodeBullet();  // ends the flight
}

// --- the explosion ---

// Shows the explosion and affects the targets. Does nothing if the projectile has exploded before.
void Bullet::ExplodeBullet() {
  const bool can_explode = m_cur_step == BulletStep::Fly || m_cur_step == BulletStep::WaitExplode;
  if (!can_explode) return;
  m_cur_step = BulletStep::Explode;
  m_cur_life_time = 0;
  StopSound();
  if (OwnerSkill->Explosion) {
    // In close combat, the effect appears at the height of the fighter's feet and not of his weapon.
    const bool is_close_combat = OwnerSkill->OwnerAvatar && !Shooter().LongShot();  // false for buildings
    const float effect_y = is_close_combat ? Shooter().DrawnPos().y : DrawnPos().y;
    OwnerSkill->PlayEffectExplosion({DrawnPos().x, effect_y});
  }
  OwnerSkill->ShakeCamera();
  UpdateBulletExplosive();  // affects the targets
}

// The effect of an explosion, or of one tick of a lasting explosion: summons a unit, affects the targets, and kills the
// shooter if the skill costs his life.
void Bullet::UpdateBulletExplosive() {
  ++m_explose_count;
  const bool summons_unit = Row().ChildAvatarID > 0;
  if (summons_unit) SummonUnit();
  const bool affects_area = OwnerSkill->Explosion;
  if (affects_area) {
    AffectArea();
  } else {
    CheckCollideTargets();  // only affects what the projectile touches
  }
  if (!Row().Suicide) return;
  // Warriors with the flag NoBackToDie disappear as soon as they die, instead of falling down first. OwnerAvatar is the
  // shooter, or null if the shooter is a building.
  if (Avatar* shooter = OwnerSkill->OwnerAvatar) shooter->NoBackToDie = true;
  Shooter().ToDie(/*killer=*/nullptr);
}

// Creates the unit that the skill's row names. The unit has the grade of its summoner. If the skill has a cool-down,
// the unit lives no longer than that.
void Bullet::SummonUnit() const {
  if (!BattleManager::Instance) return;  // raids on the village do not support additional units
  const AvatarInst* record = BattleManager::Instance->BattleRecord(Row().ChildAvatarID, GradeOfSummoner());
  if (!record) return;
  Avatar* unit = AvatarManager::CreateAvatar(record->ID, {.Pooled = true,
                                                          .Team = Team,
                                                          .HasAI = true,
                                                          .IsTemp = record->MyData()->IsTemp,
                                                          .StartPos = {ChooseSummonX(), CurPos().y}});
  if (unit && OwnerSkill->CooldownTime > 0) unit->SetLifeTime(OwnerSkill->CooldownTime);
}

// The grade of the avatar or building that has used the skill, or 0 if it has no record.
int Bullet::GradeOfSummoner() const {
  const AvatarInst* avatar = OwnerSkill->OwnerAvatar ? OwnerSkill->OwnerAvatar->MyInst() : nullptr;
  if (avatar) return avatar->Grade;
  const Building* building = OwnerSkill->OwnerBuilding;
  return building && building->MyInst ? building->MyInst->Grade : 0;
}

// A summoned unit appears up to RandomRange in front of the projectile or, if RandomRange is below 0, anywhere on the
// battlefield.
float Bullet::ChooseSummonX() const {
  Random random(std::int64_t{GameBehaviorID} + m_explose_count);
  const WorldManager& world = *WorldManager::Instance;
  const int range = Row().RandomRange;
  if (range < 0) return static_cast<float>(random.Next(ToInt(world.MarginLeft()), ToInt(world.MarginRight())));
  return CurPos().x + Forward(Team) * static_cast<float>(random.Next(0, range));
}

// Gives the skill's buffs to targets. For an explosion, these are targets in its area. For a beam (LockTarget), they
// are all living targets that the beam has hit so far.
void Bullet::AffectArea() {
  FightSkill& skill = *OwnerSkill;
  const bool is_beam = Row().LockTarget;
  if (!is_beam) m_hit_list.clear();  // a lasting explosion can affect its targets again at each tick
  const Targets targets = is_beam ? LivingHitTargets() : PickTargets(FindTargetsInArea());
  for (GameBehaviour* target : targets) {
    const bool is_enemy = target->Team != Team;
    if (is_enemy && !is_beam) skill.PlayEffectHit(*target);  // HitTargets has shown the effect of a beam already
    skill.AttatchBuffs(*target, /*self=*/false);
  }
  skill.TryTickPlus();  // only beams become stronger
}

// Returns the friends and enemies in the area of the explosion that the skill can affect. For friends, the area is
// larger by the width of the projectile (CollideDistance).
Bullet::Targets Bullet::FindTargetsInArea() const {
  const FightSkill& skill = *OwnerSkill;
  const float range = Row().ExploseRange;
  const bool affects_friends = (skill.TargetTypes & TargetType::Friend) != 0;
  const bool affects_enemies = (skill.TargetTypes & TargetType::Enemy) != 0;
  Targets found;
  if (affects_friends) {
    if (range == 0) return {&Shooter()};  // without a range, the skill affects nobody but its caster
    const UnitFilter all_friends{.AvatarTypes = skill.AvatarTypes, .IncludeGhost = true, .OnAir = true};
    AddUnitsInArea(found, Team, all_friends, CollideDistance + range);
    const bool friendly_skill_hits_building = Team != DefendingTeam && !m_hits_air;
    if (friendly_skill_hits_building) AddEnemyBuildingInArea(found);
  }
  if (affects_enemies && range > 0) {
    AddUnitsInArea(found, TargetTeam(), ReachableUnits(/*include_ghost=*/true), range);
    AddEnemyBuildingInArea(found);
  }
  return found;
}

// Returns the middle of the area in which the skill finds its targets.
Vec3 Bullet::CentreOfArea() const {
  const bool stays_with_shooter = OwnerSkill->FlytDistanceMax <= 0 && !OwnerSkill->SelectTarget;
  return stays_with_shooter ? Shooter().CurPos() : CurPos();
}

void Bullet::AddUnitsInArea(Targets& found, int team, const UnitFilter& filter, float range) const {
  constexpr int AllUnits = 1000;
  // If the targets are sorted later, such as by their hit points, all of them are needed.
  const int max_count = Row().MySortType() == TargetSortType::None ? RemainCount() : AllUnits;
  const std::vector<Avatar*> units =
      CurrentField()->FindAvatarListByRange(CentreOfArea(), team, filter, {.Max = range}, max_count);
  found.insert(found.end(), units.begin(), units.end());
}

void Bullet::AddEnemyBuildingInArea(Targets& found) const {
  if (!OwnerSkill->OwnerAvatar || !IsForBuildings()) return;
  Building* building = WorldManager::Instance->FindNearestBuilding(CentreOfArea(), TargetTeam());
  if (building && building->FarFromHere(CentreOfArea()) <= Row().ExploseRange) found.push_back(building);
}

// Picks as many of the candidates as the projectile may still hit, in the order that the skill's row asks for.
Bullet::Targets Bullet::PickTargets(Targets candidates) {
  const bool affects_friends = (OwnerSkill->TargetTypes & TargetType::Friend) != 0;
  // A skill for friends can also affect the shooter himself, even if he is outside its area.
  if (affects_friends && OwnerSkill->OwnerAvatar) candidates.push_back(&Shooter());
  BattleManager::TrySortTargets(Row().MySortType(), candidates);
  Targets picked;
  for (GameBehaviour* each : candidates) {
    if (RemainCount() <= 0) break;
    if (HasHit(*each)) continue;                         // the shooter can be among the candidates twice
    m_hit_list.push_back({each->GameBehaviorID, each});  // which reduces RemainCount
    picked.push_back(each);
  }
  return picked;
}

Bullet::Targets Bullet::LivingHitTargets() const {
  Targets living;
  for (const Hit& each : m_hit_list) {
    if (each.Target && each.Target->CurHP() > 0) living.push_back(each.Target.Get());
  }
  return living;
}

// Called in each frame after the projectile has exploded. A lasting explosion takes effect again at each tick.
void Bullet::StepExplosion(float seconds) {
  constexpr float DefaultTickTime = 0.5f;
  const bool is_mine = Row().IsTimer;  // explodes only once
  if (is_mine || m_cur_life_time >= Row().Lifetime) return RemoveBullet();
  m_cur_tick_time += seconds;
  const float tick_time = Row().TickTime > 0 ? Row().TickTime : DefaultTickTime;
  if (m_cur_tick_time < tick_time) return;
  m_cur_tick_time = 0;
  // Unless the skill affects an area, it hits its earlier targets again. If none of them is left, it may hit new ones.
  const bool affects_area = OwnerSkill->Explosion;
  const Targets earlier_targets = affects_area ? Targets() : LivingHitTargets();
  if (earlier_targets.empty()) {
    UpdateBulletExplosive();  // may find new targets
  } else {
    HitTargets(earlier_targets);
  }
}
