#pragma once

#include "app/panels/UIGameBehavier.h"

// Base of the panels that open over the sea map, which they darken.
class MapPanel : public UIGameBehavier {
 protected:
  void Created() override {
    UIGameBehavier::Created();
    ShowMask();
  }
  // Steps aside for another panel and comes back, unless it has been closed meanwhile.
  void HideWhile(bool aside) {
    if (!IsDying()) SetUIVisible(!aside);
  }
};
