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
  HasLocalChange = true;
  SetCount(AddSaturating(Count, count));
}

void StorageInst::MinusCount(int count) {
  if (ProtoID == CommonManager::MoneyProductID) return;
  HasLocalChange = true;
  Count = AmountLeft(Count, count);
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

// A count that knows nothing of what the model has booked meanwhile is followed by one that makes up for it.
void StorageInst::TakeChangeByServer(int change) {
  if (HasLocalChange) {
    Drift = AddSaturating(Drift, change);
  } else if (change > 0) {
    UntoldGain = AddSaturating(UntoldGain, change);
  }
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
