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

UnitFilter Bullet::Reachable(bool include_ghost) const {
  return {OwnerSkill->AvatarTypes, include_ghost, m_on_ground, m_on_air};
}

bool Bullet::Touches(const GameBehaviour& target) const {
  return BattleManager::TryCollideBody(GetLocalPosition(), GetLocalPosition(), target.MyRect(), CollideDistance);
}

bool Bullet::HasHit(const GameBehaviour& target) const {
  return std::ranges::find(m_hit_list, target.GameBehaviorID, &Hit::ID) != m_hit_list.end();
}

bool Bullet::TryAddToHitTargets(GameBehaviour& target) {
  if (RemainCount() <= 0 || HasHit(target)) return false;
  const Avatar *shooter = OwnerSkill->OwnerAvatar, *unit = target.AsAvatar();
  if (shooter && unit && !BattleManager::IsTargetValid(*shooter, *unit)) return false;
  m_hit_list.push_back({target.GameBehaviorID, &target});
  return true;
}

// One that has a target passes all others.
void Bullet::CheckContact() {
  if (GameBehaviour* target = CurTarget.Get()) {
    if (Touches(*target) && TryAddToHitTargets(*target)) HitTargets({target});
  } else if (OwnerSkill->CollideTarget) {
    CheckCollideTargets();
  }
}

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
    const int most = Row().AffectNums;  // some of them it may have hit already
    for (Avatar* unit : CurrentField()->FindAvatarListByRange(here, here, CollideDistance, TargetTeam(),
                                                              Reachable(Shooter().LongShot()), most)) {
      try_to_hit(*unit);
    }
  }
  Building* building =
      RemainCount() > 0 ? WorldManager::Instance->FindNearestBuilding(CurPos(), TargetTeam()) : nullptr;
  if (building && (building->IsBlockRoad || (hits_buildings && Shooter().IsHero())) &&
      building->FarFromHere(CurPos()) <= CollideDistance) {
    try_to_hit(*building);
  }
  if (!hits.empty()) HitTargets(hits);
}

void Bullet::HitTargets(const Targets& targets) {
  FightSkill& skill = *OwnerSkill;
  const bool is_stopped = skill.CollideTarget && std::ranges::any_of(targets, &GameBehaviour::IsBuilding);
  for (GameBehaviour* target : targets) {
    skill.DamageTarget(*target);
    skill.PlayEffectHit(*target);
    if (!skill.Explosion) skill.AttatchBuffs(*target, false);
  }
  if (!skill.Explosion) m_pause_time = Row().BulletHitPauseTime;
  if (skill.Explosion || is_stopped || RemainCount() <= 0) ExplodeBullet();
}

// --- the explosion ---

void Bullet::ExplodeBullet() {
  if (m_cur_step != BulletStep::Fly && m_cur_step != BulletStep::WaitExplode) return;
  m_cur_step = BulletStep::Explode;
  m_cur_life_time = 0;
  StopSound();
  if (OwnerSkill->Explosion) {
    const bool is_blow = OwnerSkill->OwnerAvatar && !Shooter().LongShot();
    OwnerSkill->PlayEffectExplosion({DrawnPos().x, is_blow ? Shooter().DrawnPos().y : DrawnPos().y});
  }
  OwnerSkill->ShakeCamera();
  UpdateBulletExplosive();
}

void Bullet::UpdateBulletExplosive() {
  ++m_explose_count;
  if (Row().ChildAvatarID > 0) Summon();
  if (OwnerSkill->Explosion) {
    WorkOnArea();
  } else {
    CheckCollideTargets();
  }
  if (!Row().Suicide) return;
  if (Avatar* shooter = OwnerSkill->OwnerAvatar) shooter->NoBackToDie = true;
  Shooter().ToDie(nullptr);
}

