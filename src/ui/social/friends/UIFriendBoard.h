#pragma once

#include <vector>

#include "platform/ui/Ui.h"

class UIBtnFriendType;
class UIFriendSearch;
class UIFriendsList;
class UISNSShareList;

// The hub's page of friends, fans and suggested tribes, a tab for each, and of the search for a tribe to visit.
class UIFriendBoard : public Component {
 public:
  void CloseUI() { Object().Destroy(); }

  std::vector<Ref<UIBtnFriendType>> BtnList;
  int CurShowIndex = 0;  // the tab shown first

 private:
  void Start() override;
  void OnClickBtnType();
  void OnClickSearchTab();
  void DoClickBtn(UIBtnFriendType* tab);  // null for the search

  std::vector<Ref<UIFriendsList>> UIFriendItemList;
  Ref<UISNSShareList> UISNSShareItemList;
  Ref<UIFriendSearch> SearchPage;
  Ref<SceneObject> SearchTab;

  FIELDS(UIFriendBoard, BtnList, UIFriendItemList, UISNSShareItemList)
  OPTIONAL_FIELDS(UIFriendBoard, SearchPage, SearchTab)
  OPERATIONS(UIFriendBoard, OnClickBtnType, OnClickSearchTab)
};
