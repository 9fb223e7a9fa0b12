#include "ui/store/UIPopPurchaseCompleted.h"

#include "app/panels/UIManager.h"

COMPONENT(UIPopPurchaseCompleted)

void UIManager::ShowPurchaseCompleted(const GoodsData&, const ProductStack*) { Show<UIPopPurchaseCompleted>(); }
void UIManager::ShowVipPlus() { Show<UIPopPurchaseCompleted>(); }
void UIManager::CloseVipPlus() { Close<UIPopPurchaseCompleted>(); }
