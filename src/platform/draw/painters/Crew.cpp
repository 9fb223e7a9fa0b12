/*
 * The calling thread and its helpers take part numbers from one counter under a lock, but run the
 * parts unlocked.
 */
#include "platform/draw/painters/Crew.h"

#include <algorithm>

void Crew::Share(int count, const std::function<void(int)>& work) {
  if (count > 1 && m_helpers.empty()) Hire();
  std::unique_lock lock(m_lock);
  m_work = &work;
  m_next = 0;
  m_count = count;
  if (count > 1) m_begun.notify_all();
  TakePart(lock);
  // Helpers may still be running parts through `work`, which belongs to the caller.
  m_done.wait(lock, [this] { return m_under_way == 0; });
}

void Crew::Hire() {
  constexpr unsigned Most = 4;  // with the caller; more would only wait for the memory
  // 8 cores give 3 helpers; 1 core, or 0 for unknown, gives none, and the caller works alone.
  for (unsigned i = 1; i < std::min(std::thread::hardware_concurrency(), Most); ++i) {
    m_helpers.emplace_back([this](const std::stop_token& stop) {
      std::unique_lock lock(m_lock);
      while (m_begun.wait(lock, stop, [this] { return m_next < m_count; })) TakePart(lock);
    });
  }
}

void Crew::TakePart(std::unique_lock<std::mutex>& lock) {
  while (m_next < m_count) {
    const int part = m_next++;
    ++m_under_way;
    lock.unlock();
    (*m_work)(part);
    lock.lock();
    --m_under_way;
  }
  if (m_under_way == 0) m_done.notify_one();
}
