#pragma once

#include <string>

#include "platform/ui/Ui.h"

class UIProcessBar;
struct AttribType;

// The numbers of one row. The bar shows Cur, and with ShowUp also Up, as parts of Max.
struct AttribNumbers {
  float Cur = 0, Max = 0;
  float Up = 0;          // the value after an upgrade
  bool ShowMax = false;  // writes "3/10"
  bool ShowUp = false;   // writes "3 +2", whatever ShowMax says
  bool IsTime = false;   // with ShowUp, the numbers are seconds
};

// A row of a list of numbers: a name, and a value with its limit or with what an upgrade makes of it. It pulses when
// the value changes.
class UICommonAttribItem : public Component {
 public:
  void Create(const std::string& name, const std::string& icon, const AttribNumbers& numbers);
  void Create(const std::string& name, const std::string& cur_st);
  void CreateBonus(AttribType attrib, float bonus);  // only what is added: "+2.5"

  void ResetUpdateCount() { m_update_count = 0; }  // the next value comes without a pulse

  Ref<Label> UILabelName, UILabelValueCur;
  Ref<Label> UILabelValueMax;  // takes the difference, or else the whole value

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
