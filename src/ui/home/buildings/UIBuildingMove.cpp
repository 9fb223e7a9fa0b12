#include "ui/home/buildings/UIBuildingMove.h"

#include "app/panels/UIManager.h"

COMPONENT(UIBuildingMove)

UIGameBehavier* UIManager::ShowBuildingMove(Building&) { return Show<UIBuildingMove>(); }
void UIManager::CloseBuildingMove() { Close<UIBuildingMove>(); }
