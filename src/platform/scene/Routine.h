#pragma once

#include <coroutine>
#include <functional>
#include <memory>
#include <utility>

#include "platform/base/Event.h"

// A coroutine that a component runs over several frames:
//
//   Routine UIBattleResult::ShowButtonsLater(float delay) {
//     co_await Seconds(delay);
//     ShowButtons();
//   }
//   ...
//   Run(ShowButtonsLater(0.5f));
//
// Its parameters should be values, because references may dangle when it goes on.
class Routine {
 public:
  struct promise_type {
    // These say what the routine waits for. Each co_await sets them.
    double WakeTime = 0;  // in game time
    std::function<bool()> Condition;
    bool AtEndOfFrame = false;

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { throw; }  // FrameLoop logs it and ends the routine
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

// Base of all that a routine can co_await. It stores in the promise what the routine waits for.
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

// co_await Seconds(2): waits for 2 s of game time. 0 waits for the next step of the game.
struct Seconds : RoutineWait<Seconds> {
  explicit Seconds(float seconds) : Length(seconds) {}
  void Begin(Routine::promise_type& promise) const;
  float Length;
};
struct NextFrame : Seconds {
  NextFrame() : Seconds(0) {}
};
// co_await EndOfFrame(): waits until the Step hooks of all components have run.
struct EndOfFrame : RoutineWait<EndOfFrame> {
  void Begin(Routine::promise_type& promise) const { promise.AtEndOfFrame = true; }
};
// co_await Until(condition): calls the condition once in each step of the game, starting with the next one, until it
// returns true.
struct Until : RoutineWait<Until> {
  explicit Until(std::function<bool()> condition) : Condition(std::move(condition)) {}
  void Begin(Routine::promise_type& promise) { promise.Condition = std::move(Condition); }
  std::function<bool()> Condition;
};
// co_await Raised(event): waits until the event is raised.
template <class... Arguments>
struct Raised : RoutineWait<Raised<Arguments...>> {
  explicit Raised(Event<Arguments...>& event) : Awaited(event) {}
  void Begin(Routine::promise_type& promise) {
    struct RaiseWatch : Listener {
      bool WasRaised = false;
    };
    auto watch = std::make_shared<RaiseWatch>();
    watch->Listen(Awaited, [was_raised = &watch->WasRaised] { *was_raised = true; });
    promise.Condition = [watch] { return watch->WasRaised; };
  }
  Event<Arguments...>& Awaited;
};
