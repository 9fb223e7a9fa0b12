#pragma once

#include "platform/ui/Ui.h"

// A bar for the progress of a timed job or the value of an attribute. In templates, the background and the bars must
// have their pivot on the left.
class UIProcessBar : public Component {
 public:
  void SetWidth(float width, bool center);
  float CurWidth() const { return m_total_width; }

  // Sets the lengths of the bars, from 0 to 1. The second bar, if there is one, shows the value after an upgrade.
  void UpdateProcess(float persent, float uprate);

  // Times are in seconds. The bar stays empty if the total time is 0.
  void SetTotalTime(float total_time);
  void UpdateProcessByTime(float cur_time);
  void UpdateProcessByRemainTime(float remain_time) { UpdateProcessByTime(m_total_time - remain_time); }

 private:
  void Created() override;
  void ShowPart(const Ref<Sprite>& bar, float part) const;

  Ref<Sprite> UISpriteBG, UISpriteBar, UISpriteBarUp;
  Ref<Label> UILabelCountdown;
  float Margin = 1;  // distance between the bars and the left and right end of the background

  float m_total_width = 0;
  float m_total_time = 0;
  int m_shown_seconds = -1;  // the time on the countdown, which is written only when it changes

  FIELDS(UIProcessBar, Margin)
  OPTIONAL_FIELDS(UIProcessBar, UISpriteBG, UISpriteBar, UISpriteBarUp, UILabelCountdown)
};
