#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Ui.h"

class UIPriceItem;

// Asks whether the player wants to send a share to the whole world or only to his fans. At present,
// both are free: the cool-down for shares to the world is always 0.
class UIDoShareConfirm : public UIGameBehavier {
 public:
  // Raised when the player has chosen, and once more, with (false, false), when the dialog closes.
  Event<bool /*to_world*/, bool /*confirm*/> OnDoShareConfirm;

  void Create(ShareType stype);
  void CloseUI() override;

 private:
  float WorldCoolDown() const;  // seconds until a share to the world costs nothing
  void UpdateStatus();
  void ShowCoolDown(int seconds);
  void OnClickToWorld();
  void OnClickToFans();

  Ref<Label> UILabelRemainTime;
  Ref<UIPriceItem> UIPriceItemDiamonds;

  ShareType m_share_type;
  Countdown m_countdown;

  FIELDS(UIDoShareConfirm, UILabelRemainTime, UIPriceItemDiamonds)
  OPERATIONS(UIDoShareConfirm, OnClickToWorld, OnClickToFans)
};
