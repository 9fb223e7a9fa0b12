#include "ui/avatars/warriors/UIWarriorEquipInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIWarriorEquipInfo)

UIWarriorEquipInfo* UIManager::ShowUIWarriorEquipInfo(AvatarInst&, int) { return Show<UIWarriorEquipInfo>(); }
