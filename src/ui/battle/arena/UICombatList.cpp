#include "ui/battle/arena/UICombatList.h"

#include "app/panels/UIManager.h"

COMPONENT(UICombatList)

UICombatList* UIManager::ShowCombatList() { return Show<UICombatList>(); }
void UIManager::CloseMessageList() { Close<UICombatList>(); }
