#pragma once

class Avatar;

// What an avatar does on entering a state, in each frame there, and on leaving it. All that differs from avatar to
// avatar is the avatar's, so there is one of each state.
struct State {
  const State* Base = nullptr;  // the state that this one is a kind of
  void (*Enter)(Avatar&) = nullptr;
  void (*Execute)(Avatar&, float seconds) = nullptr;
  void (*Exit)(Avatar&) = nullptr;

  bool Is(const State& kind) const {
    const State* each = this;
    while (each && each != &kind) each = each->Base;
    return each != nullptr;
  }
};

// What an avatar is doing
extern const State IdleState, WalkState, WaitingState, CheerState, WorkProducingState, SleepingState, TalkState;
extern const State BornState, DieState;
extern const State AttackState, AutoAttackState, ManualAttackState;  // the last two are kinds of the first
extern const State HardState, HardNoAnimState;                       // likewise

// How it is
extern const State NormalState, ThiefState, HiddenState, RageState;  // all are normal; who is hidden is a thief, too
extern const State OutofControlState, RunAwayState;
extern const State DeadState;
