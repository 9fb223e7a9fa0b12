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
  // Replaces a running countdown. If no time is left when Start is called, `ended` is not called.
  void Start(Component& owner, std::function<float()> seconds_left, std::function<void(int)> show,
             std::function<void()> ended = {});
  void Stop() { m_tick.Cancel(); }
  bool IsRunning() const { return m_tick.IsPending(); }

 private:
  TimedCall m_tick;
};
