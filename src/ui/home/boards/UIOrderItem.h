#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class OrderInst;
class TribeInst;
class UICommonAttribItem;
class UIOrderBoard;
class UIPriceItem;

// Lets a card wobble when it is tapped.
class OrderItemTween : public Component {
 public:
  void PlayTween();

 private:
  void Created() override;
  void Clicked() override { PlayTween(); }

  Ref<TweenScale> TweenScaleClick;
  Ref<TweenRotation> TweenRotationClick;

  OPTIONAL_FIELDS(OrderItemTween, TweenScaleClick, TweenRotationClick)
};

// Asks the player whether he really wants to reject an order.
class ConfirmRejectOrder : public Component {
 public:
  void Create(const std::string& text_info, OrderInst& inst);  // if text_info is empty, the template's text is shown

 private:
  void Created() override;
  void OnClickConfirm();
  void OnClickClose() { Object().Destroy(); }

  Ref<Label> LableInfo;

  RecordPtr<OrderInst> m_cur_inst;

  FIELDS(ConfirmRejectOrder, LableInfo)
  OPERATIONS(ConfirmRejectOrder, OnClickConfirm, OnClickClose)
};

// Shows an order, either as a small card in the list or with all details.
class UIOrderItem : public Component {
 public:
  virtual void Create(UIOrderBoard& ownerui, OrderInst& inst);
  void DoSelect(bool selected) { SetShown(UISpriteSelect, selected); }

  RecordPtr<OrderInst> MyInst;
  Ref<Button> UIBtnIcon, UIBtnFinish;

 private:
  void Created() override;
  void Destroyed() override { CloseRejectDialog(); }

  void ShowSender();
  void ShowPortrait();
  void ShowAttribs();
  void ShowRewards();
  void UpdateProductList();
  void ShowNeededProduct(UIPriceItem& chip, const ProductStack& needed, int stock);
  void AddMessageAfterDelivery(const std::string& text);
  void OnStockChange(TribeInst& tribe, int product_id);
  void OnOrderFinish(OrderInst& order);
  void CloseRejectDialog();

  void OnClickItem();
  void OnClickConfirmOrder();
  void OnClickRejectOrder();

  Ref<Label> UILabelName, UILabelTitle, UILabelWords, UILabelRejectCount;
  Ref<Sprite> UISpriteFromIcon, UISpriteAchieved, UISpriteSelect;
  std::vector<Ref<UIPriceItem>> ProductList, RewardList;
  Ref<SceneObject> AttribRoot;
  Template<UICommonAttribItem> PrefabAttribItem;
  Template<ConfirmRejectOrder> PrefabConfirmRejectOrder;

  Ref<UIOrderBoard> OwnerUIOrderBoard;
  RowList<UICommonAttribItem> m_att_obj_list;
  std::vector<std::string> m_messages_after_delivery;
  Vec2 m_portrait_size;  // the size that the template gives the portrait
  Ref<ConfirmRejectOrder> m_obj_confirm_reject_order;

  OPTIONAL_FIELDS(UIOrderItem, UIBtnIcon, UIBtnFinish, UILabelName, UILabelTitle, UILabelWords, UILabelRejectCount,
                  UISpriteFromIcon, UISpriteAchieved, UISpriteSelect, ProductList, RewardList, AttribRoot,
                  PrefabAttribItem, PrefabConfirmRejectOrder)
  OPERATIONS(UIOrderItem, OnClickItem, OnClickConfirmOrder, OnClickRejectOrder)
};

// The card that the list shows for a rejected order. The order is deleted after a waiting time, or immediately if the
// player pays diamonds.
class UIRejectItem : public UIOrderItem {
 public:
  void Create(UIOrderBoard& ownerui, OrderInst& inst) override;

 private:
  int Price() const;  // in diamonds
  void OnClickRemove();

  Ref<Label> UILabelTime, UILabelDiamonds;

  Countdown m_countdown;

  FIELDS(UIRejectItem, UILabelTime, UILabelDiamonds)
  OPERATIONS(UIRejectItem, OnClickRemove)
};
