#pragma once

#include <array>
#include <cstddef>
#include <limits>
#include <ranges>
#include <vector>

#include "battle/UnitSeat.h"
#include "platform/base/Math.h"

class Avatar;

// The kinds of units that a search accepts.
struct UnitFilter {
  int AvatarTypes = 7;        // bits of AvatarType: heroes, warriors and bosses
  bool IncludeGhost = false;  // whether hidden units are accepted, too
  bool OnGround = true;       // whether units on the ground are accepted
  bool OnAir = false;         // whether flying units are accepted
};

// The distances at which a search accepts units, both ends included.
struct UnitRange {
  float Max = 0;
  float Min = 0;
  // Excludes units that have already walked past the position from which the distance is measured.
  bool OnlyFront = false;
};

// A list of units in the order of the last Sort. Units that were added later are at the end.
class UnitList {
 public:
  UnitList() = default;
  UnitList(const UnitList&) = delete;
  UnitList& operator=(const UnitList&) = delete;
  ~UnitList() { Clear(); }

  void Add(Avatar& unit);  // a unit that is in the list keeps its place
  void Remove(Avatar& unit);
  void Clear();
  // Sorts the units by their distance to goal_x and stores this distance in each unit (CurDistToTarget). Dead units
  // come last.
  void Sort(float goal_x);

  std::size_t size() const { return m_count; }
  bool empty() const { return m_count == 0; }
  // All units, for a loop. Units may leave the list during the loop, but none may join it. If units can join, loop over
  // a Copy instead.
  auto Units() const {
    return m_units | std::views::filter([](const Avatar* unit) { return unit != nullptr; });
  }
  std::vector<Avatar*> Copy() const;
  template <class Condition>
  Avatar* First(const Condition& condition) const {
    for (Avatar* unit : Units()) {
      if (condition(*unit)) return unit;
    }
    return nullptr;
  }

  // FirstInFront and Nearest only find units that the attacker may attack, at most `range` away from `place`.
  Avatar* FirstInFront(const Avatar& attacker, Vec3 place, float range) const;
  Avatar* Nearest(const Avatar& attacker, Vec3 place, float range) const;
  // A max_count of 0 or less means no limit.
  std::vector<Avatar*> InRange(Vec3 place, int team, const UnitFilter& filter, const UnitRange& range,
                               int max_count) const;
  std::vector<Avatar*> Touching(const Rect& box, int team, const UnitFilter& filter, int max_count) const;

 private:
  friend class UnitSeat;

  // A part of the x axis; empty at first.
  struct Span {
    float Low = std::numeric_limits<float>::infinity(), High = -std::numeric_limits<float>::infinity();
    bool Widen(const Span& other);  // makes this span contain the other one; returns false if nothing has changed
    float DistanceTo(float x) const;
  };
  // Where on the x axis the units below one node of the search tree are.
  struct Extent {
    // A range of x that contains the bodies of all living units of the group. Searches skip the group if this range is
    // too far away.
    Span Bodies;
    // A range that contains the positions (CurPos) of all living units of the group. FirstInFront skips the group if
    // the whole range is behind the attacker.
    Span Middles;
  };
  using Node = std::array<Extent, 2>;  // for units on the ground, and for flying units
  struct NearestSearch;

  void Rebuild();
  void StorePosition(std::size_t index);
  std::size_t FirstUnitBelow(std::size_t node) const;
  template <class Condition, class Visit>
  void Search(const UnitFilter& filter, const Condition& may_match, const Visit& visit) const;
  template <class Condition, class Visit>
  bool SearchBelow(std::size_t node, const Condition& may_hold_match, const Visit& visit) const;
  template <class Visit>
  bool VisitLeaf(std::size_t first, const Visit& visit) const;
  void FindNearer(std::size_t node, NearestSearch& search) const;
  void FindNearerInLeaf(std::size_t first, NearestSearch& search) const;

  std::vector<Avatar*> m_units;  // null in place of a unit that has left since the last Sort
  std::size_t m_count = 0;       // number of units, without the gaps
  // A binary tree with which searches skip units that are too far away. Each leaf stands for UnitsInLeaf consecutive
  // units of m_units.
  static constexpr std::size_t Root = 1;
  std::vector<Node> m_nodes;
  std::size_t m_first_leaf = 0;  // index of the first leaf in m_nodes
};
