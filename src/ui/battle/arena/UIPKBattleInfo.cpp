#include "ui/battle/arena/UIPKBattleInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIPKBattleInfo)

UIPKBattleInfo* UIManager::ShowUIPKBattleInfo(UIGameBehavier*, int) { return Show<UIPKBattleInfo>(); }
