#pragma once

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UIPriceItem.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Countdown.h"

// Sells power for diamonds or for watching a video. A countdown shows when the tribe gets the next point for free.
class UIBuyPowerDialog : public UIGameBehavier {
 private:
  void Created() override;
  void Start() override;
  void UpdateStatus();
  void ShowRecovery();
  void OnBought();
  void OnClickBuyPower();
  void OnClickBuyPowerAD();

  Countdown m_countdown;
  // The player cannot buy again before the reply, because the dialog still shows the old price.
  PendingRequest m_purchase;

  Ref<Button> UIBtnBuy, UIBtnBuyPowerAD;
  Ref<Label> UILabelRemainCount, UILabelRemainTime;
  Ref<ProgressBar> UISliderRemainTime;
  Ref<UIPriceItem> UIPriceItemCurPower, UIPriceItemDiamonds, UIPriceItemPower;
  Template<SceneObject> PrefabEffectBuy;
  Ref<Tween> UITweenPower;
  FIELDS(UIBuyPowerDialog, UIBtnBuy, UIBtnBuyPowerAD, UILabelRemainCount, UILabelRemainTime, UISliderRemainTime,
         UIPriceItemCurPower, UIPriceItemDiamonds, UIPriceItemPower)
  OPTIONAL_FIELDS(UIBuyPowerDialog, PrefabEffectBuy, UITweenPower)
  OPERATIONS(UIBuyPowerDialog, OnClickBuyPower, OnClickBuyPowerAD)
};
