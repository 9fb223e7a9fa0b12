#pragma once

#include <array>
#include <cstddef>
#include <limits>
#include <ranges>
#include <vector>

#include "battle/UnitSeat.h"
#include "platform/base/Math.h"

class Avatar;

// Which units a search takes, wherever they stand.
struct UnitFilter {
  int AvatarTypes = 7;  // bits
  bool IncludeGhost = false;
  bool OnGround = true;
  bool OnAir = false;
};

// How far from a place a search looks, both ends included.
struct UnitRange {
  float Max = 0;
  float Min = 0;
  bool OnlyFront = false;
};

// The units of one team, the foremost first as of the last Sort, the newest last. Every search answers as a walk
// through the list would, in its order, but passes over whole stretches that stand elsewhere: as the list is nearly in
// the order of x, a search costs about the logarithm of the army.
class UnitList {
 public:
  UnitList() = default;
  UnitList(const UnitList&) = delete;
  UnitList& operator=(const UnitList&) = delete;
  ~UnitList() { Clear(); }

  void Add(Avatar& unit);  // once
  void Remove(Avatar& unit);
  void Clear();
  // By the distance to that x, which becomes each unit's CurDistToTarget; the dead come last.
  void Sort(float goal_x);

  std::size_t size() const { return m_count; }
  bool empty() const { return m_count == 0; }
  // for (Avatar* unit : list.Units()): units may leave meanwhile, but none may join.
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

  // Of those that the attacker may attack and that are no farther from the place than the range.
  Avatar* FirstInFront(const Avatar& attacker, Vec3 place, float range) const;
  Avatar* Nearest(const Avatar& attacker, Vec3 place, float range) const;
  // A max_count of 0 or less is no limit.
  std::vector<Avatar*> InRange(Vec3 place, int team, const UnitFilter& filter, const UnitRange& range,
                               int max_count) const;
  std::vector<Avatar*> Touching(const Rect& box, int team, const UnitFilter& filter, int max_count) const;

 private:
  friend class UnitSeat;

  // From where to where some values of x have been since the last Sort.
  struct Span {
    float Low = std::numeric_limits<float>::infinity(), High = -std::numeric_limits<float>::infinity();
    bool Take(const Span& other);  // false when it held that already
    float DistanceTo(float x) const;
  };
  struct Extent {
    Span Bodies, Middles;
  };
  using Node = std::array<Extent, 2>;  // of those on the ground, and of those in the air
  struct NearestSearch;

  void Rebuild();
  void Cover(std::size_t index);
  template <class MayHold, class Visit>
  bool Walk(std::size_t node, const MayHold& may_hold, const Visit& visit) const;
  void Approach(std::size_t node, NearestSearch& search) const;

  std::vector<Avatar*> m_units;  // null where one has left since the last Sort
  std::size_t m_count = 0;
  std::vector<Node> m_nodes;  // a binary tree from index 1 on; each leaf covers a few neighbours of the list
  std::size_t m_first_leaf = 0;
};
