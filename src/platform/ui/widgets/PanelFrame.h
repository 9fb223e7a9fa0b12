#pragma once

#include <string>

#include "platform/scene/Component.h"

// Gives a panel a frame with a title. In a template: <UIHero.PanelFrame Width="1000" Height="690" Title="Hero">. A
// panel without a tween also gets an opening animation.
class PanelFrame : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Created() override;

  float Width = 640, Height = 480;
  std::string Title;  // the key of a text
  FIELDS(PanelFrame, Width, Height, Title)
};
