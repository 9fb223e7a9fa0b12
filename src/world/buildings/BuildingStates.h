#pragma once

#include "model/buildings/BuildingInst.h"

class Building;

// A state of a building. There is one object for each state, shared by all buildings, so a state stores nothing itself.
class BuildingState {
 public:
  virtual ~BuildingState() = default;

  virtual void Enter(Building& item);
  virtual void Execute(Building& /*item*/, float /*deltatime*/) {}
  virtual void Exit(Building& item);

  virtual BuildingInstState Code() const = 0;  // the value that stands for this state in the building's record
  // Returns the state that `code` stands for, or BuildingIdleState if there is no class for `code`.
  static BuildingState* Of(BuildingInstState code);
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

// The building is locked, because the tribe has not reached the necessary grade yet.
class BuildingLockedState : public BuildingStateOf<BuildingLockedState, BuildingInstState::Locked> {};

// The building is new, and the player is still choosing a place for it.
class BuildingPreBuildState : public BuildingStateOf<BuildingPreBuildState, BuildingInstState::PreBuild> {
  void Enter(Building& item) override;
  void Execute(Building& item, float deltatime) override;
};

class BuildingBuildState : public BuildingStateOf<BuildingBuildState, BuildingInstState::InBuild> {
  void Enter(Building& item) override;
  void Execute(Building& item, float deltatime) override;
};

// The building is finished, and does its work if it has any.
class BuildingIdleState : public BuildingStateOf<BuildingIdleState, BuildingInstState::Idle> {
  void Enter(Building& item) override;
};

class BuildingUpgradeState : public BuildingStateOf<BuildingUpgradeState, BuildingInstState::Upgrade> {
  void Execute(Building& item, float deltatime) override;
};

// The building is stunned. This state is not stored in the record.
class BuildingFreezeState : public BuildingStateOf<BuildingFreezeState, BuildingInstState::Idle> {
  void Enter(Building& item) override;
  void Exit(Building& item) override;
};

class BuildingDestroyState : public BuildingStateOf<BuildingDestroyState, BuildingInstState::Destoy> {};

// Holds the state of one building. When the state changes, calls Building::SaveBuildingState.
class BuildingStateMachine {
 public:
  explicit BuildingStateMachine(Building& owner) : m_owner(owner) {}

  BuildingState* CurState() const { return m_cur_state; }
  BuildingState* PrevState() const { return m_prev_state; }
  template <class State>
  bool Is() const {
    return m_cur_state == State::Instance();
  }

  void SetCurState(BuildingState* cur_state, bool save_to_inst);  // does not call Exit of the present state
  void ChangeState(BuildingState* new_state);
  void RevertToPrevState() { ChangeState(m_prev_state); }
  void SMUpdate(float deltatime) { m_cur_state->Execute(m_owner, deltatime); }

 private:
  Building& m_owner;
  BuildingState* m_cur_state = BuildingIdleState::Instance();
  BuildingState* m_prev_state = BuildingIdleState::Instance();
  bool m_save_to_inst = true;
  bool m_has_begun = false;  // if false, Enter was not called for m_cur_state yet
};
