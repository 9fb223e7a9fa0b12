#pragma once

#include "platform/scene/Engine.h"
#include "platform/scene/Routine.h"
#include "platform/ui/touch/Touches.h"

// Waits until the player has stopped tapping. What comes up under a hand that still taps would be pressed unread:
//
//   co_await HandRested();
struct HandRested : Until {
  HandRested()
      : Until([rested = 0.0f]() mutable {
          constexpr float Rest = 0.8f;
          rested = Touches::Count() == 0 ? rested + Engine::FrameTime() : 0;
          return rested >= Rest;
        }) {}
};
