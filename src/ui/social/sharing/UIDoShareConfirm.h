#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Ui.h"

class UIPriceItem;

// Asks who may see the player's request for help: all players of the world, or only his fans. After a request to the
// world, the next one costs diamonds until a cool-down is over. At present, the cool-down is always 0, so both are
// free.
class UIDoShareConfirm : public UIGameBehavier {
 public:
  // Raised when the player has chosen, and once more, with (false, false), when the dialog closes.
  Event<bool /*to_world*/, bool /*confirm*/> OnDoShareConfirm;

  void Create(ShareType stype);
  void CloseUI() override;

 private:
  float WorldCoolDown() const;  // seconds until the next request to the world costs nothing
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
