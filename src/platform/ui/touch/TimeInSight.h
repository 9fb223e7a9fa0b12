#pragma once

#include "platform/scene/Routine.h"
#include "platform/ui/touch/EarlyTaps.h"

// Whether the player has had the time to see something new: it has been visible for a second, and he has paused
// meanwhile, or was pausing as it appeared. Taps that come too early do not start that second again.
class TimeInSight {
 public:
  TimeInSight() : TimeInSight(Touches::Now()) {}
  explicit TimeInSight(Touches::Time since) : m_since(since) {}

  // To be called in each frame.
  void Step() { m_has_paused |= EarlyTaps::IsPausing(); }
  // It cannot be seen in this frame.
  void Hide() { m_since = Touches::Now(); }
  void ForgetPause() { m_has_paused = false; }

  bool IsLongerThan(float seconds) const { return Touches::Now() - m_since >= std::chrono::duration<float>(seconds); }
  bool IsEnough() const { return m_has_paused && IsLongerThan(EarlyTaps::TimeToSee); }

 private:
  Touches::Time m_since;
  bool m_has_paused = EarlyTaps::IsPausing();
};

// For a routine: co_await SeenByPlayer() waits until the player has had the time to see what appears now, or has tapped
// on for five seconds.
struct SeenByPlayer : Until {
  SeenByPlayer()
      : Until([sight = TimeInSight()]() mutable {
          sight.Step();
          return sight.IsEnough() || sight.IsLongerThan(EarlyTaps::Patience);
        }) {}
};
