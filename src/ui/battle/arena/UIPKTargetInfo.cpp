#include "ui/battle/arena/UIPKTargetInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIPKTargetInfo)

UIPKTargetInfo* UIManager::ShowUIPKTargetInfo(UIGameBehavier*, TribeInst&) { return Show<UIPKTargetInfo>(); }
