#pragma once

#include "world/buildings/kinds/BuildingHomePK.h"
#include "world/buildings/kinds/WaitingLine.h"

// The main building of a village, which opens the panel of the chief.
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
