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
          .OnGround = m_on_ground,
          .OnAir = m_on_air};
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

// Hits what the projectile touches, up to the number of targets that it may hit: its own target if that is a building,
// then units, and then a building that blocks the road. Heroes also hit buildings beside the road.
void Bullet::CheckCollideTargets() {
  Targets hits;
  const auto try_to_hit = [&](GameBehaviour& target) {
    if (Touches(target) && TryAddToHitTargets(target)) hits.push_back(&target);
  };
  const bool hits_buildings = (OwnerSkill->AvatarTypes & AvatarType::Building) != 0;
  GameBehaviour* target = CurTarget.Get();
  if (hits_buildings && target && target->IsBuilding() && target->Team != Team && target->CurHP() > 0) {
    try_to_hit(*target);
  }
  if (RemainCount() > 0) {
    const Vec2 here = GetLocalPosition();
    const UnitFilter filter = ReachableUnits(Shooter().LongShot());
    // Not RemainCount: the search also finds units that were hit before, which must not crowd out new ones.
    const int max_count = Row().AffectNums;
    for (Avatar* unit :
         CurrentField()->FindAvatarListByRange(here, here, CollideDistance, TargetTeam(), filter, max_count)) {
      try_to_hit(*unit);
    }
  }
  if (RemainCount() > 0) {
    Building* building = WorldManager::Instance->FindNearestBuilding(CurPos(), TargetTeam());
    const bool is_in_the_way = building && (building->IsBlockRoad || (hits_buildings && Shooter().IsHero()));
    if (is_in_the_way && building->FarFromHere(CurPos()) <= CollideDistance) try_to_hit(*building);
  }
  if (!hits.empty()) HitTargets(hits);
}

// Damages the targets. The projectile flies on after a short pause, unless it explodes, was stopped by a building or
// may hit no more targets.
void Bullet::HitTargets(const Targets& targets) {
  FightSkill& skill = *OwnerSkill;
  const bool is_stopped = skill.CollideTarget && std::ranges::any_of(targets, &GameBehaviour::IsBuilding);
  for (GameBehaviour* target : targets) {
    skill.DamageTarget(*target);
    skill.PlayEffectHit(*target);
    if (!skill.Explosion) skill.AttatchBuffs(*target, /*self=*/false);
  }
  if (!skill.Explosion) m_pause_time = Row().BulletHitPauseTime;
  if (skill.Explosion || is_stopped || RemainCount() <= 0) ExplodeBullet();
}

// --- the explosion ---

// Shows the explosion and affects the targets. Does nothing if the projectile has exploded before.
void Bullet::ExplodeBullet() {
  if (m_cur_step != BulletStep::Fly && m_cur_step != BulletStep::WaitExplode) return;
  m_cur_step = BulletStep::Explode;
  m_cur_life_time = 0;
  StopSound();
  if (OwnerSkill->Explosion) {
    const bool is_close_combat = OwnerSkill->OwnerAvatar && !Shooter().LongShot();
    const float effect_y = is_close_combat ? Shooter().DrawnPos().y : DrawnPos().y;
    OwnerSkill->PlayEffectExplosion({DrawnPos().x, effect_y});
  }
  OwnerSkill->ShakeCamera();
  UpdateBulletExplosive();
}

// What an explosion does, once or at each of its ticks: summons a unit, affects the targets, and kills the shooter if
// the skill costs his life.
void Bullet::UpdateBulletExplosive() {
  ++m_explose_count;
  if (Row().ChildAvatarID > 0) SummonUnit();
  if (OwnerSkill->Explosion) {
    AffectArea();
  } else {
    CheckCollideTargets();
  }
  if (!Row().Suicide) return;
  if (Avatar* shooter = OwnerSkill->OwnerAvatar) shooter->NoBackToDie = true;
  Shooter().ToDie(nullptr);
}

// Creates the unit that the skill's row names. It has the grade of the summoner, and lives for as many seconds as the
// skill's cool-down takes.
void Bullet::SummonUnit() const {
  if (!BattleManager::Instance) return;  // raids on the village do not support additional units
  const AvatarInst* summoner = OwnerSkill->OwnerAvatar ? OwnerSkill->OwnerAvatar->MyInst() : nullptr;
  const BuildingInst* building =
      OwnerSkill->OwnerBuilding ? OwnerSkill->OwnerBuilding->MyInst : RecordPtr<BuildingInst>();
  int grade = 0;
  if (summoner) {
    grade = summoner->Grade;
  } else if (building) {
    grade = building->Grade;
  }
  const AvatarInst* record = BattleManager::Instance->BattleRecord(Row().ChildAvatarID, grade);
  if (!record) return;

  Random random(std::int64_t{GameBehaviorID} + m_explose_count);
  const WorldManager& world = *WorldManager::Instance;
  const bool is_anywhere = Row().RandomRange < 0;
  const float x = is_anywhere ? static_cast<float>(random.Next(ToInt(world.MarginLeft()), ToInt(world.MarginRight())))
                              : CurPos().x + Forward(Team) * static_cast<float>(random.Next(0, Row().RandomRange));
  Avatar* unit = AvatarManager::CreateAvatar(
      record->ID,
      {.Pooled = true, .Team = Team, .HasAI = true, .IsTemp = record->MyData()->IsTemp, .StartPos = {x, CurPos().y}});
  if (unit && OwnerSkill->CooldownTime > 0) unit->SetLifeTime(OwnerSkill->CooldownTime);
}

