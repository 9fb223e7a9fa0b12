#pragma once

#include "app/panels/UIGameBehavier.h"

// Base of the panels that open over the sea map. A dark mask covers the map while such a panel is open.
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
