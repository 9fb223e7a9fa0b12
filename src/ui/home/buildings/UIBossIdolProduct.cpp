#include "ui/home/buildings/UIBossIdolProduct.h"

#include "app/panels/UIManager.h"

COMPONENT(UIBossIdolProduct)

UIGameBehavier* UIManager::ShowBossIdolProduct(Building&, int) { return Show<UIBossIdolProduct>(); }
