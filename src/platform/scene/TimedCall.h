#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "platform/scene/Ref.h"

class Component;

// A call that is to come, made by Component::After and Component::Every. Kept as a member, it can be cancelled, and
// assigning a new one replaces the pending one. Dropping it leaves the call running.
class TimedCall {
 public:
  struct State {
    Ref<Component> Owner;
    std::function<void()> Call;
    double Due = 0;    // in game time
    float Period = 0;  // 0 = once
    long FirstFrame = 0;
    long Number = 0;  // of equal due times the older call runs first
    bool Pending = true;
  };

  TimedCall() = default;
  explicit TimedCall(std::shared_ptr<State> state) : m_state(std::move(state)) {}
  TimedCall(TimedCall&&) = default;
  TimedCall& operator=(TimedCall&& other) {
    Cancel();
    m_state = std::move(other.m_state);
    return *this;
  }

  void Cancel() {
    if (m_state) m_state->Pending = false;
    m_state.reset();
  }
  bool IsPending() const { return m_state && m_state->Pending; }

 private:
  std::shared_ptr<State> m_state;
};
