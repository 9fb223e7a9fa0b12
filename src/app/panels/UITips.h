#pragma once

#include <string>

#include "app/panels/UIGameBehavier.h"

// A hint beside another object. Like every panel, it closes when the player taps elsewhere.
class UITips : public UIGameBehavier {
 public:
  using UIGameBehavier::Create;
  void Create(SceneObject& parent, const std::string& tips);

 private:
  Ref<Label> UILabelText;
  FIELDS(UITips, UILabelText)
};
