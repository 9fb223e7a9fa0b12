#pragma once

#include "platform/ui/Ui.h"

// A cover that hides the whole screen. FadeIn lets the cover appear, and FadeOut lets it disappear.
class UICover : public Component {
 public:
  Event<> OnBGFinished;  // raised at the end of FadeIn, and at the end of FadeOut

  void FadeIn();   // hides the screen
  void FadeOut();  // shows the screen again, and then destroys the cover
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
