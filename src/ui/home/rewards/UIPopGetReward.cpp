#include "ui/home/rewards/UIPopGetReward.h"

#include "app/panels/UIManager.h"

COMPONENT(UIPopGetReward)

void UIManager::ShowPopGetReward(const ProductStacks&) { Show<UIPopGetReward>(); }
