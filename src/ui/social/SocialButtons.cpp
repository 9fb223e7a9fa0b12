#include "ui/social/SocialButtons.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/SocialOpeners.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "model/account/AccountInfo.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/social/Social.h"
#include "ui/social/UISNSBoard.h"
#include "ui/social/messages/UIChatBoard.h"

COMPONENT(UIBtnSNS)
COMPONENT(UIBtnFriendType)
COMPONENT(UIBtnAddFriend)

namespace {

bool HasNews(TribeInst& tribe, FriendListType list) {
  const auto awaits_gift = [&tribe](const FriendInst* each) {
    return each->CreateTime() >= tribe.LastCheckFriendsTime() && each->CanSendGift();
  };
  const auto brings_gift = [&tribe](const FansInst* each) {
    return each->CreateTime() >= tribe.LastCheckFansTime() && each->CanGetGift();
  };
  const auto is_unseen = [&tribe](const ShareInst* each) {
    return each->TribeInstID != tribe.ID && each->CreateTime() >= tribe.LastCheckSNSTime();
  };

  if (list == FriendListType::FriendList) {
    return tribe.GetRemainSendGiftCountToday() > 0 && std::ranges::any_of(tribe.FriendInstList(), awaits_gift);
  }
  if (list == FriendListType::FansList) {
    return tribe.GetRemainGetGiftCountToday() > 0 && std::ranges::any_of(tribe.FansInstList(), brings_gift);
  }
  return std::ranges::any_of(tribe.ShareInstList, is_unseen);
}

}  // namespace

// --- beside the hub ---

void UIBtnSNS::Created() {
  UIPromotionBtn::Created();
  Listen(UISNSBoard::OnUISNSBoardOpenAndClose, [this](UISNSBoard&, bool closed) { OnUISNSBoardOpenAndClose(closed); });
}

void UIBtnSNS::OnClickIcon() {
  UIPromotionBtn::OnClickIcon();
  OnUIBtnSNSClick(*this);
}

void UIBtnSNS::OnUISNSBoardOpenAndClose(bool closed) {
  constexpr float WidthOfHub = 460, Pull = 9;
  if (!m_org_position) m_org_position = Object().Position;
  Spring::Begin(Object(), *m_org_position + Vec3{closed ? 0 : WidthOfHub, 0, 0}, Pull);
  if (closed) UpdateTotalNums();
}

class UIBtnFriend : public UIBtnSNS {
  void Subscribe() override {
    RecountOn(RecordEvents::OnGetBoxInstData, TaskMessages::OnRemoveBoxInstData);
    RecountOnGifts();
  }
  int Count() override {
    TribeInst& tribe = *MyTribe();
    return HasNews(tribe, FriendListType::FriendList) || HasNews(tribe, FriendListType::FansList) ||
           HasNews(tribe, FriendListType::SNS);
  }
  void OnClickIcon() override {
    UIBtnSNS::OnClickIcon();
    UIManager::ShowUISNSBoard(SNSType::Friend);
  }
};
COMPONENT(UIBtnFriend)

class UIBtnMail : public UIBtnSNS {
  void Subscribe() override {
    RecountOn(MailInst::OnMailInstChangeState, SocialMessages::OnGetMailListData, SocialMessages::OnReadMailData);
  }
  int Count() override {
    return static_cast<int>(std::ranges::count(MyTribe()->MailInstList(), int{MailState::None}, &MailInst::State));
  }
  void OnClickIcon() override {
    UIBtnSNS::OnClickIcon();
    UIManager::ShowUISNSBoard(SNSType::Mail);
  }
};
COMPONENT(UIBtnMail)

// Marked while somebody has written in a channel that the player has not opened since. The world, which may never be
// silent, leaves him in peace for a while after he has looked.
class UIBtnChat : public UIBtnSNS {
  void Subscribe() override {
    Listen(SocialMessages::OnGetPushMessageData, [this] { RequestArrange(); });  // an open channel reads it first
    RecountOn(UIChatBoard::OnChannelOpened);
    AwaitEndOfPeace();
  }
  int Count() override {
    return (PeaceLeft() <= 0 && AccountInfo::HasNewMessage[MessageType::World]) ||
           AccountInfo::HasNewMessage[MessageType::Personal];
  }
  void OnClickIcon() override {
    constexpr float Peace = 600;
    UIBtnSNS::OnClickIcon();
    AccountInfo::HasNewMessage[MessageType::World] = 0;  // which it shows first
    AccountInfo::WorldChatMutedUntil = Clock::SecondsSinceStart() + Peace;
    AwaitEndOfPeace();
    UpdateTotalNums();
    UIManager::ShowUISNSBoard(SNSType::Chat);
  }

