#include "ui/home/goods/Producers.h"

#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// Returns the kind of building that makes the product. If a kind makes only this product, such as a field for millet,
// returns that kind. Otherwise returns the first kind that makes products of the same type, or null if there is none.
// Warehouses make nothing, even if their row names a type of product.
const BuildingData* FindProducerRow(const ProductData& product) {
  const BuildingData* makes_type = nullptr;
  for (const auto& [id, row] : DataBank().BuildingDB) {
    if (row.ProductType != product.Type || row.MyType() == BuildingType::Warehouse) continue;
    if (row.ProductID == product.ID) return &row;
    if (!makes_type) makes_type = &row;
  }
  return makes_type;
}

Building* FindProducer(const ProductData& product) {
  const BuildingData* row = FindProducerRow(product);
  return row ? WorldManager::OldestBuilding(row->ID) : nullptr;
}
