#pragma once

#include "data/rows/ProductData.h"
#include "platform/ui/Ui.h"

class TribeInst;

// A bubble that shows how much money or wood the tribe earns in an hour. A tap on the world closes the bubble.
class UIPopMoneyTips : public Component {
 public:
  void Create(const TribeInst& tribe, ProductType type);

 private:
  void Start() override;

  Ref<Label> UILabelTitle, UILabelMax, UILabelProduceTotal, UILabelProduceHome, UILabelProduceIsland, UILabelIslandNums;
  FIELDS(UIPopMoneyTips, UILabelTitle, UILabelProduceTotal, UILabelProduceHome, UILabelProduceIsland, UILabelIslandNums)
  OPTIONAL_FIELDS(UIPopMoneyTips, UILabelMax)
};
