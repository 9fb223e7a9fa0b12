#pragma once

class Avatar;

// A state that an avatar can be in. All avatars that walk, for example, share the constant WalkState.
struct State {
  const State* Base = nullptr;  // a more general state, such as AttackState for AutoAttackState
  void (*Enter)(Avatar&) = nullptr;
  void (*Execute)(Avatar&, float seconds) = nullptr;  // called in each frame; only for states of CurActStateMachine
  void (*Exit)(Avatar&) = nullptr;

  // Whether this state is `other`, or is based on `other`.
  bool Is(const State& other) const {
    const State* each = this;
    while (each && each != &other) each = each->Base;
    return each != nullptr;
  }
};

// States of CurActStateMachine: what an avatar is doing
extern const State IdleState, WalkState, WaitingState, CheerState, WorkProducingState, SleepingState, TalkState;
extern const State BornState, DieState;
extern const State AttackState, AutoAttackState, ManualAttackState;  // the last two are based on AttackState
// In both states, a buff has interrupted the avatar. Only HardState plays the animation "Hard".
extern const State HardState, HardNoAnimState;

// States of CurLiveStateMachine: whether an avatar is normal, hidden, in a rage, dead and so on
extern const State NormalState, ThiefState, HiddenState, RageState;  // the last three are based on NormalState
extern const State OutofControlState, RunAwayState;
extern const State DeadState;
