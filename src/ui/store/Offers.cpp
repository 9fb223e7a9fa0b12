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

void UIADStore::ShowState() {
  SetText(CountLable, AccountInfo::SeeAddLable2());
  SetText(ADVipDateLable, AccountInfo::ADVipDateLable());
  if (Advertisements::Instance->IsFirst()) return;
  const int wait = Advertisements::SecondsToWait(Advertisements::Diamonds);
  const char* state = Advertisements::Left(Advertisements::Diamonds) <= 0 ? "谢谢支持" : wait > 0 ? "{0}s" : "领取";
  for (const Ref<Label>& each : {DiamionLable, PowerLable, ShuiPianLable}) SetText(each, state, wait);
}

void UIADStore::ShowDiamondAd() { Advertisements::Instance->Offer(Advertisements::Diamonds); }
void UIADStore::ShowPowerAd() { Advertisements::Instance->Offer(Advertisements::Power); }
void UIADStore::ShowShuiPianAd() { Advertisements::Instance->Offer(Advertisements::Fragments); }

// --- the buttons of the display ---

void BtnADBase::Start() {
  constexpr float Period = 60;
  const auto show = [this] { Object().Show(Advertisements::CanPay(MyKind())); };
  show();
  Listen(StoreMessages::OnGetGiftCardData, show);
  Listen(StoreMessages::OnGetAdCountData, [this, show] {
    m_counted = CommonManager::CurDateTime();
    show();
  });
  AskOnANewDay();
  Every(Period, &BtnADBase::AskOnANewDay);
}

void BtnADBase::AskOnANewDay() {
  if (!CommonManager::IsToday(m_counted)) StoreMessages::SubmitGetAdCount();
}

void BtnAD::Step(float) {
  const bool is_used_up = Advertisements::Left(Advertisements::HomeButton) <= 0;
  const int wait = Advertisements::SecondsToWait(Advertisements::HomeButton);
  const bool is_ready = !is_used_up && wait == 0;
  SetText(countLabel, AccountInfo::SeeAddLable());
  if (!is_ready) SetText(timeLabel, is_used_up ? "谢谢支持" : "{0}", wait);
  SetShown(timeLabel, !is_ready);
  SetShown(icon, is_ready);
  SetShown(iconlbable, is_ready);
}

void BtnAD::ShowAd() { Advertisements::Instance->Offer(Advertisements::HomeButton); }

void BtnADPower::ShowAd() {
  UIManager::ClearUIs();
  UIManager::Replace<UIADStore>();
}
