#pragma once

#include <functional>

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UIPriceItem.h"
#include "platform/ui/Lists.h"

// Lists what the player's tribe lacks of a price, and offers to make up for it with diamonds.
class UIDiamondInstead : public UIGameBehavier {
 public:
  Event<> OnPurchaseConfirm;  // the opener does its thing again, and pays the rest with diamonds
  Event<> OnPurchaseCancel;   // by the close button, or for want of diamonds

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

// The way of all spending: where the tribe has the price, pay(true) at once; else the dialog, and pay(false) when the
// player takes its offer while the asker still lives. `pay` changes the model and sends; it is not called while no
// request can go out. Gives the dialog, if one was opened.
UIDiamondInstead* PayOrOfferDiamonds(Component& asker, const ProductStacks& price,
                                     std::function<void(bool use_res)> pay);
