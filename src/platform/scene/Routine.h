#pragma once

#include <coroutine>
#include <functional>
#include <memory>
#include <utility>

#include "platform/base/Event.h"

// Work that waits and goes on, written as one function and owned by the component that runs it:
//
//   Routine UIGetReward::ShowRewardsLater(float delay) {
//     co_await Seconds(delay);
//     ShowRewards();
//   }
//   ...
//   Run(ShowRewardsLater(0.5f));
//
// It runs at once up to its first wait. Take arguments by value.
class Routine {
 public:
  struct promise_type {
    // What the routine waits for, as its last wait left it.
    double WakeTime = 0;  // in game time
    std::function<bool()> Condition;
    bool AtEndOfFrame = false;

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { throw; }  // the frame logs it and ends the routine
  };
  using Handle = std::coroutine_handle<promise_type>;

  Routine(Routine&& other) noexcept : m_handle(std::exchange(other.m_handle, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(m_handle, other.m_handle);
    return *this;
  }
  ~Routine() {
    if (m_handle) m_handle.destroy();
  }

  bool IsDone() const { return m_handle.done(); }
  void Resume() { m_handle.resume(); }
  promise_type& Promise() const { return m_handle.promise(); }

 private:
  explicit Routine(Handle handle) : m_handle(handle) {}
  Handle m_handle;
};

// Base of the waits: suspends always, and leaves in the promise what wakes the routine.
template <class Wait>
struct RoutineWait {
  bool await_ready() const noexcept { return false; }
  void await_suspend(Routine::Handle handle) {
    Routine::promise_type& promise = handle.promise();
    promise.WakeTime = 0;
    promise.Condition = nullptr;
    promise.AtEndOfFrame = false;
    static_cast<Wait*>(this)->Begin(promise);
  }
  void await_resume() const noexcept {}
};

// Game time; 0 is the next frame.
struct Seconds : RoutineWait<Seconds> {
  explicit Seconds(float seconds) : Length(seconds) {}
  void Begin(Routine::promise_type& promise) const;
  float Length;
};
struct NextFrame : Seconds {
  NextFrame() : Seconds(0) {}
};
// After the tweens of this frame, before it is drawn. Asked for there, it is the end of the next frame.
struct EndOfFrame : RoutineWait<EndOfFrame> {
  void Begin(Routine::promise_type& promise) const { promise.AtEndOfFrame = true; }
};
// Asked once a frame, from the next one on.
struct Until : RoutineWait<Until> {
  explicit Until(std::function<bool()> condition) : Condition(std::move(condition)) {}
  void Begin(Routine::promise_type& promise) { promise.Condition = std::move(Condition); }
  std::function<bool()> Condition;
};
// Goes on in the frame after the event was raised.
template <class... Arguments>
struct Raised : RoutineWait<Raised<Arguments...>> {
  explicit Raised(Event<Arguments...>& event) : Awaited(event) {}
  void Begin(Routine::promise_type& promise) {
    struct Ear : Listener {
      bool Heard = false;
    };
    auto ear = std::make_shared<Ear>();
    ear->Listen(Awaited, [heard = &ear->Heard] { *heard = true; });
    promise.Condition = [ear] { return ear->Heard; };
  }
  Event<Arguments...>& Awaited;
};
