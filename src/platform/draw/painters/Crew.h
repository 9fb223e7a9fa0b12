#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

// Threads that take part in the work of the one that calls them. They are there from the first time on, as to start one
// takes as long as much of that work.
class Crew {
 public:
  // Calls work(0) to work(count - 1), several at a time, and returns when all are done.
  void Share(int count, const std::function<void(int)>& work);

 private:
  void Hire();
  void TakePart(std::unique_lock<std::mutex>& lock);

  std::mutex m_lock;
  std::condition_variable_any m_begun;
  std::condition_variable m_done;
  const std::function<void(int)>* m_work = nullptr;
  int m_next = 0, m_count = 0;
  int m_under_way = 0;
  std::vector<std::jthread> m_helpers;  // the first to end
};
