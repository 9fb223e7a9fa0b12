#include "ui/seamap/ports/UIPortIcon.h"

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/routes/UIBoatTransport.h"

COMPONENT(UIPortIcon)
COMPONENT(UIPortIconExplorer)

void UIPortIcon::Created() {
  UITaskIconBase::Created();
  const auto on_step = [this](int task_inst_id) {
    if (MyInst && MyInst->ID == task_inst_id) UpdateStatus();
  };
  Listen(TaskMessages::OnStartPortEventData, on_step);
  Listen(TaskMessages::OnGoPortEventData, on_step);
  Listen(TaskMessages::OnAchievePortEventData, on_step);
  Listen(TaskMessages::OnFinishPortEventData, on_step);
  Listen(TaskMessages::OnGetTaskInstByTribeData, [this](int, int, TaskInst& task) {
    if (MyData && task.MyData() && task.MyData()->ParentID == MyData->ID) UpdateStatus();
  });
  Listen(TaskMessages::OnTaskBoatGoForwardData, &UIPortIcon::UpdateBoatProcess);
  Listen(CommonManager::OnNewDay, &UIPortIcon::AskForNextEvent);
}

void UIPortIcon::Start() { AskForNextEvent(); }

// Also before it is won, as a server may count on that.
void UIPortIcon::AskForNextEvent() {
  if (MyInst && MyInst->State == TaskState::None) OnClickFinishWithoutDiamond();
}

void UIPortIcon::Destroyed() {
  if (m_ship) m_ship->Object().Destroy();
  if (m_boat_transport) m_boat_transport->Object().Destroy();
}

// The answer brings the next event.
void UIPortIcon::OnClickFinishWithoutDiamond() { TaskMessages::SubmitTryFinishPortEvent(MyInst->ID); }

void UIPortIcon::UpdateStatus() {
  UITaskIconBase::UpdateStatus();
  m_return_of_ship.Cancel();
  if (!MyInst) return;
  const bool was_running = MyInst->State == TaskState::Running || m_last_task_state == TaskState::Running;
  const TaskState state = SeaMap::AdvancePortEvent(*MyInst);
  const TaskEventType event = MyData->MyEventType();
  const bool is_won = MyInst->FinishStars > 0;
  SetSprite(UISpriteTitleBG, state == TaskState::None ? "TitleBGItem" : "TitleBGEnemy");
  SetShown(UISpriteIconEvent, is_won && event != TaskEventType::None);
  SetSprite(UISpriteIconEvent, "Icon" + std::string(event.Name()));
  ShowBadge(NeedsPlayer());
  UpdateBoatProcess();
  if (!is_won) return;

  const bool awaits_ship = event == TaskEventType::Carrier || event == TaskEventType::Market;
  if (state == TaskState::Running || (state == TaskState::Waiting && awaits_ship)) ShowTaskCountdown();
  if (event == TaskEventType::Discover) ShowShip(TaskState::Running);
  if (awaits_ship) ShowShip(TaskState::Waiting);
  if (event == TaskEventType::Transport) ShowTransport();
  if (event == TaskEventType::Explorer) ShowExploration();

  const bool is_late = was_running && state == TaskState::None && MyInst->Point > 0;  // what pirates took, they told
  if (is_late && event == TaskEventType::Transport) Warn("Map.GoldIsLate");
  const bool was_timed = m_last_task_state == TaskState::Waiting || m_last_task_state == TaskState::Running;
  m_last_task_state = state;
  if (was_timed && state == TaskState::None) OnClickFinishWithoutDiamond();
}

void UIPortIcon::UpdateBoatProcess() {
  const TaskData* row = MyInst && MyInst->FinishStars <= 0 ? SeaMap::FirstChildRow(MyData->ID) : nullptr;
  const TaskInst* island = row && row->RootStep > 0 ? SeaMap::MyTask(row->ID) : nullptr;
  SetShown(UILabelProcess, island != nullptr);
  SetShown(UISliderProcess, island && IsEnable());
  if (!island) return;
  const float progress = Fraction(island->CurRootSpot, row->RootStep);
  SeaMap::ShowPercent(UILabelProcess, FloorToInt(progress * 100));
  SetValue(UISliderProcess, progress);
}

bool UIPortIcon::NeedsPlayer() const {
  const TaskEventType event = MyData->MyEventType();
  if (MyInst->State == TaskState::Waiting) return event == TaskEventType::Discover || event == TaskEventType::Transport;
  if (MyInst->State != TaskState::Running) return MyInst->State == TaskState::Achieved;
  return event == TaskEventType::Carrier && std::ranges::any_of(MyInst->BoxInstList(), [](const BoxInst* box) {
           return box->State == BoxState::None && SeaMap::MyTribe().ValidStorage(box->Products());
         });
}

