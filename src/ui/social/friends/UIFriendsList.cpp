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

namespace {

// Texts that are not in the table of texts
constexpr const char* NoGiftsLeftToSend = "无剩余赠送体力次数";
constexpr const char* NoGiftsLeftToCollect = "无剩余领取体力次数";
constexpr const char *GiftSent = "已成功赠送体力", *GiftsSentToAll = "已成功一键赠送体力";
constexpr const char *GiftCollected = "领取体力+{0}", *AllGiftsCollected = "已成功一键领取体力+{0}";
constexpr const char *FollowsAlready = "已关注", *FollowBack = "互相\n关注";

}  // namespace

// Keeps the list up to date. It shows either friends or fans.
void UIFriendsList::Created() {
  Listen(UISNSBoard::OnUISNSBoardOpenAndClose, [this] { CloseMenu(); });
  Listen(CommonManager::OnNewDay, &UIFriendsList::ResetCount);
  if (ListsFriends()) {
    Listen(SocialMessages::OnAddOrUnFriendResult, [this](FriendInst*, int tribe_inst_id, bool success, bool is_add) {
      const bool was_unfollowed = success && !is_add;
      if (was_unfollowed) RemoveRow(tribe_inst_id);
    });
  } else {
    Listen(SocialMessages::OnPushNewFansData, [this] { UpdateRows(); });
    Listen(SocialMessages::OnGetFansListData, [this] { UpdateRows(); });
    Listen(m_item_list.OnComplete, &UIFriendsList::UpdateRows);  // fans may have come while the list was being filled
  }
}

