#pragma once

#include <utility>

// Turns frames into ticks at longer intervals. In each frame, call Reach or Pass with the length of the frame in
// seconds.
class Ticker {
 public:
  // Returns 0 until the sum of all `seconds` is at least `interval`. Then returns the sum, and starts again from 0.
  float Reach(float interval, float seconds) {
    m_elapsed += seconds;
    return m_elapsed >= interval ? Reset() : 0;
  }
  // Returns 0 until the sum of all `seconds` is greater than `interval`. Then returns the sum, and starts again from 0.
  float Pass(float interval, float seconds) {
    m_elapsed += seconds;
    return m_elapsed > interval ? Reset() : 0;
  }
  // Returns the time counted so far, in seconds, and starts to count from 0 again.
  float Reset() { return std::exchange(m_elapsed, 0.0f); }

 private:
  float m_elapsed = 0;
};
