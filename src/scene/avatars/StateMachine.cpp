#include "scene/avatars/StateMachine.h"

#include "scene/avatars/Avatar.h"

namespace {

// Calls Enter or Exit of a state, if it has one. If that throws an exception, logs it and returns false.
bool RunStateHook(void (*hook)(Avatar&), Avatar& avatar) {
  try {
    if (hook) hook(avatar);
    return true;
  } catch (...) {
    ReportException(avatar.Describe());
    return false;
  }
}

}  // namespace

void StateMachine::SetCurState(const State& state) {
  m_cur_state = &state;
  RunStateHook(state.Enter, m_owner);
}

// Leaves the present state and enters a new one.
void StateMachine::ChangeState(const State& state) {
  if (m_cur_state == &state) return;
  if (const State* old_state = m_cur_state) {
    m_cur_state = nullptr;  // otherwise, Exit could be called again from within itself
    const bool has_thrown = !RunStateHook(old_state->Exit, m_owner);
    const bool has_exit_changed_state = m_cur_state != nullptr;
    if (has_exit_changed_state) return;
    if (has_thrown) {
      m_cur_state = old_state;  // Exit has failed, so the old state stays
      return;
    }
    PrevState = old_state;
  }
  SetCurState(state);
}

void StateMachine::RevertToPrevState() {
  if (PrevState) ChangeState(*PrevState);
}

void ActionStateMachine::RevertToPrevState() {
  if (PrevState != &WalkState) PrevState = &IdleState;
  StateMachine::RevertToPrevState();
}

void LiveStateMachine::SetCurState(const State& state) {
  StateMachine::SetCurState(state);
  m_owner.SaveLiveState(*CurState());
}

void LiveStateMachine::ChangeState(const State& state) {
  if (IsIn(DeadState)) return;
  StateMachine::ChangeState(state);
  if (PrevState && PrevState->Is(OutofControlState)) PrevState = &NormalState;
}

void LiveStateMachine::RevertToPrevState() {
  if (IsIn(DeadState)) return;
  if (!PrevState || PrevState == &OutofControlState) {
    PrevState = &NormalState;
    m_owner.ResetOutofControl();
  }
  StateMachine::RevertToPrevState();
}
