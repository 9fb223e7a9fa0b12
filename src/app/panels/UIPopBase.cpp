#include "app/panels/UIPopBase.h"

#include <algorithm>

#include "app/Common.h"
#include "app/panels/Opened.h"
#include "app/scenes/UIFogBoard.h"
#include "platform/base/Number.h"

COMPONENT(UIPopBase)

void UIPopBase::Start() {
  if (TweenScaleUI) {
    ListenOnce(TweenScaleUI->OnEnd, [this] { OnStartTweenScaleFinish(); });
  } else {
    OnStartTweenScaleFinish();
  }
}

void UIPopBase::Step(float seconds) {
  if (m_cur_tick_time < 0 || UIFogBoard::HidesScene()) return;
  SetText(UILabelCountdown, FloorToInt(Duration - m_cur_tick_time));
  m_cur_tick_time += seconds;
  if (m_cur_tick_time < Duration) return;
  m_cur_tick_time = NotCounting;
  WaitToFinish();
}

// Plays the opening animation backwards, and then destroys the message.
void UIPopBase::WaitToFinish() {
  if (m_is_to_destroy) return;
  m_is_to_destroy = true;
  m_cur_tick_time = NotCounting;
  if (!TweenScaleUI) return OnEndTweenScaleFinish();
  TweenScaleUI->Duration = 0.3f;
  TweenScaleUI->OnEnd.Clear();
  ListenOnce(TweenScaleUI->OnEnd, [this] { OnEndTweenScaleFinish(); });
  TweenScaleUI->PlayReverse();
}

bool UIPopBase::RestartCountdown() {
  m_cur_tick_time = std::min(m_cur_tick_time, 0.0f);  // stays NotCounting while the message grows in or shrinks
  return !IsClosing();
}

void UIPopBase::ShowMask(bool transparent) {
  m_show_mask = true;
  m_mask_trans = transparent;
  Common::ShowMask(Object(), transparent);
  Opened::Add(*this, [this] { OnClickClose(); });
}

void UIPopBase::Enabled() {
  if (m_show_mask) Common::ShowMask(Object(), m_mask_trans);
}

void UIPopBase::CloseMask() {
  if (m_show_mask) Common::CloseMask(Object());
}