  // Also after a fight, which has a display of its own.
  static double PeaceLeft() { return AccountInfo::WorldChatMutedUntil - Clock::SecondsSinceStart(); }
  void AwaitEndOfPeace() {
    if (PeaceLeft() <= 0) return;
    m_peace = After(static_cast<float>(PeaceLeft()), [this] {
      AwaitEndOfPeace();  // the game's time may get there a moment before the clock
      UpdateTotalNums();
    });
  }

  TimedCall m_peace;
};
COMPONENT(UIBtnChat)

// --- elsewhere on the display ---

class UIBtnBoardcast : public UIPromotionBtn {
  void OnClickIcon() override { Common::ShowLoaginBoardcast(true); }
};
COMPONENT(UIBtnBoardcast)

// Shows the player's rank in the arena, and opens the rankings.
class UIBtnRank : public UIPromotionBtn {
  void Subscribe() override {
    Listen(BattleMessages::OnGetRankByTribeData, [this] { UpdateStatus(); });
  }
  void UpdateStatus() override {
    UIPromotionBtn::UpdateStatus();
    if (!MyTribe()) return;
    const RewardsByRankData* bracket = DataBank().GetCurrentRewardsByRankData(MyTribe()->CurRank);
    SetText(UILabelPoint, MyTribe()->CurRank);
    SetText(UILabelName, bracket ? bracket->Name : "");
  }
  void OnClickIcon() override {
    UIPromotionBtn::OnClickIcon();
    UIManager::ShowUIRankBoard(true);
  }

  Ref<Label> UILabelPoint;

  FIELDS(UIBtnRank, UILabelPoint)
};
COMPONENT(UIBtnRank)

// --- friends ---

void UIBtnFriendType::Subscribe() { RecountOnGifts(); }

int UIBtnFriendType::Count() { return HasNews(*MyTribe(), MyType); }

void UIBtnFriendType::UpdateSelection(bool selected) {
  IsSelected = selected;
  ShowTab(Object(), selected, TabLook::Receding);
}

void UIBtnAddFriend::Subscribe() {
  Listen(SocialMessages::OnAddOrUnFriendResult, [this](FriendInst*, int, bool ret) {
    if (ret) UpdateStatus();
  });
}

void UIBtnAddFriend::Initial(int tribe_inst_id) {
  m_tribe_inst_id = tribe_inst_id;
  UpdateStatus();
}

void UIBtnAddFriend::UpdateStatus() {
  UIPromotionBtn::UpdateStatus();
  const TribeInst* own = AccountInfo::MyTribe();
  if (!own || m_tribe_inst_id <= 0) return;
  const bool is_friend = own->IsMyFriend(m_tribe_inst_id);
  SetText(UILabelName, Texts::Get(is_friend ? "UnFollow" : "AddFollow"));
  SetSprite(UISpritePlusMinus, is_friend ? "BtnMoneyMinus" : "BtnMoneyPlus");
  SetText(UILabelCount, Common::GetMaxString(static_cast<int>(own->FriendInstList().size()), own->GetMaxFriendCount()));
}

void UIBtnAddFriend::OnClickIcon() {
  UIPromotionBtn::OnClickIcon();
  const TribeInst* own = AccountInfo::MyTribe();
  if (!own || m_tribe_inst_id <= 0 || m_tribe_inst_id == own->ID) return;
  if (own->IsMyFriend(m_tribe_inst_id)) {
    SocialMessages::SubmitRemoveFriend(m_tribe_inst_id);
  } else if (std::ssize(own->FriendInstList()) < own->GetMaxFriendCount()) {
    SocialMessages::SubmitAddFriend(m_tribe_inst_id);
  } else {
    Warn("FriendIsFull");
  }
}
