#include "ui/avatars/UIAvatarRecruit.h"

#include "app/panels/UIManager.h"

COMPONENT(UIAvatarRecruit)

UIGameBehavier* UIManager::ShowUIAvatarRecruit(AvatarInst&, bool, bool) { return Show<UIAvatarRecruit>(); }
UIGameBehavier* UIManager::ShowUIAvatarRecruit(int, bool) { return Show<UIAvatarRecruit>(); }
