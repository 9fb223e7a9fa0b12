#include "model/buildings/QueueInst.h"

#include "model/buildings/BuildingInst.h"

BuildingInst* QueueInst::MyBuildingInst() const { return LookUpOwner<BuildingInst>(BuildingInstID); }
BaseInst* QueueInst::SecondParent() const { return MyBuildingInst(); }

// Takes finished or cancelled units out of the slot. An empty slot leaves the queue.
bool QueueInst::MinusCount(int count) {
  if (count < 0 || Count < count) return false;
  Count -= count;
  if (Count > 0) {
    UpdateToDB();
    return true;
  }
  // RemoveInst takes this record out of the queue. The object itself is not deleted before the end of the frame, so it
  // can still be used below, and passed to the listeners.
  QueueInfo::RemoveInst(*this, /*delete_db=*/true);
  BuildingInst* factory = MyBuildingInst();
  // `finish_produce` is true even if the last unit was cancelled and not finished. No listener uses this value.
  if (factory) BuildingInst::OnBuldingInstRemoveQueueNum(*factory, *this, /*finish_produce=*/true);
  return true;
}
