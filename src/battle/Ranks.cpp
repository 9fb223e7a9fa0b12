#include "battle/Ranks.h"

#include <algorithm>
#include <array>
#include <vector>

#include "battle/UnitList.h"
#include "scene/avatars/Avatar.h"

namespace {

// Where a unit is drawn. X grows towards the enemy.
struct Spot {
  float X, Width;
};

// Finds spots where the units of a team can be drawn without covering each other too much.
class Crowd {
 public:
  explicit Crowd(std::size_t size) {
    constexpr float RoomyUpTo = 8, TightFrom = 28;  // up to 8 units have much room, 28 or more the least
    m_tightness = std::clamp((static_cast<float>(size) - RoomyUpTo) / (TightFrom - RoomyUpTo), 0.0f, 1.0f);
  }

  static int RowOf(const Avatar& unit);  // units at about the same height (DefaultY) are in the same row
  // Moves the spot away from the enemy until it is free, and returns it.
  Spot FindRoom(int row, Spot spot) const;
  void Add(int row, const Spot& spot) { m_rows[row].push_back(spot); }
  void ClearRow(int row) { m_rows[row].clear(); }

 private:
  static constexpr int Rows = 24;  // the rows of the field, including those of flying units

  float LeastDistance(const Spot& a, const Spot& b, int rows_apart) const;
  bool MoveBehindNeighbour(int other_row, int rows_apart, Spot& spot) const;

  std::array<std::vector<Spot>, Rows> m_rows;  // the taken spots of each row
  float m_tightness;                           // 0: a small crowd with much room between the units; 1: a large one
};

int Crowd::RowOf(const Avatar& unit) {
  constexpr float RowHeight = 20;
  return std::clamp(static_cast<int>(unit.DefaultY / RowHeight), 0, Rows - 1);
}

// Least distances between units that are 0, 1 and 2 rows apart, in body widths.
constexpr float RoomyGaps[] = {1.1f, 0.8f, 0.6f};  // in small crowds
constexpr float TightGaps[] = {1, 0.4f, 0.2f};     // in large crowds

// Returns how far apart the middles of two units have to be at least.
float Crowd::LeastDistance(const Spot& a, const Spot& b, int rows_apart) const {
  return (a.Width + b.Width) / 2 * Lerp(RoomyGaps[rows_apart], TightGaps[rows_apart], m_tightness);
}

// If a unit of another row is too close to the spot, moves the spot behind this unit and returns true.
bool Crowd::MoveBehindNeighbour(int other_row, int rows_apart, Spot& spot) const {
  constexpr float WidestDistance = 400;
  if (other_row < 0 || other_row >= Rows) return false;  // the field has no such row
  // Goes from the rear of the row to the front.
  for (auto other = m_rows[other_row].rbegin(); other != m_rows[other_row].rend(); ++other) {
    const bool is_far_ahead = other->X > spot.X + WidestDistance;
    if (is_far_ahead) break;
    const float distance = LeastDistance(*other, spot, rows_apart);
    const bool is_too_close = spot.X > other->X - distance && spot.X < other->X + distance;
    if (is_too_close) {
      spot.X = other->X - distance;
      return true;
    }
  }
  return false;
}

// Moves the spot away from the enemy until it is free, and returns it.
Spot Crowd::FindRoom(int row, Spot spot) const {
  constexpr int FarthestRow = std::ssize(TightGaps) - 1;  // units that are farther apart need no gap
  if (!m_rows[row].empty()) {
    const Spot& last = m_rows[row].back();
    spot.X = std::min(spot.X, last.X - LeastDistance(last, spot, /*rows_apart=*/0));
  }
  int rows_apart = 1;
  while (rows_apart <= FarthestRow) {
    const bool has_moved = MoveBehindNeighbour(row - rows_apart, rows_apart, spot) ||
                           MoveBehindNeighbour(row + rows_apart, rows_apart, spot);
    if (has_moved) {
      rows_apart = 1;  // checks the nearest rows again, as their units may be too close to the new spot
    } else {
      ++rows_apart;
    }
  }
  return spot;
}

struct Standing {
  Avatar* Unit;
  float X;           // the unit's CurPos().x, negated for defenders: it grows towards the enemy
  float DrawOffset;  // how far from X the last FormRanks has put the figure: 0 or, if it is farther back, negative
};

// Returns the living units, roughly from the front to the rear. In this order, FormRanks chooses where to draw them.
std::vector<Standing> FromTheFront(const UnitList& units) {
  std::vector<Standing> line;
  line.reserve(units.size());
  for (Avatar* unit : units.Units()) {
    const float forward = Forward(unit->Team);
    if (!unit->IsDead()) line.push_back({unit, unit->CurPos().x * forward, unit->GoalDrawOffset * forward});
  }
  // Sorts by a point between the real and the drawn position. By the real position alone, two units side by side could
  // keep changing places.
  const auto position_in_order = [](const Standing& each) {
    constexpr float MostEffect = 60;  // with more, a melee fighter drawn far back could be sorted behind archers
    return each.X + std::max(each.DrawOffset / 2, -MostEffect);
  };
  std::ranges::stable_sort(line, std::ranges::greater(), position_in_order);
  return line;
}

// Returns where to draw a warrior: where he stands or farther back.
Spot SpotOfWarrior(const Standing& warrior, const Crowd& crowd, int row) {
  constexpr float WorthMoving = 60;  // a figure is not moved forward by less than this
  const float width = warrior.Unit->BodyRect.x;
  const Spot free_spot = crowd.FindRoom(row, {warrior.X, width});
  const float drawn_x = warrior.X + warrior.DrawOffset;
  const bool stays = drawn_x < free_spot.X && drawn_x > free_spot.X - WorthMoving;
  return stays ? crowd.FindRoom(row, {drawn_x, width}) : free_spot;
}

}  // namespace

// Chooses where to draw the units. Crowded warriors are drawn in ranks, so that they cover each other less.
void FormRanks(const UnitList& units) {
  constexpr float FarthestBehind = 1000;  // a warrior is drawn at most this far behind his real position
  const std::vector<Standing> line = FromTheFront(units);
  Crowd crowd(line.size());
  for (const Standing& each : line) {
    Avatar& unit = *each.Unit;
    const int row = Crowd::RowOf(unit);
    const bool is_warrior = unit.MyAvatarType() == AvatarType::Warrior;
    Spot spot = is_warrior ? SpotOfWarrior(each, crowd, row) : Spot{.X = each.X, .Width = unit.BodyRect.x};
    const bool is_row_full = spot.X < each.X - FarthestBehind;
    if (is_row_full) {
      // Forgets the taken spots of the row, and draws the unit where it stands, even if it covers others.
      crowd.ClearRow(row);
      spot.X = each.X;
    }
    crowd.Add(row, spot);
    unit.GoalDrawOffset = (spot.X - each.X) * Forward(unit.Team);
  }
}
