#include "ui/home/buildings/UIBuildingMove.h"

#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIBuildingMove)

UIGameBehavier* UIManager::ShowBuildingMove(Building& building) {
  CloseBuildingMove();
  UIGameBehavier* arrows = Replace<UIBuildingMove>(building);
  if (WorldManager::Instance) WorldManager::Instance->MoveCameraToTarget(building);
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

// A tap outside the building closes this panel. It also confirms the place of a new building, unless the building is
// out of sight.
void UIBuildingMove::OnDragControlClick(SceneObject* clicked) {
  if (!OwnerBuilding || clicked == &OwnerBuilding->Object()) return;
  const bool is_visible = OwnerBuilding->DistanceFromView() < WorldManager::ScreenWidth() / 2;
  if (is_visible) {
    OnClickMoveOK();
  } else {
    CloseUI();
  }
}

// Shows an arrow only if the building can change places with its neighbour on that side. Hiding an arrow also ends a
// long press on it.
void UIBuildingMove::UpdateState() {
  if (!OwnerInst() || !WorldManager::Instance) return;
  const WorldManager& world = *WorldManager::Instance;
  SetShown(UIBtnMoveLeft, world.FindMovableNeighbour(*OwnerBuilding, /*to_left=*/true) != nullptr);
  SetShown(UIBtnMoveRight, world.FindMovableNeighbour(*OwnerBuilding, /*to_left=*/false) != nullptr);
}

void UIBuildingMove::MoveStep(bool to_left) {
  if (OwnerBuilding) OwnerBuilding->StartMoveStep(to_left);
}

// Called when the player presses or releases an arrow. While he holds the arrow, the building keeps moving step by
// step.
void UIBuildingMove::OnPressArrow(bool pressed, bool to_left) {
  constexpr float StepTime = 0.3f;
  m_long_press.Follow(*this, pressed, StepTime, StepTime, [this, to_left] { MoveStep(to_left); });
}

void UIBuildingMove::OnClickMoveLeft() {
  if (!m_long_press.TakeClick()) MoveStep(/*to_left=*/true);
}

void UIBuildingMove::OnClickMoveRight() {
  if (!m_long_press.TakeClick()) MoveStep(/*to_left=*/false);
}
