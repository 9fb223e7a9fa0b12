/*
 * Fades a cover with an alpha tween whose end leads to OnBGFinish, where m_play_fadeout decides
 * whether the cover destroys itself.
 */
#include "app/widgets/UICover.h"

#include "platform/base/Log.h"

COMPONENT(UICover)

void UICover::Created() {
  if (TweenAlphaBG) TweenAlphaBG->Stop();
  SetShown(UISliderBar, false);
}

void UICover::FadeIn() {
  m_play_fadeout = false;
  Fade(0, 1);
}

void UICover::FadeOut() {
  Log::Write(LogLevel::Log, "UICover FadeOut.");
  // The flag changes only after the delay, so a fade-in that ends meanwhile does not destroy the
  // cover.
  After(0.05f, [this] {
    m_play_fadeout = true;
    Fade(1, 0);
    Log::Write(LogLevel::Log, "UICover WaitToFadeOut.");
  });
}

void UICover::Fade(float from, float to) {
  if (!TweenAlphaBG) return;
  TweenAlpha::Begin(TweenAlphaBG->Object(), m_fade_duration, from, to);
  ListenOnce(TweenAlphaBG->OnEnd, &UICover::OnBGFinish);
}

void UICover::OnBGFinish() {
  // Listeners run first, before the cover is destroyed.
  OnBGFinished();
  if (m_play_fadeout) Object().Destroy();
  Log::Write(LogLevel::Log, "UICover OnBGFinish.");
}

void UICover::SetSlider(float value) {
  SetShown(UISliderBar, true);
  SetValue(UISliderBar, value);
}