void Bullet::Summon() const {
  if (!BattleManager::Instance) return;  // a raid on the village has no list for more units
  const AvatarInst* summoner = OwnerSkill->OwnerAvatar ? OwnerSkill->OwnerAvatar->MyInst() : nullptr;
  const BuildingInst* building =
      OwnerSkill->OwnerBuilding ? OwnerSkill->OwnerBuilding->MyInst : RecordPtr<BuildingInst>();
  const int grade = summoner ? summoner->Grade : building ? building->Grade : 0;
  const AvatarInst* record = BattleManager::Instance->BattleRecord(Row().ChildAvatarID, grade);
  if (!record) return;

  Random random(std::int64_t{GameBehaviorID} + m_explose_count);
  const WorldManager& world = *WorldManager::Instance;
  const float x = Row().RandomRange < 0
                      ? static_cast<float>(random.Next(ToInt(world.MarginLeft()), ToInt(world.MarginRight())))
                      : CurPos().x + Forward(Team) * static_cast<float>(random.Next(0, Row().RandomRange));
  Avatar* unit = AvatarManager::CreateAvatar(
      record->ID,
      {.Pooled = true, .Team = Team, .HasAI = true, .IsTemp = record->MyData()->IsTemp, .StartPos = {x, CurPos().y}});
  if (unit && OwnerSkill->CooldownTime > 0) unit->SetLifeTime(OwnerSkill->CooldownTime);
}

// An area takes no damage from the projectile itself, only from its buffs.
void Bullet::WorkOnArea() {
  FightSkill& skill = *OwnerSkill;
  const bool is_locked = Row().LockTarget;
  if (!is_locked) m_hit_list.clear();
  for (GameBehaviour* target : is_locked ? LivingHitTargets() : TryCanHitTargets(FindInArea())) {
    if (!is_locked && target->Team != Team) skill.PlayEffectHit(*target);
    skill.AttatchBuffs(*target, false);
  }
  skill.TryTickPlus();
}

Bullet::Targets Bullet::FindInArea() const {
  const FightSkill& skill = *OwnerSkill;
  const float range = Row().ExploseRange;
  const Vec3 centre = skill.FlytDistanceMax > 0 || skill.SelectTarget ? CurPos() : Shooter().CurPos();
  Targets found;
  const auto add_units = [&](int team, const UnitFilter& filter, float reach) {
    const int most = Row().MySortType() == TargetSortType::None ? RemainCount() : 1000;
    const std::vector<Avatar*> units =
        CurrentField()->FindAvatarListByRange(centre, team, filter, {.Max = reach}, most);
    found.insert(found.end(), units.begin(), units.end());
  };
  const auto add_building = [&] {
    if (!skill.OwnerAvatar || (skill.AvatarTypes & AvatarType::Building) == 0) return;
    Building* building = WorldManager::Instance->FindNearestBuilding(centre, TargetTeam());
    if (building && building->FarFromHere(centre) <= range) found.push_back(building);
  };

  if ((skill.TargetTypes & TargetType::Friend) != 0) {
    if (range == 0) return {&Shooter()};
    add_units(Team, {skill.AvatarTypes, true, true, true}, CollideDistance + range);
    if (Team != DefendingTeam && !m_on_air) add_building();
  }
  if ((skill.TargetTypes & TargetType::Enemy) != 0 && range > 0) {
    add_units(TargetTeam(), Reachable(true), range);
    add_building();
  }
  return found;
}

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
    if (each.Who && each.Who->CurHP() > 0) living.push_back(each.Who.Get());
  }
  return living;
}

// An explosion with a lifetime works again and again.
void Bullet::Linger(float seconds) {
  if (Row().IsTimer || m_cur_life_time >= Row().Lifetime) return RemoveBullet();
  m_cur_tick_time += seconds;
  if (m_cur_tick_time < (Row().TickTime > 0 ? Row().TickTime : 0.5f)) return;
  m_cur_tick_time = 0;
  const Targets living = OwnerSkill->Explosion ? Targets() : LivingHitTargets();
  if (living.empty()) {
    UpdateBulletExplosive();
  } else {
    HitTargets(living);
  }
}
