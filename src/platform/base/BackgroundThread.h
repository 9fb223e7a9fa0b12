#pragma once

#include <functional>
#include <limits>
#include <memory>

// Runs jobs one after another on a thread of its own. Jobs that are not done when the program ends are lost, so call
// Finish before.
class BackgroundThread {
 public:
  BackgroundThread();

  void Run(std::function<void()> job);
  // Waits until all jobs are done, for at most the given time. Returns false if some are left.
  bool Finish(double seconds = std::numeric_limits<double>::infinity());

 private:
  struct Queue;
  std::shared_ptr<Queue> m_queue;
};
