#include "battle/UnitList.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "battle/TargetQueries.h"
#include "scene/avatars/Avatar.h"

namespace {

constexpr std::size_t UnitsInLeaf = 8;
// Indices in a Node: it has separate extents for units on the ground and in the air.
constexpr std::size_t OnGround = 0, InAir = 1;
// The back edge of a body is computed in two ways; their results differ by less than this.
constexpr float Rounding = 0.01f;

// Whether the condition holds for the units on the ground or for the flying units below a node of the search tree.
// Kinds of units that are not searched for are ignored.
template <class Node, class Condition>
bool InEither(const Node& node, bool on_ground, bool on_air, const Condition& holds) {
  return (on_ground && holds(node[OnGround])) || (on_air && holds(node[InAir]));
}

bool IsFull(const std::vector<Avatar*>& found, int max_count) {
  return max_count > 0 && std::ssize(found) >= max_count;
}

}  // namespace

void UnitSeat::Moved() const {
  if (m_list) m_list->Cover(m_index);
}

void UnitSeat::Leave() {
  if (!m_list) return;
  m_list->m_units[m_index] = nullptr;
  --m_list->m_count;
  m_list = nullptr;
}

bool UnitList::Span::Widen(const Span& other) {
  if (Low <= other.Low && other.High <= High) return false;
  Low = std::min(Low, other.Low);
  High = std::max(High, other.High);
  return true;
}

float UnitList::Span::DistanceTo(float x) const { return std::max(std::max(Low - x, x - High), 0.0f); }

// --- changing the list ---

// Appends the unit to this list and removes it from the list in which it was before.
void UnitList::Add(Avatar& unit) {
  UnitSeat& seat = unit.Seat;
  if (seat.m_list != this) {
    seat.Leave();
    seat.m_list = this;
    seat.m_index = m_units.size();
    m_units.push_back(&unit);
    ++m_count;
  }
  const std::size_t room = m_first_leaf * UnitsInLeaf;  // number of units for which the tree has leaves
  if (m_units.size() > room) return Rebuild();
  Cover(seat.m_index);
}

void UnitList::Remove(Avatar& unit) {
  if (unit.Seat.m_list == this) unit.Seat.Leave();
}

void UnitList::Clear() {
  for (Avatar* unit : Units()) unit->Seat.Leave();
  m_units.clear();
  Rebuild();
}

std::vector<Avatar*> UnitList::Copy() const {
  auto units = Units();
  return {units.begin(), units.end()};
}

// Sorts the units by their distance to goal_x, which this also stores in each unit. Dead units come last.
void UnitList::Sort(float goal_x) {
  std::vector<std::pair<float, Avatar*>> by_distance;
  by_distance.reserve(m_count);
  for (Avatar* unit : Units()) {
    unit->CurDistToTarget = unit->IsDead() ? 10000 : std::abs(goal_x - unit->CurPos().x);
    by_distance.emplace_back(unit->CurDistToTarget, unit);
  }
  std::ranges::stable_sort(by_distance, {}, &std::pair<float, Avatar*>::first);
  m_units.clear();
  for (const auto& [distance, unit] : by_distance) {
    unit->Seat.m_index = m_units.size();
    m_units.push_back(unit);
  }
  Rebuild();
}

// Builds the search tree again for the present order and positions of the units.
void UnitList::Rebuild() {
  m_first_leaf = std::bit_ceil(m_units.size() / UnitsInLeaf + 1);
  m_nodes.assign(2 * m_first_leaf, {});
  for (std::size_t i = 0; i < m_units.size(); ++i) Cover(i);
}

// Updates the search tree after a unit has moved: widens the extents of all nodes above the unit, from its leaf up to
// the root, so that they contain its new position.
void UnitList::Cover(std::size_t index) {
  const Avatar* unit = m_units[index];
  if (!unit || unit->IsDead()) return;  // searches ignore dead units
  // The front edge has to be exact, because the search for the nearest unit can skip a node that is exactly as far away
  // as the best unit so far.
  const float middle = unit->CurPos().x, front = unit->CurEdgeFrontPos().x;
  const float back = front - Forward(unit->Team) * (unit->BodyRect.x + Rounding);
  for (std::size_t node = m_first_leaf + index / UnitsInLeaf; node > 0; node /= 2) {
    Extent& extent = m_nodes[node][unit->IsFlying() ? InAir : OnGround];
    const bool were_bodies_widened = extent.Bodies.Widen({std::min(front, back), std::max(front, back)});
    const bool were_middles_widened = extent.Middles.Widen({middle, middle});
    if (!were_bodies_widened && !were_middles_widened) return;  // the nodes farther up contain it, too
  }
}

// --- searching ---

// Calls visit for each unit below a node of the search tree, in the order of the list, until visit returns true. Skips
// nodes for which may_hold returns false, because none of their units can match.
template <class MayHold, class Visit>
bool UnitList::Walk(std::size_t node, const MayHold& may_hold, const Visit& visit) const {
  if (m_count == 0 || !may_hold(m_nodes[node])) return false;
  if (node < m_first_leaf) return Walk(2 * node, may_hold, visit) || Walk(2 * node + 1, may_hold, visit);
  const std::size_t first = (node - m_first_leaf) * UnitsInLeaf;
  for (std::size_t i = first; i < std::min(first + UnitsInLeaf, m_units.size()); ++i) {
    if (m_units[i] && visit(*m_units[i])) return true;
  }
  return false;
}

