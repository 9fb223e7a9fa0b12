#pragma once

#include <string>

#include "platform/ui/Ui.h"

// A speech bubble whose tail points at something on the screen. See Common::ShowWordsTips.
class UIWordTips : public Component {
 public:
  // The pivot is the corner with the tail.
  void Create(const std::string& words, Anchor pivot, bool show_mask);

 private:
  Ref<Label> UILabelWords;
  Ref<Sprite> UISpriteBG;  // drawn with its tail at the lower left

  FIELDS(UIWordTips, UILabelWords, UISpriteBG)
};
