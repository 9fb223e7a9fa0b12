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

// Reads the stacks of goods in a building, and removes the stacks that the building no longer has.
void ReadStacks(RecordReader& reader, BuildingInst& building) {
  constexpr int BytesPerStack = 34;  // eight numbers of four bytes and two flags
  std::vector<int> obsolete_ids;
  const bool is_complete = reader.HasWholeList(BytesPerStack);  // if the packet was cut off, no stack is removed
  if (is_complete) obsolete_ids = building.GetRelateObjIDListNoCache<StorageInst>();
  reader.Children<StorageInst>(building, [&](const StorageInst& stack) { std::erase(obsolete_ids, stack.ID); });
  for (const int id : obsolete_ids) {
    if (StorageInst* stack = StorageInfo::GetInst(id)) StorageInfo::RemoveInst(*stack, /*delete_db=*/true);
  }
}

// If the server has refused goods that the client had added, missions must not count them. `change` is the server's
// count minus the client's count.
void UndoRefusedGain(StorageInst& stack, int change) {
  // Earlier changes by servers may be refunds, which missions must not count as gains.
  int earlier_changes = 0;
  if (RecordReader::IsCorrecting()) earlier_changes = std::exchange(stack.ChangeByServers, 0);
  // After a failed harvest, an earlier packet may already have removed the harvested goods.
  const int total_change = Requests::HasFailedHarvest ? AddSaturating(earlier_changes, change) : change;
  stack.UnreportedGain = std::max(AddSaturating(stack.UnreportedGain, std::min(total_change, 0)), 0);
}

// Raises an event if the tribe has gained a new stack of goods, or if a known stack has become smaller.
void RaiseTribeEvents(const StorageInst& stack, int old_count, bool is_new) {
  TribeInst* tribe = stack.MyTribeInst();
  if (!tribe) return;
  if (!is_new) {
    const int count_left = stack.Count;
    if (count_left < old_count) TribeInfo::OnTribeProductsUse(*tribe, stack.ProtoID, count_left);
    return;
  }
  // Goods in a workshop do not belong to the tribe until they are moved to its store. So the event is not raised for
  // them yet.
  const BuildingInst* building = BuildingInfo::GetInst(stack.BuildingInstID);
  const bool is_in_workshop = building && building->ProtoID != CommonManager::StoreProtoID;
  if (!is_in_workshop) TribeInfo::OnTribeProductsAdd(*tribe, stack.ProtoID, stack.Count);
}

// Makes a building idle if the server has sent it as being upgraded, destroyed or packed away.
void MakeIdleIfUpgradingOrGone(BuildingInst& building) {
  const bool is_upgrading_or_gone =
      building.State >= BuildingInstState::Upgrade && building.State != BuildingInstState::InBuild;
  if (is_upgrading_or_gone) {
    building.SetRemainTime(0);
    building.ChangeState(BuildingInstState::Idle);
  }
  building.IsUpgrading = false;
}

}  // namespace

// Reads or writes a building with its goods, its production queue and, if it is a market, its offers.
template <class Wire>
void ReadOrWrite(Wire& wire, BuildingInst& building) {
  ReadOrWriteCommonFields(wire, building);
  wire.Fields(building.Position, building.Grade, building.Style, building.RoleID, building.ProductID,
              building.ExtQueueNum, building.IsUpgrading, building.CreateTimeOA, building.StartWorkTimeOA,
              building.StartUpgradeTimeOA, building.BindFighterInstID, building.BindFighterDelayTime,
              building.ProduceCount);
  wire.Property(building, &BuildingInst::RemainTime, &BuildingInst::SetRemainTime);
  wire.UnusedField(0);
  if constexpr (Wire::IsReading) {
    building.LocalPosition = building.Position;
    MakeIdleIfUpgradingOrGone(building);
  }
  wire.AddToCollectionIfReading(building);

  wire.Fields(building.Makeups);
  if constexpr (Wire::IsReading) {
    ReadStacks(wire, building);  // also removes the stacks that the building no longer has
    building.template ClearRelateObjList<QueueInst>(/*delete_db=*/true);  // the new production queue is read below
  } else {
    wire.template Children<StorageInst>(building);
  }
  wire.template Children<QueueInst>(building);
  wire.Fields(building.WarriorID, building.WarriorLiveCount, building.WarriorDelayTime, building.WarriorSpawnInterval,
              building.LastUpdateMarketTimeOA, building.TodayUpdateMarketCount);
  wire.template ReplaceChildren<BoxInst>(building);  // the offers; when reading, they replace the old offers
  wire.RaiseIfReading(RecordEvents::OnGetBuildingInstData, building);
}
INSTANTIATE_READ_OR_WRITE(BuildingInst)

// Reads or writes a stack of goods, for example in a building.
template <class Wire>
void ReadOrWrite(Wire& wire, StorageInst& stack) {
  const int old_count = stack.Count;
  ReadOrWriteCommonFields(wire, stack);
  wire.Fields(stack.BuildingInstID, stack.Count, stack.Rate, stack.InSlot, stack.IsProducing);
  if constexpr (Wire::IsReading) {
    const bool is_new = StorageInfo::GetInst(stack.ID) != &stack;
    wire.AddToCollectionIfReading(stack);
    const int change = SubtractSaturating(stack.Count, old_count);
    const bool was_sent_with_building = wire.IsPartOfAnotherRecord();
    if (was_sent_with_building) {
      UndoRefusedGain(stack, change);
    } else {
      stack.TakeChangeByServer(change);  // missions count the change if it is a gain
    }
    RaiseTribeEvents(stack, old_count, is_new);
  }
}
INSTANTIATE_READ_OR_WRITE(StorageInst)

// Reads or writes one product in the production queue of a factory.
template <class Wire>
void ReadOrWrite(Wire& wire, QueueInst& queue) {
  ReadOrWriteCommonFields(wire, queue);
  wire.Fields(queue.BuildingInstID, queue.Count, queue.IsProducing);
  wire.AddToCollectionIfReading(queue);
}
INSTANTIATE_READ_OR_WRITE(QueueInst)

// Reads or writes a box, such as a treasure or an offer of a market, with its products, its currency and its discount.
template <class Wire>
void ReadOrWrite(Wire& wire, BoxInst& box) {
  ReadOrWriteCommonFields(wire, box);
  wire.Fields(box.BindTargetTypeValue, box.BindTargetID, box.Position, box.DialogID, box.BindInstID, box.CreateTimeOA,
              box.FinishTribeInstID, box.LifeTime);
  wire.Property(box, &BoxInst::RemainTime, &BoxInst::SetRemainTime);
  wire.Fields(box.ProductIDs, box.ProductNums, box.MoneyID, box.Discount);
  wire.AddToCollectionIfReading(box);
  wire.RaiseIfReading(RecordEvents::OnGetBoxInstData, box);
}
INSTANTIATE_READ_OR_WRITE(BoxInst)
