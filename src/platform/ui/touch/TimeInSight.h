#pragma once

#include "platform/scene/Routine.h"
#include "platform/ui/touch/EarlyTaps.h"

// Measures whether the player has had the time to see something new, such as a panel: it has been visible for a second,
// and the player has stopped tapping for a moment.
class TimeInSight {
 public:
  TimeInSight() : TimeInSight(Touches::Now()) {}
  explicit TimeInSight(Touches::Time since) : m_since(since) {}

  // To be called in each frame, to notice when the player has stopped tapping for a moment (EarlyTaps::TimeToPause).
  void Step() { m_has_paused |= EarlyTaps::IsPausing(); }
  // To be called in each frame in which the player cannot see the object. Sets the time in sight back to 0.
  void Hide() { m_since = Touches::Now(); }
  void ForgetPause() { m_has_paused = false; }

  bool IsLongerThan(float seconds) const { return Touches::Now() - m_since >= std::chrono::duration<float>(seconds); }
  bool IsEnough() const { return m_has_paused && IsLongerThan(EarlyTaps::TimeToSee); }

 private:
  Touches::Time m_since;
  bool m_has_paused = EarlyTaps::IsPausing();  // true once the player has made a pause in his taps
};

// For a routine: co_await SeenByPlayer() waits until the player has had the time to see what appears now, but no longer
// than five seconds.
struct SeenByPlayer : Until {
  SeenByPlayer()
      : Until([sight = TimeInSight()]() mutable {
          sight.Step();
          return sight.IsEnough() || sight.IsLongerThan(EarlyTaps::Patience);
        }) {}
};
