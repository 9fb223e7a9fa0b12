#include "ui/avatars/warriors/UIWarriorItemInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIWarriorItemInfo)

UIGameBehavier* UIManager::ShowUIWarriorItemInfo(AvatarInst&, int) { return Show<UIWarriorItemInfo>(); }
