#pragma once

#include "platform/ui/Ui.h"

// Covers the whole screen softly, and uncovers it again.
class UICover : public Component {
 public:
  Event<> OnBGFinished;  // the screen is covered, or clear

  void FadeIn();
  void FadeOut();  // and ends
  void SetSlider(float value);

 private:
  void Created() override;
  void Fade(float from, float to);
  void OnBGFinish();

  Ref<TweenAlpha> TweenAlphaBG;
  Ref<ProgressBar> UISliderBar;  // hidden until it has a value
  float m_fade_duration = 0.5f;
  bool m_play_fadeout = true;
  FIELDS(UICover, TweenAlphaBG, UISliderBar, m_fade_duration)
};
