#include "model/buildings/BuildingPlan.h"

#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInst.h"

// Finds out how many buildings of a kind the tribe has and may have, and what the next one costs.
BuildingPlan::BuildingPlan(const TribeInst& tribe, int building_id)
    : Allowed(DataBank().GetMaxBuildingCount(tribe.Grade, building_id)) {
  for (const BuildingInst* each : tribe.FindBuildingInstsByProtoID(building_id)) {
    if (each->MyState() != BuildingInstState::Locked) ++Owned;
  }
  // Finds the lowest grade above the tribe's own at which the tribe may have more of these buildings.
  for (const TribeBuildingCountGrowthData& step : DataBank().GetBuildingCountsByBuildingID(building_id)) {
    const bool allows_more = step.HomeGrade > tribe.Grade && step.BuildingCount > Allowed;
    if (allows_more && (NextGrade == 0 || step.HomeGrade < NextGrade)) NextGrade = step.HomeGrade;
  }
  // Price and construction time are in the table of products, in the row with the building's id.
  if (const ProductData* product = DataBank().GetProductData(building_id)) {
    Seconds = product->ProduceTime;
    Price = product->StorageInstList();
  }
}

bool BuildingPlan::IsEverForSale(int building_id) {
  const auto& counts = DataBank().GetBuildingCountsByBuildingID(building_id);
  return std::ranges::any_of(counts, [](const TribeBuildingCountGrowthData& step) { return step.BuildingCount > 1; });
}
