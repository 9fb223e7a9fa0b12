#pragma once

#include <vector>

#include "model/tribe/TribeInst.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/social/Social.h"

// A tribe that the player could follow.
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

// Lists tribes that the player could follow: those that the server suggests, or the results of a search.
class UISNSShareList : public Component {
 public:
  void Create();

 private:
  void Created() override;
  void Start() override;
  void Step(float) override { UpdateLock(); }

  static void StoreTimeOfLastLook();
  float CheckSNSTime() const;  // seconds until the player can ask the server to suggest other tribes
  void UpdateLock();
  void OnSearchTribeInstsByNameData(const std::vector<TribeInst*>& data_list);
  void CreateItem(std::vector<RecordPtr<TribeInst>> data_list);
  void ShowCancelButton(bool shown);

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
  PendingRequest m_change;            // the request for suggested tribes
  DateTime m_suggestions_time;        // when the server has last sent suggested tribes to this page
  bool m_awaits_suggestions = false;  // the next search result contains suggested tribes, not those of a certain name
  int m_shown_wait = -1;              // the seconds that UILabelChange shows now

  FIELDS(UISNSShareList, UIPanelScroll, ItemRoot, UIBtnSearch, UIBtnCancel, UIButtonChange, UILabelChange, UIInputName,
         PrefabUIFriendItemAddAttention)
  OPERATIONS(UISNSShareList, OnClickSearch, OnClickCancel, OnClickChange)
};
