#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/QueueInst.h"
#include "model/buildings/StorageInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "net/protocol/records/RecordWire.h"
#include "platform/base/Number.h"

namespace {

// Reads the stacks of a building and removes those that it no longer has. The others keep their records, because a new
// record would count as a gain of the tribe.
void ReplaceStacks(RecordReader& reader, BuildingInst& building) {
  constexpr int BytesPerStack = 34;  // eight numbers of four bytes and two flags
  std::vector<int> obsolete;
  // A reply that is cut off removes nothing.
  if (reader.HasWholeList(BytesPerStack)) obsolete = building.GetRelateObjIDListNoCache<StorageInst>();
  reader.Children<StorageInst>(building, [&obsolete](StorageInst& stack) { std::erase(obsolete, stack.ID); });
  for (const int id : obsolete) {
    if (StorageInst* stack = StorageInfo::GetInst(id)) StorageInfo::RemoveInst(*stack, true);
  }
}

// If the server holds less of a product than the client, the server may have refused a gain that the client had already
// added. Then missions must not count this gain.
void UndoRefusedGain(StorageInst& stack, int change) {
  int earlier_changes = 0;
  if (RecordReader::IsCorrecting()) earlier_changes = std::exchange(stack.ChangeByServers, 0);
  // The reply to another request may have removed a refused harvest from the stack before. If no harvest has failed,
  // that reply has removed a price, which is no reason to undo a gain.
  const int lost = Requests::HasFailedHarvest ? AddSaturating(earlier_changes, change) : change;
  stack.UnreportedGain = std::max(AddSaturating(stack.UnreportedGain, std::min(lost, 0)), 0);
}

}  // namespace

// Reads or writes a building with its goods, its production queue and the offers of a market.
template <class Wire>
void ReadOrWrite(Wire& wire, BuildingInst& building) {
  ReadOrWriteHead(wire, building);
  wire(building.Position, building.Grade, building.Style, building.RoleID, building.ProductID, building.ExtQueueNum,
       building.IsUpgrading, building.CreateTimeOA, building.StartWorkTimeOA, building.StartUpgradeTimeOA,
       building.BindFighterInstID, building.BindFighterDelayTime, building.ProduceCount);
  wire.Property(building, &BuildingInst::RemainTime, &BuildingInst::SetRemainTime);
  wire.UnusedField(0);  // the client does not use this field
  if constexpr (Wire::IsReading) {
    building.LocalPosition = building.Position;
    // For the client, only the construction takes time. Buildings in later states count as finished.
    if (building.State >= BuildingInstState::Upgrade && building.State != BuildingInstState::InBuild) {
      building.SetRemainTime(0);
      building.ChangeState(BuildingInstState::Idle);
    }
    building.IsUpgrading = false;
  }
  wire.AddToCollection(building);

  wire(building.Makeups);
  if constexpr (Wire::IsReading) {
    ReplaceStacks(wire, building);
  } else {
    wire.template Children<StorageInst>(building);
  }
  // The new production queue replaces the old one.
  if constexpr (Wire::IsReading) building.template ClearRelateObjList<QueueInst>(true);
  wire.template Children<QueueInst>(building);
  wire(building.WarriorID, building.WarriorLiveCount, building.WarriorDelayTime, building.WarriorSpawnInterval,
       building.LastUpdateMarketTimeOA, building.TodayUpdateMarketCount);
  wire.template ReplaceChildren<BoxInst>(building);
  wire.RaiseAfterReading(RecordEvents::OnGetBuildingInstData, building);
}
INSTANTIATE_READ_OR_WRITE(BuildingInst)

// Reads or writes one product in the storage of a building. Reading also finds out how much the tribe has gained or
// used.
template <class Wire>
void ReadOrWrite(Wire& wire, StorageInst& stack) {
  const int old_count = stack.Count;
  ReadOrWriteHead(wire, stack);
  wire(stack.BuildingInstID, stack.Count, stack.Rate, stack.InSlot, stack.IsProducing);
  if constexpr (Wire::IsReading) {
    const bool is_new = StorageInfo::GetInst(stack.ID) != &stack;
    wire.AddToCollection(stack);
    const int change = SubtractSaturating(stack.Count, old_count);
    // A stack that is sent alone contains a change by the server. A stack that is sent with its building may also lack
    // a gain that the server has refused.
    if (wire.IsPartOfAnotherRecord()) {
      UndoRefusedGain(stack, change);
    } else {
      stack.TakeChangeByServer(change);
    }
    TribeInst* tribe = stack.MyTribeInst();
    if (!tribe) return;
    if (is_new) {
      // Products in a workshop belong to the tribe only when the player has gathered them.
      const BuildingInst* holder = BuildingInfo::GetInst(stack.BuildingInstID);
      if (holder && holder->ProtoID != CommonManager::StoreProtoID) return;
      TribeInfo::OnTribeProductsAdd(*tribe, stack.ProtoID, stack.Count);
    } else if (stack.Count < old_count) {
      TribeInfo::OnTribeProductsUse(*tribe, stack.ProtoID, stack.Count);
    }
  }
}
INSTANTIATE_READ_OR_WRITE(StorageInst)

// Reads or writes one product in the production queue of a factory.
template <class Wire>
void ReadOrWrite(Wire& wire, QueueInst& queue) {
  ReadOrWriteHead(wire, queue);
  wire(queue.BuildingInstID, queue.Count, queue.IsProducing);
  wire.AddToCollection(queue);
}
INSTANTIATE_READ_OR_WRITE(QueueInst)

// Reads or writes a box, such as a treasure or an offer of a market, with its products and its price.
template <class Wire>
void ReadOrWrite(Wire& wire, BoxInst& box) {
  ReadOrWriteHead(wire, box);
  wire(box.BindTargetTypeValue, box.BindTargetID, box.Position, box.DialogID, box.BindInstID, box.CreateTimeOA,
       box.FinishTribeInstID, box.LifeTime);
  if constexpr (Wire::IsReading) {
    float remaining = 0;
    wire(remaining);
    if (box.LifeTime > 0) box.SetRemainTime(remaining);  // boxes without a life time never expire
  } else {
    wire(box.RemainTime());
  }
  wire(box.ProductIDs, box.ProductNums, box.MoneyID, box.Discount);
  wire.AddToCollection(box);
  wire.RaiseAfterReading(RecordEvents::OnGetBoxInstData, box);
}
INSTANTIATE_READ_OR_WRITE(BoxInst)
