#include "ui/home/hud/UIPopTribeUpgrade.h"

#include "app/panels/UIManager.h"

COMPONENT(UIPopTribeUpgrade)

void UIManager::ShowPopTribeUpgrade() { Show<UIPopTribeUpgrade>(); }
