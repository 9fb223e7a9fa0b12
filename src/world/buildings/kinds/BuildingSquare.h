#pragma once

#include <map>

#include "world/buildings/Building.h"

// A square that stores goods. This class computes how many pieces of each product should be visible on the square, at
// most five (ShownCount). No other class uses these numbers, so the goods are not drawn.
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
