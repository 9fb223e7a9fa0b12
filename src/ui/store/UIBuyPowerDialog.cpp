#include "ui/store/UIBuyPowerDialog.h"

#include "app/Common.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/panels/UIManager.h"
#include "app/scenes/Advertisements.h"
#include "app/widgets/Looks.h"
#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/StoreMessages.h"
#include "scene/effects/EffectManager.h"

COMPONENT(UIBuyPowerDialog)

// Opens the dialog, or closes it if it is open.
void UIManager::ShowUIBuyPowerDialog() {
  if (Find<UIBuyPowerDialog>()) return Close<UIBuyPowerDialog>();
  Show<UIBuyPowerDialog>();
}

void UIBuyPowerDialog::Created() {
  if (UITweenPower) UITweenPower->Stop();
  UIGameBehavier::Created();
  Listen(StoreMessages::OnBuyPowerByDiamondsData, &UIBuyPowerDialog::OnBought);
  Listen(StoreMessages::OnRefreshTribePowerData, &UIBuyPowerDialog::UpdateStatus);
  Listen(CommonManager::OnNewDay, &UIBuyPowerDialog::UpdateStatus);
}

void UIBuyPowerDialog::Start() {
  UIGameBehavier::Start();
  UpdateStatus();
}

// Shows the power of the tribe, the offer with its price, and how often the player can still buy today.
void UIBuyPowerDialog::UpdateStatus() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  constexpr int Power = CommonManager::PowerProductID;
  if (UIPriceItemCurPower) UIPriceItemCurPower->Create({Power, tribe->Power});
  if (UIPriceItemPower) UIPriceItemPower->Create({Power, CommonManager::MyCommonData().BuyPowerNums});
  if (UIPriceItemDiamonds) UIPriceItemDiamonds->CreateCost(tribe->GetBuyPowerProduct());
  const int purchases_left = tribe->GetRemainBuyPowerCountToday();
  const int purchases_per_day = AddSaturating(purchases_left, tribe->GetBuyPowerCountToday());
  SetText(UILabelRemainCount, Common::GetRemainNumStringLine(purchases_left, purchases_per_day));
  SetShown(UIBtnBuy, purchases_left > 0);
  SetShown(UIBtnBuyPowerAD, Advertisements::CanPay(Advertisements::Power));  // gives power for watching a video
  ShowRecovery();
}

// Shows the time until the tribe gets its next point of power, unless it has the maximum.
void UIBuyPowerDialog::ShowRecovery() {
  const RecordPtr<TribeInst> tribe = AccountInfo::MyTribe();
  const bool is_recovering = tribe->Power < tribe->MaxPower();
  SetShown(UILabelRemainTime, is_recovering);
  SetShown(UISliderRemainTime, is_recovering);
  if (!is_recovering) return m_countdown.Stop();
  m_countdown.Start(
      *this, [tribe] { return tribe->RemainRefreshPowerTime(); },
      [this, tribe](int seconds) {
        ShowTime(UILabelRemainTime, seconds);
        SetValue(UISliderRemainTime, 1 - Fraction(seconds, tribe->TotalRefreshPowerTime()));
      });
}

void UIBuyPowerDialog::OnBought() {
  UpdateStatus();
  if (UITweenPower) UITweenPower->Restart();
  if (UIPriceItemCurPower) EffectManager::CreateEffect(PrefabEffectBuy, &UIPriceItemCurPower->Object());
}

// Buys power, or says that the tribe has too few diamonds.
void UIBuyPowerDialog::OnClickBuyPower() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || m_purchase || !CanSend(Guard::Game)) return;
  const bool was_bought = tribe->BuyPowerByDiamonds();  // changes the tribe at once; the server is informed afterwards
  if (was_bought) {
    m_purchase = StoreMessages::SubmitBuyPowerByDiamonds();
    return;
  }
  const bool has_enough_diamonds = tribe->ValidStorage(tribe->GetBuyPowerProduct());
  if (!has_enough_diamonds) UIManager::ShowDiamondNotEnoughDialog();
}

void UIBuyPowerDialog::OnClickBuyPowerAD() {
  Advertisements::Instance->Offer(Advertisements::Power, StoreMessages::SubmitBuyPowerByAD);
}
