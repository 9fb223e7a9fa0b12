#pragma once

#include "platform/ui/Ui.h"

// Fades the whole screen out and in again.
class UICover : public Component {
 public:
  Event<> OnBGFinished;  // raised when FadeIn has covered the screen, or FadeOut has made it visible again

  void FadeIn();   // covers the screen
  void FadeOut();  // makes the screen visible again, and then destroys the cover
  void SetSlider(float value);

 private:
  void Created() override;
  void Fade(float from, float to);
  void OnBGFinish();

  Ref<TweenAlpha> TweenAlphaBG;
  Ref<ProgressBar> UISliderBar;  // hidden until SetSlider is called
  float m_fade_duration = 0.5f;
  bool m_play_fadeout = true;
  FIELDS(UICover, TweenAlphaBG, UISliderBar, m_fade_duration)
};
