#include "ui/avatars/warriors/UIWarriorItemInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIWarriorItemInfo)

UIWarriorItemInfo* UIManager::ShowUIWarriorItemInfo(AvatarInst&, int) { return Show<UIWarriorItemInfo>(); }
