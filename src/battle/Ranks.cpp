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

// The spots that are taken already. The field is cut into rows, which are drawn one behind the other. A unit's DefaultY
// decides in which row it is.
class Crowd {
 public:
  explicit Crowd(std::size_t size) {
    constexpr float RoomyUpTo = 8, TightFrom = 28;  // up to 8 units have much room, 28 or more the least
    m_tightness = std::clamp((static_cast<float>(size) - RoomyUpTo) / (TightFrom - RoomyUpTo), 0.0f, 1.0f);
  }

  static int RowOf(const Avatar& unit);
  // Returns the given spot, or the next one behind it that has enough room. It is always behind the spot that was taken
  // last in this row.
  Spot FindRoom(int row, Spot spot) const;
  void Add(int row, const Spot& spot) { m_rows[row].push_back(spot); }
  void ClearRow(int row) { m_rows[row].clear(); }

 private:
  static constexpr int Rows = 24;  // the rows of the field, including those of flying units

  float LeastDistance(const Spot& a, const Spot& b, int rows_apart) const;
  bool MoveBehindNeighbour(int row, int rows_apart, Spot& spot) const;

  std::array<std::vector<Spot>, Rows> m_rows;  // the taken spots of each row, roughly from the front to the rear
  float m_tightness;                           // 0: a small crowd with much room between the units; 1: a large one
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
  if (row < 0 || row >= Rows) return false;
  for (auto other = m_rows[row].rbegin(); other != m_rows[row].rend(); ++other) {  // from the rear to the front
    if (other->X > spot.X + WidestDistance) break;  // the remaining units in the row are usually even farther away
    const float distance = LeastDistance(*other, spot, rows_apart);
    const bool is_too_close = spot.X > other->X - distance && spot.X < other->X + distance;
    if (is_too_close) {
      spot.X = other->X - distance;
      return true;
    }
  }
  return false;
}

// Moves a spot back until it is behind the last one in its own row, and far enough from those in the two rows on each
// side.
Spot Crowd::FindRoom(int row, Spot spot) const {
  if (!m_rows[row].empty()) {
    const Spot& last = m_rows[row].back();
    spot.X = std::min(spot.X, last.X - LeastDistance(last, spot, /*rows_apart=*/0));
  }
  int rows_apart = 1;
  while (rows_apart < std::ssize(TightGaps)) {
    const bool has_moved = MoveBehindNeighbour(row - rows_apart, rows_apart, spot) ||
                           MoveBehindNeighbour(row + rows_apart, rows_apart, spot);
    if (has_moved) {
      rows_apart = 1;  // the units in the nearest rows may be too close to the new spot
    } else {
      ++rows_apart;
    }
  }
  return spot;
}

struct Standing {
  Avatar* Unit;
  float X;           // the unit's real position, measured towards the enemy
  float DrawnAhead;  // offset from X at which the unit is drawn: 0, or negative if it is drawn farther back
};

// Returns the living units in the order in which they choose their spots, mostly from the front to the rear.
std::vector<Standing> FromTheFront(const UnitList& units) {
  std::vector<Standing> line;
  line.reserve(units.size());
  for (Avatar* unit : units.Units()) {
    const float forward = Forward(unit->Team);
    if (!unit->IsDead()) line.push_back({unit, unit->CurPos().x * forward, unit->GoalDrawOffset * forward});
  }
  // A unit that is drawn behind its real position chooses its spot later, so that the figures do not change places all
  // the time. This effect is limited, so that melee fighters still choose before archers who are far behind them.
  const auto position_in_order = [](const Standing& each) {
    constexpr float MostEffect = 60;
    return each.X + std::max(each.DrawnAhead / 2, -MostEffect);
  };
  std::ranges::stable_sort(line, std::ranges::greater(), position_in_order);
  return line;
}

// Returns the warrior's own position if it is free, or else the first free spot behind it. But if the warrior is drawn
// only a little behind that spot now, he does not move up.
Spot SpotOfWarrior(const Standing& warrior, const Crowd& crowd, int row) {
  constexpr float WorthMoving = 60;
  const float width = warrior.Unit->BodyRect.x;
  const Spot best = crowd.FindRoom(row, {warrior.X, width});
  const float last_x = warrior.X + warrior.DrawnAhead;
  const bool stays = last_x < best.X && last_x > best.X - WorthMoving;
  return stays ? crowd.FindRoom(row, {last_x, width}) : best;
}

}  // namespace

// Chooses for each unit where it is drawn, from the front to the rear, so that warriors cover each other less. Heroes
// and bosses are always drawn where they stand.
void FormRanks(const UnitList& units) {
  constexpr float Deepest = 1000;  // a warrior is drawn at most this far behind his real position
  const std::vector<Standing> line = FromTheFront(units);
  Crowd crowd(line.size());
  for (const Standing& each : line) {
    Avatar& unit = *each.Unit;
    const int row = Crowd::RowOf(unit);
    const bool is_warrior = unit.MyAvatarType() == AvatarType::Warrior;
    Spot spot = is_warrior ? SpotOfWarrior(each, crowd, row) : Spot{each.X, unit.BodyRect.x};
    const bool is_row_too_long = spot.X < each.X - Deepest;
    if (is_row_too_long) {  // starts the row again: the next units are drawn over those at the front
      crowd.ClearRow(row);
      spot.X = each.X;
    }
    crowd.Add(row, spot);
    unit.GoalDrawOffset = (spot.X - each.X) * Forward(unit.Team);
  }
}
