#include "model/buildings/StorageInst.h"

#include "data/LocalDataManager.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "platform/base/Number.h"

const ProductData* StorageInst::MyData() const { return DataBank().GetProductData(ProtoID); }
BuildingInst* StorageInst::MyBuildingInst() const { return LookUpOnce(m_bulding_inst, BuildingInstID); }

void StorageInst::AddCount(int count) {
  if (ProtoID == CommonManager::MoneyProductID) return;
  IsDelete = false;
  SetCount(AddKept(Count, count));
}

void StorageInst::MinusCount(int count) {
  if (ProtoID == CommonManager::MoneyProductID) return;
  Count = std::max(AddKept(Count, -count), 0);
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
  const bool is_new = BaseInfo::UpdateInst(inst);
  if (BuildingInst* building = inst.MyBuildingInst()) building->UpdateObjectRelations(inst);
  return is_new;
}

bool StorageInfo::RemoveInst(StorageInst& inst, bool delete_db) {
  if (BuildingInst* building = inst.MyBuildingInst()) building->RemoveObjectRelations(inst, delete_db);
  return BaseInfo::RemoveInst(inst, delete_db);
}
