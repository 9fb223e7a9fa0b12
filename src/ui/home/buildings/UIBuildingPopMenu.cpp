#include "ui/home/buildings/UIBuildingPopMenu.h"

#include "app/panels/UIManager.h"

COMPONENT(UIBuildingPopMenu)

UIGameBehavier* UIManager::ShowBuildingPopMenu(Building&) { return Show<UIBuildingPopMenu>(); }
void UIManager::CloseBuildingPopMenu() { Close<UIBuildingPopMenu>(); }
