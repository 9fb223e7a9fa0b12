#include "ui/home/goods/Producers.h"

#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// Returns the kind of building that makes the product, or null. Prefers a kind that makes only this product.
const BuildingData* FindKindOfProducer(const ProductData& product) {
  const BuildingData* makes_type = nullptr;
  for (const auto& [id, row] : DataBank().BuildingDB) {
    // Warehouses make nothing, even if their row names a type of product.
    if (row.ProductType != product.Type || row.MyType() == BuildingType::Warehouse) continue;
    if (row.ProductID == product.ID) return &row;
    if (!makes_type) makes_type = &row;
  }
  return makes_type;
}

Building* FindProducer(const ProductData& product) {
  const BuildingData* row = FindKindOfProducer(product);
  return row ? WorldManager::OldestBuilding(row->ID) : nullptr;
}
