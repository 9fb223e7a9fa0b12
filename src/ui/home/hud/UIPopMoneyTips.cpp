#include "ui/home/hud/UIPopMoneyTips.h"

#include "app/panels/UIManager.h"
#include "data/rows/ProductData.h"

COMPONENT(UIPopMoneyTips)

void UIManager::ShowPopMoneyTips(SceneObject*, TribeInst&, ProductType) { Show<UIPopMoneyTips>(); }
void UIManager::ClearPopMoneyTips() { Close<UIPopMoneyTips>(); }
