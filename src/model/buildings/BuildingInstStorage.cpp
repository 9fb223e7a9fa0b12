#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// What a building contains: goods, decorations and, for a market, its offers.

// Adds goods to the building's stack of a product. If there is no stack yet, adds nothing: only the server creates
// stacks.
int BuildingInst::AddStorage(int product_id, int count, DiamondEventType event_type) {
  if (count < 0 || !DataBank().GetProductData(product_id)) return 0;
  if (StorageInst* stack = GetRelateObjByProtoID<StorageInst>(product_id)) {
    const int old_count = stack->Count;
    stack->AddCount(count);  // does nothing to a stack of money, because only servers change the amount of money
    const bool is_refund =
        event_type == DiamondEventType::BuildingCancelProduce || event_type == DiamondEventType::AvatarCancelUpgrade;
    // Missions count what the tribe gains (see TakeGains). A refund is no gain.
    if (!is_refund) stack->UnreportedGain = AddSaturating(stack->UnreportedGain, stack->Count - old_count);
  }
  BuildingInfo::OnBuildingStorageAdded(*this, product_id, count);
  BuildingInfo::OnBuildingStorageUpdate(*this);
  return count;
}

// Takes goods from the building. Returns false, and takes nothing, if there are too few.
bool BuildingInst::UseStorage(int product_id, int count, DiamondEventType) {
  StorageInst* stack = GetRelateObjByProtoID<StorageInst>(product_id);
  if (count < 0 || !stack || stack->IsDelete || stack->Count < count) return false;
  stack->MinusCount(count);  // does nothing if the product is money, because the server subtracts the money
  BuildingInfo::OnBuldingStorageUsed(*this, product_id, count);
  BuildingInfo::OnBuildingStorageUpdate(*this);
  return true;
}

bool BuildingInst::ValidStorage(int product_id, int count) const {
  if (count == 0) return true;
  const StorageInst* stack = GetRelateObjByProtoID<StorageInst>(product_id);
  return stack && stack->Count >= count;
}

int BuildingInst::GetStorageByProductID(int product_id) const {
  const StorageInst* stack = GetRelateObjByProtoID<StorageInst>(product_id);
  return stack ? stack->Count : 0;
}

// Moves `count` units of a product, or all if `count` is 0, to the tribe's store, as far as there is room. Returns
// how many were moved.
int BuildingInst::GatherStorageToTribe(int product_id, int count) {
  TribeInst* tribe = MyTribeInst();
  const bool has_enough = ValidStorage(product_id, count);
  if (!tribe || !has_enough) return 0;
  const int in_stock = GetStorageByProductID(product_id);
  const int offered = count == 0 ? in_stock : count;
  constexpr DiamondEventType Reason = DiamondEventType::BuildingGatherToStore;
  // Less than `offered` if, for example, the store has too little room
  const int taken = tribe->AddStorage(product_id, offered, Reason);
  if (taken < 1) return taken;
  // UseStorage would take nothing at all if it was asked for more than the stock.
  UseStorage(product_id, std::min(in_stock, taken), Reason);
  return taken;
}

// Adds to the stock what the building has produced since StartWorkTime, if that is at least the yield of six minutes.
int BuildingInst::TryProduceWithMine() {
  const BuildingData* row = MyData();
  if (!row || row->ProductID <= 0) return 0;
  if (ProductID == 0) ProductID = row->ProductID;
  const int units_per_hour = CurProduceCount();
  const double seconds = std::max(CommonManager::CurDateTime().SecondsSince(StartWorkTime()), 0.0);
  const int produced = FloorToInt(seconds * units_per_hour / 3600);
  const float least_amount = static_cast<float>(units_per_hour) * 0.1f;
  if (produced < 1 || static_cast<float>(produced) < least_amount) return 0;
  const int added = AddStorage(row->ProductID, produced, DiamondEventType::BuildingFinishProduce);
  StartWorkTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return added;
}

bool BuildingInst::RecycleStorage(int, int) { return false; }