// Gives the skill's buffs to targets in the area of the explosion. The damage comes from these buffs. A beam
// (LockTarget) looks for no new targets, but affects those that it has hit before.
void Bullet::AffectArea() {
  FightSkill& skill = *OwnerSkill;
  const bool is_locked = Row().LockTarget;
  if (!is_locked) m_hit_list.clear();
  const Targets targets = is_locked ? LivingHitTargets() : TryCanHitTargets(FindTargetsInArea());
  for (GameBehaviour* target : targets) {
    if (!is_locked && target->Team != Team) skill.PlayEffectHit(*target);
    skill.AttatchBuffs(*target, /*self=*/false);
  }
  skill.TryTickPlus();  // a beam becomes stronger with each tick
}

// Looks for friends and enemies, as the skill's row asks, around the explosion or around the shooter.
Bullet::Targets Bullet::FindTargetsInArea() const {
  constexpr int AllUnits = 1000;
  const FightSkill& skill = *OwnerSkill;
  const float range = Row().ExploseRange;
  const Vec3 centre = skill.FlytDistanceMax > 0 || skill.SelectTarget ? CurPos() : Shooter().CurPos();
  Targets found;
  const auto add_units = [&](int team, const UnitFilter& filter, float reach) {
    // If the targets are sorted later, such as by their hit points, all of them are needed.
    const int max_count = Row().MySortType() == TargetSortType::None ? RemainCount() : AllUnits;
    const std::vector<Avatar*> units =
        CurrentField()->FindAvatarListByRange(centre, team, filter, {.Max = reach}, max_count);
    found.insert(found.end(), units.begin(), units.end());
  };
  const auto add_enemy_building = [&] {
    if (!skill.OwnerAvatar || (skill.AvatarTypes & AvatarType::Building) == 0) return;
    Building* building = WorldManager::Instance->FindNearestBuilding(centre, TargetTeam());
    if (building && building->FarFromHere(centre) <= range) found.push_back(building);
  };

  if ((skill.TargetTypes & TargetType::Friend) != 0) {
    if (range == 0) return {&Shooter()};  // a skill without a range only helps its caster
    const UnitFilter all_friends{.AvatarTypes = skill.AvatarTypes, .IncludeGhost = true, .OnAir = true};
    add_units(Team, all_friends, CollideDistance + range);
    // These skills may have buffs for enemies, too, which then also affect a building.
    if (Team != DefendingTeam && !m_on_air) add_enemy_building();
  }
  if ((skill.TargetTypes & TargetType::Enemy) != 0 && range > 0) {
    add_units(TargetTeam(), ReachableUnits(/*include_ghost=*/true), range);
    add_enemy_building();
  }
  return found;
}

// Picks as many of the candidates as the projectile may still hit, in the order that the skill's row asks for. For a
// skill that affects friends, the caster is a candidate, too.
Bullet::Targets Bullet::TryCanHitTargets(Targets candidates) {
  if (OwnerSkill->OwnerAvatar && (OwnerSkill->TargetTypes & TargetType::Friend) != 0) candidates.push_back(&Shooter());
  BattleManager::TrySortTargets(Row().MySortType(), candidates);
  Targets taken;
  for (GameBehaviour* each : candidates) {
    if (RemainCount() <= 0) break;
    if (HasHit(*each)) continue;
    m_hit_list.push_back({each->GameBehaviorID, each});
    taken.push_back(each);
  }
  return taken;
}

Bullet::Targets Bullet::LivingHitTargets() const {
  Targets living;
  for (const Hit& each : m_hit_list) {
    if (each.Target && each.Target->CurHP() > 0) living.push_back(each.Target.Get());
  }
  return living;
}

// An explosion with a lifetime takes effect again at each tick. If the skill affects no area, it goes on hurting the
// targets that it has hit before, as long as any of them is alive. A mine explodes only once.
void Bullet::StepExplosion(float seconds) {
  constexpr float DefaultTickTime = 0.5f;
  if (Row().IsTimer || m_cur_life_time >= Row().Lifetime) return RemoveBullet();
  m_cur_tick_time += seconds;
  if (m_cur_tick_time < (Row().TickTime > 0 ? Row().TickTime : DefaultTickTime)) return;
  m_cur_tick_time = 0;
  const Targets living = OwnerSkill->Explosion ? Targets() : LivingHitTargets();
  if (living.empty()) {
    UpdateBulletExplosive();
  } else {
    HitTargets(living);
  }
}
