#pragma once

#include "app/panels/UIGameBehavier.h"
#include "platform/ui/Lists.h"

class OrderInst;
class TribeInst;
class UIOrderItem;

// The tribe's orders as cards in two columns, and beside them the one that is chosen.
class UIOrderBoard : public UIGameBehavier {
 public:
  static inline Event<UIOrderBoard&, bool /*opened*/> OnOrderBoardOpen;  // true whenever its cards are new
  static inline Event<UIOrderBoard&, UIOrderItem& /*info*/> OnCurrentOrderSelected;

  static int MostOrdersDaily(const TribeInst& tribe);

  void Refresh() override;
  void UpdateOrderInfo(OrderInst& inst);  // chooses it
  void CloseOrderInfo();

  const RowList<UIOrderItem>& OrderItemList() const { return m_cur_order_list; }
  UIOrderItem* FindItemByOrder(const OrderInst& order_inst) const;

  Ref<UIOrderItem> OrderInfoRoot;

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void OnDragControlClick(SceneObject* clicked) override;

  void UpdateTodayCount();
  void CreateOrderItem(OrderInst& inst, int idx);
  void RefreshSoon();
  void OnOrderReject(OrderInst& order);
  void OnOrderRemove(OrderInst& order);
  void OnOrderFinish(OrderInst& order);

  Template<UIOrderItem> PrefabOrderItem, PrefabRejectItem;
  Ref<SceneObject> ItemRoot;
  Ref<SceneObject> RootTips;  // while none is chosen
  Ref<Label> UILabelTodayCount;
  float ItemWidth = 160, ItemHeight = 180;

  RowList<UIOrderItem> m_cur_order_list;

  FIELDS(UIOrderBoard, OrderInfoRoot, PrefabOrderItem, PrefabRejectItem, ItemRoot, UILabelTodayCount, ItemWidth,
         ItemHeight)
  OPTIONAL_FIELDS(UIOrderBoard, RootTips)
};
