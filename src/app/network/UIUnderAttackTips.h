#pragma once

#include <string>

#include "platform/ui/Countdown.h"
#include "platform/ui/Ui.h"

// Keeps the player company while another attacks the home, which cannot be entered meanwhile. For who is in the game
// already it is a note (UIUnderAttackNote).
class UIUnderAttackTips : public Component {
 public:
  Event<> OnTimeIsOver;  // every few seconds, until the tip is gone

  void Create(const std::string& name, int sex, double start_timeoa);

 private:
  Ref<Label> UILabelName, UILabelRemainTime;
  Ref<Sprite> UISpriteIcon;

  Countdown m_countdown;

  FIELDS(UIUnderAttackTips, UISpriteIcon, UILabelName, UILabelRemainTime)
};
