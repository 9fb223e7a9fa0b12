#include "platform/scene/Component.h"

#include "platform/base/Log.h"
#include "platform/scene/FrameLoop.h"

void Component::SetOn(bool on) {
  m_on = on;
  UpdateActive();
}

// Called when anything has changed that IsActive depends on. If IsActive changes, runs the hook Enabled or Disabled.
void Component::UpdateActive() {
  const bool is_active = m_created && m_on && !m_dying && m_object->IsShown();
  if (is_active == m_active) return;
  m_active = is_active;
  UpdateStepping();
  if (is_active) {
    FrameLoop::Guard(*this, [this] { Enabled(); });
    if (!m_started) FrameLoop::The().WaitForStart(*this);  // Start is called later, before the first Step
  } else {
    EndPresses();
    if (!m_dying) FrameLoop::Guard(*this, [this] { Disabled(); });  // if it is dying, Destroyed is called instead
  }
}

// Ends all presses of the component without a click, for example because its object was hidden or disabled.
void Component::EndPresses() {
  while (m_fingers > 0) {
    --m_fingers;
    FrameLoop::Guard(*this, [this] { Pressed(false); });
  }
}

void Component::Destroy() {
  if (m_dying) return;
  m_dying = true;
  UpdateActive();
  FrameLoop::The().RemoveLater(*this);
}

// Lets the frame loop call the function after the delay, and then again after each period. A period of 0 means a single
// call.
TimedCall Component::Schedule(float delay, float period, std::function<void()> call) {
  const bool is_valid = period >= 0;  // 0 for a single call; false for NaN
  if (!is_valid) {
    Log::Write(LogLevel::Error, Describe() + ": a repeating call needs a period above 0");
    return {};
  }
  auto state = std::make_shared<TimedCall::State>();
  state->Owner = this;
  state->Call = std::move(call);
  state->Due = Engine::Time() + (delay > 0 ? delay : 0);
  state->Period = period;
  FrameLoop::The().Schedule(state);
  return TimedCall(std::move(state));
}

void Component::Run(Routine routine) {
  m_may_have_routines = true;
  FrameLoop::The().Run(*this, std::move(routine));
}

void Component::StopRoutines() {
  if (std::exchange(m_may_have_routines, false)) FrameLoop::The().StopRoutines(*this);
}

bool Component::Call(std::string_view operation, const OperationArguments& arguments) {
  const Operation* found = m_class->FindOperation(operation);
  if (found) FrameLoop::Guard(*this, [&] { (*found)(*this, arguments); });
  return found != nullptr;
}

std::string Component::Describe() const {
  return (m_class ? m_class->Name : "component") + " on " + (m_object ? m_object->Name() : "nothing");
}

void Component::RequestArrange() {
  if (m_arrange_requested || !m_created) return;
  m_arrange_requested = true;
  FrameLoop::The().WaitForArrange(*this);
}
