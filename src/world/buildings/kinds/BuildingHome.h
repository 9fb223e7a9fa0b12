#pragma once

#include "world/buildings/kinds/BuildingHomePK.h"
#include "world/buildings/kinds/WaitingLine.h"

// The great house. It leads to the chief, and lies in ruins for a while when the tribe was attacked in its absence.
class BuildingHome : public BuildingHomePK {
 public:
  void ShowUIOperation() override;

 private:
  void OnStartInHome() override;
  void OnCheckInHome(Avatar& avatar) override;
  void OnCheckOutHome(Avatar& avatar) override;

  Routine Rebuild();
  void ScheduleIslandRefresh();

  WaitingLine m_waiting_line;
};
