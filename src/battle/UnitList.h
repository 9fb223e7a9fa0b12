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
  bool IncludeGhost = false;  // also hidden units
  bool OnGround = true;
  bool OnAir = false;
};

// The distances at which a search accepts units, both ends included.
struct UnitRange {
  float Max = 0;
  float Min = 0;
  bool OnlyFront = false;  // not units that have passed the place already
};

// The units of one team: in the order of the last Sort, followed by those that came since.
//
// A search returns what a plain loop over the list would find, but is much faster in a large army. For this purpose the
// list is cut into short pieces. A binary tree above these stores which part of the x axis each piece, and each group
// of pieces, covers; a search skips all that are too far away. A unit that moves only widens these parts (Cover). Sort,
// which runs ten times a second, builds the tree again.
class UnitList {
 public:
  UnitList() = default;
  UnitList(const UnitList&) = delete;
  UnitList& operator=(const UnitList&) = delete;
  ~UnitList() { Clear(); }

  void Add(Avatar& unit);  // does nothing if the unit is in the list
  void Remove(Avatar& unit);
  void Clear();
  // Sorts by the distance to that x and stores it in each unit's CurDistToTarget. The dead come last.
  void Sort(float goal_x);

  std::size_t size() const { return m_count; }
  bool empty() const { return m_count == 0; }
  // A range for loops. Inside such a loop units may leave the list, but none may join it: then take a Copy.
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

  // Among the units that the attacker may attack and that are in range of the place: the first that stands before the
  // attacker, or the nearest.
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
    bool Widen(const Span& other);  // makes this span contain the other one; returns false if it does already
    float DistanceTo(float x) const;
  };
  // Where some units have been since the last Sort.
  struct Extent {
    Span Bodies;   // from edge to edge
    Span Middles;  // their positions
  };
  using Node = std::array<Extent, 2>;  // for units on the ground, and for flying units
  struct NearestSearch;

  void Rebuild();
  void Cover(std::size_t index);
  template <class MayHold, class Visit>
  bool Walk(std::size_t node, const MayHold& may_hold, const Visit& visit) const;
  void Approach(std::size_t node, NearestSearch& search) const;

  std::vector<Avatar*> m_units;  // null in place of a unit that has left since the last Sort
  std::size_t m_count = 0;       // of the units, without the gaps
  // The tree. Node 1 is the root; the children of node n are 2n and 2n + 1. Each leaf stands for UnitsInLeaf
  // neighbours.
  std::vector<Node> m_nodes;
  std::size_t m_first_leaf = 0;  // index of the leaf for the start of the list
};
