#pragma once

#include "world/buildings/Building.h"
#include "world/buildings/kinds/WaitingLine.h"

// An empty plot, on which the player can build something. It cannot be attacked.
class BuildSlot : public Building {
 public:
  void ShowUIOperation() override;
};

// A tower or a war flag.
class BuildingBattle : public Building {};

class BuildingWarehouse : public Building {
 public:
  void ShowUIOperation() override;
};

// The elite market.
class BuildingHorseSlot : public Building {
 public:
  void ShowUI(bool show) override;
};

// The order board.
class BuildingHomeBoard : public Building {
 public:
  void ShowUIOperation() override;

 private:
  void OnClickInHome() override;
};

// The arena.
class BuildingHomeFlag : public Building {
  void OnClickInHome() override;
};

// The gate, where visitors wait.
class BuildingGate : public Building {
 public:
  void ShowUIOperation() override;

 private:
  float TitleHeight() const override { return BodyRect.y / 2; }
  void OnCheckInHome(Avatar& avatar) override;
  void OnCheckOutHome(Avatar& avatar) override;

  WaitingLine m_waiting_line;
};
