#include "ui/avatars/UIAvatarUpgrade.h"

#include "app/panels/UIManager.h"

COMPONENT(UIAvatarUpgrade)

UIGameBehavier* UIManager::ShowUIAvatarUpdate(AvatarInst&) { return Show<UIAvatarUpgrade>(); }
UIGameBehavier* UIManager::ShowWarriorUpStarResult(AvatarInst&) { return Show<UIAvatarUpgrade>(); }
