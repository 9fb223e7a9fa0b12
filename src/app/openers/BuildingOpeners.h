/*
 * Declares free functions through which other code opens and closes these panels. The classes are
 * only forward-declared here, so a caller that uses a returned pointer for more than a null check
 * needs the header of that class too.
 */
#pragma once

#include "platform/scene/Template.h"

class Building;
class BuildingProductItem;
class GameBehaviour;
class SceneObject;
class UIGameBehavier;
class UIWorkersBusy;

// Opens the panels that belong to a building.
namespace UIManager {

UIGameBehavier* ShowBuildingPopMenu(Building& building);
UIGameBehavier* CurBuildingPopMenu();  // null if no menu is open
void CloseBuildingPopMenu();
UIGameBehavier* ShowBuildingMove(Building& building);
void CloseBuildingMove();
UIGameBehavier* ShowBuildingInfo(Building& building);
UIGameBehavier* ShowBuildingInfoUpgrqade(Building& building);
UIWorkersBusy* CreateWorkersBusy(Building& busy_building);
// Unlike the other functions here, this one gets the template of the panel from its caller.
UIGameBehavier* ShowMakeupOperation(Building& building, const Template<SceneObject>& panel);
BuildingProductItem* ShowGatherProductItem(GameBehaviour& target, int product_id);
void ShowBossIdolProduct(Building& building, int product_id);
UIGameBehavier* ShowBossList(GameBehaviour* owner);
UIGameBehavier* ShowUIBombBoard(GameBehaviour* mine);

}  // namespace UIManager
