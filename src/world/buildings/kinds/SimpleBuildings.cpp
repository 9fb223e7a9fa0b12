/*
 * Opens a panel through UIManager for several plain buildings, and makes avatars that check in at
 * the gate wait in a line until they check out.
 */
#include "world/buildings/kinds/SimpleBuildings.h"

#include "app/Common.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/panels/UIGameBehavier.h"
#include "data/rows/StoreRows.h"

COMPONENT(BuildSlot)
COMPONENT(BuildingBattle)
COMPONENT(BuildingWarehouse)
COMPONENT(BuildingHorseSlot)
COMPONENT(BuildingHomeBoard)
COMPONENT(BuildingHomeFlag)
COMPONENT(BuildingGate)

void BuildSlot::ShowUIOperation() { UIManager::ShowStoreBuilding(); }

void BuildingWarehouse::ShowUIOperation() {
  Building::ShowUIOperation();
  m_cur_ui_obj = UIManager::ShowWarehouse(this);
}

void BuildingHorseSlot::ShowUI(bool show) {
  // The base version is not called, so a request to hide does nothing here.
  if (!show) return;
  FocusCamera();
  UIManager::ShowUIMarketBoard(StoreTypeEnum::Treasure, ProtoID);
}

void BuildingHomeBoard::OnClickInHome() {
  if (Common::CheckCurrentMyTribe()) {
    ShowUIOperation();
  } else {
    ShowNameAndGrade();
  }
}

void BuildingHomeBoard::ShowUIOperation() {
  Building::ShowUIOperation();
  UIManager::ShowOrder();
}

void BuildingHomeFlag::OnClickInHome() {
  FocusCamera();
  UIManager::ShowUIChallengeBoard(this);
}

void BuildingGate::ShowUIOperation() {
  // Only a locked record stops the method here; a missing one does not.
  if (MyInst && MyInst->MyState() == BuildingInstState::Locked) return;
  Building::ShowUIOperation();
  m_cur_ui_obj = UIManager::ShowStoreBuilding();
}

void BuildingGate::OnCheckInHome(Avatar& avatar) {
  Building::OnCheckInHome(avatar);
  // The line runs left at the gate's own height, 150 per place: with the gate at x = 1000, the
  // first avatar goes to 850 and the second to 700. An avatar already in line keeps its place.
  m_waiting_line.Join(avatar, *this, Object().Position.y);
}

void BuildingGate::OnCheckOutHome(Avatar& avatar) {
  Building::OnCheckOutHome(avatar);
  m_waiting_line.Leave(avatar);
}
