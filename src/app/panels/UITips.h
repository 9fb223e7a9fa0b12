#pragma once

#include <string>

#include "app/panels/UIGameBehavier.h"

// A panel with a text, which appears at the place of another object. It closes when the player taps on the world.
class UITips : public UIGameBehavier {
 public:
  using UIGameBehavier::Create;
  void Create(SceneObject& parent, const std::string& tips);

 private:
  Ref<Label> UILabelText;
  FIELDS(UITips, UILabelText)
};
