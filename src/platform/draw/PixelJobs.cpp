#include "platform/draw/PixelJobs.h"

#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "platform/base/Log.h"
#include "platform/draw/painters/SoftwarePainter.h"

namespace {

struct Job {
  TexturePages::Spot Where;
  PixelJobs::Result* Result;
  std::function<Pixels()> Make;
  unsigned DeliveriesBefore;  // how often JobQueue::WriteFinished had been called when the job was added
  Pixels Made;

  void Run() try {
    const Pixels pixels = Make();
    if (!pixels) return;
    Made = TexturePages::WithBorder(pixels);
    SoftwarePainter::PrefaultRows(*Where.Inside.Source, Where.Y, Made.Height());
  } catch (const std::exception& error) {
    Log::Write(LogLevel::Error, std::string("A picture cannot be made: ") + error.what());
  }
};

// Passes jobs to its threads, and collects the pixels that they make.
class JobQueue {
 public:
  // Only the thread that runs the game's frames uses these members. One exception: the worker threads read
  // Result::IsAwaited.
  std::deque<PixelJobs::Result> Results;
  std::vector<Job> NewJobs;  // the jobs added since the last call of StartNewJobs
  unsigned Deliveries = 0;   // how often WriteFinished was called
  // What TexturePages::Generation() returned in the last frame; 0 before the first frame. If it returns another number
  // now, all texture pages have been dropped since then.
  unsigned GenerationOfLastFrame = 0;

  // Passes the new jobs to the threads, beginning with those that a frame waits for.
  void StartNewJobs() {
    if (NewJobs.empty()) return;
    if (!m_has_threads) StartThreads();
    std::unique_lock lock(m_lock);
    std::ranges::stable_partition(NewJobs, [](const Job& each) { return each.Result->IsAwaited; });
    for (Job& each : NewJobs) {
      ++m_unfinished;
      m_awaited += each.Result->IsAwaited;
      m_waiting.push_back(std::move(each));
    }
    lock.unlock();
    NewJobs.clear();
    m_has_work.notify_all();
  }

  // Waits until the threads have finished all jobs that were passed to them.
  void WaitForAll() {
    std::unique_lock lock(m_lock);
    m_done.wait(lock, [this] { return m_unfinished == 0; });
  }
  // Waits for the jobs whose Result::IsAwaited is set, because a frame needs their pixels. Waits no longer than
  // `at_most`.
  void WaitForAwaited(std::chrono::milliseconds at_most) {
    std::unique_lock lock(m_lock);
    m_done.wait_for(lock, at_most, [this] { return m_awaited == 0; });
  }

  // Writes the pixels of finished jobs to the texture pages.
  void WriteFinished() {
    std::unique_lock lock(m_lock);
    std::vector<Job> finished = std::exchange(m_finished, {});
    lock.unlock();
    for (const Job& each : finished) {
      Texture& texture = *each.Where.Inside.Source;
      if (each.Made) texture.Write(each.Where.X, each.Where.Y, each.Made);
      const bool is_late = each.DeliveriesBefore != Deliveries;
      const bool was_shown_empty = is_late && each.Result->IsAwaited;
      // When a texture has a new version, Screen::Show draws the frame again, now with these pixels.
      if (was_shown_empty) texture.ChangeVersion();
      each.Result->IsDelivered = true;
    }
    ++Deliveries;
    if (finished.empty()) return;
    lock.lock();
    for (Job& each : finished) m_to_free.push_back(std::move(each.Made));
    lock.unlock();
    m_has_work.notify_one();
  }

  // Forgets all jobs and results. Jobs that are running cannot be stopped, so it waits for them.
  void DropAll() {
    NewJobs.clear();
    std::unique_lock lock(m_lock);
    m_unfinished -= std::exchange(m_waiting, {}).size();
    m_done.wait(lock, [this] { return m_unfinished == 0; });
    m_awaited = 0;
    m_finished.clear();
    Results.clear();
  }

