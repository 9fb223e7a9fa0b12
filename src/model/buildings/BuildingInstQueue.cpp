#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// The production queue of a factory. The factory works on the first slot. Only the server adds slots.

// How many units the queue can take: the places in the building's table row, those that the player has bought
// (ExtQueueNum), and more for the building's grade and the tribe's VIP level.
int BuildingInst::QueueNum() const {
  const BuildingData* row = MyData();
  const BuildingGradeGrowthData* growth = GradeGrowthData();
  const TribeInst* tribe = Type == BuildingType::Factory ? MyTribeInst() : nullptr;
  const VIPData* vip = tribe ? tribe->MyVIPData() : nullptr;
  int places = AddSaturating(row ? row->QueueNum : 0, ExtQueueNum);
  if (growth) places = AddSaturating(places, growth->QueueNum);
  if (vip) places = AddSaturating(places, vip->PlusFactoryQueue);
  return places;
}

// How many units are in the production queue, in all slots together.
int BuildingInst::CurInProducingCount() const {
  int units = 0;
  ForEachChild<QueueInst>([&](const QueueInst& slot) { units = AddSaturating(units, slot.Count); });
  return units;
}

bool BuildingInst::IsProduceQueueValible() const { return CurInProducingCount() < QueueNum(); }

QueueInst* BuildingInst::GetProductQueueSlot(int inst_id) const {
  return FindChild<QueueInst>([&](const QueueInst& slot) { return slot.ID == inst_id; });
}

// Pays the ingredients of one unit. The server then adds the unit to the queue.
bool BuildingInst::InsertProductSlot(int product_id, PayWith pay_with) {
  if (!IsProduceQueueValible()) return false;
  const ProductData* product = DataBank().GetProductData(product_id);
  const BuildingData* row = MyData();
  // If the product is not of the type that the factory's table row names, the client takes no payment. The server
  // decides whether the factory can produce it.
  if (!product || !row || row->ProductType != product->Type) return true;
  TribeInst* tribe = MyTribeInst();
  return tribe && tribe->Pay(product->StorageInstList(), pay_with, DiamondEventType::BuildingStartProduce);
}

// Takes one unit out of the production queue, because it is finished (`finish_produce`) or because the player has
// cancelled it. For a cancelled unit, the tribe gets the ingredients back.
bool BuildingInst::ReduceItemInProduceQueue(int storaget_inst_id, bool finish_produce) {
  QueueInst* slot = GetProductQueueSlot(storaget_inst_id);
  if (!slot || slot->Count < 1) return false;
  TribeInst* tribe = finish_produce ? nullptr : MyTribeInst();
  const ProductData* product = DataBank().GetProductData(slot->ProtoID);
  if (tribe && product) {
    tribe->AddStorage(product->StorageInstList(), DiamondEventType::BuildingCancelProduce);
  }
  const bool is_in_production = slot->IsProducing && ProductID != 0 && ProductID == slot->ProtoID;
  if (is_in_production) ChangeProductID(0);
  slot->MinusCount(1);
  // Allows TryStartProduce to start the slot's next unit.
  if (is_in_production && slot->Count > 0) slot->IsProducing = false;
  TryStartProduce(CommonManager::CurDateTimeOA());
  return true;
}

// Starts production of the first slot, unless the factory is busy.
bool BuildingInst::TryStartProduce(double start_time_oa) {
  if (ProductID != 0) return false;
  QueueInst* first = FindChild<QueueInst>([](const QueueInst&) { return true; });
  if (!first || first->IsProducing) return false;
  first->IsProducing = true;
  first->UpdateToDB();
  StartWorkTimeOA = start_time_oa;
  ChangeProductID(first->ProtoID);
  OnBuldingInstStartProduce(*this, ProductID);
  return true;
}
