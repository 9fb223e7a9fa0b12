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

// Whether the player can send a gift to a friend made since LastCheckFriendsTime.
bool HasNewFriendToGive(TribeInst& tribe) {
  if (tribe.GetRemainSendGiftCountToday() <= 0) return false;
  return std::ranges::any_of(tribe.FriendInstList(), [&tribe](const FriendInst* each) {
    const bool is_new = each->CreateTime() >= tribe.LastCheckFriendsTime();
    return is_new && each->CanSendGift();
  });
}

// Whether the player can collect a gift from somebody who has become a fan since LastCheckFansTime.
bool HasGiftOfNewFan(TribeInst& tribe) {
  if (tribe.GetRemainGetGiftCountToday() <= 0) return false;
  return std::ranges::any_of(tribe.FansInstList(), [&tribe](const FansInst* each) {
    const bool is_new = each->CreateTime() >= tribe.LastCheckFansTime();
    return is_new && each->CanGetGift();
  });
}

// Always false, because ShareInstList contains only the tribe's own requests for help.
bool HasNewShare(const TribeInst& tribe) {
  return std::ranges::any_of(tribe.ShareInstList, [&tribe](const ShareInst* each) {
    const bool is_new = each->CreateTime() >= tribe.LastCheckSNSTime();
    return is_new && each->TribeInstID != tribe.ID;
  });
}

bool HasNewEntry(TribeInst& tribe, FriendListType list) {
  if (list == FriendListType::FriendList) return HasNewFriendToGive(tribe);
  if (list == FriendListType::FansList) return HasGiftOfNewFan(tribe);
  return HasNewShare(tribe);
}

}  // namespace

// --- buttons that open the social panel ---

void UIBtnSNS::Created() {
  UIPromotionBtn::Created();
  Listen(UISNSBoard::OnUISNSBoardOpenAndClose, [this](UISNSBoard&, bool closed) { OnUISNSBoardOpenAndClose(closed); });
}

void UIBtnSNS::OnClickIcon() {
  UIPromotionBtn::OnClickIcon();
  OnUIBtnSNSClick(*this);
}

// Moves the button aside while the social panel is open.
void UIBtnSNS::OnUISNSBoardOpenAndClose(bool closed) {
  constexpr float PanelWidth = 460, SpringStrength = 9;
  if (!m_org_position) m_org_position = Object().Position;
  Spring::Begin(Object(), *m_org_position + Vec3{closed ? 0 : PanelWidth, 0, 0}, SpringStrength);
  if (closed) UpdateTotalNums();
}

// A button that opens the page for friends. It has a badge if one of the tabs on that page has one.
class UIBtnFriend : public UIBtnSNS {
  void Subscribe() override {
    RecountOn(RecordEvents::OnGetBoxInstData, TaskMessages::OnRemoveBoxInstData);
    RecountOnGifts();
  }
  int Count() override {
    TribeInst& tribe = *MyTribe();
    return HasNewEntry(tribe, FriendListType::FriendList) || HasNewEntry(tribe, FriendListType::FansList) ||
           HasNewEntry(tribe, FriendListType::SNS);
  }
  void OnClickIcon() override {
    UIBtnSNS::OnClickIcon();
    UIManager::ShowUISNSBoard(SNSType::Friend);
  }
};
COMPONENT(UIBtnFriend)

// A button that opens the page for mails. The badge counts the unread ones.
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

// Opens the chat. For ten minutes after a tap, the badge ignores the world channel, which is often busy.
class UIBtnChat : public UIBtnSNS {
  void Subscribe() override {
    // Updates the badge at the end of the frame. By then, an open chat has marked the message as seen.
    Listen(SocialMessages::OnGetPushMessageData, [this] { RequestArrange(); });
    RecountOn(UIChatBoard::OnChannelOpened);
    RecountWhenUnmuted();
  }
  int Count() override {
    return (MutedSeconds() <= 0 && AccountInfo::HasNewMessage[MessageType::World]) ||
           AccountInfo::HasNewMessage[MessageType::Personal];
  }
  void OnClickIcon() override {
    constexpr float SecondsToMute = 600;
    UIBtnSNS::OnClickIcon();
    AccountInfo::HasNewMessage[MessageType::World] = 0;  // the player sees the world channel now
    AccountInfo::WorldChatMutedUntil = Clock::SecondsSinceStart() + SecondsToMute;
    RecountWhenUnmuted();
    UpdateTotalNums();
    UIManager::ShowUISNSBoard(SNSType::Chat);
  }

  // For how many more seconds the badge ignores the world channel. The end of this time is stored in AccountInfo,
  // because each battle destroys the button.
  static double MutedSeconds() { return AccountInfo::WorldChatMutedUntil - Clock::SecondsSinceStart(); }
  // Updates the badge as soon as it counts the world channel again.
  void RecountWhenUnmuted() {
    if (MutedSeconds() <= 0) return;
    m_unmute = After(static_cast<float>(MutedSeconds()), [this] {
      RecountWhenUnmuted();  // waits again if the timer has fired a moment too early
      UpdateTotalNums();
    });
  }

  TimedCall m_unmute;
};
COMPONENT(UIBtnChat)

// --- announcements and ranks ---

// A button that shows the announcements of the game server.
class UIBtnBoardcast : public UIPromotionBtn {
  void OnClickIcon() override { Common::ShowLoaginBoardcast(/*in_game=*/true); }
};
COMPONENT(UIBtnBoardcast)

// A button that shows the player's rank in the arena, and opens the rankings.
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
    UIManager::ShowUIRankBoard(/*mask_on=*/true);
  }

  Ref<Label> UILabelPoint;

  FIELDS(UIBtnRank, UILabelPoint)
};
COMPONENT(UIBtnRank)

// --- friends ---

void UIBtnFriendType::Subscribe() { RecountOnGifts(); }

int UIBtnFriendType::Count() { return HasNewEntry(*MyTribe(), MyType); }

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

// Shows whether a tap makes the player follow the tribe or stop following it. Also shows how many tribes the player
// follows already, and how many he can follow at most.
void UIBtnAddFriend::UpdateStatus() {
  UIPromotionBtn::UpdateStatus();
  const TribeInst* own = AccountInfo::MyTribe();
  if (!own || m_tribe_inst_id <= 0) return;
  const bool is_friend = own->IsMyFriend(m_tribe_inst_id);
  SetText(UILabelName, Texts::Get(is_friend ? "UnFollow" : "AddFollow"));
  SetSprite(UISpritePlusMinus, is_friend ? "BtnMoneyMinus" : "BtnMoneyPlus");
  SetText(UILabelCount, Common::GetMaxString(static_cast<int>(own->FriendInstList().size()), own->GetMaxFriendCount()));
}

// Follows the tribe, or stops following it. If the player already follows as many tribes as he may, shows a warning
// instead of following another one.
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
