#pragma once

#include <string>

#include "platform/ui/Countdown.h"
#include "platform/ui/Ui.h"

// Tells the player that another tribe is attacking his home, and when the attack should be over. The message fills the
// screen at the login. If the player has already entered the game, it is a small note.
class UIUnderAttackTips : public Component {
 public:
  // Raised every few seconds once the countdown has reached 0, until the attack has ended.
  Event<> OnTimeIsOver;

  void Create(const std::string& name, int sex, double start_timeoa);

 private:
  Ref<Label> UILabelName, UILabelRemainTime;
  Ref<Sprite> UISpriteIcon;

  Countdown m_countdown;

  FIELDS(UIUnderAttackTips, UISpriteIcon, UILabelName, UILabelRemainTime)
};
