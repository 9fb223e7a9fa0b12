#pragma once

#include <algorithm>
#include <chrono>

#include "platform/scene/Engine.h"
#include "platform/ui/touch/Touches.h"

// Until the end of the block, time goes by for the player's hand only where the test says so, however long the machine
// takes over it.
class HandClock {
 public:
  HandClock() {
    s_now = Touches::Now();
    Touches::Now = [] { return s_now; };
  }
  HandClock(const HandClock&) = delete;
  HandClock& operator=(const HandClock&) = delete;
  ~HandClock() { Touches::Now = std::chrono::steady_clock::now; }

  // For the game, too.
  static void Run(float seconds) {
    constexpr float FrameTime = 1.0f / 45;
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
};
