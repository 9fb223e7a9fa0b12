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

// Finds spots at which the units of a team can be drawn without covering each other too much, and remembers which spots
// are taken. The field is cut into rows, which lie one above the other on the screen. The units of a row stand side by
// side along the x axis. A unit's DefaultY decides in which row it is.
class Crowd {
 public:
  explicit Crowd(std::size_t size) {
    constexpr float RoomyUpTo = 8, TightFrom = 28;  // up to 8 units have much room, 28 or more the least
    m_tightness = std::clamp((static_cast<float>(size) - RoomyUpTo) / (TightFrom - RoomyUpTo), 0.0f, 1.0f);
  }

  static int RowOf(const Avatar& unit);
  // Returns the given spot if it is behind the last taken spot of its row and not too close to units in nearby rows.
  // Otherwise returns the next spot farther back, at a lower X, for which both are true.
  Spot FindRoom(int row, Spot spot) const;
  void Add(int row, const Spot& spot) { m_rows[row].push_back(spot); }
  void ClearRow(int row) { m_rows[row].clear(); }

 private:
  static constexpr int Rows = 24;  // the rows of the field, including those of flying units

  float LeastDistance(const Spot& a, const Spot& b, int rows_apart) const;
  bool MoveBehindNeighbour(int row, int rows_apart, Spot& spot) const;

  // The taken spots of each row, in the order in which they were taken: mostly from the front to the rear. But a hero
  // or a boss is always drawn where he stands, even if that is in front of spots that were taken before.
  std::array<std::vector<Spot>, Rows> m_rows;
  float m_tightness;  // 0: a small crowd with much room between the units; 1: a large one
};

int Crowd::RowOf(const Avatar& unit) {
  constexpr float RowHeight = 20;
  return std::clamp(static_cast<int>(unit.DefaultY / RowHeight), 0, Rows - 1);
}

// Least distances between two units, in body widths: in the same row, in neighbouring rows, and two rows apart.
constexpr float RoomyGaps[] = {1.1f, 0.8f, 0.6f}, TightGaps[] = {1, 0.4f, 0.2f};

// Returns how far apart the middles of two units have to be at least.
float Crowd::LeastDistance(const Spot& a, const Spot& b, int rows_apart) const {
  return (a.Width + b.Width) / 2 * Lerp(RoomyGaps[rows_apart], TightGaps[rows_apart], m_tightness);
}

// Looks for a unit in another row that is too close to the spot, and moves the spot behind that unit, to a lower X.
// Returns false if there is no such unit.
bool Crowd::MoveBehindNeighbour(int row, int rows_apart, Spot& spot) const {
  constexpr float WidestDistance = 400;
  if (row < 0 || row >= Rows) return false;  // the field has no such row
  // The units of the row are in the order in which they took their spots. Usually, that is also the order from the
  // front to the rear. So this loop begins at the rear, and ends at the first unit that is far in front of the spot,
  // because the next ones are usually even farther away.
  //
  // But heroes and bosses are always drawn at their real positions. Warriors are drawn farther back if there is no
  // room. So a hero can be drawn in front of a warrior who took his spot earlier. The loop can then end at the hero and
  // miss the warrior, although he is too close. The only effect is that two figures cover each other more than usual.
  for (auto other = m_rows[row].rbegin(); other != m_rows[row].rend(); ++other) {
    if (other->X > spot.X + WidestDistance) break;
    const float distance = LeastDistance(*other, spot, rows_apart);
    const bool is_too_close = spot.X > other->X - distance && spot.X < other->X + distance;
    if (is_too_close) {
      spot.X = other->X - distance;
      return true;
    }
  }
  return false;
}

// Moves a spot back, to a lower X, until it is behind the last spot of its own row, and far enough from the spots in
// the two rows above and the two rows below.
Spot Crowd::FindRoom(int row, Spot spot) const {
  constexpr auto FarthestRow = std::ssize(TightGaps) - 1;  // 2: units that are more rows apart need no gap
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
  // The x coordinate of the unit's real position, with the opposite sign for defenders. So for both teams, it grows
  // when the unit walks towards the enemy.
  float X;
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
  // In a crowd, some units are drawn behind their real positions. The units are sorted by the point halfway between
  // their real and their drawn position.
  //
  // Why not by the real position alone? Two units can overtake each other again and again by a tiny distance. They
  // could then change places on the screen each time. But if one of them is already drawn farther back, his halfway
  // point is usually also farther back. So he stays behind the other unit.
  //
  // The halfway point counts as at most MostEffect behind the real position. Otherwise, a melee fighter who is drawn
  // far back could be sorted behind archers whose real positions are far behind his own.
  const auto position_in_order = [](const Standing& each) {
    constexpr float MostEffect = 60;
    return each.X + std::max(each.DrawOffset / 2, -MostEffect);
  };
  std::ranges::stable_sort(line, std::ranges::greater(), position_in_order);
  return line;
}

// Returns where to draw a warrior. His best spot is his real position or, if there is no room, the first free spot
// behind it. But if he is already drawn less than WorthMoving behind his best spot, he is not moved forward. Then he
// stays where he is drawn or, if there is no room for him any more, moves farther back.
Spot SpotOfWarrior(const Standing& warrior, const Crowd& crowd, int row) {
  constexpr float WorthMoving = 60;
  const float width = warrior.Unit->BodyRect.x;
  const Spot free_spot = crowd.FindRoom(row, {warrior.X, width});
  const float drawn_x = warrior.X + warrior.DrawOffset;
  const bool stays = drawn_x < free_spot.X && drawn_x > free_spot.X - WorthMoving;
  return stays ? crowd.FindRoom(row, {drawn_x, width}) : free_spot;
}

}  // namespace

// Chooses where each unit is drawn, so that warriors who stand on one spot cover each other less. A warrior who would
// be too close to another unit is drawn farther back, away from the enemy. Heroes and bosses are always drawn where
// they stand.
void FormRanks(const UnitList& units) {
  constexpr float FarthestBehind = 1000;  // a warrior is drawn at most this far behind his real position
  const std::vector<Standing> line = FromTheFront(units);
  Crowd crowd(line.size());
  for (const Standing& each : line) {
    Avatar& unit = *each.Unit;
    const int row = Crowd::RowOf(unit);
    const bool is_warrior = unit.MyAvatarType() == AvatarType::Warrior;
    Spot spot = is_warrior ? SpotOfWarrior(each, crowd, row) : Spot{each.X, unit.BodyRect.x};
    const bool is_row_full = spot.X < each.X - FarthestBehind;
    if (is_row_full) {
      // The next free spot is too far behind the unit. Draws the unit at its real position instead, where it may cover
      // others, and forgets which spots of this row are taken. The next warriors of the row are drawn behind this unit.
      crowd.ClearRow(row);
      spot.X = each.X;
    }
    crowd.Add(row, spot);
    unit.GoalDrawOffset = (spot.X - each.X) * Forward(unit.Team);
  }
}
