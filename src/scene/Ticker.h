#pragma once

#include <utility>

// Turns frames into ticks at longer intervals. Call Reach or Pass in each frame, with the length of the frame in
// seconds. They return 0 until the interval is over, and then the seconds since the last tick. A frame that is longer
// than several intervals makes one long tick, not several.
class Ticker {
 public:
  // Adds `seconds` to the time counted so far. If the sum is at least `interval`, returns the sum and starts to count
  // from 0 again. Otherwise returns 0.
  float Reach(float interval, float seconds) {
    m_elapsed += seconds;
    return m_elapsed >= interval ? Reset() : 0;
  }
  // Adds `seconds` to the time counted so far. If the sum is more than `interval`, returns the sum and starts to count
  // from 0 again. Otherwise returns 0.
  float Pass(float interval, float seconds) {
    m_elapsed += seconds;
    return m_elapsed > interval ? Reset() : 0;
  }
  // Returns the time counted so far, in seconds, and starts to count from 0 again.
  float Reset() { return std::exchange(m_elapsed, 0.0f); }

 private:
  float m_elapsed = 0;
};
