#pragma once

#include "app/panels/UIGameBehavier.h"

// Base of the sea map's panels. A dark mask covers what is behind them.
class MapPanel : public UIGameBehavier {
 protected:
  void Created() override {
    UIGameBehavier::Created();
    ShowMask();
  }
  // To be called when another panel opens or closes. Hides this panel while the other one is open.
  void HideWhile(bool is_other_open) {
    if (!IsDying()) SetUIVisible(!is_other_open);
  }
};
