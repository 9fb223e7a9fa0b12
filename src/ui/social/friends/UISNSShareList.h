#pragma once

#include <vector>

#include "model/tribe/TribeInst.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/social/Social.h"

// A suggested tribe.
class UIfriendAddAttention : public UITribeRow {
 public:
  void Create(const TribeInst& tribe);

 private:
  void UpdateButton();
  void OnClickAddFriend();

  Ref<Button> UIBtnAddFriend;

  int m_tribe_inst_id = 0;

  FIELDS(UIfriendAddAttention, UIBtnAddFriend)
  OPERATIONS(UIfriendAddAttention, OnClickAddFriend)
};

// Tribes to follow: a batch that the server suggests, or those that have a name. It shows the result of every search.
class UISNSShareList : public Component {
 public:
  void Create();

 private:
  void Created() override;
  void Start() override;
  void Step(float) override { UpdateLock(); }

  float CheckSNSTime() const;  // seconds until another batch may be asked for
  void UpdateLock();
  void OnSearchTribeInstsByNameData(const std::vector<TribeInst*>& data_list);
  void CreateItem(std::vector<RecordPtr<TribeInst>> data_list);
  void OfferCancel(bool offered);

  void OnClickSearch();
  void OnClickCancel();
  void OnClickChange();

  Ref<ScrollView> UIPanelScroll;
  Ref<Grid> ItemRoot;
  Ref<Button> UIBtnSearch, UIBtnCancel, UIButtonChange;
  Ref<Label> UILabelChange;
  Ref<TextInput> UIInputName;
  Template<UIfriendAddAttention> PrefabUIFriendItemAddAttention;

  RowList<UIfriendAddAttention> m_tribe_item_list;
  PendingRequest m_change;
  DateTime m_batch_time;           // when the last came
  bool m_b_msg_by_change = false;  // the next result is a batch
  int m_shown_wait = -1;           // seconds

  FIELDS(UISNSShareList, UIPanelScroll, ItemRoot, UIBtnSearch, UIBtnCancel, UIButtonChange, UILabelChange, UIInputName,
         PrefabUIFriendItemAddAttention)
  OPERATIONS(UISNSShareList, OnClickSearch, OnClickCancel, OnClickChange)
};
