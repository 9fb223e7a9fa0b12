#pragma once

#include "data/rows/ObjectData.h"
#include "platform/ui/Ui.h"

// One attribute: its name, its value, and what is added to it.
class UIAvatarAttribItem : public Component {
 public:
  static constexpr float NoValue = -1;

  void Create(AttribType atype, float cur_value, float up_value);
  void Create(AttribType atype, float value, const Color& font_color, bool plus, bool show_title);

 private:
  bool AutoPos = true;  // the labels follow each other from left to right
  Ref<Label> LableAttribTitle, UILabelValue, UILabelValueUp;
  Ref<Sprite> UISpriteIcon;

  FIELDS(UIAvatarAttribItem, AutoPos)
  OPTIONAL_FIELDS(UIAvatarAttribItem, LableAttribTitle, UILabelValue, UILabelValueUp, UISpriteIcon)
};
