#pragma once

#include <algorithm>

#include "platform/scene/Engine.h"
#include "platform/scene/Routine.h"
#include "platform/ui/touch/Touches.h"

// Counts for how long no finger has touched the screen. To be asked once a frame. Who taps on for as long as Patience
// has seen what is there, and means it.
class HandRest {
 public:
  static constexpr float Patience = 5;

  bool IsLongEnough(float patience = Patience) {
    constexpr float LongEnough = 0.8f;
    constexpr float ToBeSeen = 0.05f;  // a longer frame was busy, maybe with what comes up, and showed none of it
    const float seconds = std::min(Engine::RealFrameTime(), ToBeSeen);
    const bool is_busy = Touches::Count() > 0 || std::exchange(m_taps, Touches::Taps()) != Touches::Taps();
    m_seconds = is_busy ? 0 : m_seconds + seconds;
    m_all_seconds += seconds;
    return m_seconds >= LongEnough || m_all_seconds >= patience;
  }
  void BeginAnew() { m_seconds = m_all_seconds = 0; }

 private:
  float m_seconds = 0, m_all_seconds = 0;
  long m_taps = Touches::Taps();
};

// Waits until the player has stopped tapping. What comes up under a hand that still taps would be pressed unread:
//
//   co_await HandRested();
//
// Panels that come by themselves wait so on their own: see WaitsForHand.
struct HandRested : Until {
  HandRested() : Until([rest = HandRest()]() mutable { return rest.IsLongEnough(); }) {}
};
