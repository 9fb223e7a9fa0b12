#include "ui/avatars/warriors/UIWarriorLevelUpConfirm.h"

#include "app/panels/UIManager.h"

COMPONENT(UIWarriorLevelUpConfirm)

UIWarriorLevelUpConfirm* UIManager::ShowUIWarriorLevelUpConfirm(AvatarInst&) { return Show<UIWarriorLevelUpConfirm>(); }
