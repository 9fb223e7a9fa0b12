#include "data/rows/BuildingRows.h"

#include "data/rows/ProductData.h"
#include "data/rows/ResourcePairs.h"

ProductType BuildingData::MyProductType() const { return ::ProductType(ProductType); }

const ProductStacks& BuildingGradeGrowthData::NeedResources() const { return Kept(m_resources, *this); }
