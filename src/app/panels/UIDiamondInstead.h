#pragma once

#include <functional>

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UIPriceItem.h"
#include "model/base/PayWith.h"
#include "platform/ui/Lists.h"

// A dialog that lists which goods the player's tribe lacks to pay a price, and offers to pay diamonds instead of these
// goods.
class UIDiamondInstead : public UIGameBehavier {
 public:
  Event<> OnPurchaseConfirm;  // the player accepts the price; the dialog itself deducts no diamonds
  Event<> OnPurchaseCancel;   // the player has closed the dialog, or has too few diamonds

  void Create(Component* owner, const ProductStacks& price);

  void OnClickConfirm();
  void OnClickBtnClose() override;

 private:
  void Step(float seconds) override;

  int m_diamond = 0;
  RowList<UIPriceItem> m_cur_obj_list;

  Ref<Label> UILabelBtn;
  Template<UIPriceItem> PrefabPriceItem;
  Ref<Grid> ItemRoot;
  FIELDS(UIDiamondInstead, UILabelBtn, PrefabPriceItem, ItemRoot)
  OPERATIONS(UIDiamondInstead, OnClickConfirm)
};

// Lets the player pay the price. If his tribe lacks some of the goods, opens and returns a dialog in which he can pay
// diamonds instead.
UIDiamondInstead* PayOrOfferDiamonds(Component& asker, const ProductStacks& price,
                                     std::function<void(PayWith pay_with)> pay);
