#pragma once

class Building;
class SceneObject;
class UIGameBehavier;
class UIProductInfo;
struct ProductData;
struct StoreTypeEnum;

// Goods: made, stored, traded and looked at.
namespace UIManager {

UIGameBehavier* ShowFactory(Building& building);
UIGameBehavier* ShowWarehouse(Building* building);
UIGameBehavier* ShowBag(Building* building);
UIGameBehavier* ShowOrder();
UIGameBehavier* ShowUIMarketBoard(StoreTypeEnum type, int target_id);
UIProductInfo* ShowProductPopInfo(const ProductData* product, SceneObject* parent, bool show_attribs);
void CloseProductPopInfo();
UIProductInfo* ShowResourceBagProdInfo(const ProductData* product);
UIProductInfo* ShowWarehouseProdInfo(const ProductData* product);
UIProductInfo* ShowProduceProdInfo(const ProductData* product);
UIProductInfo* ShowUIProduceFromInfo(const ProductData* product);
void CloseProductInfo();

}  // namespace UIManager
