#pragma once

#include "app/panels/UIPopBase.h"
#include "app/widgets/UIPriceItem.h"

struct GoodsData;

// The message that a purchase is complete.
class UIPopPurchaseCompleted : public UIPopBase {
 public:
  // Messages whose classes have the same Place share one spot on the screen, so Notifications shows them one after the
  // other.
  using Place = UIPopBase;
  void Create(const GoodsData& goods, const ProductStack& product);
  // Called when the message's time is over or the player closes it. Also closes the message about a new VIP level.
  void WaitToFinish() override;

 protected:
  void Start() override;

  Ref<Label> UILabelName, UILabelInfo;

 private:
  Ref<UIPriceItem> UIPriceItemDiamonds;
  FIELDS(UIPopPurchaseCompleted, UILabelName)
  OPTIONAL_FIELDS(UIPopPurchaseCompleted, UILabelInfo, UIPriceItemDiamonds)
};

// The message that the player has reached a new VIP level. It appears on top of the message about the purchase.
class UIPopVipPlus : public UIPopPurchaseCompleted {
 public:
  // With a Place of its own, this message does not replace the message about the purchase.
  using Place = UIPopVipPlus;
  void WaitToFinish() override { UIPopBase::WaitToFinish(); }

 private:
  void Start() override;
};
