#pragma once

#include <map>

#include "world/buildings/Building.h"

// A square for the units that the building has in stock. It only computes how many of them to show, at most five of
// each kind, and creates no figures.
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
