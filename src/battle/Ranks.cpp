#include "battle/Ranks.h"

#include <algorithm>
#include <array>
#include <vector>

#include "battle/UnitList.h"
#include "scene/avatars/Avatar.h"

namespace {

// Where somebody is drawn. Places are measured towards the enemy.
struct Spot {
  float Place, Width;
};

// Those who have a spot already, in rows by their lanes.
class Crowd {
 public:
  explicit Crowd(std::size_t size) : m_tightness(std::clamp((static_cast<float>(size) - 8) / 20, 0.0f, 1.0f)) {}

  static int RowOf(const Avatar& unit);
  Spot FindRoom(int row, Spot spot) const;  // there, or else the next behind it
  void Add(int row, const Spot& spot) { m_rows[row].push_back(spot); }
  void BeginAnew(int row) { m_rows[row].clear(); }

 private:
  static constexpr int Rows = 24;  // also those of the air

  float GapTo(const Spot& other, const Spot& spot, int rows_away) const;
  bool StepBehind(int row, int rows_away, Spot& spot) const;

  std::array<std::vector<Spot>, Rows> m_rows;  // each from the front to the rear
  float m_tightness;
};

int Crowd::RowOf(const Avatar& unit) {
  constexpr float Height = 20;
  return std::clamp(static_cast<int>(unit.DefaultY / Height), 0, Rows - 1);
}

constexpr float RoomyGaps[] = {1.1f, 0.8f, 0.6f}, TightGaps[] = {1, 0.4f, 0.2f};  // in widths, by the rows between

float Crowd::GapTo(const Spot& other, const Spot& spot, int rows_away) const {
  return (other.Width + spot.Width) / 2 * Lerp(RoomyGaps[rows_away], TightGaps[rows_away], m_tightness);
}

// Behind whoever of that row is in the way. False when nobody is.
bool Crowd::StepBehind(int row, int rows_away, Spot& spot) const {
  constexpr float WidestGap = 400;
  if (row < 0 || row >= Rows) return false;
  for (auto other = m_rows[row].rbegin(); other != m_rows[row].rend(); ++other) {
    if (other->Place > spot.Place + WidestGap) break;
    const float gap = GapTo(*other, spot, rows_away);
    if (spot.Place <= other->Place - gap || spot.Place >= other->Place + gap) continue;
    spot.Place = other->Place - gap;
    return true;
  }
  return false;
}

Spot Crowd::FindRoom(int row, Spot spot) const {
  if (!m_rows[row].empty()) {
    const Spot& last = m_rows[row].back();
    spot.Place = std::min(spot.Place, last.Place - GapTo(last, spot, 0));
  }
  for (int away = 1; away < std::ssize(TightGaps);) {
    const bool has_moved = StepBehind(row - away, away, spot) || StepBehind(row + away, away, spot);
    away = has_moved ? 1 : away + 1;
  }
  return spot;
}

struct Standing {
  Avatar* Who;
  float Place, DrawnAhead;
};

// Who is drawn behind another stays there until he is clearly ahead, as one who strikes is of one who shoots.
std::vector<Standing> FromTheFront(const UnitList& units) {
  constexpr float ClearlyAhead = 60;
  std::vector<Standing> line;
  line.reserve(units.size());
  for (Avatar* unit : units.Units()) {
    const float forward = Forward(unit->Team);
    if (!unit->IsDead()) line.push_back({unit, unit->CurPos().x * forward, unit->GoalDrawOffset * forward});
  }
  std::ranges::stable_sort(line, std::ranges::greater(), [](const Standing& each) {
    return each.Place + std::max(each.DrawnAhead / 2, -ClearlyAhead);
  });
  return line;
}

}  // namespace

void FormRanks(const UnitList& units) {
  constexpr float WorthMoving = 60, Deepest = 1000;
  const std::vector<Standing> line = FromTheFront(units);
  Crowd crowd(line.size());
  for (const auto& [unit, place, drawn_ahead] : line) {
    const int row = Crowd::RowOf(*unit);
    Spot spot{place, unit->BodyRect.x};
    if (unit->MyAvatarType() == AvatarType::Warrior) {
      spot = crowd.FindRoom(row, spot);
      const float last = place + drawn_ahead;
      if (last < spot.Place && last > spot.Place - WorthMoving) spot = crowd.FindRoom(row, {last, spot.Width});
    }
    if (spot.Place < place - Deepest) {
      crowd.BeginAnew(row);
      spot.Place = place;
    }
    crowd.Add(row, spot);
    unit->GoalDrawOffset = (spot.Place - place) * Forward(unit->Team);
  }
}
