#include "battle/UnitList.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "battle/TargetQueries.h"
#include "scene/avatars/Avatar.h"

namespace {

constexpr std::size_t UnitsInLeaf = 8;
// Indices in a Node, which is an array with one element for units on the ground and one for flying units.
constexpr std::size_t OnGround = 0, InAir = 1;
// Because of rounding errors, the edges of a body in the search tree can differ from the real ones, but by less than
// this.
constexpr float RoundingMargin = 0.01f;

bool IsFull(const std::vector<Avatar*>& found, int max_count) {
  return max_count > 0 && std::ssize(found) >= max_count;
}

}  // namespace

void UnitSeat::Moved() const {
  if (m_list) m_list->StorePosition(m_index);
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

// Appends the unit, unless it is in this list already, and removes it from any other list.
void UnitList::Add(Avatar& unit) {
  UnitSeat& seat = unit.Seat;  // says in which list the unit is, and at which index
  if (seat.m_list != this) {
    seat.Leave();
    seat.m_list = this;
    seat.m_index = m_units.size();
    m_units.push_back(&unit);
    ++m_count;  // unlike m_units.size(), does not include the gaps that removed units have left
  }
  const std::size_t leaf_count = m_first_leaf;  // the leaves are the second half of the search tree
  const bool is_tree_too_small = m_units.size() > leaf_count * UnitsInLeaf;
  if (is_tree_too_small) return Rebuild();
  // A revived unit can be in the list already, but be missing in the search tree.
  StorePosition(seat.m_index);
}

void UnitList::Remove(Avatar& unit) {
  if (unit.Seat.m_list == this) unit.Seat.Leave();
}

void UnitList::Clear() {
  for (Avatar* unit : Units()) unit->Seat.Leave();
  m_units.clear();
  Rebuild();  // the search tree
}

std::vector<Avatar*> UnitList::Copy() const {
  auto units = Units();
  return {units.begin(), units.end()};
}

// Sorts the units by their distance to goal_x, which is usually the end of the field that their team marches to. Dead
// units come last.
void UnitList::Sort(float goal_x) {
  constexpr float DistanceOfDead = 10000;  // more than that of any living unit
  std::vector<std::pair<float, Avatar*>> by_distance;
  by_distance.reserve(m_count);
  for (Avatar* unit : Units()) {
    unit->CurDistToTarget = unit->IsDead() ? DistanceOfDead : std::abs(goal_x - unit->CurPos().x);
    by_distance.emplace_back(unit->CurDistToTarget, unit);
  }
  std::ranges::stable_sort(by_distance, {}, &std::pair<float, Avatar*>::first);
  m_units.clear();
  for (const auto& [distance, unit] : by_distance) {
    unit->Seat.m_index = m_units.size();  // each unit knows its own index in m_units
    m_units.push_back(unit);
  }
  Rebuild();  // the search tree
}

// Builds the search tree again for the present order and positions of the units.
void UnitList::Rebuild() {
  m_first_leaf = std::bit_ceil(m_units.size() / UnitsInLeaf + 1);
  m_nodes.assign(2 * m_first_leaf, {});
  for (std::size_t i = 0; i < m_units.size(); ++i) StorePosition(i);
}

// Enters a unit's position into the search tree, with which searches skip groups of distant units.
void UnitList::StorePosition(std::size_t index) {
  const Avatar* unit = m_units[index];
  if (!unit || unit->IsDead()) return;  // searches ignore dead units
  const float middle = unit->CurPos().x, front = unit->CurEdgeFrontPos().x;
  // BodyRect.x is the width. Without the margin, searches could miss the unit because of rounding errors.
  const float back = front - Forward(unit->Team) * (unit->BodyRect.x + RoundingMargin);
  const Span body{std::min(front, back), std::max(front, back)};
  const std::size_t ground_or_air = unit->IsFlying() ? InAir : OnGround;
  std::size_t node = m_first_leaf + index / UnitsInLeaf;  // its parent is node / 2, and so on up to the root, 1
  while (node > 0) {
    Extent& extent = m_nodes[node][ground_or_air];
    const bool was_body_outside = extent.Bodies.Widen(body);
    const bool was_middle_outside = extent.Middles.Widen({middle, middle});
    const bool has_grown = was_body_outside || was_middle_outside;
    if (!has_grown) return;  // the nodes above cover at least as much as this node, so they need not grow either
    node /= 2;
  }
}

// --- searching ---

// Calls visit for the units in the order of the list, until visit returns true. Skips groups of units for which
// may_match returns false.
template <class Condition, class Visit>
void UnitList::Search(const UnitFilter& filter, const Condition& may_match, const Visit& visit) const {
  const auto may_hold_match = [&](const Node& node) {
    return (filter.OnGround && may_match(node[OnGround])) || (filter.OnAir && may_match(node[InAir]));
  };
  if (m_count > 0) SearchBelow(Root, may_hold_match, visit);
}

// Does the work of Search below one node of the tree. Returns whether visit has returned true.
template <class Condition, class Visit>
bool UnitList::SearchBelow(std::size_t node, const Condition& may_hold_match, const Visit& visit) const {
  if (!may_hold_match(m_nodes[node])) return false;
  const bool is_leaf = node >= m_first_leaf;
  if (is_leaf) return VisitLeaf(FirstUnitBelow(node), visit);
  return SearchBelow(2 * node, may_hold_match, visit) || SearchBelow(2 * node + 1, may_hold_match, visit);
}

template <class Visit>
bool UnitList::VisitLeaf(std::size_t first, const Visit& visit) const {
  for (std::size_t i = first; i < std::min(first + UnitsInLeaf, m_units.size()); ++i) {
    if (m_units[i] && visit(*m_units[i])) return true;
  }
  return false;
}

// Returns the index of the first unit below a node of the tree. The first child of node n is node 2 * n.
std::size_t UnitList::FirstUnitBelow(std::size_t node) const {
  const auto levels_to_leaves = std::bit_width(m_first_leaf) - std::bit_width(node);
  const std::size_t first_leaf_below = node << levels_to_leaves;
  return (first_leaf_below - m_first_leaf) * UnitsInLeaf;
}

// Returns the first unit of the list that the attacker may attack, that is in front of him, and whose distance to
// `place` is at most `range`.
Avatar* UnitList::FirstInFront(const Avatar& attacker, Vec3 place, float range) const {
  const float x = attacker.CurPos().x;
  const bool faces_left = attacker.CurFaceToLeft;
  // Whether a group of units can contain a unit that is in range and on the side that the attacker faces. If not,
  // Search skips the group.
  const auto may_match = [&](const Extent& group) {
    const bool is_in_range = group.Bodies.DistanceTo(place.x) <= range;
    return is_in_range && (faces_left ? group.Middles.Low <= x : group.Middles.High >= x);
  };
  Avatar* found = nullptr;
  // Search calls is_match for one unit after the other, until it returns true.
  const auto is_match = [&](Avatar& unit) {
    const bool is_behind = faces_left ? unit.CurPos().x > x : unit.CurPos().x < x;
    const bool is_in_range = !is_behind && unit.FarFromHere(place) <= range;
    if (is_in_range && TargetQueries::IsTargetValid(attacker, unit)) found = &unit;
    return found != nullptr;
  };
  Search({.OnGround = true, .OnAir = attacker.CanHitAir()}, may_match, is_match);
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
  if (m_count > 0) FindNearer(Root, search);
  return search.Best.second == none ? nullptr : m_units[search.Best.second];
}

// Replaces search.Best if there is a better target among the units below a node of the search tree.
void UnitList::FindNearer(std::size_t node, NearestSearch& search) const {
  const std::size_t first = FirstUnitBelow(node);
  // A unit is better than the best one so far if it is nearer or, at the same distance, earlier in the list.
  const bool can_be_better = std::pair(search.LeastDistance(m_nodes[node]), first) < search.Best;
  if (!can_be_better) return;
  const bool is_leaf = node >= m_first_leaf;
  if (is_leaf) return FindNearerInLeaf(first, search);
  // Searches the nearer half of the units first. If that finds a unit that is nearer than the whole other half, the
  // second call of FindNearer returns at once.
  const std::size_t left = 2 * node, right = left + 1;
  const bool is_right_nearer = search.LeastDistance(m_nodes[right]) < search.LeastDistance(m_nodes[left]);
  FindNearer(is_right_nearer ? right : left, search);
  FindNearer(is_right_nearer ? left : right, search);
}

void UnitList::FindNearerInLeaf(std::size_t first, NearestSearch& search) const {
  for (std::size_t i = first; i < std::min(first + UnitsInLeaf, m_units.size()); ++i) {
    if (!m_units[i]) continue;
    const std::pair candidate(m_units[i]->FarFromHere(search.Place), i);
    const bool is_better = candidate < search.Best;
    if (is_better && TargetQueries::IsTargetValid(search.Attacker, *m_units[i])) search.Best = candidate;
  }
}

// Returns the units of a team whose distance from `place` is within the range, in the order of the list. If max_count
// is above 0, returns at most that many.
std::vector<Avatar*> UnitList::InRange(Vec3 place, int team, const UnitFilter& filter, const UnitRange& range,
                                       int max_count) const {
  // The list is divided into small groups of units. Search skips a group if this function returns false: then all of
  // its units are too far away.
  const auto may_match = [&](const Extent& group) { return group.Bodies.DistanceTo(place.x) <= range.Max; };
  std::vector<Avatar*> found;
  Search(filter, may_match, [&](Avatar& unit) {
    if (TargetQueries::CheckTargetAvalible(unit, place, team, filter, range)) found.push_back(&unit);
    return IsFull(found, max_count);  // true ends the search
  });
  return found;
}

// Returns the team's units whose MyRect touches the box, in the order of this UnitList.
std::vector<Avatar*> UnitList::Touching(const Rect& box, int team, const UnitFilter& filter, int max_count) const {
  // Search skips a group of units if this function returns false: then all of them are left or right of the box.
  const auto may_match = [&](const Extent& group) {
    return group.Bodies.Low - RoundingMargin <= box.x + box.width && box.x <= group.Bodies.High + RoundingMargin;
  };
  std::vector<Avatar*> found;
  Search(filter, may_match, [&](Avatar& unit) {
    if (unit.MyRect().Touches(box) && TargetQueries::CheckTargetAvalibe(unit, team, filter)) found.push_back(&unit);
    return IsFull(found, max_count);  // true ends the search
  });
  return found;
}
