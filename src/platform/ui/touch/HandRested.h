#pragma once

#include <algorithm>

#include "platform/scene/Engine.h"
#include "platform/scene/Routine.h"
#include "platform/ui/touch/Touches.h"

// Counts for how long something has been there to be looked at, and tells whether the player's hand rests by now.
class HandRest {
 public:
  // Seconds without a tap: after the one that has asked for what is there, and where a hand plays, as that also rests
  // for more than a second from card to card.
  static constexpr float AfterDeed = 0.8f, AfterPlay = Touches::TimeToRead;
  static constexpr float Patience = 5;  // who taps on for so long has seen what is there

  // To be called once a frame.
  void Step() {
    constexpr float ToBeSeen = 0.05f;  // a longer frame was busy, maybe with what comes up, and showed none of it
    m_seconds += std::min(Engine::RealFrameTime(), ToBeSeen);
  }
  void BeginAnew() { m_seconds = 0; }

  bool IsLongEnough(float rest) const { return m_seconds >= Touches::TimeToLook && Touches::Rest() >= rest; }
  bool IsOver(float patience = Patience) const { return m_seconds >= patience; }

 private:
  float m_seconds = 0;
};

// Waits until the player has stopped tapping. What comes up under a hand that still taps would be pressed unread:
//
//   co_await HandRested();
//
// Panels that come by themselves wait so on their own: see WaitsForHand.
struct HandRested : Until {
  explicit HandRested(float length = HandRest::AfterDeed)
      : Until([length, rest = HandRest()]() mutable {
          rest.Step();
          return rest.IsLongEnough(length) || rest.IsOver();
        }) {}
};
