#include "platform/draw/painters/ParallelFor.h"

#include <algorithm>

// Wakes the threads, takes part in the work, and waits for the steps that others are still running.
void ParallelFor::Run(int count, const std::function<void(int)>& step) {
  if (count > 1 && m_threads.empty()) StartThreads();
  std::unique_lock lock(m_lock);
  m_step = &step;
  m_next = 0;
  m_count = count;
  if (count > 1) m_begun.notify_all();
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

// Takes one step after another until none is left. Each thread does this; only the steps themselves run without the
// lock.
void ParallelFor::RunSteps(std::unique_lock<std::mutex>& lock) {
  while (m_next < m_count) {
    const int i = m_next++;
    ++m_running;
    lock.unlock();
    (*m_step)(i);
    lock.lock();
    --m_running;
  }
  if (m_running == 0) m_done.notify_one();
}
