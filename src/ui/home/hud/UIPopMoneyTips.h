#pragma once

#include "data/rows/ProductData.h"
#include "platform/ui/Ui.h"

class TribeInst;

// A bubble that tells where an hour's money or wood comes from. It goes when the player does anything else.
class UIPopMoneyTips : public Component {
 public:
  void Create(const TribeInst& tribe, ProductType type);

 private:
  void Start() override;

  Ref<Label> UILabelTitle, UILabelMax, UILabelProduceTotal, UILabelProduceHome, UILabelProduceIsland, UILabelIslandNums;
  FIELDS(UIPopMoneyTips, UILabelTitle, UILabelProduceTotal, UILabelProduceHome, UILabelProduceIsland, UILabelIslandNums)
  OPTIONAL_FIELDS(UIPopMoneyTips, UILabelMax)
};
