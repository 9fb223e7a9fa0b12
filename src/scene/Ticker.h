#pragma once

#include <utility>

// Gathers frames into ticks. Both ways give the length of the tick that has come, and 0 while none has. A long frame
// makes one long tick, never several.
class Ticker {
 public:
  float Reach(float interval, float seconds) { return (m_gathered += seconds) >= interval ? Reset() : 0; }
  float Pass(float interval, float seconds) { return (m_gathered += seconds) > interval ? Reset() : 0; }
  float Reset() { return std::exchange(m_gathered, 0.0f); }

 private:
  float m_gathered = 0;
};
