#pragma once

class Avatar;

// A state that an avatar can be in, such as WalkState. All avatars share the constants below, so a State stores nothing
// about a single avatar.
struct State {
  const State* Base = nullptr;  // a more general state, such as AttackState for AutoAttackState
  void (*Enter)(Avatar&) = nullptr;
  void (*Execute)(Avatar&, float seconds) = nullptr;  // called in each frame; only for states of CurActStateMachine
  void (*Exit)(Avatar&) = nullptr;

  // Whether this is the other state, or based on it.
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
// A buff has interrupted the avatar. In HardNoAnimState, which is based on HardState, the buff chooses the animation.
extern const State HardState, HardNoAnimState;

// States of CurLiveStateMachine: the condition of an avatar
extern const State NormalState, ThiefState, HiddenState, RageState;  // the last three are based on NormalState
extern const State OutofControlState, RunAwayState;
extern const State DeadState;
