#include "ui/social/sharing/UIShareList.h"

#include "app/panels/UIManager.h"
#include "model/social/ShareInst.h"

COMPONENT(UIShareList)

UIShareList* UIManager::ShowUIShareList(ShareType) { return Show<UIShareList>(); }
