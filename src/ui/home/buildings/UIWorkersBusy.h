#pragma once

#include "ui/common/UIBuilding.h"

// Shows how many diamonds it costs to finish the work at a building at once.
class UIWorkersBusy : public UIBuilding {
 public:
  void Create(Building& busy_building) override;

 private:
  Ref<Label> UILabelDiamonds;
  FIELDS(UIWorkersBusy, UILabelDiamonds)
};
