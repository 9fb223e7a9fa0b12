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

// For purchases in which diamonds can replace goods. If the tribe has all the goods, calls pay(PayWith::Goods)
// immediately. Otherwise opens the dialog UIDiamondInstead. If the player accepts the price in diamonds while `asker`
// still exists, calls pay(PayWith::GoodsAndDiamonds). Returns the dialog, or null if none was opened.
//
// `pay` sends a request to the game server. If the server is not connected, `pay` is not called, and the player has to
// try again later.
UIDiamondInstead* PayOrOfferDiamonds(Component& asker, const ProductStacks& price,
                                     std::function<void(PayWith pay_with)> pay);
