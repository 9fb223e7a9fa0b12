#pragma once

#include <string>

#include "app/panels/UIGameBehavier.h"

// A panel with a text, shown at the position of `parent`.
class UITips : public UIGameBehavier {
 public:
  using UIGameBehavier::Create;
  void Create(SceneObject& parent, const std::string& tips);

 private:
  Ref<Label> UILabelText;
  FIELDS(UITips, UILabelText)
};
