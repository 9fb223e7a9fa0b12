#pragma once

#include <map>

#include "world/buildings/Building.h"

// Where the units of its stock gather, one after the other and up to five of a kind.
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
