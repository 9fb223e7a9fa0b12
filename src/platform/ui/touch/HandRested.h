#pragma once

#include <algorithm>

#include "platform/scene/Engine.h"
#include "platform/scene/Routine.h"
#include "platform/ui/touch/Touches.h"

// Counts for how long something has been there to be looked at, and tells whether the player's hand has rested since,
// or rested as it came: a tap that comes too early does not begin the wait anew.
class HandRest {
 public:
  // For how many seconds something has to be there, and the hand without a tap: after the one that has asked for it,
  // and where a hand plays, as that also rests for more than a second from card to card.
  struct Length {
    float Seen, Rest;
  };
  static constexpr Length AfterDeed{Touches::TimeToLook, 0.5f}, AfterPlay{1, Touches::TimeToRead};
  static constexpr float Patience = 5;  // who taps on for so long has seen what is there

  // To be called once a frame.
  void Step() {
    constexpr float ToBeSeen = 0.05f;  // a longer frame was busy, maybe with what comes up, and showed none of it
    m_seconds += std::min(Engine::RealFrameTime(), ToBeSeen);
    m_longest_rest = std::max(m_longest_rest, Touches::Rest());
  }
  void BeginAnew() { m_seconds = m_longest_rest = 0; }
  void LookAnew() { m_seconds = 0; }  // but the hand has rested all the same

  bool IsLongEnough(const Length& length) const { return IsOver(length.Seen) && m_longest_rest >= length.Rest; }
  bool IsOver(float patience = Patience) const { return m_seconds >= patience; }

 private:
  float m_seconds = 0, m_longest_rest = Touches::Rest();
};

// Waits until the player has stopped tapping, if he had not before. What comes up under a hand that still taps would be
// pressed unread:
//
//   co_await HandRested();
//
// Panels that come by themselves wait so on their own: see WaitsUntilSeen.
struct HandRested : Until {
  explicit HandRested(HandRest::Length length = HandRest::AfterDeed)
      : Until([length, rest = HandRest()]() mutable {
          rest.Step();
          return rest.IsLongEnough(length) || rest.IsOver();
        }) {}
};
