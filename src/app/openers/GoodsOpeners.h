#pragma once

class Building;
class SceneObject;
class UIGameBehavier;
class UIProductInfo;
struct ProductData;
struct StoreTypeEnum;

// Opens the panels for making, storing, trading and describing goods.
namespace UIManager {

UIGameBehavier* ShowFactory(Building& building);
UIGameBehavier* ShowWarehouse(Building* building);
UIGameBehavier* ShowBag(Building* building);
UIGameBehavier* ShowOrder();
UIGameBehavier* ShowUIMarketBoard(StoreTypeEnum type, int target_id);
// A small pop-up beside `parent`, with the product's name and description
UIProductInfo* ShowProductPopInfo(const ProductData* product, SceneObject* parent, bool show_attribs = false);
void CloseProductPopInfo();
UIProductInfo* ShowResourceBagProdInfo(const ProductData* product);
UIProductInfo* ShowWarehouseProdInfo(const ProductData* product);
UIProductInfo* ShowProduceProdInfo(const ProductData* product);
UIProductInfo* ShowUIProduceFromInfo(const ProductData* product);
void CloseProductInfo();

}  // namespace UIManager
