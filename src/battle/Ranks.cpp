#include "battle/Ranks.h"

#include <algorithm>
#include <array>
#include <vector>

#include "battle/UnitList.h"
#include "scene/avatars/Avatar.h"

namespace {

// Where a unit is drawn. X is measured towards the enemy: the unit at the front has the highest one.
struct Spot {
  float X, Width;
};

// The spots that are taken already. The field is cut into rows, which are drawn one behind the other. A unit's DefaultY
// decides in which row it is.
class Crowd {
 public:
  explicit Crowd(std::size_t size) {
    constexpr float RoomyUpTo = 8, TightFrom = 28;  // numbers of units
    m_tightness = std::clamp((static_cast<float>(size) - RoomyUpTo) / (TightFrom - RoomyUpTo), 0.0f, 1.0f);
  }

  static int RowOf(const Avatar& unit);
  // Returns the given spot if it is free and behind all others in the row, or else the next such spot behind it.
  Spot FindRoom(int row, Spot spot) const;
  void Add(int row, const Spot& spot) { m_rows[row].push_back(spot); }
  void ClearRow(int row) { m_rows[row].clear(); }

 private:
  static constexpr int Rows = 24;  // enough rows for flying units, too

  float GapTo(const Spot& other, const Spot& spot, int rows_away) const;
  bool StepBehind(int row, int rows_away, Spot& spot) const;

  std::array<std::vector<Spot>, Rows> m_rows;  // each roughly from the front to the rear
  float m_tightness;                           // 0: a small crowd with much room between the units; 1: a large one
};

int Crowd::RowOf(const Avatar& unit) {
  constexpr float RowHeight = 20;
  return std::clamp(static_cast<int>(unit.DefaultY / RowHeight), 0, Rows - 1);
}

// Least distances between two units, in body widths: in the same row, in neighbouring rows, and two rows apart.
constexpr float RoomyGaps[] = {1.1f, 0.8f, 0.6f}, TightGaps[] = {1, 0.4f, 0.2f};

float Crowd::GapTo(const Spot& other, const Spot& spot, int rows_away) const {
  return (other.Width + spot.Width) / 2 * Lerp(RoomyGaps[rows_away], TightGaps[rows_away], m_tightness);
}

// If a unit in the given row is too close to the spot, moves the spot behind that unit and returns true.
bool Crowd::StepBehind(int row, int rows_away, Spot& spot) const {
  constexpr float WidestGap = 400;
  if (row < 0 || row >= Rows) return false;
  for (auto other = m_rows[row].rbegin(); other != m_rows[row].rend(); ++other) {
    if (other->X > spot.X + WidestGap) break;  // the further units in the row are hardly ever nearer
    const float gap = GapTo(*other, spot, rows_away);
    const bool is_too_close = spot.X > other->X - gap && spot.X < other->X + gap;
    if (!is_too_close) continue;
    spot.X = other->X - gap;
    return true;
  }
  return false;
}

// Moves a spot back until it is far enough from all others in its own row and in the two rows on each side.
Spot Crowd::FindRoom(int row, Spot spot) const {
  if (!m_rows[row].empty()) {
    const Spot& last = m_rows[row].back();
    spot.X = std::min(spot.X, last.X - GapTo(last, spot, 0));
  }
  int away = 1;  // distance to the rows that are checked next
  while (away < std::ssize(TightGaps)) {
    const bool has_moved = StepBehind(row - away, away, spot) || StepBehind(row + away, away, spot);
    away = has_moved ? 1 : away + 1;  // after each step, the nearer rows may be in the way again
  }
  return spot;
}

struct Standing {
  Avatar* Unit;
  float X;           // the unit's real position, measured towards the enemy
  float DrawnAhead;  // how far in front of its real position the unit is drawn; 0 or less
};

// Returns the living units in the order in which they choose their spots, mostly from the front to the rear. A unit
// that is drawn behind its real position chooses later, so that the figures do not change places all the time. This
// effect is limited, so that melee fighters still choose before archers who are far behind them.
std::vector<Standing> FromTheFront(const UnitList& units) {
  constexpr float ClearlyAhead = 60;
  std::vector<Standing> line;
  line.reserve(units.size());
  for (Avatar* unit : units.Units()) {
    const float forward = Forward(unit->Team);
    if (!unit->IsDead()) line.push_back({unit, unit->CurPos().x * forward, unit->GoalDrawOffset * forward});
  }
  std::ranges::stable_sort(line, std::ranges::greater(),
                           [](const Standing& each) { return each.X + std::max(each.DrawnAhead / 2, -ClearlyAhead); });
  return line;
}

}  // namespace

// From the front to the rear, each warrior gets his own position if it is free, or else the first free spot behind it.
// Heroes and bosses are always drawn where they stand.
void FormRanks(const UnitList& units) {
  // A warrior moves forward only if the better spot is at least WorthMoving ahead of him. He is drawn at most Deepest
  // behind his real position.
  constexpr float WorthMoving = 60, Deepest = 1000;
  const std::vector<Standing> line = FromTheFront(units);
  Crowd crowd(line.size());
  for (const auto& [unit, x, drawn_ahead] : line) {
    const int row = Crowd::RowOf(*unit);
    Spot spot{x, unit->BodyRect.x};
    if (unit->MyAvatarType() == AvatarType::Warrior) {
      spot = crowd.FindRoom(row, spot);
      // A warrior stays at his last spot while the best one is only a little farther ahead.
      const float last = x + drawn_ahead;
      const bool stays = last < spot.X && last > spot.X - WorthMoving;
      if (stays) spot = crowd.FindRoom(row, {last, spot.Width});
    }
    const bool is_row_too_long = spot.X < x - Deepest;
    if (is_row_too_long) {  // draws the next units over those at the front
      crowd.ClearRow(row);
      spot.X = x;
    }
    crowd.Add(row, spot);
    unit->GoalDrawOffset = (spot.X - x) * Forward(unit->Team);
  }
}
