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
  if (m_shown_for < 0 || UIFogBoard::HidesScene()) return;
  SetText(UILabelCountdown, FloorToInt(Duration - m_shown_for));
  m_shown_for += seconds;
  if (m_shown_for < Duration) return;
  m_shown_for = NotCounting;
  WaitToFinish();
}

// Lets the message shrink, by playing its opening animation backwards, and then destroys it.
void UIPopBase::WaitToFinish() {
  constexpr float ShrinkingTime = 0.3f;
  if (m_is_shrinking) return;
  m_is_shrinking = true;
  m_shown_for = NotCounting;
  if (!TweenScaleUI) return OnEndTweenScaleFinish();
  TweenScaleUI->Duration = ShrinkingTime;
  TweenScaleUI->OnEnd.Clear();  // removes the listener for the end of the opening animation
  ListenOnce(TweenScaleUI->OnEnd, [this] { OnEndTweenScaleFinish(); });
  TweenScaleUI->PlayReverse();
}

bool UIPopBase::RestartCountdown() {
  m_shown_for = std::min(m_shown_for, 0.0f);  // counts from 0 again, unless the value is NotCounting (-1)
  return !IsClosing();
}

void UIPopBase::ShowMask(bool transparent) {
  m_has_mask = true;
  m_is_mask_transparent = transparent;
  Common::ShowMask(Object(), transparent);
  Opened::Add(*this, [this] { OnClickClose(); });
}

void UIPopBase::Enabled() {
  if (m_has_mask) Common::ShowMask(Object(), m_is_mask_transparent);
}

void UIPopBase::CloseMask() {
  if (m_has_mask) Common::CloseMask(Object());
}
