#include "model/buildings/StorageInst.h"

#include "data/LocalDataManager.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "platform/base/Number.h"

const ProductData* StorageInst::MyData() const { return DataBank().GetProductData(ProtoID); }
BuildingInst* StorageInst::MyBuildingInst() const { return LookUpOwner<BuildingInst>(BuildingInstID); }
BaseInst* StorageInst::SecondParent() const { return MyBuildingInst(); }

void StorageInst::AddCount(int count) {
  if (ProtoID == CommonManager::MoneyProductID) return;
  IsDelete = false;
  SetCount(AddKept(Count, count));
}

void StorageInst::MinusCount(int count) {
  if (ProtoID == CommonManager::MoneyProductID) return;
  Count = LeftOf(Count, count);
  if (Count == 0 && InSlot) {
    StorageInfo::RemoveInst(*this, true);
    return;
  }
  IsDelete = false;
  UpdateToDB();
}

void StorageInst::SetCount(int count) {
  Count = count;
  UpdateToDB();
}

bool StorageInfo::UpdateInst(StorageInst& inst) {
  if (inst.TribeInstID <= 0) return false;
  if (inst.ProtoID <= 0 || inst.IsDelete) {
    inst.DeleteFromDB();
    return false;
  }
  if (BaseInfo::UpdateInst(inst)) return true;
  // One that is there already may have moved to another building.
  if (BuildingInst* building = inst.MyBuildingInst()) building->UpdateObjectRelations(inst);
  return false;
}
