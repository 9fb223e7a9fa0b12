#include "data/rows/StoreRows.h"

#include "data/rows/ProductData.h"
#include "data/rows/ResourcePairs.h"

ProductType GoodsData::MyPriceType() const { return ProductType(PriceType); }

const ProductStacks& GiftcardData::StorageInstList() const { return Kept(m_resources, *this); }
