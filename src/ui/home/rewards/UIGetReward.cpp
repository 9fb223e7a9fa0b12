#include "ui/home/rewards/UIGetReward.h"

#include "app/panels/UIManager.h"

COMPONENT(UIGetReward)

UIGameBehavier* UIManager::ShowUIGetRewardEgg(const ProductStacks&, int, bool) { return Show<UIGetReward>(); }
void UIManager::CloseUIGetReward() { Close<UIGetReward>(); }
