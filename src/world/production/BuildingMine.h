#pragma once

#include "world/buildings/Building.h"

// A mine, where workers get a product that they carry to another building. It belongs to no tribe.
class BuildingMine : public Building {
 public:
  void Create(BuildingInst& inst, int team, const BuildingData& bdata, bool for_disp) override;
  void SetWorker(Avatar& avatar) override;

 private:
  void OnCheckInHome(Avatar& avatar) override;
  void OnCheckOutHome(Avatar& avatar) override;
};

// The forest. A tap on it opens nothing.
class BuildingMineWoods : public BuildingMine {
  void OnClickInHome() override {}
};
