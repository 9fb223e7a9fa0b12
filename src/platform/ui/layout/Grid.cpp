#include "platform/ui/layout/Grid.h"

#include <algorithm>

#include "platform/base/Number.h"
#include "platform/ui/widgets/Look.h"
#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/Widget.h"

COMPONENT(Grid)

// Puts each shown child into its cell, line by line. The direction of a line may be horizontal or vertical.
void Grid::Reposition() {
  if (FitsCells) FitCells();
  std::vector<SceneObject*> cells = Object().Children();
  std::erase_if(cells, [](const SceneObject* each) { return !each->IsShownSelf(); });
  const int count = static_cast<int>(cells.size());
  const int per_line = PerLine > 0 ? PerLine : count;
  const bool is_horizontal = Direction == GridDirection::Horizontal;
  for (int index = 0; index < count; ++index) {
    const int line = index / per_line;
    const int cells_in_line = std::min(per_line, count - line * per_line);  // the last line may have fewer
    const float middle_of_line = Centered ? static_cast<float>(cells_in_line - 1) / 2 : 0;
    const float along_line = static_cast<float>(index % per_line) - middle_of_line;
    const float across_lines = static_cast<float>(line);
    const float column = is_horizontal ? along_line : across_lines;
    const float row = is_horizontal ? across_lines : along_line;
    cells[index]->Position = Vec3{CellWidth * column, -CellHeight * row} + m_first;
  }
}

// Makes the cells large enough for the largest child, and puts as many into a line as the panel has room for.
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
  if (panel && CellWidth > 0) PerLine = std::max(ToInt(panel->View().width / CellWidth), 1);
}

void Grid::ChildrenChanged() {
  if (Auto) RequestArrange();
}

// If the template does not describe the grid, it becomes a list that scrolls.
Rect Grid::BuildDefaultLook(std::string_view, const DefaultParts&) {
  Auto = FitsCells = true;
  const Rect area{0, -Look::ListSize.y, Look::ListSize.x, Look::ListSize.y};
  Look::MakeScrollable(Object(), area);
  return area;
}
