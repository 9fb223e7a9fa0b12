#pragma once

#include <array>
#include <vector>

#include "battle/UnitList.h"
#include "platform/base/Math.h"

class Avatar;
class Building;
class GameBehaviour;
struct TargetSortType;

// The units of both teams, and all that is asked about whom to hit. Distances are those of GameBehaviour::FarFromHere.
class TargetQueries {
 public:
  std::array<UnitList, 2> TotalAvatarList;  // by team, without temporary units

  // With only_front it is the first in the list that is in range, not the nearest. Buildings come after all units.
  GameBehaviour* FindNearestTarget(const Avatar& owner, bool only_front, Vec3 my_pos, float rang_max,
                                   bool include_building) const;
  static Building* FindBuildingTargetToAttack(const Avatar& owner, float distance);
  // In the order of the list. A max_count of 0 or less is no limit.
  std::vector<Avatar*> FindAvatarListByRange(Vec3 loc_pos, int team, const UnitFilter& filter, const UnitRange& range,
                                             int max_count) const;
  // Those whose bodies the box of TryCollideBody touches.
  std::vector<Avatar*> FindAvatarListByRange(Vec2 start, Vec2 end, float collide_width, int team,
                                             const UnitFilter& filter, int max_count) const;
  Avatar* FindAvatarByGameBehaviourID(int team, int id) const;
  GameBehaviour* FindGameBehaviourByID(int team, int id) const;
  static std::vector<Building*> FindBuildingsByDist(Vec3 position, float dist);

  static bool IsTargetValid(const Avatar& owner, const Avatar& target);
  static bool CheckTargetIsBack(const Avatar& owner, const GameBehaviour& target);
  static bool CheckTargetAvalibe(const Avatar& target, int target_team, const UnitFilter& filter);
  static bool CheckTargetAvalible(const Avatar& target, Vec3 my_pos, int target_team, const UnitFilter& filter,
                                  const UnitRange& range);

  // The box of a moving point is lopsided: half the width to the left of the way, and above it. The tables are tuned
  // to that.
  static Rect SweepBox(Vec2 start, Vec2 end, float collide_width);
  static bool TryCollideBody(Vec2 start, Vec2 end, const Rect& body, float collide_width);

  static void TrySortTargets(TargetSortType sorttype, std::vector<GameBehaviour*>& targets);
};
