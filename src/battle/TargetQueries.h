#pragma once

#include <array>
#include <vector>

#include "battle/UnitList.h"
#include "model/base/Teams.h"
#include "platform/base/Math.h"

class Avatar;
class Building;
class GameBehaviour;
struct TargetSortType;

// Knows the units of both teams, and finds targets for attacks and skills. Distances are measured along the x axis, up
// to the nearer edge of the target's body (GameBehaviour::FarFromHere).
class TargetQueries {
 public:
  std::array<UnitList, 2> TotalAvatarList;  // by team, without temporary units (IsTempLife)
  const UnitList& UnitsOf(int team) const { return TotalAvatarList[team == AttackingTeam ? 0 : 1]; }

  // Finds a unit or, if there is none in range, a building that the owner may attack. With only_front, ignores
  // units behind the owner.
  GameBehaviour* FindNearestTarget(const Avatar& owner, bool only_front, Vec3 my_pos, float rang_max,
                                   bool include_building) const;
  static Building* FindBuildingTargetToAttack(const Avatar& owner, float distance);
  // The units whose distance from a position is within a range, in the order of TotalAvatarList. A max_count of 0 or
  // less means no limit.
  std::vector<Avatar*> FindAvatarListByRange(Vec3 loc_pos, int team, const UnitFilter& filter, const UnitRange& range,
                                             int max_count) const;
  // The units that a projectile of the given width hits on its way from start to end.
  std::vector<Avatar*> FindAvatarListByRange(Vec2 start, Vec2 end, float collide_width, int team,
                                             const UnitFilter& filter, int max_count) const;
  Avatar* FindAvatarByGameBehaviourID(int team, int id) const;
  GameBehaviour* FindGameBehaviourByID(int team, int id) const;
  static std::vector<Building*> FindBuildingsByDist(Vec3 position, float dist);

  static bool IsTargetValid(const Avatar& owner, const Avatar& target);  // whether the owner may attack the target
  static bool CheckTargetIsBack(const Avatar& owner, const GameBehaviour& target);
  // Whether the target is alive, belongs to the team and passes the filter.
  static bool CheckTargetAvalibe(const Avatar& target, int target_team, const UnitFilter& filter);
  // Whether the target is alive, belongs to the team, passes the filter and is within the range.
  static bool CheckTargetAvalible(const Avatar& target, Vec3 my_pos, int target_team, const UnitFilter& filter,
                                  const UnitRange& range);

  // The area in which a projectile hits units. It is not centred on the path, but correcting this would change which
  // units are hit.
  static Rect SweepBox(Vec2 start, Vec2 end, float collide_width);
  static bool TryCollideBody(Vec2 start, Vec2 end, const Rect& body, float collide_width);

  // Sorts the possible targets of a skill by `sorttype`, which comes from the skill's row. CurHPAsc, for example, puts
  // the target with the fewest hit points first.
  static void TrySortTargets(TargetSortType sorttype, std::vector<GameBehaviour*>& targets);
};
