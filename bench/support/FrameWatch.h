#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <ctime>
#include <fstream>
#include <functional>
#include <numeric>
#include <string>
#include <thread>
#include <vector>

#include "platform/draw/PixelJobs.h"
#include "platform/draw/Screen.h"
#include "platform/draw/painters/SoftwarePainter.h"
#include "platform/scene/Engine.h"
#include "platform/sound/Sound.h"
#include "platform/ui/Stage.h"

// Plays frames with pictures and sounds, as in a window without a GPU, and measures what each frame spends its time on.
class FrameWatch {
 public:
  // The time from one frame to the next at 45 frames per second. This and all measured times are in milliseconds.
  static constexpr double Period = 1000.0 / 45;

  // The kinds of work in a frame
  enum Share {
    Game,      // everything but drawing: handling touches and replies, moving figures, playing sounds and so on
    Quads,     // collecting and sorting what is drawn; rendering new letters
    Pictures,  // copying new pictures to the texture pages
    Fill,      // drawing the pixels, which a GPU would do
    Shares     // the number of kinds
  };
  struct Frame {
    // What happened in the frame: a line of the script that plays the game, or the name of what was measured
    std::string What;
    std::array<double, Shares> Work{};  // the thread's processor time for each kind of work, such as Work[Fill]
    double Wait = 0;  // time in which the thread waited, for example for other threads, or the machine was paused
    double Wall = 0;  // all time that has passed, including that of other programs

    double Length() const { return std::accumulate(Work.begin(), Work.end(), Wait); }
  };

  FrameWatch() {
    Sound::OpenDevice();
    Engine::Draw = [this] { Draw(); };
  }
  ~FrameWatch() {
    Engine::Draw = nullptr;
    Screen::FreePictures();
    Sound::CloseDevice();
  }

  // Calls `action`, plays a frame, and sleeps until the next one is due.
  Frame Play(float seconds, float haste, const std::function<void()>& action) {
    const double queued = QueueTime(), begin = WallTime();
    m_frame = {};
    m_lap = ThreadTime();
    action();
    Engine::Frame(seconds);
    Sound::Step(seconds);
    Lap(Game);
    m_frame.Wall = WallTime() - begin;
    m_frame.Wait = std::max(m_frame.Wall - m_frame.Length() - (QueueTime() - queued), 0.0);
    std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(seconds * 1000 / haste - m_frame.Wall));
    return m_frame;
  }

  static void PrintLongest(std::vector<Frame> frames, std::size_t count) {
    std::ranges::sort(frames, std::greater(), &Frame::Length);
    frames.resize(std::min(frames.size(), count));
    fmt::print("  frames    ms =  game quads pictures wait  fill   wall\n");
    for (const Frame& each : frames) {
      fmt::print("  {:6.2f} {:5.1f}   {:5.1f} {:5.1f} {:8.1f} {:4.1f} {:5.1f} {:6.1f}  {}\n", each.Length() / Period,
                 each.Length(), each.Work[Game], each.Work[Quads], each.Work[Pictures], each.Wait, each.Work[Fill],
                 each.Wall, each.What);
    }
  }

  static std::string Memory() {
    const auto megabytes = [](std::string_view key) {
      std::ifstream status("/proc/self/status");
      long kilobytes = 0;
      for (std::string word; status >> word && word != key;) continue;
      status >> kilobytes;
      return kilobytes / 1024;
    };
    return fmt::format("{} MB now, {} MB at most", megabytes("VmRSS:"), megabytes("VmHWM:"));
  }

 private:
  static double Read(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
  }
  static double ThreadTime() { return Read(CLOCK_THREAD_CPUTIME_ID); }
  static double WallTime() { return Read(CLOCK_MONOTONIC); }
  // How long this thread has had to wait for a processor.
  static double QueueTime() {
    double running = 0, queued = 0;
    std::ifstream("/proc/thread-self/schedstat") >> running >> queued;
    return queued / 1e6;
  }

  // Adds the processor time that has passed since the last call to the given share of the frame's work.
  void Lap(Share share) {
    const double now = ThreadTime();
    m_frame.Work[share] += now - std::exchange(m_lap, now);
  }

  void Draw() {
    Lap(Game);
    Stage::Draw();
    Lap(Quads);
    PixelJobs::DeliverForFrame();
    Lap(Pictures);
    m_painter.Show(Stage::LastFrame().Quads());
    TexturePages::ForgetIfFull();
    Lap(Fill);
  }

  SoftwarePainter m_painter{[](const Pixels&, std::span<const PixelArea>) {}};
  Frame m_frame;
  double m_lap = 0;
};
