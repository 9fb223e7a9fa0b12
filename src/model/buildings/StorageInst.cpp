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
  IsChangedLocally = true;
  SetCount(AddSaturating(Count, count));
}

// Takes goods from the stack.
void StorageInst::MinusCount(int count) {
  if (ProtoID == CommonManager::MoneyProductID) return;  // only servers change the count of money
  IsChangedLocally = true;
  Count = AmountLeft(Count, count);
  if (Count == 0 && InSlot) {
    StorageInfo::RemoveInst(*this, /*delete_db=*/true);
    return;
  }
  IsDelete = false;  // any other stack is kept, even if it is empty
  UpdateToDB();
}

void StorageInst::SetCount(int count) {
  Count = count;
  UpdateToDB();
}

// Notes that a server has changed the count, so that TakeGains can return what the tribe has gained.
void StorageInst::TakeChangeByServer(int change) {
  if (IsChangedLocally) {
    ChangeByServers = AddSaturating(ChangeByServers, change);
  } else if (change > 0) {
    UnreportedGain = AddSaturating(UnreportedGain, change);
  }
}

// Adds a valid new stack of goods to the collection. Returns whether it was added.
bool StorageInfo::UpdateInst(StorageInst& inst) {
  if (inst.TribeInstID <= 0) return false;
  if (inst.ProtoID <= 0 || inst.IsDelete) {
    inst.DeleteFromDB();  // marks the stack as deleted and notifies the listeners
    return false;
  }
  const bool is_new = BaseInfo::UpdateInst(inst);
  if (is_new) return true;  // BaseInfo::UpdateInst has already linked it to its building
  BuildingInst* building = inst.MyBuildingInst();
  if (building) building->UpdateObjectRelations(inst);  // `inst` may have moved to this building
  return false;
}
