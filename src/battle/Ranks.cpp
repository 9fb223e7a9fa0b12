#include "battle/Ranks.h"

#include <algorithm>
#include <array>
#include <vector>

#include "battle/UnitList.h"
#include "scene/avatars/Avatar.h"

namespace {

constexpr int Rows = 24;  // also those of the air
constexpr float RowHeight = 20;
constexpr float Gaps[] = {1, 0.4f, 0.2f};  // to one in the same row, in the next, and so on; in widths
constexpr float Deepest = 1000;            // beyond that a second crowd stands in the first
constexpr float WorthMoving = 60;

// Where somebody is drawn. Places are measured towards the enemy.
struct Spot {
  float Place, Width;
};
using Row = std::vector<Spot>;  // from the front to the rear

struct Standing {
  Avatar* Who;
  float Place, DrawnAhead;
};

// Who is drawn behind another stays there until he is clearly ahead.
std::vector<Standing> FromTheFront(const UnitList& units) {
  std::vector<Standing> line;
  line.reserve(units.size());
  for (Avatar* unit : units.Units()) {
    const float forward = Forward(unit->Team);
    if (!unit->IsDead()) line.push_back({unit, unit->CurPos().x * forward, unit->GoalAside * forward});
  }
  std::ranges::stable_sort(line, std::ranges::greater(),
                           [](const Standing& each) { return each.Place + each.DrawnAhead / 2; });
  return line;
}

// Behind the first of that row who is in the way. False when nobody is.
bool StepBehind(const Row& row, float gap, Spot& spot) {
  constexpr float WidestGap = 400;
  for (auto other = row.rbegin(); other != row.rend() && other->Place < spot.Place + WidestGap; ++other) {
    const float reach = (other->Width + spot.Width) / 2 * gap;
    if (spot.Place <= other->Place - reach || spot.Place >= other->Place + reach) continue;
    spot.Place = other->Place - reach;
    return true;
  }
  return false;
}

Spot FindRoom(const std::array<Row, Rows>& rows, int row, Spot spot) {
  if (!rows[row].empty()) {
    const Spot& last = rows[row].back();
    spot.Place = std::min(spot.Place, last.Place - (last.Width + spot.Width) / 2 * Gaps[0]);
  }
  for (bool is_free = false; !is_free;) {
    is_free = true;
    for (int away = 1; away < std::ssize(Gaps); ++away) {
      if (row >= away && StepBehind(rows[row - away], Gaps[away], spot)) is_free = false;
      if (row + away < Rows && StepBehind(rows[row + away], Gaps[away], spot)) is_free = false;
    }
  }
  return spot;
}

}  // namespace

void FormRanks(const UnitList& units) {
  std::array<Row, Rows> rows;
  for (const auto& [unit, place, drawn_ahead] : FromTheFront(units)) {
    const int row = std::clamp(static_cast<int>(unit->DefaultY / RowHeight), 0, Rows - 1);
    Spot spot{place, unit->BodyRect.x};
    if (unit->MyAvatarType() == AvatarType::Warrior) {
      spot = FindRoom(rows, row, spot);
      const float last = place + drawn_ahead;
      if (last < spot.Place && last > spot.Place - WorthMoving) spot = FindRoom(rows, row, {last, spot.Width});
    }
    if (spot.Place < place - Deepest) {
      spot.Place = place;
      rows[row].clear();
    }
    rows[row].push_back(spot);
    unit->GoalAside = (spot.Place - place) * Forward(unit->Team);
  }
}
