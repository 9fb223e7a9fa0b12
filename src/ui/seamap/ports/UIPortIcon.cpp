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

// Keeps the icon up to date with the port's event and the port's boat.
void UIPortIcon::Created() {
  UITaskIconBase::Created();
  const auto update_if_this_port = [this](int task_inst_id) {
    if (MyInst && MyInst->ID == task_inst_id) UpdateStatus();
  };
  Listen(TaskMessages::OnStartPortEventData, update_if_this_port);
  Listen(TaskMessages::OnGoPortEventData, update_if_this_port);
  Listen(TaskMessages::OnAchievePortEventData, update_if_this_port);
  Listen(TaskMessages::OnFinishPortEventData, update_if_this_port);
  Listen(TaskMessages::OnGetTaskInstByTribeData, [this](int, int, TaskInst& task) {
    const bool is_island_of_port = MyData && task.MyData() && task.MyData()->ParentID == MyData->ID;
    if (is_island_of_port) UpdateStatus();  // the icon may show how far the boat to this island has come
  });
  Listen(TaskMessages::OnTaskBoatGoForwardData, &UIPortIcon::UpdateBoatProcess);
  Listen(CommonManager::OnNewDay, &UIPortIcon::AskForNextEvent);
}

void UIPortIcon::Start() { AskForNextEvent(); }

// Requests an event if the port has none. The server only starts events in ports that the player has won.
void UIPortIcon::AskForNextEvent() {
  if (MyInst && MyInst->State == TaskState::None) RequestNextEvent();
}

void UIPortIcon::Destroyed() {
  if (m_ship) m_ship->Object().Destroy();
  if (m_boat_transport) m_boat_transport->Object().Destroy();
}

// Asks the server to finish the event, if any. The reply may already contain the next one.
void UIPortIcon::RequestNextEvent() { TaskMessages::SubmitTryFinishPortEvent(MyInst->ID); }

// Updates and shows the port's event. If the event has just ended without a reward, asks the server for a new event.
void UIPortIcon::UpdateStatus() {
  UITaskIconBase::UpdateStatus();
  m_return_of_ship.Cancel();  // ShowShip starts this timer when a ship leaves
  if (!MyInst) return;
  // If other code has already ended the event, only m_last_task_state still says that the event was running.
  const bool was_running = MyInst->State == TaskState::Running || m_last_task_state == TaskState::Running;
  const TaskState state = SeaMap::AdvancePortEvent(*MyInst);
  const bool is_won = MyInst->FinishStars > 0;  // only ports that are won have events
  ShowEventIcon(state);
  ShowBadge(NeedsPlayer());
  UpdateBoatProcess();
  if (!is_won) return;

  ShowEvent(state);
  const TaskState last_state = m_last_task_state;
  m_last_task_state = state;
  const bool has_event = state != TaskState::None;
  if (has_event) return;
  const bool has_transport_failed = was_running && MyData->MyEventType() == TaskEventType::Transport;
  if (has_transport_failed) WarnIfGoldIsLate();  // warns the player if the boat with the gold was too slow
  const bool has_just_ended = last_state == TaskState::Waiting || last_state == TaskState::Running;
  if (has_just_ended) RequestNextEvent();
}

// Shows the kind of the port's events, once the port is won. The title is red while there is an event.
void UIPortIcon::ShowEventIcon(TaskState state) {
  const TaskEventType event = MyData->MyEventType();
  const bool is_won = MyInst->FinishStars > 0;
  SetSprite(UISpriteTitleBG, state == TaskState::None ? "TitleBGItem" : "TitleBGEnemy");
  SetShown(UISpriteIconEvent, is_won && event != TaskEventType::None);
  SetSprite(UISpriteIconEvent, "Icon" + std::string(event.Name()));
}

// Called when a gold transport has failed. If it still has gold on board, it was too slow. Otherwise pirates have taken
// everything, which the player knows already.
void UIPortIcon::WarnIfGoldIsLate() const {
  const int gold_on_board = MyInst->Point;
  if (gold_on_board > 0) Warn("Map.GoldIsLate");
}

