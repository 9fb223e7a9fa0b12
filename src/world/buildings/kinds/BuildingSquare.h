#pragma once

#include <map>

#include "world/buildings/Building.h"

// A square on which the units of its stock gather. They arrive one after the other, at most five of each kind.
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
