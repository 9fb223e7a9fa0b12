#include "ui/social/sharing/UIShareTribeInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIShareTribeInfo)

UIShareTribeInfo* UIManager::ShowShareTribeInfo(ShareInst&) { return Show<UIShareTribeInfo>(); }
