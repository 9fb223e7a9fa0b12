#include "ui/social/friends/UIFriendsList.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/SocialOpeners.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/social/FriendInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/social/UISNSBoard.h"
#include "ui/social/messages/UIChatBoard.h"

COMPONENT(UIFriendsList)
COMPONENT(UIFriendFansItem)

// Updates the list when the player unfollows a friend, or when the server sends new fans.
void UIFriendsList::Created() {
  Listen(UISNSBoard::OnUISNSBoardOpenAndClose, [this] { CloseMenu(); });
  Listen(CommonManager::OnNewDay, &UIFriendsList::ResetCount);
  if (ListsFriends()) {
    Listen(SocialMessages::OnAddOrUnFriendResult, [this](FriendInst*, int tribe_inst_id, bool ret, bool is_add) {
      if (ret && !is_add) OnUnfollowed(tribe_inst_id);
    });
  } else {
    Listen(SocialMessages::OnPushNewFansData, [this] { UpdateRows(); });
    Listen(SocialMessages::OnGetFansListData, [this] { UpdateRows(); });
    Listen(m_item_list.OnComplete, &UIFriendsList::UpdateRows);
  }
}

// Returns the ids of all friends or, in the list of fans, of all fans.
std::vector<int> UIFriendsList::TribeIDs() const {
  std::vector<int> ids;
  const auto add_all = [&ids](const auto& records) {
    for (const BaseInst* each : records) ids.push_back(Social::OtherTribeID(*each));
  };
  if (const TribeInst* own = AccountInfo::MyTribe()) {
    ListsFriends() ? add_all(own->FriendInstList()) : add_all(own->FansInstList());
  }
  return ids;
}

UIFriendFansItem* UIFriendsList::RowOf(int tribe_inst_id) const {
  return m_item_list.Find([tribe_inst_id](const UIFriendFansItem& row) { return row.TribeID() == tribe_inst_id; });
}

// Fills the list. The rows appear one after the other.
void UIFriendsList::Create() {
  constexpr float SecondsApart = 0.05f;
  CloseMenu();
  if (UIPanelScroll) UIPanelScroll->Reset();
  m_item_list.RebuildOneByOne(*this, SecondsApart, PrefabUIFriendItem, ItemRoot, TribeIDs(),
                              [this](UIFriendFansItem& row, int id) { FillLastRow(row, id); });
  ResetCount();
}

void UIFriendsList::FillLastRow(UIFriendFansItem& row, int tribe_inst_id) {
  row.Object().SetName(FormatText("Tribe{0}", m_item_list.size() - 1));
  row.Create(*this, tribe_inst_id);
}

// Shows how many gifts the player can still send or collect today, and the button that does so for all tribes at once.
void UIFriendsList::ResetCount() {
  TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  const bool is_empty = TribeIDs().empty();
  const int left = ListsFriends() ? own->GetRemainSendGiftCountToday() : own->GetRemainGetGiftCountToday();
  SetText(ListsFriends() ? UILabelSendRemainCount : UILabelGetRemainCount, left);
  const bool has_gift = ListsFriends() ? std::ranges::any_of(own->FriendInstList(), &FriendInst::CanSendGift)
                                       : std::ranges::any_of(own->FansInstList(), &FansInst::CanGetGift);
  const Ref<Button>& for_all = ListsFriends() ? UIButtonSendGiftAll : UIButtonGetGiftAll;
  SetShown(for_all, !is_empty && left > 0);
  SetAvailable(for_all, has_gift);
  SetShown(UILabelNoFriendsOrFans, is_empty);
}

void UIFriendsList::OnUnfollowed(int tribe_inst_id) {
  if (UIFriendFansItem* row = RowOf(tribe_inst_id)) m_item_list.Remove(*row);
  CloseMenu();
  ResetCount();
}

// Removes the rows of tribes that are no longer fans, and adds rows for new fans. Does nothing while the list is
// hidden, because it is filled again when it opens. Does nothing either while Create is still adding rows; OnComplete
// calls this function afterwards.
void UIFriendsList::UpdateRows() {
  if (!IsActive() || !m_item_list.IsComplete()) return;
  const std::vector<int> ids = TribeIDs();
  const auto has_left = [&ids](const UIFriendFansItem& row) { return std::ranges::count(ids, row.TribeID()) == 0; };
  while (const UIFriendFansItem* row = m_item_list.Find(has_left)) OnUnfollowed(row->TribeID());
  for (const int id : ids) {
    UIFriendFansItem* row = RowOf(id) ? nullptr : m_item_list.Add(PrefabUIFriendItem, ItemRoot);
    if (row) FillLastRow(*row, id);
  }
  ResetCount();
}

// --- gifts ---

// Sends power to one friend, or to all friends (Everybody). Shows the success when the server has confirmed it.
void UIFriendsList::SendGift(int tribe_inst_id) {
  if (!CanSend(Guard::Game)) return;
  TribeInst& own = *AccountInfo::MyTribe();
  if (own.GetRemainSendGiftCountToday() <= 0) {
    CommonNetwork::BeginWarning("无剩余赠送体力次数");
    return;
  }
  if (!own.SendGiftToFriends(tribe_inst_id)) return;
  const char* success = tribe_inst_id == Everybody ? "已成功一键赠送体力" : "已成功赠送体力";
  SocialMessages::SubmitSendFriendGift(tribe_inst_id).OnConfirmed([success] { CommonNetwork::BeginWarning(success); });
  ResetCount();
}

