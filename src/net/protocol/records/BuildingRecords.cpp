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

// A stack that is sent again keeps its record: as a new one it would count as gained, with every battle that begins.
void ReplaceStacks(RecordReader& reader, BuildingInst& building) {
  constexpr int SizeOfAStack = 34;
  std::vector<int> gone;
  if (reader.HasWholeList(SizeOfAStack)) gone = building.GetRelateObjIDListNoCache<StorageInst>();
  reader.Children<StorageInst>(building, [&gone](StorageInst& stack) { std::erase(gone, stack.ID); });
  for (const int id : gone) {
    if (StorageInst* stack = StorageInfo::GetInst(id)) StorageInfo::RemoveInst(*stack, true);
  }
}

}  // namespace

template <class Wire>
void Transfer(Wire& wire, BuildingInst& building) {
  TransferHead(wire, building);
  wire(building.Position, building.Grade, building.Style, building.RoleID, building.ProductID, building.ExtQueueNum,
       building.IsUpgrading, building.CreateTimeOA, building.StartWorkTimeOA, building.StartUpgradeTimeOA,
       building.BindFighterInstID, building.BindFighterDelayTime, building.ProduceCount);
  wire.Property(building, &BuildingInst::RemainTime, &BuildingInst::SetRemainTime);
  wire.Unused(0);
  if constexpr (Wire::IsReading) {
    building.LocalPosition = building.Position;
    if (building.State >= BuildingInstState::Upgrade && building.State != BuildingInstState::InBuild) {
      building.SetRemainTime(0);
      building.ChangeState(BuildingInstState::Idle);
    }
    building.IsUpgrading = false;
  }
  wire.Register(building);

  // What the building held before is replaced as a whole. A reply that is cut off takes no goods away.
  wire(building.Makeups);
  if constexpr (Wire::IsReading) {
    ReplaceStacks(wire, building);
  } else {
    wire.template Children<StorageInst>(building);
  }
  if constexpr (Wire::IsReading) building.template ClearRelateObjList<QueueInst>(true);
  wire.template Children<QueueInst>(building);
  wire(building.WarriorID, building.WarriorLiveCount, building.WarriorDelayTime, building.WarriorSpawnInterval,
       building.LastUpdateMarketTimeOA, building.TodayUpdateMarketCount);
  wire.template ReplaceChildren<BoxInst>(building);
  wire.Raise(RecordEvents::OnGetBuildingInstData, building);
}
TRANSFERS(BuildingInst)

template <class Wire>
void Transfer(Wire& wire, StorageInst& stack) {
  const int old_count = stack.Count;
  TransferHead(wire, stack);
  wire(stack.BuildingInstID, stack.Count, stack.Rate, stack.InSlot, stack.IsProducing);
  if constexpr (Wire::IsReading) {
    const bool is_new = StorageInfo::GetInst(stack.ID) != &stack;
    wire.Register(stack);
    const int change = SubtractSaturating(stack.Count, old_count);
    if (!wire.IsInAnother()) {
      stack.TakeChangeByServer(change);
    } else {  // it tells how things stand: what was refused is taken back, and what that had cost comes back
      const int drift = wire.IsCorrecting() ? std::exchange(stack.Drift, 0) : 0;
      // The answer to another deed may have taken it back before. Where no harvest was refused, it took a price.
      const int taken_back = Requests::HasFailedHarvest ? AddSaturating(drift, change) : change;
      stack.UntoldGain = std::max(AddSaturating(stack.UntoldGain, std::min(taken_back, 0)), 0);
    }
    TribeInst* tribe = stack.MyTribeInst();
    if (!tribe) return;
    if (is_new) {
      // What a maker holds becomes the tribe's when it is gathered.
      const BuildingInst* holder = BuildingInfo::GetInst(stack.BuildingInstID);
      if (holder && holder->ProtoID != CommonManager::StoreProtoID) return;
      TribeInfo::OnTribeProductsAdd(*tribe, stack.ProtoID, stack.Count);
    } else if (stack.Count < old_count) {
      TribeInfo::OnTribeProductsUse(*tribe, stack.ProtoID, stack.Count);
    }
  }
}
TRANSFERS(StorageInst)

template <class Wire>
void Transfer(Wire& wire, QueueInst& queue) {
  TransferHead(wire, queue);
  wire(queue.BuildingInstID, queue.Count, queue.IsProducing);
  wire.Register(queue);
}
TRANSFERS(QueueInst)

template <class Wire>
void Transfer(Wire& wire, BoxInst& box) {
  TransferHead(wire, box);
  wire(box.BindTargetTypeValue, box.BindTargetID, box.Position, box.DialogID, box.BindInstID, box.CreateTimeOA,
       box.FinishTribeInstID, box.LifeTime);
  if constexpr (Wire::IsReading) {
    float remaining = 0;
    wire(remaining);
    if (box.LifeTime > 0) box.SetRemainTime(remaining);
  } else {
    wire(box.RemainTime());
  }
  wire(box.ProductIDs, box.ProductNums, box.MoneyID, box.Discount);
  wire.Register(box);
  wire.Raise(RecordEvents::OnGetBoxInstData, box);
}
TRANSFERS(BoxInst)
