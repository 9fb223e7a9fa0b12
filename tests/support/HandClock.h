#pragma once

#include <algorithm>
#include <chrono>
#include <utility>

#include "platform/scene/Engine.h"
#include "platform/ui/touch/Touches.h"

// The clock that decides whether a tap is a double tap, or comes too early. While a HandClock exists, that clock only
// moves in Run. Frames in which the test waits for a slow machine or server don't count: no player would pause so long.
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

  // Plays the game for the given time. If a HandClock exists, the clock of the taps moves by the same time.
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
