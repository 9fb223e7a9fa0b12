#pragma once

#include "platform/ui/Ui.h"
#include "platform/ui/widgets/Look.h"

// Base of the messages that grow in, stay for a while and go by themselves, or at once when they are touched. Those in
// the middle of the screen come one after the other: using Place = UIPopBase; and see News.
class UIPopBase : public Component {
 public:
  float Duration = 3;  // seconds, once it has grown in

  virtual void WaitToFinish();  // from now on it shrinks
  void OnClickClose() { WaitToFinish(); }

 protected:
  void Start() override;
  void Step(float seconds) override;
  // Its mask is there as long as the message is seen, whoever hides it.
  void Enabled() override;
  void Disabled() override { CloseMask(); }
  void Destroyed() override { CloseMask(); }
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override {
    return Look::MakeFramedPanel(*this, name, parts);
  }

  bool BeginAnew();  // for its whole time; false once it goes
  bool IsHalfOver() const { return IsGoing() || m_cur_tick_time > Duration / 2; }
  virtual void OnStartTweenScaleFinish() { m_cur_tick_time = 0; }
  virtual void OnEndTweenScaleFinish() { Object().Destroy(); }

  void ShowMask(bool transparent = false);

 private:
  static constexpr float NotCounting = -1;

  bool IsGoing() const { return m_is_to_destroy || IsDying(); }
  void CloseMask();

  Ref<Label> UILabelCountdown;
  Ref<Tween> TweenScaleUI;
  float m_cur_tick_time = NotCounting;
  bool m_is_to_destroy = false;
  bool m_show_mask = false, m_mask_trans = false;

  FIELDS(UIPopBase, Duration)
  OPTIONAL_FIELDS(UIPopBase, UILabelCountdown, TweenScaleUI)
  OPERATIONS(UIPopBase, OnClickClose)
};
