#pragma once

#include <functional>
#include <utility>

#include "platform/scene/Component.h"
#include "platform/ui/touch/Touches.h"

// Distinguishes a long press of a button from a tap. Call Follow when the button is pressed or released, and TakeClick
// when it is clicked.
class LongPress {
 public:
  // Calls `held` when the press has lasted for `seconds`, and then again every `period` seconds until the release. With
  // a period of 0, calls it only once.
  void Follow(Component& owner, bool pressed, float seconds, float period, std::function<void()> held) {
    if (!pressed) return End();
    m_was_long = false;
    m_call = owner.Every(seconds, period, [this, held = std::move(held)] {
      m_was_long = true;
      const Touches::ByPlayer press;  // what `held` does counts as an action of the player
      held();
    });
  }
  void End() { m_call.Cancel(); }

  // True if this click is only the end of a long press. The caller then has to ignore it.
  bool TakeClick() { return std::exchange(m_was_long, false); }

 private:
  TimedCall m_call;
  bool m_was_long = false;
};
