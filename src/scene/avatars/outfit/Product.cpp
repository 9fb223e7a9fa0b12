/*
 * Finds a product's template component through its table row and then its prefab; a miss at any
 * step gives null.
 */
#include "scene/avatars/outfit/Product.h"

#include "app/network/CommonNetwork.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"

COMPONENT(Product)

const Product* Product::Find(int product_id) {
  const ProductData* row = DataBank().GetProductData(product_id);
  const SceneObject* prefab = row ? CommonNetwork::LoadResource(ResourceType::Product, row->PrefabName) : nullptr;
  return prefab ? prefab->Get<Product>() : nullptr;
}
