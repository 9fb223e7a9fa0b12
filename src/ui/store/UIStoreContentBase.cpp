#include "ui/store/UIStoreContentBase.h"

#include "app/panels/UIManager.h"

COMPONENT(UIStoreContentBase)

UIGameBehavier* UIManager::ShowStoreBuilding() { return Show<UIStoreContentBase>(); }
