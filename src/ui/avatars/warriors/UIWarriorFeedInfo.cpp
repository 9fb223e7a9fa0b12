#include "ui/avatars/warriors/UIWarriorFeedInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIWarriorFeedInfo)

UIWarriorFeedInfo* UIManager::ShowUIWarriorFeedInfo(AvatarInst&, int) { return Show<UIWarriorFeedInfo>(); }
