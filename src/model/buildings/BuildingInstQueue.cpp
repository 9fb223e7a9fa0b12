#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// The production queue of a building. Each slot (QueueInst) is an order for one or more units of a product. Only the
// server adds slots.

// Returns how many units the queue can contain, in all slots together.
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

// Pays the ingredients of one more product. Returns true if the caller should now order it from the server, which adds
// it to the queue.
bool BuildingInst::InsertProductSlot(int product_id, PayWith pay_with) {
  const bool has_place = IsProduceQueueValible();
  if (!has_place) return false;
  const ProductData* product = DataBank().GetProductData(product_id);
  const BuildingData* row = MyData();
  const bool makes_such_products = product && row && row->ProductType == product->Type;
  // The server will refuse this order, so the tribe pays nothing.
  if (!makes_such_products) return true;
  TribeInst* tribe = MyTribeInst();
  if (!tribe) return false;
  return tribe->Pay(product->StorageInstList(), pay_with, DiamondEventType::BuildingStartProduce);
}

namespace {

void ReturnIngredients(const BuildingInst& factory, int product_id) {
  TribeInst* tribe = factory.MyTribeInst();
  const ProductData* product = DataBank().GetProductData(product_id);
  if (!tribe || !product) return;
  tribe->AddStorage(product->StorageInstList(), DiamondEventType::BuildingCancelProduce);
}

}  // namespace

// Takes one unit out of the production queue, because it is finished (`finish_produce`) or because the player has
// cancelled it. For a cancelled unit, the tribe gets the ingredients back.
bool BuildingInst::ReduceItemInProduceQueue(int slot_id, bool finish_produce) {
  QueueInst* slot = GetProductQueueSlot(slot_id);
  if (!slot || slot->Count < 1) return false;
  if (!finish_produce) ReturnIngredients(*this, slot->ProtoID);
  const bool was_in_production = slot->IsProducing && ProductID != 0 && ProductID == slot->ProtoID;
  if (was_in_production) ChangeProductID(0);  // the factory is free for the next unit
  slot->MinusCount(1);
  const bool has_further_units = slot->Count > 0;
  if (was_in_production && has_further_units) slot->IsProducing = false;  // lets TryStartProduce start the next unit
  TryStartProduce(CommonManager::CurDateTimeOA());
  return true;
}

// Starts production of the first slot in the queue. Returns false if the factory is busy or the queue is empty.
bool BuildingInst::TryStartProduce(double start_time_oa) {
  const bool is_busy = ProductID != 0;
  if (is_busy) return false;
  QueueInst* first_slot = FindChild<QueueInst>([](const QueueInst&) { return true; });
  if (!first_slot || first_slot->IsProducing) return false;
  first_slot->IsProducing = true;
  first_slot->UpdateToDB();
  StartWorkTimeOA = start_time_oa;
  ChangeProductID(first_slot->ProtoID);
  OnBuldingInstStartProduce(*this, ProductID);
  return true;
}
