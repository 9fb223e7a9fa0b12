#pragma once

#include "model/buildings/BuildingInst.h"
#include "model/buildings/StorageInst.h"
#include "model/tribe/TribeInst.h"

// Puts a product into the tribe's store. The tribe must not have any of it yet. In the game, only the server creates
// such a stack.
inline void PutInStore(TribeInst& tribe, int product_id, int count) {
  StorageInst& stack = *Create<StorageInst>();
  stack.ID = StorageInfo::GetNewInstID();
  stack.ProtoID = product_id;
  stack.TribeInstID = tribe.ID;
  stack.BuildingInstID = tribe.MyStoreBuilding()->ID;
  stack.Count = count;
  StorageInfo::UpdateInst(stack);
}
