#include "ui/home/missions/UIMissionItem.h"

#include "app/panels/UIManager.h"

COMPONENT(UIMissionItem)

void UIManager::ShowUIAceMissionContent(MissionBase&) { Show<UIMissionItem>(); }
