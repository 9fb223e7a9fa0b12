#pragma once

#include <algorithm>
#include <chrono>
#include <utility>

#include "platform/scene/Engine.h"
#include "platform/ui/touch/Touches.h"

// Replaces the clock by which the game recognises double taps, and taps that come too early. The new clock only moves
// in Run. In other frames, the test may be waiting for a slow machine or server, and no player would pause so long
// between two taps.
class HandClock {
 public:
  HandClock() : m_clock(std::exchange(Touches::Now, [] { return s_now; })) {
    s_now = m_clock();
    s_is_held = true;
  }
  HandClock(const HandClock&) = delete;
  HandClock& operator=(const HandClock&) = delete;
  ~HandClock() {
    Touches::Now = m_clock;
    s_is_held = false;
  }

  // Plays the game for the given time. If a HandClock exists, this time also passes on the clock by which the game
  // recognises double taps and taps that come too early.
  static void Run(float seconds) {
    constexpr float FrameTime = 1.0f / 45;
    if (!s_is_held) return Engine::Run(seconds);
    for (const Touches::Time end = After(seconds); s_now < end;) {
      s_now = std::min(After(FrameTime), end);
      Engine::Frame(FrameTime);
    }
  }

 private:
  static Touches::Time After(float seconds) {
    return s_now + std::chrono::duration_cast<Touches::Time::duration>(std::chrono::duration<float>(seconds));
  }

  static inline Touches::Time s_now;
  static inline bool s_is_held = false;
  Touches::Time (*const m_clock)();
};
