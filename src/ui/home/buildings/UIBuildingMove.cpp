#include "ui/home/buildings/UIBuildingMove.h"

#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIBuildingMove)

UIGameBehavier* UIManager::ShowBuildingMove(Building& building) {
  CloseBuildingMove();
  UIGameBehavier* arrows = Replace<UIBuildingMove>(building);
  if (WorldManager::Instance) WorldManager::Instance->MoveCameraToTarget(building, 0, 1, true);
  return arrows;
}

void UIManager::CloseBuildingMove() {
  if (UIBuildingMove* arrows = Find<UIBuildingMove>()) arrows->CloseUI();
}

void UIBuildingMove::Start() {
  UIBuilding::Start();
  Listen(WorldManager::OnBuildingMove, &UIBuildingMove::UpdateState);
  UpdateState();
  OnUIBuildingMoveOpened(*this, true);
}

void UIBuildingMove::Destroyed() {
  UIBuilding::Destroyed();
  if (OwnerInst() && OwnerInst()->MyState() == BuildingInstState::PreBuild) OnUIBuildingMoveOpened(*this, false);
}

void UIBuildingMove::CloseUI() {
  if (IsDying()) return;
  DestroyUI();
  if (OwnerBuilding) OwnerBuilding->EndMoveState();
}

void UIBuildingMove::OnClickMoveOK() {
  CloseUI();
  if (OwnerBuilding) OwnerBuilding->ConfirmPlace();
}

// A tap beside it agrees to its place, unless that is out of sight.
void UIBuildingMove::OnDragControlClick(SceneObject* clicked) {
  if (!OwnerBuilding || clicked == &OwnerBuilding->Object()) return;
  OwnerBuilding->DistanceFromView() < WorldManager::ScreenWidth() / 2 ? OnClickMoveOK() : CloseUI();
}

// An arrow that is hidden is no longer held.
void UIBuildingMove::UpdateState() {
  if (!OwnerInst() || !WorldManager::Instance) return;
  SetShown(UIBtnMoveLeft, WorldManager::Instance->FindMovableNeighbour(*OwnerBuilding, true) != nullptr);
  SetShown(UIBtnMoveRight, WorldManager::Instance->FindMovableNeighbour(*OwnerBuilding, false) != nullptr);
}

void UIBuildingMove::MoveStep(bool to_left) {
  if (OwnerBuilding) OwnerBuilding->StartMoveStep(to_left);
}

void UIBuildingMove::Hold(bool pressed, bool to_left) {
  constexpr float StepTime = 0.3f;
  m_hold.Follow(*this, pressed, StepTime, StepTime, [this, to_left] { MoveStep(to_left); });
}

void UIBuildingMove::OnClickMoveLeft() {
  if (!m_hold.TakeClick()) MoveStep(true);
}

void UIBuildingMove::OnClickMoveRight() {
  if (!m_hold.TakeClick()) MoveStep(false);
}
