#pragma once

#include <vector>

#include "platform/ui/Ui.h"

class UIBtnFriendType;
class UIFriendSearch;
class UIFriendsList;
class UISNSShareList;

// The page for friends in the social panel. It has a tab each for friends, fans (tribes that follow the player),
// suggested tribes, and the search for a tribe to visit.
class UIFriendBoard : public Component {
 public:
  void CloseUI() { Object().Destroy(); }

  std::vector<Ref<UIBtnFriendType>> BtnList;
  int CurShowIndex = 0;  // index of the tab that Start opens

 private:
  void Start() override;
  void OnClickBtnType();
  void OnClickSearchTab();
  void DoClickBtn(UIBtnFriendType* tab);  // null opens the search

  std::vector<Ref<UIFriendsList>> UIFriendItemList;
  Ref<UISNSShareList> UISNSShareItemList;
  Ref<UIFriendSearch> SearchPage;
  Ref<SceneObject> SearchTab;

  FIELDS(UIFriendBoard, BtnList, UIFriendItemList, UISNSShareItemList)
  OPTIONAL_FIELDS(UIFriendBoard, SearchPage, SearchTab)
  OPERATIONS(UIFriendBoard, OnClickBtnType, OnClickSearchTab)
};
