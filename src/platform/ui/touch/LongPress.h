#pragma once

#include <functional>
#include <utility>

#include "platform/scene/Component.h"
#include "platform/ui/touch/Touches.h"

// Tells a press that lasts from a tap: for what shows a tip while it is held, and for what repeats.
//
//   Listen(UIBtnPlus->OnPress, [this](bool pressed) { m_hold.Follow(*this, pressed, 0.4f, 0.1f, [this] { Add(); }); });
//   void OnClickPlus() { if (!m_hold.TakeClick()) Add(); }
class LongPress {
 public:
  // Calls once the finger has stayed for so many seconds, and with a period above 0 again and again until it is lifted.
  void Follow(Component& owner, bool pressed, float seconds, float period, std::function<void()> held) {
    if (!pressed) return End();
    m_was_long = false;
    m_call = owner.Every(seconds, period, [this, held = std::move(held)] {
      m_was_long = true;
      const Touches::ByPlayer echo;
      held();
    });
  }
  void End() { m_call.Cancel(); }

  // True for the click that ends a long press, which is not meant as one.
  bool TakeClick() { return std::exchange(m_was_long, false); }

 private:
  TimedCall m_call;
  bool m_was_long = false;
};
