#pragma once

#include <string>

#include "platform/ui/Ui.h"

class UIProcessBar;
struct AttribType;

// The numbers in a row of type UICommonAttribItem.
struct AttribNumbers {
  float Cur = 0;         // the current value; if the row has a bar, it shows this value as a part of Max
  float Max = 0;         // the largest value
  float Up = 0;          // the value after an upgrade
  bool ShowMax = false;  // writes Cur and Max, such as "3/10"
  bool ShowUp = false;   // writes "3 +2" if Cur is 3 and Up is 5
  bool IsTime = false;   // with ShowUp: the numbers are seconds, and are written as times
};

// A row in a list of numbers, such as the attributes of a warrior. It can pulse when its value changes.
class UICommonAttribItem : public Component {
 public:
  void Create(const std::string& name, const std::string& icon, const AttribNumbers& numbers);
  void Create(const std::string& name, const std::string& cur_st);
  void CreateBonus(AttribType attrib, float bonus);  // writes only the bonus, such as "+2.5"

  void ResetUpdateCount() { m_update_count = 0; }  // the row does not pulse when the next value appears

  Ref<Label> UILabelName, UILabelValueCur;
  // An optional label for the change, such as "+2". If AttribNumbers::ShowUp is false, it shows the value instead.
  Ref<Label> UILabelValueMax;

 protected:
  void Created() override;

 private:
  void ShowDifference(float cur, float up, bool is_time);
  void ShowValue(float cur, float max);
  void PulseAtChange(const std::string& value);

  Ref<Sprite> UISpriteIcon;
  Ref<UIProcessBar> UIProcessValue;
  Ref<Tween> UITweenValue;

  std::string m_last_cur_value_str;
  int m_update_count = 0;

  FIELDS(UICommonAttribItem, UILabelName, UILabelValueCur)
  OPTIONAL_FIELDS(UICommonAttribItem, UILabelValueMax, UISpriteIcon, UIProcessValue, UITweenValue)
};
