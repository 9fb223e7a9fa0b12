#pragma once

#include "ui/common/UIBuilding.h"

// Shows how many diamonds it costs to finish the present work of a building now, such as its construction or upgrade.
class UIWorkersBusy : public UIBuilding {
 public:
  void Create(Building& busy_building) override;

 private:
  Ref<Label> UILabelDiamonds;
  FIELDS(UIWorkersBusy, UILabelDiamonds)
};
