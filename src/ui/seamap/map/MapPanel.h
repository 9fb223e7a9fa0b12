#pragma once

#include "app/panels/UIGameBehavier.h"

// Base of the panels that open over the sea map. A dark mask covers the map while such a panel is open.
class MapPanel : public UIGameBehavier {
 protected:
  void Created() override {
    UIGameBehavier::Created();
    ShowMask();
  }
  // Hides this panel while another one is open, and shows it again when that has closed.
  void HideWhile(bool is_other_open) {
    if (!IsDying()) SetUIVisible(!is_other_open);
  }
};
