#include "model/buildings/QueueInst.h"

#include "model/buildings/BuildingInst.h"

BuildingInst* QueueInst::MyBuildingInst() const { return LookUpOwner<BuildingInst>(BuildingInstID); }
BaseInst* QueueInst::SecondParent() const { return MyBuildingInst(); }

// Removes finished or cancelled units from this entry of a factory's queue. If none are left, removes the entry.
bool QueueInst::MinusCount(int count) {
  if (count < 0 || Count < count) return false;
  Count -= count;
  if (Count > 0) {
    UpdateToDB();
    return true;
  }
  QueueInfo::RemoveInst(*this, /*delete_db=*/true);  // the object itself lives until the end of the frame
  BuildingInst* factory = MyBuildingInst();
  // `finish_produce` is true even if the last unit was cancelled and not finished. No listener uses this value.
  if (factory) BuildingInst::OnBuldingInstRemoveQueueNum(*factory, *this, /*finish_produce=*/true);
  return true;
}
