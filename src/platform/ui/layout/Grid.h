#pragma once

#include "platform/base/Enum.h"
#include "platform/scene/Component.h"

ENUM(GridDirection, Horizontal, Vertical)

// Sets the shown children of its object in cells, in their order: the first at the object's own place, the next to the
// right of it, or below.
class Grid : public Component {
 public:
  float CellWidth = 100, CellHeight = 100;
  GridDirection Direction;
  int PerLine = 0;  // then the next line begins; 0: all in one line
  // Cells as large as the largest child, and as many in a line as the panel on the object has room for.
  bool FitsCells = false;
  bool Centered = false;  // each line has its middle at the object, not its first cell
  bool Auto = false;      // also by itself, when a child came, went, was shown or hidden

  void Reposition();  // at once

 private:
  void ChildrenChanged() override;
  void Arrange() override { Reposition(); }
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  void FitCells();

  Vec3 m_first;  // place

  FIELDS(Grid, CellWidth, CellHeight, Direction, PerLine, FitsCells, Centered, Auto)
};
