#include "ui/common/cards/UIAvatarAttribItem.h"

#include "app/widgets/Looks.h"

COMPONENT(UIAvatarAttribItem)

namespace {

// Rounds up values above 1.
std::string AttribValueText(AttribType atype, float value) {
  const bool is_percent =
      atype == AttribType::HPGrowth || atype == AttribType::ATKGrowth || atype == AttribType::ActionChance;
  return NumberText(value > 1 ? std::ceil(value) : value) + (is_percent ? "%" : "");
}

}  // namespace

// Shows the name of an attribute, its value and its increase. With AutoPos, places them side by side.
void UIAvatarAttribItem::Create(AttribType atype, float cur_value, float up_value) {
  SetText(LableAttribTitle, Texts::Get(atype.Name()));
  SetText(UILabelValue, AttribValueText(atype, cur_value));
  SetText(UILabelValueUp, "+" + AttribValueText(atype, up_value));
  SetShown(LableAttribTitle, true);
  SetShown(UILabelValue, cur_value > NoValue);  // 0 is shown
  SetShown(UILabelValueUp, up_value > 0);
  if (!AutoPos) return;

  int right = LableAttribTitle ? LableAttribTitle->Width() : 0;
  const auto append = [&right](const Ref<Label>& label, int gap) {
    if (!label || !label->Object().IsShownSelf()) return;
    label->Object().Position = {static_cast<float>(right + gap), 0, 0};
    right += gap + label->Width();
  };
  append(UILabelValue, 15);
  append(UILabelValueUp, 5);
}

// Shows an icon and one value, with or without the name of the attribute and a plus sign.
void UIAvatarAttribItem::Create(AttribType atype, float value, const Color& font_color, bool plus, bool show_title) {
  SetSprite(UISpriteIcon, "Property" + std::string(atype.Name()));
  SetText(LableAttribTitle, Texts::Get(atype.Name()));
  SetText(UILabelValue, plus ? "+{0}" : "{0}", CeilToInt(value));
  SetColor(UILabelValue, font_color);
  SetShown(LableAttribTitle, show_title);
  SetShown(UILabelValue, true);
  SetShown(UILabelValueUp, false);
}
