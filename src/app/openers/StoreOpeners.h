#pragma once

#include "data/ProductStack.h"

class UIGameBehavier;
class UIMainStore;
struct GoodsData;
struct ShopType;

// Opens the panels of the store.
namespace UIManager {

// With ShopType::None, opens the first page of the store, from which the player chooses a shop. With any other type,
// opens the shop of this type directly. `argument` limits what the shop offers: it is a BuildingType for
// ShopType::Building, a ProductType or 0 for ShopType::Treasure, and otherwise 0. Returns null, with a warning, if the
// player wants to buy diamonds but purchases with real money are switched off.
UIMainStore* ShowStore(ShopType type, int argument);
UIGameBehavier* ShowStoreBuilding();  // the shop that sells buildings
void ShowUIBuyPowerDialog();
void ShowPurchaseCompleted(const GoodsData& goods, const ProductStack& product);
void ShowVipPlus();
void CloseVipPlus();

}  // namespace UIManager
