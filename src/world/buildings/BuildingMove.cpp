#include <cmath>

#include "app/openers/BuildingOpeners.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/ui/touch/Touches.h"
#include "scene/MeshColor.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// To move a building, the player lifts it (BeginMoveState), lets it change places with its neighbours one by one
// (StartMoveStep), and puts it down (EndMoveState).

void Building::BeginMoveState() {
  UIManager::ShowBuildingMove(*this);
  m_cur_move_step = MoveStep::PluckUp;
  PlayAnimation("Pluck_up");
  PlaySoundByName(AudioOnPluckUp);
  StartFlashing();
  if (ShootDistance > 0) PlayEffectRange(ShootDistance);
}

void Building::StartFlashing() {
  if (CurMeshColor()) CurMeshColor()->StartFlash(MeshColor::BlendMode::Plus, {1, 1, 1, 1}, {0.2f, 0.2f, 0, 1}, 1, 0);
}

// Moves the lifted building by one place. Its neighbour is lifted, too, and shortly afterwards both change places.
void Building::StartMoveStep(bool to_left) {
  constexpr float StepTime = 0.2f;
  if (m_cur_move_step != MoveStep::PluckUp || StaticPosition || !WorldManager::Instance) return;
  Building* neighbour = WorldManager::Instance->FindMovableNeighbour(*this, to_left);
  if (!neighbour || !CanSend()) return;  // FinishMoveStep has to tell the server
  m_move_next_building = neighbour;
  m_cur_move_step = neighbour->m_cur_move_step = MoveStep::Moving;
  neighbour->PlayAnimation("Pluck_up");
  PlaySoundByName(AudioOnPluckUp);
  m_move_step_end = After(StepTime, &Building::FinishMoveStep);
}

float Building::DistanceFromView() const { return std::abs(CurPos().x - WorldManager::Instance->CameraPos().x); }

// Lets the lifted building and its neighbour change places. The building stays lifted, so that the player can move it
// further.
void Building::FinishMoveStep() {
  constexpr float GlideTime = 0.5f;
  m_move_step_end.Cancel();  // EndMoveState may call this function early
  m_cur_move_step = MoveStep::PluckUp;
  Building* neighbour = m_move_next_building.Get();
  m_move_next_building = nullptr;
  if (!neighbour) return;
  neighbour->PutDown();  // StartMoveStep has lifted it
  // Marks the request as made by the player, so that he gets a warning if it fails.
  const Touches::ByPlayer result_of_tap;
  if (!BuildingMessages::SubmitBuildingSwap(InstID, neighbour->InstID)) return;
  WorldManager::Instance->SwapBuildings(*this, *neighbour);
  WorldManager::OnBuildingMove(*this, *neighbour);
  FocusCamera(GlideTime);
}

void Building::EndMoveState() {
  if (m_cur_move_step == MoveStep::None) return;
  if (m_move_step_end.IsPending()) FinishMoveStep();
  if (CurMeshColor()) CurMeshColor()->StopFlash();
  PutDown();
  CloseEffectRange();
}

void Building::ConfirmPlace() {
  if (CurStateMachine.Is<BuildingPreBuildState>() && CanSend()) {
    CurStateMachine.ChangeState(BuildingBuildState::Instance());
  }
}

void Building::PutDown() {
  m_cur_move_step = MoveStep::None;
  PlaySoundByName(AudioOnPutDown);
  if (IsRecordIdle() || m_is_in_build) PlayAnimation("Put_down");
}
