#pragma once

#include "data/ProductStack.h"

class UIGameBehavier;
class UIMainStore;
struct GoodsData;
struct ShopType;

// Opens the panels of the store.
namespace UIManager {

// Opens a shop, or the first page of the store for ShopType::None. `argument` is what the player wants to buy: a
// BuildingType in the shop for buildings, a ProductType in ShopType::Treasure, otherwise 0.
UIMainStore* ShowStore(ShopType type, int argument);
UIGameBehavier* ShowStoreBuilding();  // the shop that sells buildings
void ShowUIBuyPowerDialog();
void ShowPurchaseCompleted(const GoodsData& goods, const ProductStack& product);
void ShowVipPlus();
void CloseVipPlus();

}  // namespace UIManager
