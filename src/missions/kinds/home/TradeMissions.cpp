#include "app/panels/UIManager.h"
#include "missions/kinds/home/VillageMission.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/OrderInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "ui/home/boards/UIOrderBoard.h"
#include "ui/home/boards/UIOrderItem.h"
#include "world/OrderManager.h"

// Deliver so many orders.
class MissionOrder : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    const bool is_for_a_day = MyType() == MissionType::Daily || MyType() == MissionType::ChildMission;
    if (is_for_a_day) CountUpTo(MyTribe->GetOrderFinishCountToday());  // the answer to one may have been lost
  }

  void CheckMissionCanAction() override {
    const auto is_covered = [](const RecordPtr<OrderInst>& order) { return order->Achieved; };
    CanAction = OrderManager::Instance && std::ranges::any_of(OrderManager::Instance->CurOrderList(), is_covered);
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
    Listen(UIOrderBoard::OnCurrentOrderSelected, [this](UIOrderBoard&, UIOrderItem& chosen) {
      if (IsGuiding() && IsOpen() && CanBeDelivered(chosen)) PointAt(chosen.UIBtnFinish);
    });
  }

  void PointAtOrder(const UIOrderBoard& board) {
    if (!IsGuiding()) return;
    const UIOrderItem* chosen = board.OrderInfoRoot.Get();
    if (chosen && chosen->Object().IsShownSelf() && CanBeDelivered(*chosen)) {
      PointAt(chosen->UIBtnFinish);
    } else if (const UIOrderItem* card = board.OrderItemList().Find(CanBeDelivered)) {
      PointAt(card->UIBtnIcon, 0.3f, {0, -50, 0});
    }
  }

  void DoFinishMission() override {
    m_wait_to_finish = m_is_current_mission && MyData()->IsNewbieAce() && UIManager::Find<UIOrderBoard>();
    if (!m_wait_to_finish) VillageMission::DoFinishMission();
  }
};

// Buy so many boxes at the market.
class MissionMarket : public VillageMission {
 public:
  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    UIManager::ClearUIs();
    // The market's usual row is the god hall's, too: where a market of its own stands, the boxes are there.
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
