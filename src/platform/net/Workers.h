#pragma once

#include <functional>
#include <memory>
#include <thread>
#include <vector>

// Threads that take jobs in the order in which they come. A job that throws is logged. The jobs still waiting when
// the workers end are dropped.
class Workers {
 public:
  explicit Workers(int threads);
  ~Workers();
  Workers(const Workers&) = delete;
  Workers& operator=(const Workers&) = delete;

  void Post(std::function<void()> job);  // from any thread
  void Stop();  // waits for the jobs that run. Workers that post to each other stop before either of them ends.

  class Context;
  const std::shared_ptr<Context>& GetContext() const { return m_context; }  // what sockets wait on

 private:
  std::shared_ptr<Context> m_context;
  std::vector<std::thread> m_threads;
};
