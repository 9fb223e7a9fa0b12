/*
 * Turns an offer's stored price number into a ProductType, which the header only forward-declares.
 */
#include "data/rows/StoreRows.h"

#include "data/rows/ProductData.h"

ProductType GoodsData::MyPriceType() const { return ProductType(PriceType); }
