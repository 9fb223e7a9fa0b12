#include "platform/base/Background.h"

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

struct Background::Work {
  std::mutex Lock;
  std::condition_variable Done;
  std::deque<std::function<void()>> Jobs;
  bool IsRunning = false;

  void DoAll();
};

void Background::Work::DoAll() {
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
    job = nullptr;  // what it held ends before anybody hears that it is done
    lock.lock();
  }
  IsRunning = false;
  Done.notify_all();
}

Background::Background() : m_work(std::make_shared<Work>()) {}

// The thread lives as long as there are jobs, and keeps what it works on.
void Background::Run(std::function<void()> job) {
  {
    const std::lock_guard lock(m_work->Lock);
    m_work->Jobs.push_back(std::move(job));
    if (std::exchange(m_work->IsRunning, true)) return;
  }
  try {
    std::thread([work = m_work] { work->DoAll(); }).detach();
  } catch (const std::system_error&) {
    m_work->DoAll();  // no thread to be had: late is better than never
  }
}

bool Background::Finish(double seconds) {
  std::unique_lock lock(m_work->Lock);
  const auto done = [this] { return !m_work->IsRunning; };
  if (seconds == std::numeric_limits<double>::infinity()) {
    m_work->Done.wait(lock, done);
    return true;
  }
  return m_work->Done.wait_for(lock, std::chrono::duration<double>(seconds), done);
}
