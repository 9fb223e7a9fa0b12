#pragma once

#include <functional>
#include <limits>
#include <memory>

// Jobs that would hold up the frame thread, done one after another beside it. Jobs left over at the end of the program
// are dropped, unless somebody waits for them.
class Background {
 public:
  Background();

  void Run(std::function<void()> job);
  // Waits for all jobs, but not longer than that. False when some are left.
  bool Finish(double seconds = std::numeric_limits<double>::infinity());

 private:
  struct Work;
  std::shared_ptr<Work> m_work;
};
