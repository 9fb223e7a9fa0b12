#include "ui/social/sharing/UIDoShareConfirm.h"

#include "app/panels/UIManager.h"
#include "model/social/ShareInst.h"

COMPONENT(UIDoShareConfirm)

UIDoShareConfirm* UIManager::CreateDoShareConfirm(ShareType) { return Show<UIDoShareConfirm>(); }