// --- ships ---

// The ship is at sea in the one state, and in the port in the others.
void UIPortIcon::ShowShip(TaskState away) {
  constexpr float WayHome = 10;  // seconds
  const TaskState state = MyInst->MyState();
  if (state == TaskState::None) return;
  if (state != away) {
    if (m_last_task_state == away) return CreateMyShip(UIFalseBoat::Voyage::In);
    if (!m_ship) CreateMyShip(UIFalseBoat::Voyage::Moored);
  } else if (m_last_task_state != away) {
    if (m_ship) CreateMyShip(UIFalseBoat::Voyage::Out);
    m_return_of_ship = After(MyInst->RemainTime() - WayHome, [this] { CreateMyShip(UIFalseBoat::Voyage::In); });
  }
}

void UIPortIcon::CreateMyShip(UIFalseBoat::Voyage voyage) {
  if (m_ship) m_ship->Object().Destroy();
  m_ship = TaskBoard().CreateFalseBoat();
  if (m_ship) m_ship->Create(*MyData, voyage);
}

void UIPortIcon::ShowTransport() {
  if (MyInst->State == TaskState::Running) {
    if (!m_boat_transport) m_boat_transport = TaskBoard().CreateBoatTransport(*MyInst);
  } else if (m_boat_transport && MyInst->State != TaskState::Achieved) {
    std::exchange(m_boat_transport, {})->Object().Destroy();
  }
}

// --- exploring ---

void UIPortIcon::ShowExploration() {
  const bool is_achieved = MyInst->State == TaskState::Achieved;
  const std::size_t levels = DataBank().GetChildTaskByEventType(MyData->ID, TaskEventType::Explorer).size();
  MyTaskItem()->ShowEffectPoint(is_achieved);
  ShowPicture(UISpriteIcon, is_achieved ? "GodDestroy" : "God");
  if (is_achieved) SetShown(UISpriteTimeBG, true);
  SetText(UILabelTime, is_achieved ? Texts::Get("Achieved") : "");
  if (MyInst->State != TaskState::Running || levels == 0) return;
  SeaMap::ShowPercent(UILabelTime, CeilToInt(MyInst->GetPortEventFinishCount() * 100.0 / static_cast<double>(levels)));
}

ThroneStatus::ThroneStatus(const TaskInst& island) : Throne(ThroneInfo::GetInst(island.CurEnermyTribeID)) {
  IsTaken = Throne && Throne->TribeInstID > 0;
  if (!IsTaken) return;
  IsMine = Throne->IsMine();
  IsHeldByRival = !IsMine;
  RoundsToGather = IsMine ? Throne->GetCurGatherRound() : 0;
  Name = EscapeMarkup(Throne->TribeName());
}

void UIPortIconExplorer::Created() {
  UIPortIcon::Created();
  Listen(BuildingMessages::OnGatherThroneRewardsData, [this](int throne_id, bool ok) {
    if (ok && MyInst && throne_id == MyInst->CurEnermyTribeID) UpdateStatus();
  });
}

void UIPortIconExplorer::UpdateStatus() {
  if (!MyInst) return UIPortIcon::UpdateStatus();
  const ThroneStatus seat(*MyInst);
  SetText(UILabelTitle, seat.Name.empty() ? MyData->Name : seat.Name);
  UIPortIcon::UpdateStatus();
  ShowBadge(MyInst->State == TaskState::Achieved || seat.RoundsToGather > 0 || seat.IsHeldByRival);
  SetColor(UILabelTitle, seat.IsHeldByRival ? Color{1, 0.1f, 0.1f} : Palette::White);
  if (UILabelTitle) UILabelTitle->SetOutline(2, seat.IsHeldByRival ? Palette::White : Palette::Ink);  // red lies on red
  SetSprite(UISpriteTitleBG, seat.IsHeldByRival ? "TitleBGEnemy" : "TitleBGItem");
  SetShown(UISpriteThroneBG, seat.IsTaken);
  SetSprite(UISpriteThroneBG, seat.IsHeldByRival ? "IconBGSmallRed" : "IconBGSmallGreen");
  SetShown(UISpriteThroneIcon, seat.IsTaken);
  if (seat.Throne) SetSprite(UISpriteThroneIcon, SeaMap::PlayerIcon(seat.Throne->MasterSex()));
}
