#pragma once

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/Lists.h"

class OrderInst;
class TribeInst;
class UIOrderItem;

// Shows the tribe's orders as cards in two columns, and beside them the details of the selected order.
class UIOrderBoard : public UIGameBehavier {
 public:
  // Raised with true when the board opens or creates its cards again, and with false when the board closes.
  static inline Event<UIOrderBoard&, bool /*opened*/> OnOrderBoardOpen;
  // `info` is the part of the board that shows the details of the selected order.
  static inline Event<UIOrderBoard&, UIOrderItem& /*info*/> OnCurrentOrderSelected;

  static int MostOrdersDaily(const TribeInst& tribe);  // how many orders the tribe can deliver each day

  void Refresh() override;                // creates the cards of all orders again
  void UpdateOrderInfo(OrderInst& inst);  // shows the order's details; hides them if it is rejected or delivered
  void CloseOrderInfo();                  // hides the details, so that no order is selected

  const RowList<UIOrderItem>& OrderItemList() const { return m_cur_order_list; }
  UIOrderItem* FindItemByOrder(const OrderInst& order_inst) const;

  Ref<UIOrderItem> OrderInfoRoot;  // the details of the selected order

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void OnDragControlClick(SceneObject* clicked) override;

  void UpdateTodayCount();
  OrderInst* SelectedOrder() const;
  void CreateOrderItem(OrderInst& inst, int idx);
  void RefreshSoon();
  void OnOrderReject(OrderInst& order);
  void OnOrderRemove(OrderInst& order);
  void OnOrderFinish(OrderInst& order);

  Template<UIOrderItem> PrefabOrderItem, PrefabRejectItem;
  Ref<SceneObject> ItemRoot;
  Ref<SceneObject> RootTips;  // is shown while no order is selected
  Ref<Label> UILabelTodayCount;
  float ItemWidth = 160, ItemHeight = 180;  // distances between the cards

  RowList<UIOrderItem> m_cur_order_list;

  FIELDS(UIOrderBoard, OrderInfoRoot, PrefabOrderItem, PrefabRejectItem, ItemRoot, UILabelTodayCount, ItemWidth,
         ItemHeight)
  OPTIONAL_FIELDS(UIOrderBoard, RootTips)
};
