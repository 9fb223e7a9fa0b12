#pragma once

#include <functional>

#include "platform/scene/Component.h"

// Shows what is left of a wait, at once and then each second, and tells once when the wait has ended.
//
//   m_countdown.Start(*this, [this] { return m_order->RemainTime(); },
//                     [this](int seconds) { SetText(UILabelTime, Common::GetTimeStringBySeconds(seconds)); },
//                     [this] { UpdateStatus(); });
//
// A wait that is over from the start shows 0 and does not end, so that `ended` may start the countdown again.
class Countdown {
 public:
  // Takes the place of the one that runs. Parts of a second are shown as a whole one.
  void Start(Component& owner, std::function<float()> seconds_left, std::function<void(int)> show,
             std::function<void()> ended = {});
  void Stop() { m_tick.Cancel(); }
  bool IsRunning() const { return m_tick.IsPending(); }

 private:
  TimedCall m_tick;
};
