#include "app/network/UIUnderAttackTips.h"

#include "app/Common.h"
#include "app/widgets/Looks.h"
#include "data/rows/CommonData.h"
#include "model/base/CommonManager.h"

COMPONENT(UIUnderAttackTips)

void UIUnderAttackTips::Create(const std::string& name, int sex, double start_timeoa) {
  constexpr int Woman = 2;
  SetText(UILabelName, PlainText(name));
  SetSprite(UISpriteIcon, sex == Woman ? "PlayerIconF" : "PlayerIconM");
  const DateTime start = DateTime::FromOA(start_timeoa).value_or(DateTime());
  m_countdown.Start(
      *this, [start] { return CommonManager::TimeLeft(CommonManager::MyCommonData().UnderAttackExpTime, start); },
      [this](int seconds) { ShowTime(UILabelRemainTime, seconds); });
  Run(TellWhenOver());
}

// Each answer of a server that is slow to end the attack makes a new tip, whose time is over from the start.
Routine UIUnderAttackTips::TellWhenOver() {
  constexpr float BetweenQuestions = 5;
  co_await Seconds(BetweenQuestions);
  while (m_countdown.IsRunning()) co_await NextFrame();
  OnTimeIsOver();
}
