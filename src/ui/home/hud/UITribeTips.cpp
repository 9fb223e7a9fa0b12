#include "ui/home/hud/UITribeTips.h"

#include "app/panels/UIManager.h"

COMPONENT(UITribeTips)

UITribeTips* UIManager::ShowPopTribeTips(TribeInst&, SceneObject*) { return Show<UITribeTips>(); }
