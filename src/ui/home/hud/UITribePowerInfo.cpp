#include "ui/home/hud/UITribePowerInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UITribePowerInfo)

UITribePowerInfo* UIManager::ShowAvatarPowerInfo(AvatarInst&) { return Show<UITribePowerInfo>(); }
