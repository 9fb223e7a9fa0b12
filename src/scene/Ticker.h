#pragma once

#include <utility>

// Turns frames into ticks at longer intervals. Call Reach or Pass in each frame, with the length of the frame. At a
// tick, they return the seconds since the last one, otherwise 0. A very long frame makes one long tick, not several.
class Ticker {
 public:
  // Ticks as soon as the interval is reached.
  float Reach(float interval, float seconds) {
    m_elapsed += seconds;
    return m_elapsed >= interval ? Reset() : 0;
  }
  // Returns the seconds since the last tick if they exceed the interval, or else 0.
  float Pass(float interval, float seconds) {
    m_elapsed += seconds;
    return m_elapsed > interval ? Reset() : 0;
  }
  // Starts a new interval, and returns the seconds since the last tick.
  float Reset() { return std::exchange(m_elapsed, 0.0f); }

 private:
  float m_elapsed = 0;
};
