/*
 * Converts a building's product type here because the header only forward-declares ProductType.
 */
#include "data/rows/BuildingRows.h"

#include "data/rows/ProductData.h"

ProductType BuildingData::MyProductType() const { return ::ProductType(ProductType); }
