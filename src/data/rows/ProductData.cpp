/*
 * Finds the table row of a product stack, works out how long a product takes to make, and tells
 * which types the warehouse shows.
 */
#include "data/rows/ProductData.h"

#include "data/LocalDataManager.h"

const ProductData* ProductStack::MyData() const { return DataBank().GetProductData(ProtoID); }

float ProductData::TotalProduceTime() const {
  // Negative means not computed yet. A result of 0 counts as computed, and later changes to the
  // row leave the kept time as it is.
  if (m_total_produce_time < 0) {
    m_total_produce_time = 0;  // prevents an endless recursion if the table lists a product as its own ingredient
    m_total_produce_time = DataBank().GetTotalProduceTime(ID);
  }
  return m_total_produce_time;
}

bool ProductData::IsWarehouseProduct() const {
  switch (MyType()) {
    case ProductType::Bread:
    case ProductType::BBQ:
    case ProductType::Soup:
    case ProductType::Tool:
    case ProductType::Crops:
    case ProductType::Fish:
    case ProductType::Animal:
    case ProductType::Stock:
      return true;
    default:
      return false;
  }
}
