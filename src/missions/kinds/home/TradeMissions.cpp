// Missions about the order board and the market.

#include "app/panels/UIManager.h"
#include "missions/kinds/home/VillageMission.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "ui/home/boards/UIOrderBoard.h"
#include "ui/home/boards/UIOrderItem.h"
#include "world/OrderManager.h"

// Goal: deliver a number of orders.
class MissionOrder : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    // Adds the orders that were delivered today but that the mission has not counted yet.
    const bool counts_today = MyType() == MissionType::Daily || MyType() == MissionType::ChildMission;
    if (counts_today) CountUpTo(MyTribe->GetOrderFinishCountToday());
  }

  void CheckMissionCanAction() override {
    const auto has_all_goods = [](const RecordPtr<OrderInst>& order) { return order->Achieved; };
    CanAction = OrderManager::Instance && std::ranges::any_of(OrderManager::Instance->CurOrderList(), has_all_goods);
    VillageMission::CheckMissionCanAction();
  }

  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    UIManager::ClearUIs();
    TryPointBuildingOperation(CommonManager::BoardProtoID);
  }

 private:
  static bool CanBeDelivered(const UIOrderItem& card) { return card.MyInst && card.MyInst->Achieved; }

  void Created() override {
    VillageMission::Created();
    Listen(OrderInst::OnOrderInstFinish, [this] { DoMissionAction(1); });
    Listen(UIOrderBoard::OnOrderBoardOpen,
           [this](UIOrderBoard& board, bool opened) { opened ? PointAtOrder(board) : FinishIfWaiting(); });
    Listen(UIOrderBoard::OnCurrentOrderSelected, [this](UIOrderBoard&, UIOrderItem& selected) {
      if (IsGuiding() && IsOpen() && CanBeDelivered(selected)) PointAt(selected.UIBtnFinish);
    });
  }

  // Points at an order that can be delivered. If such an order is selected, points at the button that delivers it.
  void PointAtOrder(const UIOrderBoard& board) {
    if (!IsGuiding()) return;
    const UIOrderItem* selected = board.OrderInfoRoot.Get();
    if (selected && selected->Object().IsShownSelf() && CanBeDelivered(*selected)) {
      PointAt(selected->UIBtnFinish);
    } else if (const UIOrderItem* card = board.OrderItemList().Find(CanBeDelivered)) {
      PointAt(card->UIBtnIcon, 0.3f, {0, -50, 0});
    }
  }

  void DoFinishMission() override {
    m_wait_to_finish = m_is_current_mission && MyData()->IsNewbieAce() && UIManager::Find<UIOrderBoard>();
    if (!m_wait_to_finish) VillageMission::DoFinishMission();
  }
};

// Goal: buy a number of boxes at the market.
class MissionMarket : public VillageMission {
 public:
  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    UIManager::ClearUIs();
    // The building in which the player can buy boxes has the type HorseSlot.
    const Building* market = First(BuildingsOfType(BuildingType::HorseSlot));
    TryPointBuildingOperation(market ? market->ProtoID : CommonManager::MarketProtoID);
  }

 private:
  void Created() override {
    VillageMission::Created();
    Listen(TaskMessages::OnBoxInstGetRewardData, [this](int box_inst_id) {
      const BoxInst* box = BoxInfo::GetInst(box_inst_id);
      if (box && box->Type == BoxType::Market) DoMissionAction(1);
    });
  }
};

COMPONENT(MissionOrder)
COMPONENT(MissionMarket)
