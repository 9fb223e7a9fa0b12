#pragma once

#include "model/tribe/TribeInst.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/social/Social.h"

class UIFriendFansItem;

// The tribes that the player follows, or those that follow him, with the daily gifts between them.
class UIFriendsList : public Component {
 public:
  static constexpr int Everybody = 0;

  void Create();  // fills it anew from the player's tribe
  void SendGift(int tribe_inst_id);
  void GetGift(int tribe_inst_id);
  void SpringBtnRootPos(const UIFriendFansItem& row);  // offers what can be done with that tribe

  FriendListType MyType = FriendListType::FriendList;

 private:
  void Created() override;
  bool ListsFriends() const { return MyType == FriendListType::FriendList; }
  std::vector<int> TribeIDs() const;
  UIFriendFansItem* RowOf(int tribe_inst_id) const;
  void FillLast(UIFriendFansItem& row, int tribe_inst_id);
  void ResetCount();
  void ForgetChoice();
  void OnUnfollowed(int tribe_inst_id);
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
  Ref<SceneObject> BtnRootSpringPos;

  RowList<UIFriendFansItem> m_item_list;
  RecordPtr<TribeInst> m_cur_choose_tribeInst;

  FIELDS(UIFriendsList, MyType, PrefabUIFriendItem, ItemRoot)
  OPTIONAL_FIELDS(UIFriendsList, UIPanelScroll, UIButtonSendGiftAll, UIButtonGetGiftAll, UILabelSendRemainCount,
                  UILabelGetRemainCount, UILabelNoFriendsOrFans, BtnRootSpringPos)
  OPERATIONS(UIFriendsList, OnClickSendGiftAll, OnClickGetGiftAll, OnClickPrivateChat, OnClickCompare)
};

// A friend or a fan. The row is hidden until that tribe is known.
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
