#pragma once

#include "ui/common/UIBuilding.h"

// Shows how many diamonds it costs to finish the construction or upgrade of a building now.
class UIWorkersBusy : public UIBuilding {
 public:
  void Create(Building& busy_building) override;

 private:
  Ref<Label> UILabelDiamonds;
  FIELDS(UIWorkersBusy, UILabelDiamonds)
};
