#pragma once

#include <map>

#include "world/buildings/Building.h"

// A square that stores goods.
class BuildingSquare : public Building {
 public:
  int ShownCount(int product_id) const;  // how many pieces of the product to draw on the square: at most five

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