 private:
  void StartThreads() {
    m_has_threads = true;
#ifdef __GLIBC__
    // Without these limits, the heap of each thread might keep the memory that a large picture has needed.
    for (int limit : {M_MMAP_THRESHOLD, M_TRIM_THRESHOLD}) mallopt(limit, 4 << 20);
#endif
    for (int i = 0; i < 4; ++i) std::thread([this] { RunJobs(); }).detach();
  }

  // Each thread runs this until the program ends: it takes jobs from the queue, and frees memory when there are none.
  void RunJobs() {
    std::unique_lock lock(m_lock);
    while (true) {
      m_has_work.wait(lock, [this] { return !m_waiting.empty() || !m_to_free.empty(); });
      if (m_waiting.empty()) {
        std::vector<Pixels> unused = std::exchange(m_to_free, {});
        lock.unlock();
        unused.clear();
        lock.lock();
        continue;
      }
      Job job = std::move(m_waiting.front());
      m_waiting.pop_front();
      lock.unlock();
      job.Run();
      lock.lock();
      --m_unfinished;
      m_awaited -= job.Result->IsAwaited;
      m_finished.push_back(std::move(job));
      const bool is_wait_over = m_awaited == 0 || m_unfinished == 0;
      if (!is_wait_over) continue;
      lock.unlock();  // Otherwise the frame thread would wake up only to wait for the lock.
      m_done.notify_one();
      lock.lock();
    }
  }

  bool m_has_threads = false;
  std::mutex m_lock;  // for the lists and numbers below
  std::condition_variable m_has_work, m_done;
  std::deque<Job> m_waiting;
  std::vector<Job> m_finished;
  std::vector<Pixels> m_to_free;
  std::size_t m_unfinished = 0;  // the number of jobs that are running, or waiting for a thread
  std::size_t m_awaited = 0;     // how many of these jobs make pixels that a frame needs (Result::IsAwaited)
};

JobQueue& TheQueue() {
  static auto* queue = new JobQueue;
  return *queue;
}

}  // namespace

// Adds a job that creates a picture by calling `make`, and reserves room for its pixels on a texture. The job starts
// with the next call of Deliver or DeliverForFrame.
PixelJobs::Result& PixelJobs::Add(int width, int height, std::function<Pixels()> make) {
  JobQueue& queue = TheQueue();
  const TexturePages::Spot spot = TexturePages::Reserve(width, height);
  Result& result = queue.Results.emplace_back(Result{spot.Inside});
  queue.NewJobs.push_back({spot, &result, std::move(make), queue.Deliveries});
  return result;
}

void PixelJobs::Deliver() {
  JobQueue& queue = TheQueue();
  queue.StartNewJobs();
  queue.WaitForAll();
  queue.WriteFinished();
}

// Writes finished pixels to the texture pages. Waits for unfinished jobs only if the frame needs their pixels.
void PixelJobs::DeliverForFrame() {
  constexpr std::chrono::milliseconds LongestWait(8);
  JobQueue& queue = TheQueue();
  const bool are_pages_new = queue.GenerationOfLastFrame != TexturePages::Generation();
  queue.GenerationOfLastFrame = TexturePages::Generation();
  if (are_pages_new) return Deliver();  // waits for all jobs, because no pixels from the last frame are left
  // Without new jobs, this frame does not wait: older jobs have already delayed an earlier frame.
  const bool awaits_new_job = std::ranges::any_of(queue.NewJobs, [](const Job& job) { return job.Result->IsAwaited; });
  queue.StartNewJobs();
  if (awaits_new_job) queue.WaitForAwaited(LongestWait);
  queue.WriteFinished();
}

bool PixelJobs::MayBeLate() { return TheQueue().GenerationOfLastFrame == TexturePages::Generation(); }

void PixelJobs::Cancel() { TheQueue().DropAll(); }
