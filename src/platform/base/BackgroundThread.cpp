#include "platform/base/BackgroundThread.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <string>
#include <system_error>
#include <thread>
#include <utility>

#include "platform/base/Log.h"

struct BackgroundThread::Queue {
  std::mutex Lock;
  std::condition_variable Done;
  std::deque<std::function<void()>> Jobs;
  bool HasThread = false;

  void RunJobs();
};

// The thread runs this function: it takes one job after another, and ends when the queue is empty.
void BackgroundThread::Queue::RunJobs() {
  std::unique_lock lock(Lock);
  while (!Jobs.empty()) {
    std::function<void()> job = std::move(Jobs.front());
    Jobs.pop_front();
    lock.unlock();
    try {
      job();
    } catch (const std::exception& error) {
      Log::Write(LogLevel::Error, std::string("A job in the background failed: ") + error.what());
    }
    job = nullptr;  // destroys the captured objects now, so that none of them are left when Finish returns true
    lock.lock();
  }
  HasThread = false;
  Done.notify_all();
}

BackgroundThread::BackgroundThread() : m_queue(std::make_shared<Queue>()) {}

// Adds a job, and starts a thread if none is running. The queue is shared with the thread, which may outlive this
// BackgroundThread.
void BackgroundThread::Run(std::function<void()> job) {
  {
    const std::lock_guard lock(m_queue->Lock);
    m_queue->Jobs.push_back(std::move(job));
    if (m_queue->HasThread) return;
    m_queue->HasThread = true;
  }
  try {
    std::thread([queue = m_queue] { queue->RunJobs(); }).detach();
  } catch (const std::system_error&) {
    m_queue->RunJobs();  // The system cannot start another thread, so the caller's thread runs the job.
  }
}

bool BackgroundThread::Finish(double seconds) {
  std::unique_lock lock(m_queue->Lock);
  const auto is_done = [this] { return !m_queue->HasThread; };
  if (seconds == std::numeric_limits<double>::infinity()) {
    m_queue->Done.wait(lock, is_done);
    return true;
  }
  return m_queue->Done.wait_for(lock, std::chrono::duration<double>(seconds), is_done);
}
