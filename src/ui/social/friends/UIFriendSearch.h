#pragma once

#include <vector>

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/social/Social.h"

// A row for a tribe that the search has found.
class UISearchItem : public UITribeRow {
 public:
  void Create(const TribeInst& tribe);

 private:
  void ArrangeForSearch();
  void OnClickVisit() { m_visit.Begin(m_tribe_inst_id); }

  Ref<Button> BtnVisit;
  Ref<Label> LabelName;
  std::vector<Ref<SceneObject>> NeedDisappearObjects;
  int ItemWeight = 990;  // width of the row
  Vec3 VisitBtnPos{117, 3, 0}, NameLabelPos{790, 0, 0};

  int m_tribe_inst_id = 0;
  TribeVisit m_visit;

  FIELDS(UISearchItem, BtnVisit, ItemWeight, VisitBtnPos, NameLabelPos)
  OPTIONAL_FIELDS(UISearchItem, LabelName, NeedDisappearObjects)
};

// Finds tribes by their names, so that the player can visit them. It also shows the results of searches that other
// panels have started.
class UIFriendSearch : public Component {
 private:
  void Start() override;
  void BtnSearch();

  Ref<TextInput> InputName;
  Template<UISearchItem> PrefabSearchItem;
  Ref<Grid> SearchItemRoot;
  Ref<SceneObject> EmptyListTip;
  Ref<SceneObject> SearchHint;  // is shown until the first result arrives

  RowList<UISearchItem> m_cur_search_items;

  FIELDS(UIFriendSearch, InputName, PrefabSearchItem, SearchItemRoot, EmptyListTip)
  OPTIONAL_FIELDS(UIFriendSearch, SearchHint)
  OPERATIONS(UIFriendSearch, BtnSearch)
};
