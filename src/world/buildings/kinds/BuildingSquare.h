#pragma once

#include <map>

#include "world/buildings/Building.h"

// A square that stores goods. ShownCount says how many pieces of each product could be drawn on the square, at most
// five. But nothing draws them at present.
class BuildingSquare : public Building {
 public:
  int ShownCount(int product_id) const;

 private:
  void RegDelegates() override;
  void OnStartInHome() override { ScheduleRefresh(); }
  void OnBuildingUpgrade() override;
  void OnBuildingStorageUpdate();
  void ScheduleRefresh();
  Routine Refresh();

  std::map<int, int> m_shown_counts;  // by product
  TimedCall m_refresh;
};
