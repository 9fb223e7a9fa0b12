#pragma once

#include "data/rows/ProductData.h"
#include "platform/ui/Ui.h"

// Shows a product and a count: a cost, a reward, a stack.
class UIPriceItem : public Component {
 public:
  // What is needed or given, and what the player has: too little of that is red. Below 0 it does not matter.
  void Create(ProductType ptype, int product_id, int needs, int currents, bool show_current);
  void SetEnableCollider(bool enabled);

 private:
  void ShowIcon(std::string_view atlas, std::string_view name);

  bool IsSmall = false;  // the icon keeps the width or height of the template
  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName, UILabelInfo, UILabelNums, UILabelPoint, UILabelCurrent;
  FIELDS(UIPriceItem, IsSmall, UISpriteIcon, UILabelNums)
  OPTIONAL_FIELDS(UIPriceItem, UILabelName, UILabelInfo, UILabelPoint, UILabelCurrent)
};
