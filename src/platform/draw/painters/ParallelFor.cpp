#include "platform/draw/painters/ParallelFor.h"

#include <algorithm>

// Calls step(0) to step(count - 1) on several threads. Wakes these threads, runs steps itself as well, and then waits
// for the steps that the other threads are still running.
void ParallelFor::Run(int count, const std::function<void(int)>& step) {
  const bool needs_threads = count > 1;
  if (needs_threads && m_threads.empty()) StartThreads();
  std::unique_lock lock(m_lock);
  m_step = &step;
  m_next = 0;
  m_count = count;
  if (needs_threads) m_begun.notify_all();
  RunSteps(lock);
  m_done.wait(lock, [this] { return m_running == 0; });
}

void ParallelFor::StartThreads() {
  constexpr unsigned MostThreads = 4;  // including the caller's thread
  for (unsigned i = 1; i < std::min(std::thread::hardware_concurrency(), MostThreads); ++i) {
    m_threads.emplace_back([this](const std::stop_token& stop) {
      std::unique_lock lock(m_lock);
      while (m_begun.wait(lock, stop, [this] { return m_next < m_count; })) RunSteps(lock);
    });
  }
}

// Runs one step after another until none is left. All threads do this at the same time.
void ParallelFor::RunSteps(std::unique_lock<std::mutex>& lock) {
  while (m_next < m_count) {
    const int step = m_next++;
    ++m_running;
    lock.unlock();
    (*m_step)(step);
    lock.lock();
    --m_running;
  }
  if (m_running == 0) m_done.notify_one();
}
