#pragma once

#include "scene/avatars/States.h"

// Holds the present state of one avatar, and the previous one. Example:
// avatar.CurActStateMachine.ChangeState(CheerState).
class StateMachine {
 public:
  explicit StateMachine(Avatar& owner) : m_owner(owner) {}
  virtual ~StateMachine() = default;

  const State* PrevState = nullptr;
  const State* CurState() const { return m_cur_state; }
  // Also true if the present state is based on `state`: HiddenState, for example, is based on ThiefState.
  bool IsIn(const State& state) const { return m_cur_state && m_cur_state->Is(state); }

  virtual void SetCurState(const State& state);  // enters a state without calling Exit of the present one
  virtual void ChangeState(const State& state);  // does nothing if that is the present state
  virtual void RevertToPrevState();
  void SMUpdate(float seconds) {
    if (m_cur_state && m_cur_state->Execute) m_cur_state->Execute(m_owner, seconds);
  }

 protected:
  Avatar& m_owner;

 private:
  const State* m_cur_state = nullptr;
};

// What the avatar is doing, such as walking or attacking. RevertToPrevState always leads to WalkState or IdleState.
class ActionStateMachine final : public StateMachine {
 public:
  using StateMachine::StateMachine;
  void RevertToPrevState() override;
};

// The condition of the avatar, such as normal, stunned or dead. ChangeState does nothing for a dead avatar: only
// SetCurState can revive it.
class LiveStateMachine final : public StateMachine {
 public:
  using StateMachine::StateMachine;
  void SetCurState(const State& state) override;
  void ChangeState(const State& state) override;
  void RevertToPrevState() override;
};
