/*
 * Decides what a building does on entering, during and on leaving a state, and switches between
 * states. A code from the record becomes a state object through Of, and BuildingStateMachine calls
 * Exit on the old state and Enter on the new one. Between changes, SMUpdate runs Execute, where
 * the timed states watch the remaining time and finish the work. The state objects are shared, so
 * they read everything from the building passed in.
 */
#include "world/buildings/BuildingStates.h"

#include "app/Common.h"
#include "app/panels/Opened.h"
#include "app/scenes/UIFogBoard.h"
#include "net/protocol/CanSend.h"
#include "world/HomeManager.h"
#include "world/buildings/Building.h"

void BuildingState::Enter(Building& item) { item.UpdateTitleItem(); }
void BuildingState::Exit(Building& item) { item.UpdateTitleItem(); }

// A building's record stores the building's state as a code. Returns the state that this code stands for.
BuildingState* BuildingState::Of(BuildingInstState code) {
  // BuildingFreezeState carries the Idle code, so no code leads back to it.
  switch (code) {
    case BuildingInstState::Locked:
      return BuildingLockedState::Instance();
    case BuildingInstState::PreBuild:
      return BuildingPreBuildState::Instance();
    case BuildingInstState::InBuild:
      return BuildingBuildState::Instance();
    case BuildingInstState::Upgrade:
      return BuildingUpgradeState::Instance();
    case BuildingInstState::Destoy:
      return BuildingDestroyState::Instance();
    default:
      return BuildingIdleState::Instance();
  }
}

void BuildingPreBuildState::Enter(Building& item) {
  BuildingState::Enter(item);
  item.Building::UpdateIdleState();  // the base version only shows the building; overrides would start its work
  // Tries at once to lift the building. If the player is busy, later updates try again.
  Execute(item, 0);
}

// Shows the arrows for moving the new building, as soon as nothing else is open.
void BuildingPreBuildState::Execute(Building& item, float) {
  const bool is_player_busy = Opened::IsAnythingShown() || Common::IsStoryTipShown || UIFogBoard::HidesScene() ||
                              Common::Instance->CurGameState() != Common::GameState::Home;
  const bool is_moving = item.CurMoveStep() != Building::MoveStep::None;
  // BeginMoveState sets the move step to PluckUp, so the next update does not lift the building
  // again.
  if (!is_moving && !is_player_busy && Common::CheckCurrentMyTribe()) item.BeginMoveState();
}

void BuildingBuildState::Enter(Building& item) {
  BuildingState::Enter(item);
  item.StartInBuild();
}

void BuildingBuildState::Execute(Building& item, float) {
  if (!HomeManager::Instance || !item.MyInst || item.MyInst->RemainTime() > 0) return;
  // If a check fails, the building stays in this state and the next update tries again.
  if (CanSend(Guard::GameWithoutReconnect) && Common::CheckCurrentMyTribe()) item.FinishBuild();
}

void BuildingIdleState::Enter(Building& item) {
  BuildingState::Enter(item);
  if (!item.OnlyForDisp) item.UpdateIdleState();
}

void BuildingUpgradeState::Execute(Building& item, float) {
  if (item.MyInst && item.MyInst->RemainTime() <= 0) item.FinishUpgradeImmediately(/*manual=*/false);
}

void BuildingFreezeState::Enter(Building& item) {
  BuildingState::Enter(item);
  // Exit sets the speed back to 1, whatever it was before.
  item.ChangeAnimSpeed(0);
}

void BuildingFreezeState::Exit(Building& item) {
  BuildingState::Exit(item);
  item.ChangeAnimSpeed(1);
}

void BuildingStateMachine::SetCurState(BuildingState* cur_state, bool save_to_inst) {
  // The machine starts with Idle as its state, but without a call of Enter. The first call must
  // therefore go on even if the state is Idle again.
  const bool is_first_state = !std::exchange(m_has_begun, true);
  if (!is_first_state && cur_state == m_cur_state) return;
  const BuildingState* old_state = std::exchange(m_cur_state, cur_state);
  // ChangeState passes this choice on to later changes.
  m_save_to_inst = save_to_inst;
  if (save_to_inst) m_owner.SaveBuildingState(*old_state, *cur_state);
  cur_state->Enter(m_owner);
}

void BuildingStateMachine::ChangeState(BuildingState* new_state) {
  if (new_state == m_cur_state) return;
  m_cur_state->Exit(m_owner);
  // Exit still sees the old state as the current one. RevertToPrevState swaps the two: after Idle
  // to Freeze it returns to Idle, and Freeze becomes the previous state.
  m_prev_state = m_cur_state;
  SetCurState(new_state, m_save_to_inst);
}
