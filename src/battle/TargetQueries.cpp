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

// Returns the value by which a skill sorts its targets. The lowest value comes first.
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

// For a random-looking order of targets: whether `first` comes before `second`.
bool IsBeforeAtRandom(const GameBehaviour* first, const GameBehaviour* second) {
  return Random(std::int64_t{second->GameBehaviorID} * 100 + first->GameBehaviorID).Next(0, 2) > 0;
}

// Returns the enemy's home if it is in range. Even units that attack no other buildings attack the home, because the
// battle ends when it is destroyed.
Building* FindHomeToAttack(const Avatar& owner, float range) {
  const int enemy = owner.TargetTeam();
  const bool is_raid = owner.Team == Raid::Team || enemy == Raid::Team;
  if (is_raid) return nullptr;  // raiders have no home, and do not attack the village's home
  Building* home = WorldManager::Instance->HomeList[enemy].Get();
  return home && home->FarFromHere(owner.CurPos()) <= range ? home : nullptr;
}

}  // namespace

bool TargetQueries::IsTargetValid(const Avatar& owner, const Avatar& target) {
  return !target.IsDead() && owner.MyData() && target.MyData() &&
         owner.MyData()->CheckTargetAvatarTypes(target.MyData()->Type) && (!target.IsFlying() || owner.CanHitAir());
}

bool TargetQueries::CheckTargetIsBack(const Avatar& owner, const GameBehaviour& target) {
  const float own_x = owner.CurPos().x, target_x = target.CurPos().x;
  return owner.Team == AttackingTeam ? target_x < own_x : target_x > own_x;
}

bool TargetQueries::CheckTargetAvalibe(const Avatar& target, int target_team, const UnitFilter& filter) {
  const bool is_hidden = target.CurLiveState() == Avatar::AvatarLiveState::HiddenState;
  const bool is_of_type = (target.MyAvatarType() & ~filter.AvatarTypes) == 0;
  const bool is_in_reach = target.IsFlying() ? filter.OnAir : filter.OnGround;
  return target.Team == target_team && is_of_type && !target.IsDead() && (!is_hidden || filter.IncludeGhost) &&
         is_in_reach;
}

bool TargetQueries::CheckTargetAvalible(const Avatar& target, Vec3 my_pos, int target_team, const UnitFilter& filter,
                                        const UnitRange& range) {
  if (!CheckTargetAvalibe(target, target_team, filter)) return false;
  const float front = target.CurEdgeFrontPos().x, distance = target.FarFromHere(my_pos);
  const bool has_passed_me = target_team == AttackingTeam ? front > my_pos.x : front < my_pos.x;
  if (range.OnlyFront && has_passed_me) return false;
  return distance >= range.Min && distance <= range.Max;
}

// Finds a unit to attack or, if there is none in range, a building.
GameBehaviour* TargetQueries::FindNearestTarget(const Avatar& owner, bool only_front, Vec3 my_pos, float rang_max,
                                                bool include_building) const {
  const int target_types = owner.MyData() ? owner.MyData()->TargetAvatarTypes : 0;  // bits of AvatarType
  const bool attacks_units = target_types > 0 && target_types != AvatarType::Building;
  if (attacks_units) {
    const UnitList& enemies = UnitsOf(owner.TargetTeam());
    Avatar* unit =
        only_front ? enemies.FirstInFront(owner, my_pos, rang_max) : enemies.Nearest(owner, my_pos, rang_max);
    if (unit) return unit;
  }
  if (!include_building || !WorldManager::Instance) return nullptr;
  const bool attacks_buildings = (target_types & AvatarType::Building) != 0;
  return attacks_buildings ? FindBuildingTargetToAttack(owner, rang_max) : FindHomeToAttack(owner, rang_max);
}

// Returns the first enemy building in range that the owner can attack, such as a tower. Raiders do not attack homes.
Building* TargetQueries::FindBuildingTargetToAttack(const Avatar& owner, float distance) {
  if (!WorldManager::Instance) return nullptr;
  const bool attacks_homes = owner.Team != Raid::Team;
  for (const Ref<Building>& building : WorldManager::Instance->BuildingList()) {
    const bool is_enemy = building && building->Team == owner.TargetTeam();
    if (!is_enemy || building->FarFromHere(owner.CurPos()) > distance || building->IsDestroyed()) continue;
    const int kind = building->MyData() ? building->MyData()->BuildingTarget : 0;
    if (kind == BuildingTargetType::Battle) return building.Get();
    if (kind == BuildingTargetType::Home && attacks_homes) return building.Get();
  }
  return nullptr;
}

std::vector<Avatar*> TargetQueries::FindAvatarListByRange(Vec3 loc_pos, int team, const UnitFilter& filter,
                                                          const UnitRange& range, int max_count) const {
  return UnitsOf(team).InRange(loc_pos, team, filter, range, max_count);
}

std::vector<Avatar*> TargetQueries::FindAvatarListByRange(Vec2 start, Vec2 end, float collide_width, int team,
                                                          const UnitFilter& filter, int max_count) const {
  return UnitsOf(team).Touching(SweepBox(start, end, collide_width), team, filter, max_count);
}

Avatar* TargetQueries::FindAvatarByGameBehaviourID(int team, int id) const {
  return UnitsOf(team).First([id](const Avatar& unit) { return unit.GameBehaviorID == id; });
}

GameBehaviour* TargetQueries::FindGameBehaviourByID(int team, int id) const {
  Building* building = WorldManager::Instance ? WorldManager::Instance->FindBuildingByGameBehaviourID(id) : nullptr;
  if (building) return building;
  return FindAvatarByGameBehaviourID(team, id);
}

// Finds the buildings of both teams that stand to the right of `position`, at most `dist` away from it. Leaves out
// destroyed buildings.
std::vector<Building*> TargetQueries::FindBuildingsByDist(Vec3 position, float dist) {
  constexpr float Tolerance = 10;  // a building that stands this little to the left of `position` counts, too
  std::vector<Building*> found;
  if (!WorldManager::Instance) return found;
  for (const Ref<Building>& building : WorldManager::Instance->BuildingList()) {
    if (!building || building->MyType == BuildingType::None || building->IsDestroyed()) continue;
    const bool is_to_the_right = building->CurPos().x >= position.x - Tolerance;
    if (is_to_the_right && building->FarFromHere(position) <= dist) found.push_back(building.Get());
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

// Sorts the targets of a skill so that those it prefers come first, such as the weakest ones.
void TargetQueries::TrySortTargets(TargetSortType sorttype, std::vector<GameBehaviour*>& targets) {
  if (sorttype == TargetSortType::None) return;
  // The order only seems random: the same list is always sorted in the same way. IsBeforeAtRandom can put a before b, b
  // before c, and c before a. StableSort can cope with this, std::sort cannot.
  if (sorttype == TargetSortType::Random) return StableSort(targets, IsBeforeAtRandom);
  // Computes the key of each target only once.
  std::vector<std::pair<float, GameBehaviour*>> targets_by_key;
  targets_by_key.reserve(targets.size());
  for (GameBehaviour* each : targets) targets_by_key.emplace_back(SortKey(sorttype, *each), each);
  std::ranges::stable_sort(targets_by_key, {}, &std::pair<float, GameBehaviour*>::first);
  std::ranges::copy(targets_by_key | std::views::values, targets.begin());
}
