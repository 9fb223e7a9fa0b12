#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

// A loop whose steps run on several threads. The threads are started once and then wait for the next loop, because
// starting threads takes time.
class ParallelFor {
 public:
  // Calls step(0) to step(count - 1), several at a time, and returns when all are done. The caller's thread helps.
  void Run(int count, const std::function<void(int)>& step);

 private:
  void StartThreads();
  void RunSteps(std::unique_lock<std::mutex>& lock);

  std::mutex m_lock;
  std::condition_variable_any m_begun;
  std::condition_variable m_done;
  const std::function<void(int)>* m_step = nullptr;
  int m_next = 0, m_count = 0;
  int m_running = 0;                    // steps that have begun and not ended
  std::vector<std::jthread> m_threads;  // declared last, so that they end before the other members are destroyed
};
