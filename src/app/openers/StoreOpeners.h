#pragma once

#include "data/ProductStack.h"

class UIGameBehavier;
class UIMainStore;
struct GoodsData;
struct ShopType;

// The store.
namespace UIManager {

UIMainStore* ShowStore(ShopType type, int argument);
UIGameBehavier* ShowStoreBuilding();  // all that a plot can take
void ShowUIBuyPowerDialog();
void ShowPurchaseCompleted(const GoodsData& goods, const ProductStack& product);
void ShowVipPlus();
void CloseVipPlus();

}  // namespace UIManager
