#include "ui/avatars/warriors/UIWarriorUpMain.h"

#include "app/panels/UIManager.h"

COMPONENT(UIWarriorUpMain)

UIWarriorUpMain* UIManager::ShowWarriorUpMain(Building*) { return Show<UIWarriorUpMain>(); }
UIWarriorUpMain* UIManager::ShowBossIdolMain(Building*) { return Show<UIWarriorUpMain>(); }
void UIManager::CloseWarriorMain() { Close<UIWarriorUpMain>(); }
