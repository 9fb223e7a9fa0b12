#pragma once

#include <string>

#include "platform/scene/Component.h"

// Adds a frame to the panel of a template, for example <UIHero.PanelFrame Width="1000" Height="690" Title="Hero">. Also
// lets the panel grow when it opens, unless it has a tween of its own.
class PanelFrame : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Created() override;

  float Width = 640, Height = 480;
  std::string Title;  // the key of a text
  FIELDS(PanelFrame, Width, Height, Title)
};
