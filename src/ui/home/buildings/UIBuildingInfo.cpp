#include "ui/home/buildings/UIBuildingInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIBuildingInfo)

UIGameBehavier* UIManager::ShowBuildingInfo(Building&) { return Show<UIBuildingInfo>(); }
UIGameBehavier* UIManager::ShowBuildingInfoUpgrqade(Building&) { return Show<UIBuildingInfo>(); }
