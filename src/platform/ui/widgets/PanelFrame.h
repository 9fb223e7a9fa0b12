#pragma once

#include <string>

#include "platform/scene/Component.h"

// Frames the panel on its object: <UIShop.PanelFrame Width="800" Height="560" Title="Caption.Shop">. See
// Look::AddFrame. It grows in, unless the object has a motion of its own.
class PanelFrame : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Created() override;

  float Width = 640, Height = 480;
  std::string Title;  // the key of its text
  FIELDS(PanelFrame, Width, Height, Title)
};
