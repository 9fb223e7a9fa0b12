#include "app/widgets/UIProcessBar.h"

#include <algorithm>
#include <utility>

#include "app/CommonTexts.h"
#include "app/widgets/Looks.h"
#include "platform/base/Number.h"

COMPONENT(UIProcessBar)

void UIProcessBar::Created() {
  if (UISpriteBG) SetWidth(static_cast<float>(UISpriteBG->Width()), false);
}

// Sets the width of the background. With `center`, its middle is at x = 0, otherwise its left end.
void UIProcessBar::SetWidth(float width, bool center) {
  m_total_width = width;
  if (UISpriteBG) {
    UISpriteBG->Object().Position.x = center ? -width / 2 : 0;
    UISpriteBG->SetWidth(width);
  }
  // Bars and label are children of the background, so their x is measured from its left end.
  for (const Ref<Sprite>& bar : {UISpriteBar, UISpriteBarUp}) {
    if (bar) bar->Object().Position = {Margin, 0, 0};
  }
  if (UILabelCountdown) UILabelCountdown->Object().Position.x = width / 2;
}

void UIProcessBar::UpdateProcess(float persent, float uprate) {
  ShowPart(UISpriteBar, persent);
  ShowPart(UISpriteBarUp, uprate);
}

void UIProcessBar::SetTotalTime(float total_time) {
  m_total_time = total_time;
  UpdateProcess(0, 0);
}

void UIProcessBar::UpdateProcessByTime(float cur_time) {
  ShowPart(UISpriteBar, m_total_time > 0 ? cur_time / m_total_time : 0);
  const int seconds = std::max(CeilToInt(m_total_time - cur_time), 0);
  if (seconds == m_shown_seconds) return;
  m_shown_seconds = seconds;
  ShowTime(UILabelCountdown, seconds);
}

void UIProcessBar::ShowPart(const Ref<Sprite>& bar, float part) const {
  SetShown(bar, part > 0);
  if (bar && part > 0) bar->SetWidth(std::min(part, 1.0f) * m_total_width - 2 * Margin);
}
