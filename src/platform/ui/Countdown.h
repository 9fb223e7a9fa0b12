#pragma once

#include <functional>

#include "platform/scene/Component.h"

// Shows the remaining seconds of a wait, and calls `ended` when they run out:
//
//   m_countdown.Start(*this, [this] { return MyActivityInst->RemainTime(); },
//                     [this](int seconds) { SetText(UILabelTime, Common::GetTimeStringBySeconds(seconds)); },
//                     [this] { UpdateStatus(); });
class Countdown {
 public:
  // Replaces a countdown that is running. Does not call `ended` if no time is left from the start.
  void Start(Component& owner, std::function<float()> seconds_left, std::function<void(int)> show,
             std::function<void()> ended = {});
  void Stop() { m_tick.Cancel(); }
  bool IsRunning() const { return m_tick.IsPending(); }

 private:
  TimedCall m_tick;
};
