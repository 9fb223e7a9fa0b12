#pragma once

#include "app/panels/UIPopBase.h"
#include "app/widgets/UIPriceItem.h"

struct GoodsData;

// The message that a purchase is complete.
class UIPopPurchaseCompleted : public UIPopBase {
 public:
  using Place = UIPopBase;
  void Create(const GoodsData& goods, const ProductStack& product);
  void WaitToFinish() override;  // also closes UIPopVipPlus, which covers this message

 protected:
  void Start() override;

  Ref<Label> UILabelName, UILabelInfo;

 private:
  Ref<UIPriceItem> UIPriceItemDiamonds;
  FIELDS(UIPopPurchaseCompleted, UILabelName)
  OPTIONAL_FIELDS(UIPopPurchaseCompleted, UILabelInfo, UIPriceItemDiamonds)
};

// The message that the player has reached a new VIP level. It covers the message about the purchase.
class UIPopVipPlus : public UIPopPurchaseCompleted {
 public:
  using Place = UIPopVipPlus;
  void WaitToFinish() override { UIPopBase::WaitToFinish(); }

 private:
  void Start() override;
};
