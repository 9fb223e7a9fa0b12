#pragma once

#include "world/buildings/Building.h"

// Where workers go to work, and from where they carry its product home. It belongs to no tribe.
class BuildingMine : public Building {
 public:
  void Create(BuildingInst& inst, int team, const BuildingData& bdata, bool for_disp) override;
  void SetWorker(Avatar& avatar) override;

 private:
  void OnCheckInHome(Avatar& avatar) override;
  void OnCheckOutHome(Avatar& avatar) override;
};

// The forest. It answers no tap.
class BuildingMineWoods : public BuildingMine {
  void OnClickInHome() override {}
};
