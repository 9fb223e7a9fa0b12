#pragma once

#include <deque>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/PayWith.h"
#include "model/base/RecordPtr.h"
#include "platform/base/DateTime.h"
#include "platform/scene/Component.h"

class OrderInst;
class TribeInst;

// Manages the orders on the player's order board while the home scene runs.
class OrderManager : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Ref<OrderManager> Instance;

  static inline Event<OrderInst&> OnOrderBaseCreated;  // an order was added to the list
  static inline Event<OrderInst&> OnOrderRemove;
  static inline Event<OrderInst&> OnOrderFinish;
  static inline Event<OrderInst&> OnOrderReject;
  static inline Event<> OnOrderFinishStatusChange;
  static inline Event<OrderInst&> OnOrderAchieveStatusChange;

  const std::vector<RecordPtr<OrderInst>>& CurOrderList() const { return m_cur_order_list; }

  void AddOrderToList(OrderInst& order);
  void FinishOrder(OrderInst& order, PayWith pay_with);
  void RejectOrder(OrderInst& order);
  bool DeleteOrder(OrderInst& order, bool use_diamonds);
  void CheckOrderIsAchieved(OrderInst& order);

  // Adds messages, which are shown to the player one after the other. Called when the server has confirmed that the
  // player has delivered the goods of an order.
  void SetNewTipText(const std::vector<std::string>& texts);

 private:
  void Created() override;
  void Start() override;

  bool IsListed(const OrderInst& order) const;
  void DropDeletedOrders();
  void UpdateAchievedOrders();
  void DeleteOldOrders();
  void OnFinishOrderData(int order_inst_id, bool succeeded, const ProductStacks& reward_list);
  void ShowNextTip();

  std::vector<RecordPtr<OrderInst>> m_cur_order_list;
  std::deque<std::string> m_tip_list;
  TimedCall m_next_tip;
};
