#include "ui/home/missions/UIMissionFirstPay.h"

#include "app/panels/UIManager.h"

COMPONENT(UIMissionFirstPay)

void UIManager::ShowUIMissionFirstPay() { Show<UIMissionFirstPay>(); }
