#include "ui/home/goods/UIProductInfo.h"

#include "app/panels/UIManager.h"

COMPONENT(UIProductInfo)

UIProductInfo* UIManager::ShowProductPopInfo(const ProductData*, SceneObject*, bool) { return Show<UIProductInfo>(); }
void UIManager::CloseProductPopInfo() { Close<UIProductInfo>(); }
UIProductInfo* UIManager::ShowResourceBagProdInfo(const ProductData*) { return Show<UIProductInfo>(); }
UIProductInfo* UIManager::ShowWarehouseProdInfo(const ProductData*) { return Show<UIProductInfo>(); }
UIProductInfo* UIManager::ShowProduceProdInfo(const ProductData*) { return Show<UIProductInfo>(); }
UIProductInfo* UIManager::ShowUIProduceFromInfo(const ProductData*) { return Show<UIProductInfo>(); }
void UIManager::CloseProductInfo() { Close<UIProductInfo>(); }
