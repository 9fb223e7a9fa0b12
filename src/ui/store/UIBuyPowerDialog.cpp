#include "ui/store/UIBuyPowerDialog.h"

#include "app/panels/UIManager.h"

COMPONENT(UIBuyPowerDialog)

void UIManager::ShowUIBuyPowerDialog() { Show<UIBuyPowerDialog>(); }
