#pragma once

#include "platform/scene/Component.h"

// Makes the Panel of its object reach down to the lower edge of the screen.
class UIPanelDArea : public Component {
 private:
  void Start() override;
  void Fit();

  // Height of the strip at the top of the screen that the panel leaves free, in UI units.
  int TitleHeight = 0;
  FIELDS(UIPanelDArea, TitleHeight)
};
