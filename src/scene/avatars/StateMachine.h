#pragma once

#include "scene/avatars/States.h"

// The state of one avatar, and the one before it: avatar.CurActStateMachine.ChangeState(CheerState).
class StateMachine {
 public:
  explicit StateMachine(Avatar& owner) : m_owner(owner) {}
  virtual ~StateMachine() = default;

  const State* PrevState = nullptr;
  const State* CurState() const { return m_cur_state; }
  bool IsIn(const State& kind) const { return m_cur_state && m_cur_state->Is(kind); }  // or in a kind of it

  virtual void SetCurState(const State& state);  // enters it without leaving the present one
  virtual void ChangeState(const State& state);  // nothing happens when it is the present one
  virtual void RevertToPrevState();
  void SMUpdate(float seconds) {
    if (m_cur_state && m_cur_state->Execute) m_cur_state->Execute(m_owner, seconds);
  }

 protected:
  Avatar& m_owner;

 private:
  const State* m_cur_state = nullptr;
};

// What the avatar is doing. Going back ends in walking or standing.
class ActionStateMachine final : public StateMachine {
 public:
  using StateMachine::StateMachine;
  void RevertToPrevState() override;
};

// How the avatar is. Only SetCurState leads out of death, and going back never leads out of control.
class LiveStateMachine final : public StateMachine {
 public:
  using StateMachine::StateMachine;
  void SetCurState(const State& state) override;
  void ChangeState(const State& state) override;
  void RevertToPrevState() override;
};
