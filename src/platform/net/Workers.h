#pragma once

#include <functional>
#include <memory>
#include <thread>
#include <vector>

// A thread pool. Jobs that were posted by the same thread are started in the order in which they were posted. Jobs that
// still wait when the pool is destroyed are dropped.
class Workers {
 public:
  explicit Workers(int threads);
  ~Workers();
  Workers(const Workers&) = delete;
  Workers& operator=(const Workers&) = delete;

  void Post(std::function<void()> job);  // may be called on any thread
  // Waits for the jobs that are running, and starts no more. If two pools post jobs to each other, stop both before
  // either is destroyed.
  void Stop();

  class Context;
  // For sockets that use the threads of this object.
  const std::shared_ptr<Context>& GetContext() const { return m_context; }

 private:
  std::shared_ptr<Context> m_context;
  std::vector<std::thread> m_threads;
};
