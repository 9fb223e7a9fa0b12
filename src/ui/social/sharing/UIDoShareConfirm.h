#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Ui.h"

class UIPriceItem;

// Asks whether a share goes to the world or to the fans.
class UIDoShareConfirm : public UIGameBehavier {
 public:
  Event<bool /*to_world*/, bool /*confirm*/> OnDoShareConfirm;  // at a choice, and with (false, false) when it closes

  void Create(ShareType stype);
  void CloseUI() override;

 private:
  float WorldWait() const;  // seconds
  void UpdateStatus();
  void ShowWait(int seconds);
  void OnClickToWorld();
  void OnClickToFans();

  Ref<Label> UILabelRemainTime;
  Ref<UIPriceItem> UIPriceItemDiamonds;

  ShareType m_share_type;
  Countdown m_wait;

  FIELDS(UIDoShareConfirm, UILabelRemainTime, UIPriceItemDiamonds)
  OPERATIONS(UIDoShareConfirm, OnClickToWorld, OnClickToFans)
};