// The first unit in the list that is in front of the attacker, can be attacked by him, and is within range of the
// place.
Avatar* UnitList::FirstInFront(const Avatar& attacker, Vec3 place, float range) const {
  const float x = attacker.CurPos().x;
  const bool faces_left = attacker.CurFaceToLeft, hits_air = attacker.CanHitAir();
  const auto may_hold = [&](const Node& node) {
    return InEither(node, true, hits_air, [&](const Extent& extent) {
      return extent.Bodies.DistanceTo(place.x) <= range &&
             (faces_left ? extent.Middles.Low <= x : extent.Middles.High >= x);
    });
  };
  Avatar* found = nullptr;
  Walk(1, may_hold, [&](Avatar& unit) {
    const bool is_behind = faces_left ? unit.CurPos().x > x : unit.CurPos().x < x;
    if (!is_behind && unit.FarFromHere(place) <= range && TargetQueries::IsTargetValid(attacker, unit)) found = &unit;
    return found != nullptr;
  });
  return found;
}

// The parameters and the best result so far of a search for the nearest unit.
struct UnitList::NearestSearch {
  const Avatar& Attacker;
  Vec3 Place;
  bool HitsAir;
  // Distance and list index of the best unit so far. If two units are at the same distance, the one with the lower
  // index wins.
  std::pair<float, std::size_t> Best;

  float LeastDistance(const Node& node) const {
    const float on_ground = node[OnGround].Bodies.DistanceTo(Place.x);
    return HitsAir ? std::min(on_ground, node[InAir].Bodies.DistanceTo(Place.x)) : on_ground;
  }
};

Avatar* UnitList::Nearest(const Avatar& attacker, Vec3 place, float range) const {
  const std::size_t none = m_units.size();
  NearestSearch search{attacker, place, attacker.CanHitAir(), {range, none}};
  if (m_count > 0) Approach(1, search);
  return search.Best.second == none ? nullptr : m_units[search.Best.second];
}

// Looks for a nearer unit below a node of the search tree. Searches the nearer half first, because after that the other
// half is usually too far away to be searched at all.
void UnitList::Approach(std::size_t node, NearestSearch& search) const {
  const std::size_t first_leaf = node << (std::bit_width(m_first_leaf) - std::bit_width(node));
  const std::size_t first = (first_leaf - m_first_leaf) * UnitsInLeaf;  // index of the first unit below the node
  const bool can_be_better = std::pair(search.LeastDistance(m_nodes[node]), first) < search.Best;
  if (!can_be_better) return;
  if (node < m_first_leaf) {
    const bool is_right_nearer = search.LeastDistance(m_nodes[2 * node + 1]) < search.LeastDistance(m_nodes[2 * node]);
    Approach(2 * node + is_right_nearer, search);
    Approach(2 * node + !is_right_nearer, search);
    return;
  }
  for (std::size_t i = first; i < std::min(first + UnitsInLeaf, m_units.size()); ++i) {
    if (!m_units[i]) continue;
    const std::pair candidate(m_units[i]->FarFromHere(search.Place), i);
    const bool is_better = candidate < search.Best;
    if (is_better && TargetQueries::IsTargetValid(search.Attacker, *m_units[i])) search.Best = candidate;
  }
}

// The units whose distance from a place is within the range, in the order of the list, up to max_count.
std::vector<Avatar*> UnitList::InRange(Vec3 place, int team, const UnitFilter& filter, const UnitRange& range,
                                       int max_count) const {
  const auto may_hold = [&](const Node& node) {
    return InEither(node, filter.OnGround, filter.OnAir,
                    [&](const Extent& extent) { return extent.Bodies.DistanceTo(place.x) <= range.Max; });
  };
  std::vector<Avatar*> found;
  Walk(1, may_hold, [&](Avatar& unit) {
    if (TargetQueries::CheckTargetAvalible(unit, place, team, filter, range)) found.push_back(&unit);
    return IsFull(found, max_count);
  });
  return found;
}

// The units whose bodies touch a box, in the order of the list, up to max_count.
std::vector<Avatar*> UnitList::Touching(const Rect& box, int team, const UnitFilter& filter, int max_count) const {
  const auto may_hold = [&](const Node& node) {
    return InEither(node, filter.OnGround, filter.OnAir, [&](const Extent& extent) {
      return extent.Bodies.Low - Rounding <= box.x + box.width && box.x <= extent.Bodies.High + Rounding;
    });
  };
  std::vector<Avatar*> found;
  Walk(1, may_hold, [&](Avatar& unit) {
    if (unit.MyRect().Touches(box) && TargetQueries::CheckTargetAvalibe(unit, team, filter)) found.push_back(&unit);
    return IsFull(found, max_count);
  });
  return found;
}