// Collects the power that one fan, or all fans (Everybody), have sent.
void UIFriendsList::GetGift(int tribe_inst_id) {
  if (!CanSend(Guard::Game)) return;
  TribeInst& own = *AccountInfo::MyTribe();
  if (own.GetRemainGetGiftCountToday() <= 0) {
    CommonNetwork::BeginWarning("无剩余领取体力次数");
    return;
  }
  const ProductStacks gifts = own.GetGiftFromFans(tribe_inst_id).value_or(ProductStacks());
  if (gifts.empty()) return;
  const int power = gifts.front().Count;  // gifts contain only power
  const std::string success = FormatText(tribe_inst_id == Everybody ? "已成功一键领取体力+{0}" : "领取体力+{0}", power);
  SocialMessages::SubmitGetFansGift(tribe_inst_id).OnConfirmed([success] { CommonNetwork::BeginWarning(success); });
  ResetCount();
}

// --- the menu for one tribe ---

// Opens the menu beside a row. If the menu is open beside another row, it glides to this one. If it is already open
// beside this row, it closes.
void UIFriendsList::SpringBtnRootPos(const UIFriendFansItem& row) {
  constexpr float SpringStrength = 18;
  TribeInst* tribe = TribeInfo::GetInst(row.TribeID());
  if (!BtnRootSpringPos || m_cur_choose_tribeInst == tribe) return CloseMenu();
  const Vec3 place{BtnRootSpringPos->Position.x, row.Object().Position.y, 0};
  if (!m_cur_choose_tribeInst) BtnRootSpringPos->Position = place;  // a closed menu appears here without gliding
  m_cur_choose_tribeInst = tribe;
  BtnRootSpringPos->Show(true);
  Spring::Begin(*BtnRootSpringPos, place, SpringStrength);
}

void UIFriendsList::CloseMenu() {
  m_cur_choose_tribeInst = nullptr;
  SetShown(BtnRootSpringPos, false);
}

// Opens the chat, with the chosen tribe as the recipient.
void UIFriendsList::OnClickPrivateChat() {
  const TribeInst* tribe = m_cur_choose_tribeInst;
  const UISNSBoard* board = tribe ? UIManager::ShowUISNSBoard(SNSType::Chat) : nullptr;
  if (UIChatBoard* chat = board ? board->CurContent<UIChatBoard>() : nullptr) {
    chat->SetPersonalToSomeOne(tribe->ID, tribe->Name);
  }
}

// Starts a training battle against the chosen tribe.
void UIFriendsList::OnClickCompare() {
  if (!m_cur_choose_tribeInst) return;
  const int opponent = m_cur_choose_tribeInst->ID;
  UISNSBoard::CloseIfOpen();
  BattleInfo::Instance().BeginCombatTrain(opponent);
}

// --- a row ---

// Shows a friend or fan, and updates the row when the tribe's record arrives, or when a gift or friendship changes.
void UIFriendFansItem::Create(UIFriendsList& owner, int tribe_inst_id) {
  MyOwner = owner;
  m_the_tribe_id = tribe_inst_id;
  SetShown(RootFriendBtn, owner.MyType == FriendListType::FriendList);
  SetShown(RootFansBtn, owner.MyType == FriendListType::FansList);

  Listen(RecordEvents::OnGetTribeInstData, [this](const TribeInst& tribe) {
    if (tribe.ID == m_the_tribe_id) UpdateStatus();
  });
  const auto update_buttons_on = [this](auto&... events) { (Listen(events, [this] { UpdateButtons(); }), ...); };
  update_buttons_on(TribeInst::OnTribeInstSendGiftToFriends, TribeInst::OnTribeInstGetGiftFromFans,
                    SocialMessages::OnAddOrUnFriendResult, SocialMessages::OnGetFansListData);

  UpdateStatus();
  // An old record may be wrong about whether the tribe is online.
  if (!Social::IsFresh(tribe_inst_id)) TribeMessages::SubmitGetTribeByID(tribe_inst_id);
}

void UIFriendFansItem::UpdateStatus() {
  const TribeInst* tribe = TribeInfo::GetInst(m_the_tribe_id);
  Object().Show(tribe != nullptr);
  if (tribe) ShowTribe(*tribe);
  UpdateButtons();
}

// Enables the buttons that can do something now: send a gift, collect one, and follow the tribe.
void UIFriendFansItem::UpdateButtons() {
  const TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  const FriendInst* followed = own->GetFriendInst(m_the_tribe_id);
  const FansInst* fan = own->GetFansInst(m_the_tribe_id);
  SetAvailable(UIButtonSendGift, followed && followed->CanSendGift());
  SetAvailable(UIButtonGetGift, fan && fan->CanGetGift());
  SetAvailable(UIButtonAddAttention, !followed);
  SetCaption(UIButtonAddAttention, followed ? "已关注" : "互相\n关注");
}

void UIFriendFansItem::OnClickRemoveFriend() { SocialMessages::SubmitRemoveFriend(m_the_tribe_id); }

void UIFriendFansItem::OnClickAddFriend() { SocialMessages::SubmitAddFriend(m_the_tribe_id); }
