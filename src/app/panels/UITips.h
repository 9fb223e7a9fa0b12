#pragma once

#include <string>

#include "app/panels/UIGameBehavier.h"

// A hint that hangs on something until the player does something else.
class UITips : public UIGameBehavier {
 public:
  using UIGameBehavier::Create;
  void Create(SceneObject& parent, const std::string& tips);

 private:
  Ref<Label> UILabelText;
  FIELDS(UITips, UILabelText)
};
