/*
 * Lays out the shown children in rows and columns, rows going down. FitCells has to run first, as
 * it sets the cell size and first place that the loop reads.
 */
#include "platform/ui/widgets/Grid.h"

#include <algorithm>

#include "platform/base/Number.h"
#include "platform/ui/widgets/Look.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/Widget.h"

COMPONENT(Grid)

void Grid::Reposition() {
  if (FitsCells) FitCells();
  int index = 0;
  for (SceneObject* child : Object().Children()) {
    if (!child->IsShownSelf()) continue;
    const int line = PerLine > 0 ? index / PerLine : 0, place = PerLine > 0 ? index % PerLine : index;
    const int column = Direction == GridDirection::Horizontal ? place : line;
    const int row = Direction == GridDirection::Horizontal ? line : place;
    child->Position = Vec3{CellWidth * static_cast<float>(column), -CellHeight * static_cast<float>(row)} + m_first;
    ++index;
  }
  if (OnReposition.HasListeners()) m_report = After(0, [this] { OnReposition(Object()); });
}

void Grid::FitCells() {
  constexpr float Gap = 16;
  CellWidth = CellHeight = 0;
  for (const SceneObject* child : Object().Children()) {
    const Rect area = Widget::BoundsOf(*child);
    CellWidth = std::max(CellWidth, area.width + Gap);
    CellHeight = std::max(CellHeight, area.height + Gap);
  }
  m_first = {CellWidth / 2, -CellHeight / 2, 0};
  const Panel* panel = Get<Panel>();
  // A widest child of 104 makes cells of 120, so a view of 480 takes 4. The minimum is 1, because
  // 0 would put everything on one line.
  if (panel && CellWidth > 0) PerLine = std::max(ToInt(panel->View().width / CellWidth), 1);
}

void Grid::RepositionLater() { RequestArrange(); }

void Grid::ChildrenChanged() {
  if (Auto) RequestArrange();
}

Rect Grid::TakeDefaultLook(std::string_view, const DefaultParts&) {
  Auto = FitsCells = true;
  // The area lies below the origin, where the rows go.
  const Rect area{0, -Look::ListSize.y, Look::ListSize.x, Look::ListSize.y};
  Look::MakeList(Object(), area);
  return area;
}
