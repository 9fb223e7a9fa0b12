#include "ui/home/boards/UIOrderBoard.h"

#include "app/openers/GoodsOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/home/boards/UIOrderItem.h"
#include "world/OrderManager.h"

COMPONENT(UIOrderBoard)

UIGameBehavier* UIManager::ShowOrder() { return Show<UIOrderBoard>(); }

int UIOrderBoard::MostOrdersDaily(const TribeInst& tribe) {
  return tribe.MyVIPData() ? tribe.MyVIPData()->MaxOrderCountDaily : 0;
}

void UIOrderBoard::Created() {
  UIGameBehavier::Created();
  Listen(OrderManager::OnOrderBaseCreated, &UIOrderBoard::RefreshSoon);
  Listen(OrderManager::OnOrderReject, &UIOrderBoard::OnOrderReject);
  Listen(OrderManager::OnOrderRemove, &UIOrderBoard::OnOrderRemove);
  Listen(OrderManager::OnOrderFinish, &UIOrderBoard::OnOrderFinish);
  Listen(OrderInst::OnOrderInstFinish, &UIOrderBoard::OnOrderFinish);
  Listen(CommonManager::OnNewDay, &UIOrderBoard::UpdateTodayCount);
}

void UIOrderBoard::Start() {
  ShowMask();
  UIGameBehavier::Start();
}

void UIOrderBoard::Destroyed() {
  UIGameBehavier::Destroyed();
  OnOrderBoardOpen(*this, /*opened=*/false);
}

// Called when the player taps on the world. Closes the panel, unless he has tapped on the order board in the village.
void UIOrderBoard::OnDragControlClick(SceneObject* clicked) {
  if (!clicked || clicked->Name().find("Board") == std::string::npos) DestroyUI();
}

// Creates the cards of all orders again. The selected order stays selected, unless it was rejected, delivered or
// deleted meanwhile.
void UIOrderBoard::Refresh() {
  UIGameBehavier::Refresh();
  UpdateTodayCount();
  m_cur_order_list.Clear();
  if (OrderManager::Instance) {
    int index = 0;
    for (const RecordPtr<OrderInst>& order : OrderManager::Instance->CurOrderList()) CreateOrderItem(*order, index++);
  }
  OrderInst* selected = SelectedOrder();
  if (selected && FindItemByOrder(*selected)) {
    UpdateOrderInfo(*selected);
  } else {
    CloseOrderInfo();
  }
  // Also raised if the board was open before: the guide hand may have to point at one of the new cards.
  OnOrderBoardOpen(*this, /*opened=*/true);
}

// Returns the order whose details are visible, or null.
OrderInst* UIOrderBoard::SelectedOrder() const {
  if (!OrderInfoRoot || !OrderInfoRoot->Object().IsShownSelf()) return nullptr;
  return OrderInfoRoot->MyInst;
}

void UIOrderBoard::RefreshSoon() {
  constexpr float Delay = 0.5f;
  After(Delay, [this] { Refresh(); });
}

void UIOrderBoard::UpdateTodayCount() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  const int done = tribe->GetOrderFinishCountToday(), most = MostOrdersDaily(*tribe);
  SetText(UILabelTodayCount, done < most ? "[60ff60]{0}[-]/{1}" : "{0}/{1}", done, most);
}

// Creates the card for an order, in cell number `idx` of a table with two columns. Rejected orders get a different kind
// of card, and delivered orders get none.
void UIOrderBoard::CreateOrderItem(OrderInst& inst, int idx) {
  constexpr int Columns = 2;
  if (inst.MyStatus() == OrderState::Finished) return;
  const bool is_rejected = inst.MyStatus() == OrderState::Rejected;
  UIOrderItem* card = m_cur_order_list.Add(is_rejected ? PrefabRejectItem : PrefabOrderItem, ItemRoot);
  if (!card) return;
  const auto [line, column] = std::div(idx, Columns);
  card->Object().Position = {ItemWidth * static_cast<float>(column), -ItemHeight * static_cast<float>(line)};
  card->Object().SetName("Order_" + std::to_string(idx));
  card->Create(*this, inst);
}

UIOrderItem* UIOrderBoard::FindItemByOrder(const OrderInst& order_inst) const {
  return m_cur_order_list.Find([&](const UIOrderItem& card) { return card.MyInst == &order_inst; });
}

// --- the selected order ---

void UIOrderBoard::UpdateOrderInfo(OrderInst& inst) {
  if (!OrderInfoRoot) return;
  if (inst.MyStatus() != OrderState::None) return CloseOrderInfo();
  SetShown(OrderInfoRoot, true);
  SetShown(RootTips, false);
  OrderInfoRoot->Create(*this, inst);
  for (const Ref<UIOrderItem>& card : m_cur_order_list) card->DoSelect(card->MyInst == &inst);
  OnCurrentOrderSelected(*this, *OrderInfoRoot);
}

void UIOrderBoard::CloseOrderInfo() {
  SetShown(OrderInfoRoot, false);
  SetShown(RootTips, true);
  for (const Ref<UIOrderItem>& card : m_cur_order_list) card->DoSelect(false);
}

// --- orders that are rejected, removed or delivered ---

void UIOrderBoard::OnOrderReject(OrderInst& order) {
  if (!FindItemByOrder(order)) return;
  OnOrderRemove(order);
  CloseOrderInfo();
  RefreshSoon();
}

void UIOrderBoard::OnOrderRemove(OrderInst& order) {
  if (UIOrderItem* card = FindItemByOrder(order)) m_cur_order_list.Remove(*card);
}

void UIOrderBoard::OnOrderFinish(OrderInst& order) {
  if (OrderInfoRoot && OrderInfoRoot->MyInst == &order) CloseOrderInfo();
  UpdateTodayCount();
}
