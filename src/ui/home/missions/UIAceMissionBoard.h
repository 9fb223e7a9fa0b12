#pragma once

#include <set>
#include <vector>

#include "platform/ui/Ui.h"

class MissionBase;
class UIAceMissionItem;
struct MissionType;

// The list of current missions at the side of the display, rewards that wait first. Of a series of missions, such as
// the crops, it shows one at a time. It sends the hand to the item that the player should open next.
class UIAceMissionBoard : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void Initial();  // builds the list, once that is possible
  void ClearAll();
  void RefreshItemList();
  void ResetScroll();
  void UpdateItemsPosition();
  void FocusOnItem(UIAceMissionItem& item);

 private:
  void Created() override;
  void Start() override;
  void Enabled() override { Initial(); }
  void Step(float seconds) override;

  void InitialMissionList();
  void Admit(MissionBase& mission);
  void TryNextContinuesMission(MissionType type);
  void DoCreateItem(MissionBase& mission);
  UIAceMissionItem* ItemOf(const MissionBase& mission) const;
  void OnMissionValided(MissionBase& mission);
  void RemoveItemOf(MissionBase& mission);
  void OnMissionTryPoint(MissionBase& mission);
  void OnMissionDialogFinish(MissionBase& mission);

  void RefreshPositions();
  void Focus();
  void OnItemCenterOnFinish();
  void UpdateArrowState();

  Template<UIAceMissionItem> PrefabItem;
  Ref<SceneObject> ItemRoot;
  Ref<ScrollView> ContentView;
  Ref<Centering> CenterOnChild;
  Ref<Sprite> UISpriteArrowUp, UISpriteArrowDown;
  Vec3 DeltaPos;  // from one item to the next

  std::vector<Ref<UIAceMissionItem>> m_items;  // from the top
  Ref<UIAceMissionItem> m_point_item;
  std::set<int> m_waiting_series;  // types, decided on once a frame
  std::set<int> m_not_valid;       // rows of missions that cannot be begun yet
  bool m_initialized = false;
  bool m_waits_for_display = false;

  FIELDS(UIAceMissionBoard, DeltaPos)
  OPTIONAL_FIELDS(UIAceMissionBoard, PrefabItem, ItemRoot, ContentView, CenterOnChild, UISpriteArrowUp,
                  UISpriteArrowDown)
};
