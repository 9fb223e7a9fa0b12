#pragma once

#include <string>

#include "platform/ui/Ui.h"

// A speech bubble whose tail points at something on the screen. See Common::ShowWordsTips.
class UIWordTips : public Component {
 public:
  // `pivot` is the corner of the bubble at which the tail is.
  void Create(const std::string& words, Anchor pivot, bool show_mask);

 private:
  void FitBubble(Anchor pivot);

  Ref<Label> UILabelWords;
  Ref<Sprite> UISpriteBG;  // the bubble; its picture has the tail at the lower left

  FIELDS(UIWordTips, UILabelWords, UISpriteBG)
};
