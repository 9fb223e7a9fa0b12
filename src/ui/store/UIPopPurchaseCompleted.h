#pragma once

#include "app/panels/UIPopBase.h"
#include "app/widgets/UIPriceItem.h"

struct GoodsData;

// Tells of a purchase that has arrived.
class UIPopPurchaseCompleted : public UIPopBase {
 public:
  using Place = UIPopBase;
  void Create(const GoodsData& goods, const ProductStack& product);
  void WaitToFinish() override;  // the news of a VIP level goes with it

 protected:
  void Start() override;

  Ref<Label> UILabelName, UILabelInfo;

 private:
  Ref<UIPriceItem> UIPriceItemDiamonds;
  FIELDS(UIPopPurchaseCompleted, UILabelName)
  OPTIONAL_FIELDS(UIPopPurchaseCompleted, UILabelInfo, UIPriceItemDiamonds)
};

// Tells of a new VIP level, beside the purchase that brought it.
class UIPopVipPlus : public UIPopPurchaseCompleted {
 public:
  using Place = UIPopVipPlus;
  void WaitToFinish() override { UIPopBase::WaitToFinish(); }

 private:
  void Start() override;
};
