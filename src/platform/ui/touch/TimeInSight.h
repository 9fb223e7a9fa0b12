#pragma once

#include "platform/scene/Routine.h"
#include "platform/ui/touch/EarlyTaps.h"

// Measures for how long something that has just appeared, such as a panel, has been visible, and decides whether the
// player has had the time to see it. It must have been visible for a second; taps do not restart that second. The
// player must also have paused, which means that there was no input for EarlyTaps::TimeToPause. Such a pause counts
// even if it began before the panel appeared.
class TimeInSight {
 public:
  TimeInSight() : TimeInSight(Touches::Now()) {}
  explicit TimeInSight(Touches::Time since) : m_since(since) {}

  // To be called in each frame, to notice when the player has stopped tapping for a moment (EarlyTaps::TimeToPause).
  void Step() { m_has_paused |= EarlyTaps::IsPausing(); }
  // To be called in each frame in which the player cannot see the observed object, such as a panel, because something
  // covers it. The time for which the object has been visible starts again from 0.
  void Hide() { m_since = Touches::Now(); }
  void ForgetPause() { m_has_paused = false; }

  bool IsLongerThan(float seconds) const { return Touches::Now() - m_since >= std::chrono::duration<float>(seconds); }
  bool IsEnough() const { return m_has_paused && IsLongerThan(EarlyTaps::TimeToSee); }

 private:
  Touches::Time m_since;
  bool m_has_paused = EarlyTaps::IsPausing();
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
