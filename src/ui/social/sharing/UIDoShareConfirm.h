#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Ui.h"

class UIPriceItem;

// Asks who may see the player's request for help: all players of the world, or only his fans.
class UIDoShareConfirm : public UIGameBehavier {
 public:
  // Raised with `confirm` = true when the player makes his choice, and with `confirm` = false when the dialog closes,
  // even after a choice.
  Event<bool /*to_world*/, bool /*confirm*/> OnDoShareConfirm;

  void Create(ShareType stype);
  void CloseUI() override;

 private:
  float WorldCoolDown() const;  // seconds until the player can ask the whole world for help again without paying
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
