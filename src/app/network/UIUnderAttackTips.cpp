#include "app/network/UIUnderAttackTips.h"

#include "app/Common.h"
#include "app/widgets/Looks.h"
#include "data/rows/CommonData.h"
#include "model/base/CommonManager.h"

COMPONENT(UIUnderAttackTips)

// Shows the name and sex of the attacker, and how long the attack can still last.
void UIUnderAttackTips::Create(const std::string& name, int sex, double start_timeoa) {
  constexpr int Woman = 2;  // the value that the server sends for female players
  SetText(UILabelName, EscapeMarkup(name));
  SetSprite(UISpriteIcon, sex == Woman ? "PlayerIconF" : "PlayerIconM");
  const DateTime start = DateTime::FromOA(start_timeoa).value_or(DateTime());
  const auto time_left = [start] {
    return CommonManager::TimeLeft(CommonManager::MyCommonData().UnderAttackExpTime, start);
  };
  m_countdown.Start(*this, time_left, [this](int seconds) { ShowTime(UILabelRemainTime, seconds); });
  // After the countdown, raises OnTimeIsOver every five seconds. Each time, CommonNetwork asks the server whether the
  // attack is over, and removes this message if it is.
  constexpr float EventPeriod = 5;  // seconds
  Every(EventPeriod, [this] {
    if (!m_countdown.IsRunning()) OnTimeIsOver();
  });
}
