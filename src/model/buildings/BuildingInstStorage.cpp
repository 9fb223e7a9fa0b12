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

// Adds goods to the building's stack of this product, and raises the events for that. If there is no stack yet, only
// raises the events: the server will send the stack. Returns `count`, or 0 if there is no such product.
int BuildingInst::AddStorage(int product_id, int count, DiamondEventType event_type) {
  if (count < 0 || !DataBank().GetProductData(product_id)) return 0;
  if (StorageInst* stack = GetRelateObjByProtoID<StorageInst>(product_id)) {
    const int old_count = stack->Count;
    stack->AddCount(count);  // does nothing to a stack of money, because only servers change the amount of money
    const bool is_refund =
        event_type == DiamondEventType::BuildingCancelProduce || event_type == DiamondEventType::AvatarCancelUpgrade;
    // Missions count what the tribe gains. A refund is no gain.
    if (!is_refund) stack->UnreportedGain = AddSaturating(stack->UnreportedGain, stack->Count - old_count);
  }
  BuildingInfo::OnBuildingStorageAdded(*this, product_id, count);
  BuildingInfo::OnBuildingStorageUpdate(*this);
  return count;
}

// Takes goods from the building. Returns false, and takes nothing, if there are too few. For money, the function only
// raises the events for used goods: the server subtracts the money, and the client later gets the new amount from it.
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

// Moves goods from this building to the tribe's store, which is a building, too: `count` units of the product, or all
// of them if `count` is 0. Returns how many units the store has taken.
//
// Only servers change amounts of money. So for money, the function raises events and returns a number as for any other
// product, but leaves the amounts in this building and in the store unchanged.
int BuildingInst::GatherStorageToTribe(int product_id, int count) {
  TribeInst* tribe = MyTribeInst();
  const bool has_enough = ValidStorage(product_id, count);
  if (!tribe || !has_enough) return 0;
  const int in_stock = GetStorageByProductID(product_id);
  const int offered = count == 0 ? in_stock : count;
  constexpr DiamondEventType Reason = DiamondEventType::BuildingGatherToStore;
  // `taken` is at most `offered`. It is less if, for example, the store has too little room.
  const int taken = tribe->AddStorage(product_id, offered, Reason);
  if (taken < 1) return taken;
  // `taken` is never more than `in_stock`, so std::min is only a safeguard. If UseStorage were asked for more than
  // there is, it would take nothing, and the goods would then be both in this building and in the store.
  UseStorage(product_id, std::min(in_stock, taken), Reason);
  return taken;
}

// Adds to the building's stock what the building has produced since StartWorkTime, and returns how much. Does nothing
// until this is at least a tenth of what the building produces in an hour, so for at least six minutes.
int BuildingInst::TryProduceWithMine() {
  const BuildingData* row = MyData();
  if (!row || row->ProductID <= 0) return 0;
  if (ProductID == 0) ProductID = row->ProductID;
  const int units_per_hour = CurProduceCount();
  const double seconds = std::max(CommonManager::CurDateTime().SecondsSince(StartWorkTime()), 0.0);
  const int produced = FloorToInt(seconds * units_per_hour / 3600);
  const float least_amount = static_cast<float>(units_per_hour) * 0.1f;
  if (produced < 1 || static_cast<float>(produced) < least_amount) return 0;
  // If the product is money, AddStorage only raises the events, because only servers change the amount of money.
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

// When new offers are due in a market, renewing the offers is free. A few times a day, the player can also renew them
// for free before they are due. Returns how many of these early free renewals are left today. The player's VIP level
// sets their number. Returns NoLimit if the table of VIP levels has no row for him, or if the building is no market.
//
// On a new day, also resets TodayUpdateMarketCount, which counts the early renewals of the day.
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

// Checks whether the offers of a market can be renewed now, and pays for that if necessary. The server then sends the
// new offers. Tries three ways, in this order:
//
// 1. New offers are due, or the market has none: this is free.
// 2. If the player has asked for new offers (`manual`): one of his free renewals of the day.
// 3. If `use_diamond` is true: diamonds for the rest of the wait.
bool BuildingInst::TryRefreshMaketBoxes(bool manual, bool use_diamond) {
  if (State != BuildingInstState::Idle || !IsMarket(*this)) return false;
  const bool has_free_renewal = GetRemainFreeRefreshMarketToday() > 0;  // also resets the counter on a new day
  const float interval = CommonManager::MyCommonData().RefreshMarketTime;
  const float seconds_since_renewal = CommonManager::CompareDateTime(LastUpdateMarketTime());
  const float wait = interval - seconds_since_renewal;
  const bool is_due = wait <= 0 || BoxInstList().empty();
  if (!is_due) {
    const bool is_free = manual && has_free_renewal;
    if (!is_free && !(use_diamond && SkipWaitForOffers(wait))) return false;  // SkipWaitForOffers pays the diamonds
    // This counter limits the free renewals of a day. Renewals for diamonds are counted, too, but that costs the player
    // no free renewal: if he has asked for new offers, he pays diamonds only when no free renewal is left.
    ++TodayUpdateMarketCount;
  }
  LastUpdateMarketTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return true;
}

bool BuildingInst::SkipWaitForOffers(float seconds) {
  TribeInst* tribe = MyTribeInst();
  return tribe && tribe->SkipWait(seconds, DiamondEventType::Unknown);
}
