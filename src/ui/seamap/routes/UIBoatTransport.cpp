#include "ui/seamap/routes/UIBoatTransport.h"

#include "app/Common.h"
#include "app/widgets/Looks.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "net/protocol/messages/TaskMessages.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/seamap/routes/UIRootBoxItem.h"

COMPONENT(UIBoatTransport)

// Puts the boat on its route, and shows the time that is left to deliver the gold.
void UIBoatTransport::Create(TaskInst& port) {
  constexpr int InPort = 0, AfterFirstLeg = 1;  // points of the route
  m_task_inst = &port;
  m_countdown.Start(
      *this, [this] { return m_task_inst->RemainTime(); }, [this](int seconds) { ShowTime(UILabelTime, seconds); });
  m_target_data = SeaMap::FirstChildRow(port.ProtoID);  // the boat's destination
  if (!m_target_data) return;
  Listen(TaskMessages::OnGoPortEventData, [this](int task_inst_id) {
    if (task_inst_id == m_task_inst->ID && !m_is_moving) SailOn();
  });
  // If the map is open and the boat has sailed only one leg, the player sees the boat leave the port.
  const bool shows_first_leg = port.CurRootSpot == AfterFirstLeg && TaskBoard().IsOpened();
  m_last_root_spot = shows_first_leg ? InPort : port.CurRootSpot;
  PlaceOnRoute(m_target_data->ID, m_last_root_spot, port.ProtoID);
  if (shows_first_leg) SailOn();
}

std::vector<UIRootBoxItem*> UIBoatTransport::BoxesHere() const {
  return TaskBoard().GetBoxItems(m_task_inst->ID, m_last_root_spot);
}

// If the boat has stopped at treasure or pirates, does what a tap on them does. Otherwise asks the server to let the
// boat sail on.
void UIBoatTransport::OnClickBoat() {
  if (m_is_moving || !m_target_data) return;
  TaskBoard().MoveCameraTo(Place());
  if (const std::vector<UIRootBoxItem*> boxes = BoxesHere(); !boxes.empty()) return boxes.front()->OnClickBox();
  TaskMessages::SubmitGoPortEvent(AccountInfo::TribeInstID, m_task_inst->ID, /*box_inst_id=*/0,
                                  PayWith::GoodsAndDiamonds);
}

// Sails one leg, if the server has already moved the boat farther than the map shows.
void UIBoatTransport::SailOn() {
  const UIBoatRootItem* next = TaskBoard().FindBoatRootByPosition(m_target_data->ID, m_last_root_spot + 1);
  if (!next || m_last_root_spot >= m_task_inst->CurRootSpot) return TryFinishBoat();
  if (SailWithCameraTo(next->Place(), [this] { Arrive(); })) ++m_last_root_spot;
}

// Shows what the boat has met at this point of the route. If there is nothing, the boat sails on.
void UIBoatTransport::Arrive() {
  const std::vector<UIRootBoxItem*> boxes = BoxesHere();
  for (UIRootBoxItem* box : boxes) box->ShowRootBox();
  if (boxes.empty()) SailOn();
}

// If the gold has arrived, celebrates that at the port, and removes the boat.
void UIBoatTransport::TryFinishBoat() {
  if (m_task_inst->CurRootSpot < m_target_data->RootStep) return;
  Common::PlaySound(AudioClipArrive);
  if (UITaskItem* port = TaskBoard().FindTaskItem(m_task_inst->ProtoID)) {
    TaskBoard().CreateWinEffect(port->Object());
    TaskBoard().MoveCameraToTask(CameraMove::Glide, port);
  }
  Object().Destroy();
}
