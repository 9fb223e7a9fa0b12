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

// Shows name, icon and numbers. If the row has a bar, it is full when the value reaches numbers.Max. numbers.Up is the
// value after an upgrade.
void UICommonAttribItem::Create(const std::string& name, const std::string& icon, const AttribNumbers& numbers) {
  SetText(UILabelName, name);
  if (UISpriteIcon && !icon.empty()) {
    UISpriteIcon->SetSprite(icon);
    UISpriteIcon->TakeNaturalSize();
  }
  if (numbers.ShowUp) {
    ShowDifference(numbers.Cur, numbers.Up, numbers.IsTime);
  } else {
    ShowValue(numbers.Cur, numbers.ShowMax ? numbers.Max : 0);
  }
  if (!UIProcessValue) return;
  const bool has_limit = numbers.Max > 0;
  const float length = has_limit ? numbers.Cur / numbers.Max : 0;
  const float length_after_upgrade = has_limit && numbers.ShowUp ? numbers.Up / numbers.Max : 0;
  UIProcessValue->UpdateProcess(length, length_after_upgrade);
}

void UICommonAttribItem::Create(const std::string& name, const std::string& cur_st) {
  SetText(UILabelName, name);
  SetText(UILabelValueCur, cur_st);
  PulseAtChange(cur_st);
}

void UICommonAttribItem::CreateBonus(AttribType attrib, float bonus) {
  Create(Texts::Get(attrib.Name()), "", {.Up = bonus, .ShowUp = true});
}

// Writes the value and its change after an upgrade, such as "3 +2" if `cur` is 3 and `up` is 5. If the value is 0,
// writes only the change.
void UICommonAttribItem::ShowDifference(float cur, float up, bool is_time) {
  const auto text_of = [&](double number) {
    return is_time ? CommonTexts::GetTimeStringBySeconds(ToInt(number)) : NumberText(number);
  };
  constexpr const char *Green = "[60ff60] ", *Red = "[ff0000] ", *EndOfColor = "[-]";
  const double gain = RoundTo(up - cur, 1) + 0.0;  // adding 0 turns -0 into 0; the text would otherwise be "-0"
  std::string value;
  std::string difference = (gain > 0 ? "+" : "") + text_of(gain);
  if (cur != 0) {
    value = text_of(CeilToInt(cur));
    difference = gain == 0 ? "" : (gain > 0 ? Green : Red) + difference + EndOfColor;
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
