#pragma once

#include "model/tribe/TribeInst.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/social/Social.h"

class UIFriendFansItem;

// Lists the tribes that the player follows (friends) or that follow him (fans). He sends gifts to friends, and collects
// those of fans.
class UIFriendsList : public Component {
 public:
  static constexpr int Everybody = 0;  // given instead of a tribe's id, it means all friends or fans

  void Create();  // fills the list
  void SendGift(int tribe_inst_id);
  void GetGift(int tribe_inst_id);
  void SpringBtnRootPos(const UIFriendFansItem& row);  // opens or closes the menu for this row

  FriendListType MyType = FriendListType::FriendList;

 private:
  void Created() override;
  bool ListsFriends() const { return MyType == FriendListType::FriendList; }
  std::vector<int> TribeIDs() const;
  UIFriendFansItem* RowOf(int tribe_inst_id) const;
  void FillLastRow(UIFriendFansItem& row, int tribe_inst_id);
  void ResetCount();
  void CloseMenu();
  void RemoveRow(int tribe_inst_id);
  void UpdateRows();

  void OnClickSendGiftAll() { SendGift(Everybody); }
  void OnClickGetGiftAll() { GetGift(Everybody); }
  void OnClickPrivateChat();
  void OnClickCompare();

  Template<UIFriendFansItem> PrefabUIFriendItem;
  Ref<Grid> ItemRoot;
  Ref<ScrollView> UIPanelScroll;
  Ref<Button> UIButtonSendGiftAll, UIButtonGetGiftAll;
  Ref<Label> UILabelSendRemainCount, UILabelGetRemainCount, UILabelNoFriendsOrFans;
  Ref<SceneObject> BtnRootSpringPos;  // the menu that opens on a tapped row

  RowList<UIFriendFansItem> m_item_list;
  RecordPtr<TribeInst> m_cur_choose_tribeInst;  // the tribe whose menu (BtnRootSpringPos) is open, or null

  FIELDS(UIFriendsList, MyType, PrefabUIFriendItem, ItemRoot)
  OPTIONAL_FIELDS(UIFriendsList, UIPanelScroll, UIButtonSendGiftAll, UIButtonGetGiftAll, UILabelSendRemainCount,
                  UILabelGetRemainCount, UILabelNoFriendsOrFans, BtnRootSpringPos)
  OPERATIONS(UIFriendsList, OnClickSendGiftAll, OnClickGetGiftAll, OnClickPrivateChat, OnClickCompare)
};

// A row that shows a tribe: a friend or a fan of the player. The row is hidden until the client has received the data
// of this tribe.
class UIFriendFansItem : public UITribeRow {
 public:
  void Create(UIFriendsList& owner, int tribe_inst_id);
  int TribeID() const { return m_the_tribe_id; }

 private:
  void UpdateStatus();
  void UpdateButtons();

  void OnClickIcon() { MyOwner->SpringBtnRootPos(*this); }
  void OnClickSendGift() { MyOwner->SendGift(m_the_tribe_id); }
  void OnClickGetGift() { MyOwner->GetGift(m_the_tribe_id); }
  void OnClickRemoveFriend();
  void OnClickAddFriend();

  Ref<SceneObject> RootFriendBtn, RootFansBtn;
  Ref<Button> UIButtonSendGift, UIButtonGetGift, UIButtonAddAttention;

  Ref<UIFriendsList> MyOwner;
  int m_the_tribe_id = 0;

  FIELDS(UIFriendFansItem, RootFriendBtn, RootFansBtn, UIButtonSendGift, UIButtonGetGift, UIButtonAddAttention)
  OPERATIONS(UIFriendFansItem, OnClickIcon, OnClickSendGift, OnClickGetGift, OnClickRemoveFriend, OnClickAddFriend)
};
