#include "ui/store/Offers.h"

#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "app/widgets/MaskedInput.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "net/protocol/messages/StoreMessages.h"

COMPONENT(UIGiftcardBoard)
COMPONENT(UIADStore)
COMPONENT(BtnAD)
COMPONENT(BtnADPower)

// --- gift codes ---

void UIGiftcardBoard::Start() {
  constexpr int LongestCode = 12;
  UIGameBehavier::Start();
  if (!UIInputText) return;
  Listen(UIInputText->OnChange, [this] { ShowTrimmedAsSent(*UIInputText, LongestCode); });
  UIInputText->SelectAllAndType();
}

void UIGiftcardBoard::OnClickBtn() {
  const std::string code(UIInputText ? Trim(UIInputText->Value()) : "");
  if (static_cast<int>(Utf16Length(code)) < MinLength) {
    Warn("NeedInputMore", MinLength);
  } else {
    StoreMessages::SubmitTribeUseGiftCard(AccountInfo::TribeInstID, code);
  }
}

// --- the three offers ---

void UIADStore::Start() {
  UIGameBehavier::Start();
  ShowMask();
  ShowState();
}

void UIADStore::Step(float) { ShowState(); }

// Shows whether the player can get a reward now, has to wait some seconds, or has watched all videos of this day.
void UIADStore::ShowState() {
  SetText(CountLable, AccountInfo::SeeAddLable2());
  SetText(ADVipDateLable, AccountInfo::ADVipDateLable());
  if (Advertisements::Instance->IsFirst()) return;  // the template's captions stay
  const int wait = Advertisements::SecondsToWait(Advertisements::Diamonds);
  const char* state = wait > 0 ? "{0}s" : "领取";
  if (Advertisements::Left(Advertisements::Diamonds) <= 0) state = "谢谢支持";
  for (const Ref<Label>& each : {DiamionLable, PowerLable, ShuiPianLable}) SetText(each, state, wait);
}

void UIADStore::ShowDiamondAd() { Advertisements::Instance->Offer(Advertisements::Diamonds); }
void UIADStore::ShowPowerAd() { Advertisements::Instance->Offer(Advertisements::Power); }
void UIADStore::ShowShuiPianAd() { Advertisements::Instance->Offer(Advertisements::Fragments); }

// --- the buttons on the home screen ---

// Hides the button if its reward needs a video, but this machine cannot play videos. Also asks the server how many
// videos the player may watch, now and on each new day.
void BtnADBase::Start() {
  constexpr float SecondsBetweenChecks = 60;
  const auto update_visibility = [this] { Object().Show(Advertisements::CanPay(MyKind())); };
  update_visibility();
  Listen(StoreMessages::OnGetGiftCardData, update_visibility);
  Listen(StoreMessages::OnGetAdCountData, [this, update_visibility] {
    m_last_reply_time = CommonManager::CurDateTime();
    update_visibility();
  });
  RequestVideoCountsOnNewDay();
  Every(SecondsBetweenChecks, &BtnADBase::RequestVideoCountsOnNewDay);
}

void BtnADBase::RequestVideoCountsOnNewDay() {
  if (!CommonManager::IsToday(m_last_reply_time)) StoreMessages::SubmitGetAdCount();
}

// Shows an icon if the player can watch a video, or thanks if no video is left today.
void BtnAD::Step(float) {
  const bool is_used_up = Advertisements::Left(Advertisements::HomeButton) <= 0;
  const int wait = Advertisements::SecondsToWait(Advertisements::HomeButton);
  const bool is_ready = !is_used_up && wait == 0;
  SetText(countLabel, AccountInfo::SeeAddLable());  // how many videos the player has watched today, such as "10/20"
  if (is_used_up) {
    SetText(timeLabel, "谢谢支持");  // "thank you for your support"
  } else if (!is_ready) {
    SetText(timeLabel, "{0}", wait);
  }
  SetShown(timeLabel, !is_ready);
  SetShown(icon, is_ready);
  SetShown(iconlbable, is_ready);
}

void BtnAD::ShowAd() { Advertisements::Instance->Offer(Advertisements::HomeButton); }

void BtnADPower::ShowAd() {
  UIManager::ClearUIs();
  UIManager::Replace<UIADStore>();
}
