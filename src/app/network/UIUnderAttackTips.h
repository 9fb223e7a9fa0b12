#pragma once

#include <string>

#include "platform/ui/Countdown.h"
#include "platform/ui/Ui.h"

// Keeps the player company while another attacks the home, which cannot be entered meanwhile.
class UIUnderAttackTips : public Component {
 public:
  Event<> OnTimeIsOver;  // once, and not sooner than 5 seconds after its creation

  void Create(const std::string& name, int sex, double start_timeoa);

 private:
  Routine TellWhenOver();

  Ref<Label> UILabelName, UILabelRemainTime;
  Ref<Sprite> UISpriteIcon;

  Countdown m_countdown;

  FIELDS(UIUnderAttackTips, UISpriteIcon, UILabelName, UILabelRemainTime)
};
