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

void UIFriendsList::Created() {
  Listen(UISNSBoard::OnUISNSBoardOpenAndClose, [this] { ForgetChoice(); });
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

std::vector<int> UIFriendsList::TribeIDs() const {
  std::vector<int> ids;
  const auto note = [&ids](const auto& records) {
    for (const BaseInst* each : records) ids.push_back(Social::OtherTribeID(*each));
  };
  if (const TribeInst* own = AccountInfo::MyTribe()) {
    ListsFriends() ? note(own->FriendInstList()) : note(own->FansInstList());
  }
  return ids;
}

UIFriendFansItem* UIFriendsList::RowOf(int tribe_inst_id) const {
  return m_item_list.Find([tribe_inst_id](const UIFriendFansItem& row) { return row.TribeID() == tribe_inst_id; });
}

void UIFriendsList::Create() {
  constexpr float Apart = 0.05f;
  ForgetChoice();
  if (UIPanelScroll) UIPanelScroll->Reset();
  m_item_list.RebuildOneByOne(*this, Apart, PrefabUIFriendItem, ItemRoot, TribeIDs(),
                              [this](UIFriendFansItem& row, int id) { FillLast(row, id); });
  ResetCount();
}

void UIFriendsList::FillLast(UIFriendFansItem& row, int tribe_inst_id) {
  row.Object().SetName(FormatText("Tribe{0}", m_item_list.size() - 1));
  row.Create(*this, tribe_inst_id);
}

void UIFriendsList::ResetCount() {
  TribeInst* own = AccountInfo::MyTribe();
  if (!own) return;
  const bool is_empty = TribeIDs().empty();
  const int left = ListsFriends() ? own->GetRemainSendGiftCountToday() : own->GetRemainGetGiftCountToday();
  SetText(ListsFriends() ? UILabelSendRemainCount : UILabelGetRemainCount, left);
  const Ref<Button>& for_all = ListsFriends() ? UIButtonSendGiftAll : UIButtonGetGiftAll;
  SetShown(for_all, !is_empty && left > 0);
  SetAvailable(for_all, ListsFriends() ? std::ranges::any_of(own->FriendInstList(), &FriendInst::CanSendGift)
                                       : std::ranges::any_of(own->FansInstList(), &FansInst::CanGetGift));
  SetShown(UILabelNoFriendsOrFans, is_empty);
}

void UIFriendsList::OnUnfollowed(int tribe_inst_id) {
  if (UIFriendFansItem* row = RowOf(tribe_inst_id)) m_item_list.Remove(*row);
  ForgetChoice();
  ResetCount();
}

void UIFriendsList::UpdateRows() {
  if (!IsActive() || !m_item_list.IsComplete()) return;  // it will be filled, or come here again
  const std::vector<int> ids = TribeIDs();
  const auto has_left = [&ids](const UIFriendFansItem& row) { return std::ranges::count(ids, row.TribeID()) == 0; };
  while (const UIFriendFansItem* row = m_item_list.Find(has_left)) OnUnfollowed(row->TribeID());
  for (const int id : ids) {
    UIFriendFansItem* row = RowOf(id) ? nullptr : m_item_list.Add(PrefabUIFriendItem, ItemRoot);
    if (row) FillLast(*row, id);
  }
  ResetCount();
}

// --- gifts ---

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

void UIFriendsList::GetGift(int tribe_inst_id) {
  if (!CanSend(Guard::Game)) return;
  TribeInst& own = *AccountInfo::MyTribe();
  if (own.GetRemainGetGiftCountToday() <= 0) {
    CommonNetwork::BeginWarning("无剩余领取体力次数");
    return;
  }
  const ProductStacks gifts = own.GetGiftFromFans(tribe_inst_id).value_or(ProductStacks());
  if (gifts.empty()) return;
  const int power = gifts.front().Count;  // a gift is nothing else
  const std::string success = FormatText(tribe_inst_id == Everybody ? "已成功一键领取体力+{0}" : "领取体力+{0}", power);
  SocialMessages::SubmitGetFansGift(tribe_inst_id).OnConfirmed([success] { CommonNetwork::BeginWarning(success); });
  ResetCount();
}

// --- the chosen tribe ---

void UIFriendsList::SpringBtnRootPos(const UIFriendFansItem& row) {
  TribeInst* tribe = TribeInfo::GetInst(row.TribeID());
  if (!BtnRootSpringPos || m_cur_choose_tribeInst == tribe) return ForgetChoice();
  const Vec3 place{BtnRootSpringPos->Position.x, row.Object().Position.y, 0};
  if (!m_cur_choose_tribeInst) BtnRootSpringPos->Position = place;
  m_cur_choose_tribeInst = tribe;
  BtnRootSpringPos->Show(true);
  Spring::Begin(*BtnRootSpringPos, place, 18);
}

void UIFriendsList::ForgetChoice() {
  m_cur_choose_tribeInst = nullptr;
  SetShown(BtnRootSpringPos, false);
}

void UIFriendsList::OnClickPrivateChat() {
  const TribeInst* tribe = m_cur_choose_tribeInst;
  const UISNSBoard* hub = tribe ? UIManager::ShowUISNSBoard(SNSType::Chat) : nullptr;
  if (UIChatBoard* chat = hub ? hub->CurContent<UIChatBoard>() : nullptr) {
    chat->SetPersonalToSomeOne(tribe->ID, tribe->Name);
  }
}

void UIFriendsList::OnClickCompare() {
  if (!m_cur_choose_tribeInst) return;
  const int opponent = m_cur_choose_tribeInst->ID;
  UISNSBoard::CloseIfOpen();
  BattleInfo::Instance().BeginCombatTrain(opponent);
}

// --- a row ---

void UIFriendFansItem::Create(UIFriendsList& owner, int tribe_inst_id) {
  MyOwner = owner;
  m_the_tribe_id = tribe_inst_id;
  SetShown(RootFriendBtn, owner.MyType == FriendListType::FriendList);
  SetShown(RootFansBtn, owner.MyType == FriendListType::FansList);

  Listen(RecordEvents::OnGetTribeInstData, [this](const TribeInst& tribe) {
    if (tribe.ID == m_the_tribe_id) UpdateStatus();
  });
  const auto follow = [this](auto&... events) { (Listen(events, [this] { UpdateButtons(); }), ...); };
  follow(TribeInst::OnTribeInstSendGiftToFriends, TribeInst::OnTribeInstGetGiftFromFans,
         SocialMessages::OnAddOrUnFriendResult, SocialMessages::OnGetFansListData);

  UpdateStatus();
  if (!Social::IsFresh(tribe_inst_id)) TribeMessages::SubmitGetTribeByID(tribe_inst_id);  // he may have left
}

void UIFriendFansItem::UpdateStatus() {
  const TribeInst* tribe = TribeInfo::GetInst(m_the_tribe_id);
  Object().Show(tribe != nullptr);
  if (tribe) ShowTribe(*tribe);
  UpdateButtons();
}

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
