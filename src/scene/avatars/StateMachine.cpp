#include "scene/avatars/StateMachine.h"

#include "scene/avatars/Avatar.h"

namespace {

// False when it has failed.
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

// While a state is being left the avatar is in none, so that nothing makes it leave twice: the end of an attack ends
// its skills, and the end of a skill would end the attack. A change that leaving does bring about, stands.
void StateMachine::ChangeState(const State& state) {
  if (m_cur_state == &state) return;
  if (const State* left = std::exchange(m_cur_state, nullptr)) {
    const bool has_left = RunStateHook(left->Exit, m_owner);
    if (m_cur_state) return;
    if (!has_left) {
      m_cur_state = left;
      return;
    }
    PrevState = left;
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
