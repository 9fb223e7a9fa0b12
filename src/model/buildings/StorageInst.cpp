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

// Takes goods from the stack. Some stacks (InSlot) disappear when they are empty.
void StorageInst::MinusCount(int count) {
  if (ProtoID == CommonManager::MoneyProductID) return;  // only servers change the count of money
  IsChangedLocally = true;
  Count = AmountLeft(Count, count);
  if (Count == 0 && InSlot) {
    StorageInfo::RemoveInst(*this, /*delete_db=*/true);
    return;
  }
  IsDelete = false;  // other stacks stay, even if they are empty
  UpdateToDB();
}

void StorageInst::SetCount(int count) {
  Count = count;
  UpdateToDB();
}

// Called when a server has sent this stack without its building. `change` is the difference between the server's count
// and the client's. Part of it can come from changes by the client that the server does not know yet. So after such
// changes, the differences are added up, and only their sum can count as a gain.
void StorageInst::TakeChangeByServer(int change) {
  if (IsChangedLocally) {
    ChangeByServers = AddSaturating(ChangeByServers, change);
  } else if (change > 0) {
    UnreportedGain = AddSaturating(UnreportedGain, change);
  }
}

// Adds a stack of goods to the collection. Refuses a stack without a tribe or a product, and a deleted one. Returns
// false if the stack was refused, or if it was in the collection already.
bool StorageInfo::UpdateInst(StorageInst& inst) {
  if (inst.TribeInstID <= 0) return false;
  if (inst.ProtoID <= 0 || inst.IsDelete) {
    inst.DeleteFromDB();
    return false;
  }
  const bool is_new = BaseInfo::UpdateInst(inst);
  if (is_new) return true;
  BuildingInst* building = inst.MyBuildingInst();
  if (building) building->UpdateObjectRelations(inst);  // the stack may have moved to this building
  return false;
}
