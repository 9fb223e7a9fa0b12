#include "ui/common/UICommonAttribItem.h"

#include "app/CommonTexts.h"
#include "app/widgets/UIProcessBar.h"
#include "data/rows/ObjectData.h"
#include "platform/base/Number.h"
#include "platform/base/Texts.h"

COMPONENT(UICommonAttribItem)

void UICommonAttribItem::Created() {
  if (UITweenValue) UITweenValue->Stop();
}

// Shows name, icon and numbers. The length of the bar is the current value divided by the largest value.
void UICommonAttribItem::Create(const std::string& name, const std::string& icon, const AttribNumbers& numbers) {
  const auto [cur, max, up, show_max, show_up, is_time] = numbers;
  SetText(UILabelName, name);
  if (UISpriteIcon && !icon.empty()) {
    UISpriteIcon->SetSprite(icon);
    UISpriteIcon->TakeNaturalSize();
  }
  if (show_up) {
    ShowDifference(cur, up, is_time);
  } else {
    ShowValue(cur, show_max ? max : 0);
  }
  if (UIProcessValue) UIProcessValue->UpdateProcess(max > 0 ? cur / max : 0, show_up && max > 0 ? up / max : 0);
}

void UICommonAttribItem::Create(const std::string& name, const std::string& cur_st) {
  SetText(UILabelName, name);
  SetText(UILabelValueCur, cur_st);
  PulseAtChange(cur_st);
}

void UICommonAttribItem::CreateBonus(AttribType attrib, float bonus) {
  Create(Texts::Get(attrib.Name()), "", {.Up = bonus, .ShowUp = true});
}

// Writes the current value and how much an upgrade changes it, in green or red. A current value of 0 is left out.
void UICommonAttribItem::ShowDifference(float cur, float up, bool is_time) {
  const auto text_of = [&](double number) {
    return is_time ? CommonTexts::GetTimeStringBySeconds(ToInt(number)) : NumberText(number);
  };
  const double gain = RoundTo(up - cur, 1) + 0.0;  // adding 0 turns -0 into 0, which would be written as "-0"
  std::string value, difference = (gain > 0 ? "+" : "") + text_of(gain);
  if (cur != 0) {
    value = text_of(CeilToInt(cur));
    difference = gain == 0 ? "" : (gain > 0 ? "[60ff60] " : "[ff0000] ") + difference + "[-]";
  }
  if (UILabelValueMax) {
    UILabelValueMax->SetText(difference);
  } else {
    value += difference;
  }
  SetText(UILabelValueCur, value);
  PulseAtChange(value);
}

// Writes "3", or "3/10" if `max` is above 0.
void UICommonAttribItem::ShowValue(float cur, float max) {
  const std::string value = FormatText(max > 0 ? "{0}/{1}" : "{0}", CeilToInt(cur), CeilToInt(max));
  if (UILabelValueMax) SetShown(UILabelValueCur, false);
  SetText(UILabelValueMax ? UILabelValueMax : UILabelValueCur, value);
  PulseAtChange(value);
}

void UICommonAttribItem::PulseAtChange(const std::string& value) {
  if (UITweenValue && m_update_count > 0 && value != m_last_cur_value_str) UITweenValue->Restart();
  m_last_cur_value_str = value;
  ++m_update_count;
}