// Returns the ids of all friends or, in the list of fans, of all fans.
std::vector<int> UIFriendsList::TribeIDs() const {
  std::vector<int> ids;
  const TribeInst* own = AccountInfo::MyTribe();
  if (!own) return ids;
  if (ListsFriends()) {
    for (const FriendInst* each : own->FriendInstList()) ids.push_back(Social::OtherTribeID(*each));
  } else {
    for (const FansInst* each : own->FansInstList()) ids.push_back(Social::OtherTribeID(*each));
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

// Shows how many gifts the player can still send or, in the list of fans, collect today.
void UIFriendsList::ResetCount() {
  TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  const bool is_empty = TribeIDs().empty();
  SetShown(UILabelNoFriendsOrFans, is_empty);
  if (ListsFriends()) {
    const int gifts_left = own->GetRemainSendGiftCountToday();
    SetText(UILabelSendRemainCount, gifts_left);
    SetShown(UIButtonSendGiftAll, !is_empty && gifts_left > 0);
    SetAvailable(UIButtonSendGiftAll, std::ranges::any_of(own->FriendInstList(), &FriendInst::CanSendGift));
  } else {
    const int gifts_left = own->GetRemainGetGiftCountToday();
    SetText(UILabelGetRemainCount, gifts_left);
    SetShown(UIButtonGetGiftAll, !is_empty && gifts_left > 0);
    SetAvailable(UIButtonGetGiftAll, std::ranges::any_of(own->FansInstList(), &FansInst::CanGetGift));
  }
}

void UIFriendsList::RemoveRow(int tribe_inst_id) {
  if (UIFriendFansItem* row = RowOf(tribe_inst_id)) m_item_list.Remove(*row);
  CloseMenu();
  ResetCount();
}

// Removes the rows of tribes that are no longer fans, and adds rows for new fans. Does nothing while the list is hidden
// or still being filled.
void UIFriendsList::UpdateRows() {
  if (!IsActive() || !m_item_list.IsComplete()) return;
  const std::vector<int> ids = TribeIDs();
  const auto is_no_fan = [&ids](const UIFriendFansItem& row) { return std::ranges::count(ids, row.TribeID()) == 0; };
  while (const UIFriendFansItem* row = m_item_list.Find(is_no_fan)) RemoveRow(row->TribeID());
  for (const int id : ids) {
    const bool is_listed = RowOf(id) != nullptr;
    if (is_listed) continue;
    if (UIFriendFansItem* row = m_item_list.Add(PrefabUIFriendItem, ItemRoot)) FillLastRow(*row, id);
  }
  ResetCount();
}

// --- gifts ---

// Sends power as a gift to a friend, or to as many friends as possible if the id is Everybody.
void UIFriendsList::SendGift(int tribe_inst_id) {
  const bool is_connected = CanSend(Guard::Game);  // if not, the client begins to reconnect
  if (!is_connected) return;
  TribeInst& own = *AccountInfo::MyTribe();
  if (own.GetRemainSendGiftCountToday() <= 0) {
    CommonNetwork::BeginWarning(NoGiftsLeftToSend);
    return;
  }
  const bool is_sent = own.SendGiftToFriends(tribe_inst_id);
  if (!is_sent) return;  // the friend (or every friend) has already got a gift today
  const char* success = tribe_inst_id == Everybody ? GiftsSentToAll : GiftSent;
  SocialMessages::SubmitSendFriendGift(tribe_inst_id).OnConfirmed([success] { CommonNetwork::BeginWarning(success); });
  ResetCount();  // shows how many gifts the player can still send today
}

// Collects a fan's gift. If the id is Everybody, collects as many gifts as the daily limit allows.
void UIFriendsList::GetGift(int tribe_inst_id) {
  const bool is_connected = CanSend(Guard::Game);  // if not, the client begins to reconnect
  if (!is_connected) return;
  TribeInst& own = *AccountInfo::MyTribe();
  if (own.GetRemainGetGiftCountToday() <= 0) {
    CommonNetwork::BeginWarning(NoGiftsLeftToCollect);
    return;
  }
  const ProductStacks gifts = own.GetGiftFromFans(tribe_inst_id).value_or(ProductStacks());
  if (gifts.empty()) return;
  const int power = gifts.front().Count;  // gifts contain only power
  const std::string success = FormatText(tribe_inst_id == Everybody ? AllGiftsCollected : GiftCollected, power);
  SocialMessages::SubmitGetFansGift(tribe_inst_id).OnConfirmed([success] { CommonNetwork::BeginWarning(success); });
  ResetCount();  // shows how many gifts the player can still collect today
}

// --- the menu for one tribe ---

// Opens a menu on the row, with buttons for a private chat and a training battle. A second tap closes it.
void UIFriendsList::SpringBtnRootPos(const UIFriendFansItem& row) {
  constexpr float SpringStrength = 18;
  if (!BtnRootSpringPos) return CloseMenu();  // the template has no menu
  SceneObject& menu = *BtnRootSpringPos;
  TribeInst* tribe = TribeInfo::GetInst(row.TribeID());
  if (m_cur_choose_tribeInst == tribe) return CloseMenu();
  const bool is_open = m_cur_choose_tribeInst != nullptr;
  const Vec3 beside_row{menu.Position.x, row.Object().Position.y, 0};
  // A closed menu appears on the row at once. An open menu glides there (Spring::Begin).
  if (!is_open) menu.Position = beside_row;
  m_cur_choose_tribeInst = tribe;
  menu.Show(true);
  Spring::Begin(menu, beside_row, SpringStrength);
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

// Shows a tribe that is a friend or fan of the player, and keeps the row up to date.
void UIFriendFansItem::Create(UIFriendsList& owner, int tribe_inst_id) {
  MyOwner = owner;
  m_the_tribe_id = tribe_inst_id;
  SetShown(RootFriendBtn, owner.MyType == FriendListType::FriendList);
  SetShown(RootFansBtn, owner.MyType == FriendListType::FansList);

  Listen(RecordEvents::OnGetTribeInstData, [this](const TribeInst& tribe) {
    if (tribe.ID == m_the_tribe_id) UpdateStatus();
  });
  Listen(TribeInst::OnTribeInstSendGiftToFriends, [this] { UpdateButtons(); });
  Listen(TribeInst::OnTribeInstGetGiftFromFans, [this] { UpdateButtons(); });
  Listen(SocialMessages::OnAddOrUnFriendResult, [this] { UpdateButtons(); });
  Listen(SocialMessages::OnGetFansListData, [this] { UpdateButtons(); });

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
  SetCaption(UIButtonAddAttention, followed ? FollowsAlready : FollowBack);
}

void UIFriendFansItem::OnClickRemoveFriend() { SocialMessages::SubmitRemoveFriend(m_the_tribe_id); }

void UIFriendFansItem::OnClickAddFriend() { SocialMessages::SubmitAddFriend(m_the_tribe_id); }