// Shows the port's event: a timer, and a ship or the progress of an exploration.
void UIPortIcon::ShowEvent(TaskState state) {
  const TaskEventType event = MyData->MyEventType();
  const bool awaits_ship = event == TaskEventType::Carrier || event == TaskEventType::Market;
  if (state == TaskState::Running || (state == TaskState::Waiting && awaits_ship)) ShowTaskCountdown();
  if (event == TaskEventType::Discover) ShowShip(TaskState::Running);
  if (awaits_ship) ShowShip(TaskState::Waiting);
  if (event == TaskEventType::Transport) ShowTransport();
  if (event == TaskEventType::Explorer) ShowExploration();
}

// Until the port is won, shows how much of the route to the port's island the boat has sailed.
void UIPortIcon::UpdateBoatProcess() {
  const TaskInst* island = IslandToReach();
  SetShown(UILabelProcess, island != nullptr);
  SetShown(UISliderProcess, island && IsEnable());
  if (!island) return;
  const float progress = Fraction(island->CurRootSpot, island->MyData()->RootStep);
  SeaMap::ShowPercent(UILabelProcess, FloorToInt(progress * 100));
  SetValue(UISliderProcess, progress);
}

// Returns the player's record of the island to which the port's boat sails. Returns null if the port is already won, or
// if there is no such record.
const TaskInst* UIPortIcon::IslandToReach() const {
  const bool is_port_won = MyInst && MyInst->FinishStars > 0;
  if (!MyInst || is_port_won) return nullptr;
  const TaskData* island = SeaMap::FirstChildRow(MyData->ID);
  const bool has_route = island && island->RootStep > 0;
  return has_route ? SeaMap::MyTask(island->ID) : nullptr;
}

// Whether the player can send out a ship, deliver cargo or collect a reward in this port.
bool UIPortIcon::NeedsPlayer() const {
  const TaskEventType event = MyData->MyEventType();
  if (MyInst->State == TaskState::Waiting) return event == TaskEventType::Discover || event == TaskEventType::Transport;
  if (MyInst->State != TaskState::Running) return MyInst->State == TaskState::Achieved;
  return event == TaskEventType::Carrier && std::ranges::any_of(MyInst->BoxInstList(), [](const BoxInst* box) {
           return box->State == BoxState::None && SeaMap::MyTribe().ValidStorage(box->Products());
         });
}

// --- ships ---

// Shows the ship of the event. It is at sea while the event is in the state `state_at_sea`, and otherwise in the port.
void UIPortIcon::ShowShip(TaskState state_at_sea) {
  constexpr float SecondsForWayHome = 10;
  const TaskState state = MyInst->MyState();
  if (state == TaskState::None) return;
  const bool is_at_sea = state == state_at_sea;
  const bool was_at_sea = m_last_task_state == state_at_sea;  // at the last update of the icon
  if (is_at_sea && !was_at_sea) {
    if (m_ship) CreateMyShip(UIFalseBoat::Voyage::Out);
    m_return_of_ship =
        After(MyInst->RemainTime() - SecondsForWayHome, [this] { CreateMyShip(UIFalseBoat::Voyage::In); });
  } else if (!is_at_sea && was_at_sea) {
    CreateMyShip(UIFalseBoat::Voyage::In);
  } else if (!is_at_sea && !m_ship) {
    CreateMyShip(UIFalseBoat::Voyage::Moored);
  }
}

void UIPortIcon::CreateMyShip(UIFalseBoat::Voyage voyage) {
  if (m_ship) m_ship->Object().Destroy();
  m_ship = TaskBoard().CreateFalseBoat();
  if (m_ship) m_ship->Create(*MyData, voyage);
}

// Shows the boat that carries the port's gold while it is under way. The boat removes itself when it has arrived.
void UIPortIcon::ShowTransport() {
  if (MyInst->State == TaskState::Running) {
    if (!m_boat_transport) m_boat_transport = TaskBoard().CreateBoatTransport(*MyInst);
  } else if (m_boat_transport && MyInst->State != TaskState::Achieved) {
    m_boat_transport->Object().Destroy();
    m_boat_transport = nullptr;
  }
}

