#include "battle/TargetQueries.h"

#include <algorithm>
#include <cmath>

#include "battle/Raid.h"
#include "data/rows/SkillRows.h"
#include "platform/base/Sort.h"
#include "scene/avatars/Avatar.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

std::size_t SideOf(int team) { return team == 0 ? 0 : 1; }

// The lowest comes first.
float SortKey(TargetSortType sorttype, const GameBehaviour& target) {
  switch (sorttype) {
    case TargetSortType::CurHPRateAsc:
      return target.MaxHP > 0 ? target.CurHP() / target.MaxHP : 0;
    case TargetSortType::CurHPAsc:
      return target.CurHP();
    case TargetSortType::MaxHPDesc:
      return -target.MaxHP;
    case TargetSortType::AttDesc:
      return -target.CurAttack();
    case TargetSortType::DefPhysxDesc:
      return -target.CurDefPhysx;
    case TargetSortType::DefMagicDesc:
      return -target.CurDefMagic;
    case TargetSortType::LongShot:
      return target.LongShot() ? 0 : 1;
    default:
      return 0;
  }
}

// By a lot that the two ids draw.
bool GoesAfter(const GameBehaviour* first, const GameBehaviour* second) {
  return Random(std::int64_t{first->GameBehaviorID} * 100 + second->GameBehaviorID).Next(0, 2) > 0;
}

}  // namespace

bool TargetQueries::IsTargetValid(const Avatar& owner, const Avatar& target) {
  return !target.IsDead() && owner.MyData() && target.MyData() &&
         owner.MyData()->CheckTargetAvatarTypes(target.MyData()->Type) && (!target.IsFlying() || owner.CanHitAir());
}

bool TargetQueries::CheckTargetIsBack(const Avatar& owner, const GameBehaviour& target) {
  return owner.Team == 0 ? target.CurPos().x < owner.CurPos().x : target.CurPos().x > owner.CurPos().x;
}

bool TargetQueries::CheckTargetAvalibe(const Avatar& target, int target_team, const UnitFilter& filter) {
  const bool is_hidden = target.CurLiveState() == Avatar::AvatarLiveState::HiddenState;
  return target.Team == target_team && (target.MyAvatarType() & ~filter.AvatarTypes) == 0 && !target.IsDead() &&
         (!is_hidden || filter.IncludeGhost) && (target.IsFlying() ? filter.OnAir : filter.OnGround);
}

bool TargetQueries::CheckTargetAvalible(const Avatar& target, Vec3 my_pos, int target_team, const UnitFilter& filter,
                                        const UnitRange& range) {
  if (!CheckTargetAvalibe(target, target_team, filter)) return false;
  const float front = target.CurEdgeFrontPos().x, distance = target.FarFromHere(my_pos);
  if (range.OnlyFront && (target_team == 0 ? front > my_pos.x : front < my_pos.x)) return false;
  return distance >= range.Min && distance <= range.Max;
}

GameBehaviour* TargetQueries::FindNearestTarget(const Avatar& owner, bool only_front, Vec3 my_pos, float rang_max,
                                                bool include_building) const {
  const int kinds = owner.MyData() ? owner.MyData()->TargetAvatarTypes : 0;
  const int team = owner.TargetTeam();
  if (kinds > 0 && kinds != AvatarType::Building) {
    const UnitList& units = TotalAvatarList[SideOf(team)];
    Avatar* unit = only_front ? units.FirstInFront(owner, my_pos, rang_max) : units.Nearest(owner, my_pos, rang_max);
    if (unit) return unit;
  }
  if (!include_building || !WorldManager::Instance) return nullptr;
  if ((kinds & AvatarType::Building) != 0) return FindBuildingTargetToAttack(owner, rang_max);
  if (owner.Team == Raid::Team || team == Raid::Team) return nullptr;
  Building* home = WorldManager::Instance->HomeList[team].Get();
  return home && home->FarFromHere(owner.CurPos()) <= rang_max ? home : nullptr;
}

Building* TargetQueries::FindBuildingTargetToAttack(const Avatar& owner, float distance) {
  if (!WorldManager::Instance) return nullptr;
  const int team = owner.TargetTeam();
  for (const Ref<Building>& each : WorldManager::Instance->BuildingList()) {
    if (!each || each->Team != team || each->FarFromHere(owner.CurPos()) > distance || each->IsDestroyed()) continue;
    const int kind = each->MyData() ? each->MyData()->BuildingTarget : 0;
    // Raiders pass the great house, where no tower might reach them.
    if (kind == BuildingTargetType::Home ? owner.Team != Raid::Team : kind == BuildingTargetType::Battle) {
      return each.Get();
    }
  }
  return nullptr;
}

std::vector<Avatar*> TargetQueries::FindAvatarListByRange(Vec3 loc_pos, int team, const UnitFilter& filter,
                                                          const UnitRange& range, int max_count) const {
  return TotalAvatarList[SideOf(team)].InRange(loc_pos, team, filter, range, max_count);
}

std::vector<Avatar*> TargetQueries::FindAvatarListByRange(Vec2 start, Vec2 end, float collide_width, int team,
                                                          const UnitFilter& filter, int max_count) const {
  return TotalAvatarList[SideOf(team)].Touching(SweepBox(start, end, collide_width), team, filter, max_count);
}

Avatar* TargetQueries::FindAvatarByGameBehaviourID(int team, int id) const {
  return TotalAvatarList[SideOf(team)].First([id](const Avatar& unit) { return unit.GameBehaviorID == id; });
}

GameBehaviour* TargetQueries::FindGameBehaviourByID(int team, int id) const {
  Building* building = WorldManager::Instance ? WorldManager::Instance->FindBuildingByGameBehaviourID(id) : nullptr;
  if (building) return building;
  return FindAvatarByGameBehaviourID(team, id);
}

std::vector<Building*> TargetQueries::FindBuildingsByDist(Vec3 position, float dist) {
  std::vector<Building*> found;
  if (!WorldManager::Instance) return found;
  for (const Ref<Building>& each : WorldManager::Instance->BuildingList()) {
    if (!each || each->MyType == BuildingType::None || each->IsDestroyed()) continue;
    if (each->CurPos().x >= position.x - 10 && each->FarFromHere(position) <= dist) found.push_back(each.Get());
  }
  return found;
}

Rect TargetQueries::SweepBox(Vec2 start, Vec2 end, float collide_width) {
  const float half = collide_width / 2;
  return {std::min(start.x, end.x) - half, start.y + half, std::abs(start.x - end.x) + half,
          std::abs(start.y - end.y) + half};
}

bool TargetQueries::TryCollideBody(Vec2 start, Vec2 end, const Rect& body, float collide_width) {
  return body.Touches(SweepBox(start, end, collide_width));
}

void TargetQueries::TrySortTargets(TargetSortType sorttype, std::vector<GameBehaviour*>& targets) {
  if (sorttype == TargetSortType::Random) {
    return StableSort(targets, [](const GameBehaviour* a, const GameBehaviour* b) { return GoesAfter(b, a); });
  }
  if (sorttype == TargetSortType::None) return;
  std::vector<std::pair<float, GameBehaviour*>> by_key;
  by_key.reserve(targets.size());
  for (GameBehaviour* each : targets) by_key.emplace_back(SortKey(sorttype, *each), each);
  std::ranges::stable_sort(by_key, {}, &std::pair<float, GameBehaviour*>::first);
  std::ranges::copy(by_key | std::views::values, targets.begin());
}
