#include "ui/home/goods/Producers.h"

#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

const BuildingData* FindProducerRow(const ProductData& product) {
  const BuildingData* of_its_kind = nullptr;
  for (const auto& [id, row] : DataBank().BuildingDB) {
    if (row.ProductType != product.Type || row.MyType() == BuildingType::Warehouse) continue;
    if (row.ProductID == product.ID) return &row;  // coconuts do not grow on the millet field
    if (!of_its_kind) of_its_kind = &row;
  }
  return of_its_kind;
}

Building* FindProducer(const ProductData& product) {
  const BuildingData* row = FindProducerRow(product);
  return row ? WorldManager::OldestBuilding(row->ID) : nullptr;
}
