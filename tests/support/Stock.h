#pragma once

#include "model/buildings/BuildingInst.h"
#include "model/buildings/StorageInst.h"
#include "model/tribe/TribeInst.h"

// The first stack of a product, which otherwise only a server makes.
inline void PutInStore(TribeInst& tribe, int product_id, int count) {
  StorageInst& stack = *Create<StorageInst>();
  stack.ID = StorageInfo::GetNewInstID();
  stack.ProtoID = product_id;
  stack.TribeInstID = tribe.ID;
  stack.BuildingInstID = tribe.MyStoreBuilding()->ID;
  stack.Count = count;
  StorageInfo::UpdateInst(stack);
}
