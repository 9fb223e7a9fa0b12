#pragma once

#include "platform/ui/Ui.h"
#include "platform/ui/widgets/Look.h"

// Base of the messages that stay for some seconds and then close. Most grow when they appear, and shrink at the end.
class UIPopBase : public Component {
 public:
  float Duration = 3;  // how many seconds the message stays at its full size, before it shrinks and closes

  virtual void WaitToFinish();  // starts shrinking; the message is destroyed when that ends
  void OnClickClose() { WaitToFinish(); }

 protected:
  void Start() override;
  void Step(float seconds) override;
  void Enabled() override;
  void Disabled() override { CloseMask(); }
  void Destroyed() override { CloseMask(); }
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override {
    return Look::MakeFramedPanel(*this, name, parts);
  }

  bool RestartCountdown();  // returns false if the message is already closing
  bool IsHalfOver() const { return IsClosing() || m_shown_for > Duration / 2; }
  virtual void OnStartTweenScaleFinish() { m_shown_for = 0; }
  virtual void OnEndTweenScaleFinish() { Object().Destroy(); }

  void ShowMask(bool transparent = false);

 private:
  static constexpr float NotCounting = -1;  // the value of m_shown_for while the message grows or shrinks

  bool IsClosing() const { return m_is_shrinking || IsDying(); }
  void CloseMask();

  Ref<Label> UILabelCountdown;
  Ref<Tween> TweenScaleUI;
  float m_shown_for = NotCounting;  // seconds since the message has finished growing, or since RestartCountdown
  bool m_is_shrinking = false;
  bool m_has_mask = false, m_is_mask_transparent = false;

  FIELDS(UIPopBase, Duration)
  OPTIONAL_FIELDS(UIPopBase, UILabelCountdown, TweenScaleUI)
  OPERATIONS(UIPopBase, OnClickClose)
};
