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

// The units of both teams, and all questions about whom to hit. Distances run along x, from the nearer edge of the body
// (GameBehaviour::FarFromHere).
class TargetQueries {
 public:
  std::array<UnitList, 2> TotalAvatarList;  // by team, without temporary units
  const UnitList& UnitsOf(int team) const { return TotalAvatarList[team == AttackingTeam ? 0 : 1]; }

  // The nearest enemy that the owner may attack. With only_front, the first in the list that stands before the owner,
  // even if others are nearer. A building is returned only if no unit is in range.
  GameBehaviour* FindNearestTarget(const Avatar& owner, bool only_front, Vec3 my_pos, float rang_max,
                                   bool include_building) const;
  static Building* FindBuildingTargetToAttack(const Avatar& owner, float distance);
  // Units within a distance of a position, in the order of the list. A max_count of 0 or less means no limit.
  std::vector<Avatar*> FindAvatarListByRange(Vec3 loc_pos, int team, const UnitFilter& filter, const UnitRange& range,
                                             int max_count) const;
  // Units whose bodies are hit by something that moves from start to end (TryCollideBody).
  std::vector<Avatar*> FindAvatarListByRange(Vec2 start, Vec2 end, float collide_width, int team,
                                             const UnitFilter& filter, int max_count) const;
  Avatar* FindAvatarByGameBehaviourID(int team, int id) const;
  GameBehaviour* FindGameBehaviourByID(int team, int id) const;
  static std::vector<Building*> FindBuildingsByDist(Vec3 position, float dist);

  static bool IsTargetValid(const Avatar& owner, const Avatar& target);  // whether the owner may attack the target
  static bool CheckTargetIsBack(const Avatar& owner, const GameBehaviour& target);
  // Whether a unit passes the filter.
  static bool CheckTargetAvalibe(const Avatar& target, int target_team, const UnitFilter& filter);
  // Whether it is also in range.
  static bool CheckTargetAvalible(const Avatar& target, Vec3 my_pos, int target_team, const UnitFilter& filter,
                                  const UnitRange& range);

  // The area that a projectile of that width touches on its way from start to end. It is lopsided: wider only to the
  // left and upwards. The widths in the tables are tuned to that.
  static Rect SweepBox(Vec2 start, Vec2 end, float collide_width);
  static bool TryCollideBody(Vec2 start, Vec2 end, const Rect& body, float collide_width);

  // Brings the targets that a skill prefers to the front.
  static void TrySortTargets(TargetSortType sorttype, std::vector<GameBehaviour*>& targets);
};
