#pragma once

#include "platform/scene/Component.h"

// For an object with a Panel that shows only a part of its contents, such as a long list. Gives this panel a new
// height, so that it reaches down to the lower edge of the screen, whatever the height of the screen.
class UIPanelDArea : public Component {
 private:
  void Start() override;
  void Fit();

  // Height of the strip at the top of the screen that the panel leaves free, in UI units. The panel becomes as high as
  // the screen without this strip.
  int TitleHeight = 0;
  FIELDS(UIPanelDArea, TitleHeight)
};
