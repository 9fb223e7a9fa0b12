#pragma once

#include "model/buildings/BuildingInst.h"

class Building;

// A phase in the life of a building. There is one of each kind, shared by all buildings: it keeps nothing itself.
class BuildingState {
 public:
  virtual ~BuildingState() = default;

  virtual void Enter(Building& item);
  virtual void Execute(Building& /*item*/, float /*deltatime*/) {}
  virtual void Exit(Building& item);

  virtual BuildingInstState Code() const = 0;        // what the record says in this state
  static BuildingState* Of(BuildingInstState code);  // idle for a code that no state has
};

template <class Kind, BuildingInstState::Values code>
class BuildingStateOf : public BuildingState {
 public:
  static Kind* Instance() {
    static Kind state;
    return &state;
  }
  BuildingInstState Code() const final { return code; }
};

// Until the tribe is strong enough.
class BuildingLockedState : public BuildingStateOf<BuildingLockedState, BuildingInstState::Locked> {};

// The player is choosing its place.
class BuildingPreBuildState : public BuildingStateOf<BuildingPreBuildState, BuildingInstState::PreBuild> {
  void Enter(Building& item) override;
  void Execute(Building& item, float deltatime) override;
};

class BuildingBuildState : public BuildingStateOf<BuildingBuildState, BuildingInstState::InBuild> {
  void Enter(Building& item) override;
  void Execute(Building& item, float deltatime) override;
};

// It stands, and does its work.
class BuildingIdleState : public BuildingStateOf<BuildingIdleState, BuildingInstState::Idle> {
  void Enter(Building& item) override;
};

class BuildingUpgradeState : public BuildingStateOf<BuildingUpgradeState, BuildingInstState::Upgrade> {
  void Execute(Building& item, float deltatime) override;
};

// Stunned in a fight. The record knows nothing of it.
class BuildingFreezeState : public BuildingStateOf<BuildingFreezeState, BuildingInstState::Idle> {
  void Enter(Building& item) override;
  void Exit(Building& item) override;
};

class BuildingDestroyState : public BuildingStateOf<BuildingDestroyState, BuildingInstState::Destoy> {};

// Knows the state of one building, and has each change written into its record. It is idle from the start, but enters
// that state, like any other, only when it is told to: then the work begins.
class BuildingStateMachine {
 public:
  explicit BuildingStateMachine(Building& owner) : m_owner(owner) {}

  BuildingState* CurState() const { return m_cur_state; }
  BuildingState* PrevState() const { return m_prev_state; }
  template <class State>
  bool Is() const {
    return m_cur_state == State::Instance();
  }

  void SetCurState(BuildingState* cur_state, bool save_to_inst);  // without leaving the present one
  void ChangeState(BuildingState* new_state);
  void RevertToPrevState() { ChangeState(m_prev_state); }
  void SMUpdate(float deltatime) { m_cur_state->Execute(m_owner, deltatime); }

 private:
  Building& m_owner;
  BuildingState* m_cur_state = BuildingIdleState::Instance();
  BuildingState* m_prev_state = BuildingIdleState::Instance();
  bool m_save_to_inst = true;
  bool m_has_begun = false;
};
