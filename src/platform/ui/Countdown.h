#pragma once

#include <functional>

#include "platform/scene/Component.h"

// Shows the remaining seconds of a wait, at once and then every second, and calls `ended` when none are left:
//
//   m_countdown.Start(*this, [this] { return MyActivityInst->RemainTime(); },
//                     [this](int seconds) { SetText(UILabelTime, Common::GetTimeStringBySeconds(seconds)); },
//                     [this] { UpdateStatus(); });
//
// If no time is left from the start, it shows 0 and does not call `ended`. So `ended` may start the countdown again
// without the danger of an endless loop.
class Countdown {
 public:
  // Replaces a countdown that is running. The remaining time is rounded up to whole seconds.
  void Start(Component& owner, std::function<float()> seconds_left, std::function<void(int)> show,
             std::function<void()> ended = {});
  void Stop() { m_tick.Cancel(); }
  bool IsRunning() const { return m_tick.IsPending(); }

 private:
  TimedCall m_tick;
};
