#include "world/OrderManager.h"

#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "app/openers/HomeOpeners.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/records/RecordEvents.h"

COMPONENT(OrderManager)

namespace {

// Whether the order is finished, or was rejected and will be deleted within the given time.
bool IsOver(const OrderInst& order, float seconds) {
  const bool is_rejected = order.MyStatus() == OrderState::Rejected;
  return order.MyStatus() == OrderState::Finished || (is_rejected && order.RemainDeleteTime() <= seconds);
}

}  // namespace

// Keeps the list of orders up to date, and checks for which of them the stock suffices.
void OrderManager::Created() {
  constexpr float SecondsBetweenChecks = 30;
  Instance = this;
  Listen(TribeInfo::OnTribeProductsAdd, &OrderManager::UpdateAchievedOrders);
  Listen(TribeInfo::OnTribeProductsUse, &OrderManager::UpdateAchievedOrders);
  Listen(BuildingMessages::OnGetStorageInstData, &OrderManager::UpdateAchievedOrders);
  Listen(RecordEvents::OnGetOrderInstData, [this](OrderInst& order) {
    if (order.IsMine()) AddOrderToList(order);
  });
  Listen(RecordEvents::OnGetTribeInstData, &OrderManager::DropDeletedOrders);
  Listen(BuildingMessages::OnFinishOrderData, &OrderManager::OnFinishOrderData);
  Every(SecondsBetweenChecks, &OrderManager::DeleteOldOrders);
}

// Lists the tribe's orders, but deletes those that are over or will be over within 5 seconds.
void OrderManager::Start() {
  constexpr float MinTimeToShow = 5;
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  for (OrderInst* each : tribe->OrderInstList()) {
    const bool was_deleted = IsOver(*each, MinTimeToShow) && DeleteOrder(*each, /*use_diamonds=*/false);
    if (!was_deleted) AddOrderToList(*each);
  }
}

bool OrderManager::IsListed(const OrderInst& order) const {
  return std::ranges::any_of(m_cur_order_list, [&](const RecordPtr<OrderInst>& each) { return each->ID == order.ID; });
}

void OrderManager::AddOrderToList(OrderInst& order) {
  if (IsListed(order)) return;
  m_cur_order_list.emplace_back(&order);
  CheckOrderIsAchieved(order);
  OnOrderBaseCreated(order);
}

// If the server has deleted an order's record, removes the order from the list.
void OrderManager::DropDeletedOrders() {
  for (const RecordPtr<OrderInst>& each : std::vector(m_cur_order_list)) {
    if (!each->IsDelete) continue;
    std::erase(m_cur_order_list, each);
    OnOrderRemove(*each);
  }
}

// --- orders for which the stock suffices ---

// Sets Achieved to whether the tribe has all goods that the order asks for.
void OrderManager::CheckOrderIsAchieved(OrderInst& order) {
  const TribeInst* tribe = order.MyTribeInst();
  const bool suffices = tribe && std::ranges::all_of(order.Products(), [&](const ProductStack& each) {
                          return tribe->GetRemainProductStorage(each.ProtoID) >= each.Count;
                        });
  if (order.Achieved == suffices) return;
  order.Achieved = suffices;
  OnOrderAchieveStatusChange(order);
}

// Checks for which orders the tribe now has all goods.
void OrderManager::UpdateAchievedOrders() {
  for (OrderInst* each : std::vector(m_cur_order_list)) {
    const bool is_open = each->MyStatus() == OrderState::None;
    if (is_open || each->Achieved) CheckOrderIsAchieved(*each);
  }
}

// Called every 30 seconds. Deletes finished orders. A rejected order stays in the list for some time
// (RemainDeleteTime), and is deleted after that.
void OrderManager::DeleteOldOrders() {
  for (OrderInst* each : std::vector(m_cur_order_list)) {
    if (IsOver(*each, 0)) DeleteOrder(*each, /*use_diamonds=*/false);
  }
  UpdateAchievedOrders();
  OnOrderFinishStatusChange();
}

// --- actions of the player ---

void OrderManager::FinishOrder(OrderInst& order, PayWith pay_with) {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || tribe->GetRemainOrderCount() < 1) {
    Warn("MaxOrderCountToday");
  } else if (IsListed(order)) {
    BuildingMessages::SubmitFinishOrder(order.ID, pay_with, 0);
  }
}

// The server has answered the request to finish an order.
void OrderManager::OnFinishOrderData(int order_inst_id, bool succeeded, const ProductStacks& reward_list) {
  constexpr float SecondsPerTip = 0.5f;
  if (!succeeded) return;
  UIManager::ShowPopGetReward(reward_list);
  const auto listed = std::ranges::find(m_cur_order_list, order_inst_id, [](const auto& each) { return each->ID; });
  if (listed != m_cur_order_list.end()) {
    const RecordPtr<OrderInst> order = *listed;
    OnOrderFinish(*order);
    DeleteOrder(*order, /*use_diamonds=*/false);
  }
  if (!m_next_tip.IsPending()) m_next_tip = Every(/*delay=*/0, SecondsPerTip, &OrderManager::ShowNextTip);
  OnOrderFinishStatusChange();
}

void OrderManager::RejectOrder(OrderInst& order) {
  if (!IsListed(order) || !CanSend()) return;
  if (order.ChangeStatus(OrderState::Rejected)) {
    BuildingMessages::SubmitChangeOrderByID(order.ID, OrderState::Rejected);
  }
  OnOrderReject(order);
}

// Deletes an order, even if its waiting time (RemainDeleteTime) is not over. With use_diamonds, the player pays
// diamonds for the remaining time.
bool OrderManager::DeleteOrder(OrderInst& order, bool use_diamonds) {
  if (!CanSend() || !order.DeleteOrder(use_diamonds)) return false;
  if (std::erase_if(m_cur_order_list, [&](const RecordPtr<OrderInst>& each) { return each->ID == order.ID; }) > 0) {
    OnOrderRemove(order);
  }
  BuildingMessages::SubmitRemoveOrderByID(order.ID, use_diamonds);
  return true;
}

// --- tips ---

void OrderManager::SetNewTipText(const std::vector<std::string>& texts) {
  m_tip_list.insert(m_tip_list.end(), texts.begin(), texts.end());
}

void OrderManager::ShowNextTip() {
  if (m_tip_list.empty()) return m_next_tip.Cancel();
  CommonNetwork::BeginWarning(m_tip_list.front());
  m_tip_list.pop_front();
}
