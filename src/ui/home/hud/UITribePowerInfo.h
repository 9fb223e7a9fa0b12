/*
 * Keeps a panel about one avatar in step with its recovering power. Create stores the avatar and
 * calls UpdatePower, which gives m_countdown a callback to ShowPower, and that in turn ends by
 * calling ShowPrices.
 */
#pragma once

#include "app/widgets/UIPriceItem.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Countdown.h"

class AvatarInst;
class UIDiamondInstead;

// Shows the power of an avatar, and the price for restoring this power.
class UITribePowerInfo : public Component {
 public:
  void Create(AvatarInst& avatar);

  void OnClickAddPower();
  void OnClickClose() { Object().Destroy(); }

 private:
  void UpdatePower();
  void ShowPower(int remain_seconds);
  void ShowPrices();

  RecordPtr<AvatarInst> m_avatar;
  Countdown m_countdown;
  // While this refers to a dialog, OnClickAddPower returns early, so a second click cannot open
  // another one.
  Ref<UIDiamondInstead> m_diamond_instead;

  Ref<Label> UILabelTitle, UILabelFood, UILabelExtraFood, UILabelPower, UILabelCountdown;
  Ref<ProgressBar> UISliderPower;
  Ref<Button> UIBtnAddPower;
  Ref<UIPriceItem> UIPriceRefill, UIPriceAllRefill;
  FIELDS(UITribePowerInfo, UILabelTitle, UILabelFood, UILabelExtraFood, UILabelPower, UILabelCountdown, UISliderPower,
         UIBtnAddPower, UIPriceRefill, UIPriceAllRefill)
  OPERATIONS(UITribePowerInfo, OnClickAddPower, OnClickClose)
};
