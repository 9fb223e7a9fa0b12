#include "ui/avatars/UIPopAvatarBattlePoint.h"

#include "app/panels/UIManager.h"

COMPONENT(UIPopAvatarBattlePoint)

void UIManager::ShowPopBattlePoint(int, int) { Show<UIPopAvatarBattlePoint>(); }
