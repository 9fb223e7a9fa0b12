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

// Takes goods from the stack. If the stack is then empty, it usually stays in its building with a count of 0. But if it
// occupies a slot of the building (InSlot), the stack is removed.
void StorageInst::MinusCount(int count) {
  if (ProtoID == CommonManager::MoneyProductID) return;  // only servers change the count of money
  IsChangedLocally = true;
  Count = AmountLeft(Count, count);
  if (Count == 0 && InSlot) {
    StorageInfo::RemoveInst(*this, /*delete_db=*/true);
    return;
  }
  IsDelete = false;  // the stack stays in its building, even if it is empty
  UpdateToDB();
}

void StorageInst::SetCount(int count) {
  Count = count;
  UpdateToDB();
}

// Called when a server has sent the record of this stack alone, and not as a part of its building's record. `change` is
// the server's count minus the client's. Usually, a positive change is a gain of the tribe.
//
// That is not certain if the client has changed the count itself (IsChangedLocally). Example: the client has added 2
// units to 10. The server may first send its old count, 10, and then the new one, 12. The changes are -2 and +2, but
// the +2 is no further gain. So the changes are added up in ChangeByServers, and TribeInst::TakeGains counts only a
// positive sum as a gain.
void StorageInst::TakeChangeByServer(int change) {
  if (IsChangedLocally) {
    ChangeByServers = AddSaturating(ChangeByServers, change);
  } else if (change > 0) {
    UnreportedGain = AddSaturating(UnreportedGain, change);
  }
}

// Adds a stack of goods to the collection. Returns true only if the stack was added. Returns false if the collection
// has the stack already, if the stack is deleted, or if it has no tribe or no product.
bool StorageInfo::UpdateInst(StorageInst& inst) {
  if (inst.TribeInstID <= 0) return false;
  if (inst.ProtoID <= 0 || inst.IsDelete) {
    inst.DeleteFromDB();  // marks the stack as deleted and notifies the listeners
    return false;
  }
  const bool is_new = BaseInfo::UpdateInst(inst);
  if (is_new) return true;
  BuildingInst* building = inst.MyBuildingInst();
  if (building) building->UpdateObjectRelations(inst);  // the stack may have moved to this building
  return false;
}
