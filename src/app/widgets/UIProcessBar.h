#pragma once

#include "platform/ui/Ui.h"

// A bar in a background that shows a part, with a second bar for what is to come, or the progress of a timed job. The
// background and the bars have their pivot on the left; the bars and the countdown hang on the background.
class UIProcessBar : public Component {
 public:
  void SetWidth(float width, bool center);
  float CurWidth() const { return m_total_width; }

  void UpdateProcess(float persent, float uprate);  // parts of the width, from 0 to 1

  // In seconds. A job that takes no time has an empty bar.
  void SetTotalTime(float total_time);
  void UpdateProcessByTime(float cur_time);
  void UpdateProcessByRemainTime(float remain_time) { UpdateProcessByTime(m_total_time - remain_time); }

 private:
  void Created() override;
  void ShowPart(const Ref<Sprite>& bar, float part) const;

  Ref<Sprite> UISpriteBG, UISpriteBar, UISpriteBarUp;
  Ref<Label> UILabelCountdown;
  float Margin = 1;  // between the bars and each end of the background

  float m_total_width = 0;
  float m_total_time = 0;
  int m_shown_seconds = -1;

  FIELDS(UIProcessBar, Margin)
  OPTIONAL_FIELDS(UIProcessBar, UISpriteBG, UISpriteBar, UISpriteBarUp, UILabelCountdown)
};
