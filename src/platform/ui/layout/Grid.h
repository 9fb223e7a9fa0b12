#pragma once

#include "platform/base/Enum.h"
#include "platform/scene/Component.h"

ENUM(GridDirection, Horizontal, Vertical)

// Arranges the shown children of its object in cells of equal size.
class Grid : public Component {
 public:
  float CellWidth = 100, CellHeight = 100;
  GridDirection Direction;  // the direction of a line of cells
  int PerLine = 0;          // the number of cells in a line; 0: all in one line
  // Adapts the size of the cells to the largest child, and PerLine to the width of the object's Panel.
  bool FitsCells = false;
  bool Centered = false;  // centres each line on the object's position, instead of starting it there
  bool Auto = false;      // calls Reposition after a child was added, removed, shown or hidden

  void Reposition();  // arranges the children now

 private:
  void ChildrenChanged() override;
  void Arrange() override { Reposition(); }
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;

  void FitCells();

  Vec3 m_first;  // the position of the first cell

  FIELDS(Grid, CellWidth, CellHeight, Direction, PerLine, FitsCells, Centered, Auto)
};
