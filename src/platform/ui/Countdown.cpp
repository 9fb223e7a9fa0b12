#include "platform/ui/Countdown.h"

#include <cmath>

namespace {

int WholeSeconds(float seconds) {
  constexpr float Longest = 2e9f;
  return seconds > 0 ? static_cast<int>(std::ceil(std::min(seconds, Longest))) : 0;
}

}  // namespace

// Shows the remaining seconds now, and then every second until they run out.
void Countdown::Start(Component& owner, std::function<float()> seconds_left, std::function<void(int)> show,
                      std::function<void()> ended) {
  Stop();
  const int first = WholeSeconds(seconds_left());
  show(first);
  // If no time is left at the start, `ended` is not called. It could call Start again, in an endless loop.
  if (first == 0) return;
  m_tick = owner.Every(1, [this, seconds_left, show, ended] {
    const int seconds = WholeSeconds(seconds_left());
    show(seconds);
    if (seconds > 0) return;
    Stop();
    if (ended) ended();
  });
}
