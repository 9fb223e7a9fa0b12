#pragma once

#include "platform/scene/Component.h"

// Extends the clipping panel on the same object down to the lower edge of the screen, whatever the height of the
// screen.
class UIPanelDArea : public Component {
 private:
  void Start() override;
  void Fit();

  int TitleHeight = 0;  // the part of the screen's height that the panel does not cover
  FIELDS(UIPanelDArea, TitleHeight)
};
