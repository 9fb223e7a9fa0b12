#include "ui/home/rewards/UIPopMainMissionAchieved.h"

#include "app/panels/UIManager.h"

COMPONENT(UIPopMainMissionAchieved)

void UIManager::ShowPopMainMissionAchieved(MissionInst&) { Show<UIPopMainMissionAchieved>(); }
