#include "ui/home/goods/UIWarehouse.h"

#include "app/panels/UIManager.h"

COMPONENT(UIWarehouse)

UIGameBehavier* UIManager::ShowWarehouse(Building*) { return Show<UIWarehouse>(); }
UIGameBehavier* UIManager::ShowBag(Building*) { return Show<UIWarehouse>(); }
