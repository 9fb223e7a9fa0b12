#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "platform/scene/Ref.h"

class Component;

// A call that Component::After or Component::Every has scheduled. Assigning another TimedCall to it cancels the old
// call, but destroying it does not.
class TimedCall {
 public:
  struct State {
    Ref<Component> Owner;
    std::function<void()> Call;
    double Due = 0;       // the game time of the next call
    float Period = 0;     // seconds between two calls; 0 for a single call
    long FirstFrame = 0;  // the earliest frame for the first call
    long Number = 0;      // If several calls are due at the same time, the one with the lowest number runs first.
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