int BuildingInst::GetMakupIndex(int makeup_id) const {
  const auto slot = std::ranges::find(Makeups, makeup_id);
  return slot == Makeups.end() ? -1 : static_cast<int>(slot - Makeups.begin());
}

// Finds the slot with a decoration of that type. Returns -1 if there is none.
int BuildingInst::GetMakupIndexByType(MakeupType type) const {
  const auto slot = std::ranges::find_if(Makeups, [&](int makeup_id) {
    const MakeupData* row = makeup_id == 0 ? nullptr : DataBank().MakeupDB.Find(makeup_id);
    return row && row->MyType() == type;
  });
  return slot == Makeups.end() ? -1 : static_cast<int>(slot - Makeups.begin());
}

bool BuildingInst::AddMakeup(int makeup_id) { return ReplaceMakeup(0, makeup_id); }
bool BuildingInst::RemoveMakeup(int makeup_id) { return ReplaceMakeup(makeup_id, 0); }

// Replaces the decoration `old_id` by `new_id` in the first slot that contains it. The id 0 stands for an empty slot.
bool BuildingInst::ReplaceMakeup(int old_id, int new_id) {
  const auto slot = std::ranges::find(Makeups, old_id);
  if (slot == Makeups.end()) return false;
  *slot = new_id;
  UpdateToDB();
  return true;
}

// Adds a decoration to the building. It replaces a decoration of the same type.
bool BuildingInst::ChangeMakeup(int makeup_id) {
  const MakeupData* row = DataBank().MakeupDB.Find(makeup_id);
  if (!row) return false;
  const int slot = GetMakupIndexByType(row->MyType());
  if (slot >= 0) RemoveMakeup(Makeups[static_cast<std::size_t>(slot)]);
  return AddMakeup(makeup_id);
}

namespace {

bool IsMarket(const BuildingInst& building) {
  return building.ProtoID == CommonManager::MarketProtoID || building.ProtoID == CommonManager::EliteMarketProtoID;
}

}  // namespace

// Returns how many free renewals of the market's offers the player has left today. On a new day, first resets their
// counter.
int BuildingInst::GetRemainFreeRefreshMarketToday() {
  constexpr int NoLimit = 999;
  const bool is_new_day = !CommonManager::IsToday(LastUpdateMarketTime());
  if (TodayUpdateMarketCount != 0 && is_new_day) {
    TodayUpdateMarketCount = 0;
    UpdateToDB();
  }
  const TribeInst* tribe = MyTribeInst();
  const VIPData* vip = tribe ? tribe->MyVIPData() : nullptr;
  if (!vip || !IsMarket(*this)) return NoLimit;
  return AmountLeft(vip->RefreshMarketDaily, TodayUpdateMarketCount);
}

// Checks whether a market can get new offers now, and pays for them if necessary. The server then sends the offers.
// `manual` says that the player has asked for them.
bool BuildingInst::TryRefreshMaketBoxes(bool manual, bool use_diamond) {
  if (State != BuildingInstState::Idle || !IsMarket(*this)) return false;
  const bool has_free_renewal = GetRemainFreeRefreshMarketToday() > 0;  // also resets the counter on a new day
  const float interval = CommonManager::MyCommonData().RefreshMarketTime;
  const float seconds_since_renewal = CommonManager::CompareDateTime(LastUpdateMarketTime());
  const float wait = interval - seconds_since_renewal;
  const bool is_due = wait <= 0 || BoxInstList().empty();
  if (!is_due) {
    const bool is_free = manual && has_free_renewal;
    const bool can_renew = is_free || (use_diamond && PayToSkipWait(wait));
    if (!can_renew) return false;
    // Counts renewals for diamonds, too.
    ++TodayUpdateMarketCount;
  }
  LastUpdateMarketTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return true;
}

bool BuildingInst::PayToSkipWait(float seconds) {
  TribeInst* tribe = MyTribeInst();
  return tribe && tribe->SkipWait(seconds, DiamondEventType::Unknown);
}
