#pragma once

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UIPriceItem.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Countdown.h"

// Sells power for diamonds, a few times a day and dearer each time, and shows when the next point comes by itself.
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
  PendingRequest m_purchase;  // the next one costs more, which is shown when this one is answered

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
