/*
 * Creates buildings, keeps them in step with their tribe and works out the wood that a demolished
 * building returns. Both ways of creating one go through NewBuilding, which copies the table row,
 * registers the building and returns null for an unknown id. The callers then add the first stock,
 * which relies on that row being there.
 */
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

bool BuildingInfo::UpdateInst(BuildingInst& inst) { return inst.MyTribeInst() && BaseInfo::UpdateInst(inst); }

// Clears the storage, queues and boxes before the building itself, so that none of them is left
// without its owner. `delete_db` applies to them as well.
bool BuildingInfo::RemoveInst(BuildingInst& inst, bool delete_db) {
  inst.ClearRelateObjList<StorageInst>(delete_db);
  inst.ClearRelateObjList<QueueInst>(delete_db);
  inst.ClearRelateObjList<BoxInst>(delete_db);
  return BaseInfo::RemoveInst(inst, delete_db);
}

BuildingInst* BuildingInfo::GenerateBuildingInst(int tribe_inst_id, int building_id, int position, int grade,
                                                 BuildingInstState state, bool permanent) {
  BuildingInst* building = NewBuilding(tribe_inst_id, building_id, position, grade, state, permanent);
  if (!building) return nullptr;
  // This step is all that PlaceBuildingInst leaves out. Without a loaded tribe it is skipped, but
  // the building is still returned.
  if (TribeInst* tribe = building->MyTribeInst()) tribe->InsertBuildingPosition(*building);
  FillFirstStock(*building);
  return building;
}

BuildingInst* BuildingInfo::PlaceBuildingInst(int tribe_inst_id, int building_id, int position, int grade,
                                              BuildingInstState state, bool permanent) {
  BuildingInst* building = NewBuilding(tribe_inst_id, building_id, position, grade, state, permanent);
  if (building) FillFirstStock(*building);
  return building;
}

// Only the wood and money production buildings start with goods: the amount in their row's
// Storage. Other buildings are left as they are.
void BuildingInfo::FillFirstStock(BuildingInst& building) {
  const int id = building.ProtoID;
  if (id != CommonManager::WoodsProductionProtoID && id != CommonManager::MoneyProductionProtoID) return;
  building.AddStorage(building.MyData()->ProductID, building.MyData()->Storage, DiamondEventType::AddStorage);
}

// Creates a building with the values of its table row.
BuildingInst* BuildingInfo::NewBuilding(int tribe_inst_id, int building_id, int position, int grade,
                                        BuildingInstState state, bool permanent) {
  const BuildingData* row = DataBank().GetBuildingData(building_id);
  if (!row) {
    CommonManager::DebugLog("NOT FOUND BUILDING DATA = " + std::to_string(building_id));
    return nullptr;
  }
  BuildingInst* building = CreateNew(building_id, tribe_inst_id);
  building->Type = row->Type;
  building->State = state;
  building->Grade = grade;
  building->LocalPosition = position;  // the place on a battlefield
  building->Position = position;       // the place in the village
  // RemainTime counts from CreateTimeOA during construction and from StartWorkTimeOA when idle.
  // Setting both makes the timer start now, whatever `state` is.
  building->CreateTimeOA = building->StartWorkTimeOA = CommonManager::CurDateTimeOA();
  building->ProduceCount = row->ProduceCount;
  const bool makes_only_one_product =
      row->MyType() == BuildingType::Production && building_id != CommonManager::AnimalFactoryProtoID;
  // For other buildings ProductID is not set here, so no product is chosen for them yet.
  if (makes_only_one_product) building->ProductID = row->ProductID;
  const TribeInst* tribe = building->MyTribeInst();
  building->Permanent = tribe ? tribe->Permanent : permanent;  // like its tribe, if it has one
  for (const int decoration_id : row->MakeupIDs()) {
    if (decoration_id > 0) building->AddMakeup(decoration_id);
  }
  building->UpdateToDB();  // notifies the listeners
  UpdateInst(*building);   // adds the building to the collection, but only if its tribe is loaded
  return building;
}

// Grade 1 is worked out from the building's price: half its wood, rounded up, so a price of 25
// gives 13. It is 0 if the first resource is not wood. Higher grades give the full first amount in
// their growth row, or 0 without a row.
int BuildingInfo::GetWoodsByDestroy(int building_id, int grade) {
  if (grade == 1) {
    const ProductData* price = DataBank().GetProductData(building_id);
    return price && price->ResourceID1 == CommonManager::WoodsProductID ? CeilToInt(price->ResourceNum1 * 0.5) : 0;
  }
  const BuildingGradeGrowthData* row = DataBank().GetBuildingGradeGrowthDataDB(building_id).Find(grade);
  return row ? row->ResourceNum1 : 0;
}
