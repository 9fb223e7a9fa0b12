#pragma once

#include "data/rows/ObjectData.h"
#include "platform/ui/Ui.h"

// One attribute: its name, its value and its increase, such as "Attack 30 +5"
class UIAvatarAttribItem : public Component {
 public:
  static constexpr float NoValue = -1;  // pass this to Create as cur_value or up_value to hide that number

  void Create(AttribType atype, float cur_value, float up_value);
  void Create(AttribType atype, float value, const Color& font_color, bool plus, bool show_title);

 private:
  bool AutoPos = true;  // places each label directly to the right of the text of the label before it
  Ref<Label> LableAttribTitle, UILabelValue, UILabelValueUp;
  Ref<Sprite> UISpriteIcon;

  FIELDS(UIAvatarAttribItem, AutoPos)
  OPTIONAL_FIELDS(UIAvatarAttribItem, LableAttribTitle, UILabelValue, UILabelValueUp, UISpriteIcon)
};
