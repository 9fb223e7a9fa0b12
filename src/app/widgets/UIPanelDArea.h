#pragma once

#include "platform/scene/Component.h"

// Lets the clipping panel on its object reach down to the lower edge of the screen, whose height differs.
class UIPanelDArea : public Component {
 private:
  void Start() override;
  void Fit();

  int TitleHeight = 0;  // what stays free of the screen's height
  FIELDS(UIPanelDArea, TitleHeight)
};