// --- explorations ---

// Shows how many of the island's levels the player has won, in percent, or that all of them are won.
void UIPortIcon::ShowExploration() {
  const bool are_all_won = MyInst->State == TaskState::Achieved;
  MyTaskItem()->ShowEffectPoint(are_all_won);  // a glow at the island
  // The picture shows a mask with a face. Once all levels are won, the mask has a crack.
  ShowPicture(UISpriteIcon, are_all_won ? "GodDestroy" : "God");
  SetText(UILabelTime, are_all_won ? Texts::Get("Achieved") : "");  // this label also shows the progress
  if (are_all_won) SetShown(UISpriteTimeBG, true);                  // UITaskIconBase::UpdateStatus has hidden it
  if (MyInst->State != TaskState::Running) return;

  const std::size_t levels = DataBank().GetChildTaskByEventType(MyData->ID, TaskEventType::Explorer).size();
  const int won = MyInst->GetPortEventFinishCount();
  if (levels > 0) SeaMap::ShowPercent(UILabelTime, CeilToInt(won * 100.0 / static_cast<double>(levels)));
}

ThroneStatus::ThroneStatus(const TaskInst& island) : Record(ThroneInfo::GetInst(island.CurEnermyTribeID)) {
  IsTaken = Record && Record->TribeInstID > 0;
  if (!IsTaken) return;
  IsMine = Record->IsMine();
  IsHeldByRival = !IsMine;
  RoundsToGather = IsMine ? Record->GetCurGatherRound() : 0;
  Name = EscapeMarkup(Record->TribeName());
}

ProductStacks ThroneStatus::RewardsFor(int rounds) const {
  if (!Record || rounds <= 0) return {};
  return Record->GetRewardsByRounds(rounds).value_or(ProductStacks());
}

void UIPortIconExplorer::Created() {
  UIPortIcon::Created();
  Listen(BuildingMessages::OnGatherThroneRewardsData, [this](int throne_id, bool ok) {
    // For an explorer's island, CurEnermyTribeID is the id of the throne.
    if (ok && MyInst && throne_id == MyInst->CurEnermyTribeID) UpdateStatus();
  });
}

// Shows who holds the island's throne.
void UIPortIconExplorer::UpdateStatus() {
  if (!MyInst) return UIPortIcon::UpdateStatus();
  const ThroneStatus throne(*MyInst);
  SetText(UILabelTitle, throne.Name.empty() ? MyData->Name : throne.Name);
  UIPortIcon::UpdateStatus();  // after SetText, because it fits the title's background to the text
  const bool has_reward = MyInst->State == TaskState::Achieved || throne.RoundsToGather > 0;
  ShowBadge(has_reward || throne.IsHeldByRival);
  ShowRivalColors(throne.IsHeldByRival);
  SetShown(UISpriteThroneBG, throne.IsTaken);
  SetShown(UISpriteThroneIcon, throne.IsTaken);
  if (throne.Record) SetSprite(UISpriteThroneIcon, SeaMap::PlayerIcon(throne.Record->MasterSex()));
}

// The title and the background of the throne's icon are red if a rival holds the throne.
void UIPortIconExplorer::ShowRivalColors(bool is_held_by_rival) {
  constexpr Color Red{1, 0.1f, 0.1f};
  constexpr float OutlineWidth = 2;
  SetSprite(UISpriteTitleBG, is_held_by_rival ? "TitleBGEnemy" : "TitleBGItem");
  SetSprite(UISpriteThroneBG, is_held_by_rival ? "IconBGSmallRed" : "IconBGSmallGreen");
  SetColor(UILabelTitle, is_held_by_rival ? Red : Palette::White);
  const Color outline = is_held_by_rival ? Palette::White : Palette::Ink;  // red letters on red need a white outline
  if (UILabelTitle) UILabelTitle->SetOutline(OutlineWidth, outline);
}
