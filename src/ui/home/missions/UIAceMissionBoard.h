#pragma once

#include <set>
#include <vector>

#include "platform/ui/Ui.h"

class MissionBase;
class UIAceMissionItem;
struct MissionType;

// A list of current missions at the side of the heads-up display. Of each series of missions, it shows one at a time.
class UIAceMissionBoard : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // Fills the list once. Does nothing while the missions are not known yet, or while the player visits another tribe.
  void Initial();
  void ClearAll();         // empties the list
  void RefreshItemList();  // fills the list again
  void ResetScroll();
  void UpdateItemsPosition();                // sorts the list
  void FocusOnItem(UIAceMissionItem& item);  // scrolls to the item

 private:
  void Created() override;
  void Start() override;
  void Enabled() override { Initial(); }
  void Step(float seconds) override;

  void InitialMissionList();
  void TryToAdd(MissionBase& mission);
  void AddNextOfSeries(MissionType type);
  void AddItem(MissionBase& mission);
  UIAceMissionItem* ItemOf(const MissionBase& mission) const;
  void OnMissionValided(MissionBase& mission);
  void RemoveItemOf(MissionBase& mission);
  void OnMissionTryPoint(MissionBase& mission);
  void OnMissionDialogFinish(MissionBase& mission);
  void OnDisplayVisible();

  UIAceMissionItem* TutorialToPointAt() const;
  void RefreshPositions();
  void FocusOnNextItem();
  void OnScrollFinished();
  void UpdateArrowState();

  Template<UIAceMissionItem> PrefabItem;
  Ref<SceneObject> ItemRoot;
  Ref<ScrollView> ContentView;
  Ref<Centering> CenterOnChild;
  Ref<Sprite> UISpriteArrowUp, UISpriteArrowDown;
  Vec3 DeltaPos;  // the distance from one item to the next

  std::vector<Ref<UIAceMissionItem>> m_items;  // the topmost first
  Ref<UIAceMissionItem> m_item_for_hand;       // the guide hand can point at it when the list has stopped moving
  std::set<int> m_changed_series;              // types of missions whose series may need a new mission in the list
  std::set<int> m_missions_for_later;          // row IDs of missions that the player cannot begin yet
  bool m_initialized = false;
  bool m_waits_for_display = false;  // the items move to their places when the heads-up display is visible again

  FIELDS(UIAceMissionBoard, DeltaPos)
  OPTIONAL_FIELDS(UIAceMissionBoard, PrefabItem, ItemRoot, ContentView, CenterOnChild, UISpriteArrowUp,
                  UISpriteArrowDown)
};
