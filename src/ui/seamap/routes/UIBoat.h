#pragma once

#include "model/tasks/TaskInst.h"
#include "ui/seamap/routes/BoatBase.h"

class IslandInst;
class UIPriceItem;
class UIRootBoxItem;

// The boat that explores the route to an island. The player pays for each leg. At the end of a leg, the boat may find
// treasure, pirates or another island.
class UIBoat : public BoatBase {
 public:
  static inline Event<UIBoat&, TaskInst&> OnBoatStopGo, OnBoatFinishRoot;

  void Create(TaskInst& task);  // can be called again when the task has changed
  void OnClickBoat();
  void GoToNext();
  void OnBoatConfirm(bool confirm) {
    if (confirm) GoToNext();
  }

  TaskInst* MyTaskInst() const { return m_task_inst; }
  bool IsMoving() const { return m_is_moving; }

 private:
  void Created() override;
  std::string PictureName(int heading) const override { return "Boat" + std::to_string(heading); }

  std::vector<UIRootBoxItem*> BoxesHere() const;
  void UpdatePrices();
  void OnTaskBoatGoForwardData(TaskInst& task, IslandInst* island);
  void Arrive();
  void ShowIslandAhead();
  void TryFinishBoat();
  void FinishRoot();

  Ref<UIPriceItem> UIGoPriceItem;
  SoundClip AudioClipGoForward;

  RecordPtr<TaskInst> m_task_inst;
  Ref<UIBoatRootItem> m_boat_root_item;  // the point where the boat is, or to which it sails
  RecordPtr<IslandInst> m_island_ahead;  // an island found on this leg; shown when the boat arrives
  bool m_is_finishing = false;

  FIELDS(UIBoat, AudioClipGoForward)
  OPTIONAL_FIELDS(UIBoat, UIGoPriceItem)
  OPERATIONS(UIBoat, OnClickBoat)
};
