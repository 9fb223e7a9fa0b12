#pragma once

#include "data/ProductStack.h"

class UIGameBehavier;
class UIMainStore;
struct GoodsData;
struct ShopType;

// Opens the panels of the store.
namespace UIManager {

// Opens the shop of this type, or the first page of the store for ShopType::None. `argument` can limit the goods to a
// BuildingType, or to money, wood or diamonds (ProductType).
UIMainStore* ShowStore(ShopType type, int argument);
UIGameBehavier* ShowStoreBuilding();  // the shop that sells buildings
void ShowUIBuyPowerDialog();
void ShowPurchaseCompleted(const GoodsData& goods, const ProductStack& product);
void ShowVipPlus();
void CloseVipPlus();

}  // namespace UIManager
