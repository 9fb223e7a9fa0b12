#include "app/Common.h"
#include "app/scenes/UIFogBoard.h"
#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TaskRows.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/PlayerInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/draw/Screen.h"
#include "scene/effects/EffectManager.h"
#include "ui/home/HomeScreen.h"
#include "ui/seamap/map/MapGuide.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskDrag.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/seamap/routes/UIBoat.h"
#include "ui/seamap/routes/UIIslandItem.h"

// What is seen of the sea map: its fog, where it opens, and what it points at.

namespace {

constexpr float Square = UIFogBoard::FogSize;

// Whether the last battle was a victory at the task that deserves fireworks. The ticket keeps it until the next one.
bool IsJustWon(TaskInst& task) {
  const BattleInfo& ticket = BattleInfo::Instance();
  if (!ticket.CurCombatInst || !ticket.CurCombatInst->AttackWin) return false;
  const TaskData& row = *task.MyData();
  const HomeScreen::MapPlace here{MapType::Task, row.ID};
  if (HomeScreen::PlaceAfterBattle(ticket, SeaMap::MyTribe()) != here) return false;
  const ActivityInst* activity = ticket.CurPlayerInst ? ticket.CurPlayerInst->MyActivityInst() : nullptr;
  if (row.Type == TaskType::Act && activity && activity->Type == ActivityType::BossTask) return false;
  return (row.Type >= TaskType::PKRank && row.Type <= TaskType::StarHost) ||
         (row.EventTypeValue == TaskEventType::Explorer && task.CheckPortEventState() == TaskState::Achieved);
}

// The hardest of those that are open and not won. A new grade may have opened it.
const TaskData* NextLevel() {
  const TaskData* next = nullptr;
  for (const TaskInst* task : SeaMap::MyTribe().TaskInstList()) {
    const TaskData& row = *task->MyData();
    const bool is_open = task->FinishStars <= 0 && TaskInfo::ValidTaskByMasterGrade(task->TribeInstID, row.ID);
    if (row.IsChapterChild() && is_open && (!next || next->Levels < row.Levels)) next = &row;
  }
  return next;
}

}  // namespace

// --- opening and closing ---

void UITaskBoard::ShowTaskList() {
  m_is_opened = true;
  m_is_built ? UpdateFogByAllTaskItems() : InitialTaskList();
  Common& common = *Common::Instance;
  if (common.CurMapType == MapType::Island) {
    MoveCameraToIsland(true, common.CurMapTargetID, false);
  } else if (const TaskData* row = SeaMap::TaskRow(TaskToFocus())) {
    FocusOn(*row);
  }
  common.SetCurMapType(MapType::None, 0, false);
  OnTaskBoardChangeMode(*this, false);
  OnTaskBoardOpened(*this);
}

void UITaskBoard::CloseUI() {
  if (!std::exchange(m_is_opened, false)) return;
  MapGuide::ClosePointer();
  ClearAllInfo();
  DragMapControler->StopMove();
  if (HomeManager::Instance) HomeManager::Instance->SetCamera(false);
  OnTaskBoardClosed(*this);
}

// The task that was asked for, or else the next level; but only its chapter while that has not been entered.
int UITaskBoard::TaskToFocus() const {
  const Common& common = *Common::Instance;
  if (common.CurMapType != MapType::None && common.CurMapTargetID != 0) return common.CurMapTargetID;
  const TaskData* next = NextLevel();
  if (!next) return 0;
  const TaskData* parent = SeaMap::TaskRow(next->ParentID);
  return parent && parent->Chapter != next->Chapter ? next->Chapter : next->ID;
}

void UITaskBoard::FocusOn(const TaskData& row) {
  if (const UIBoat* boat = FindBoat(row.ID)) return TryMoveCameraTo(SeaMap::PlaceOf(boat->Object()), true);
  UITaskItem* item = FindTaskItem(row.IsChapterChild() ? row.Chapter : row.ID);
  if (!item) return;
  if (item->MyData->Type == TaskType::ChildHost) CreatePointEffectArrow(*item);
  if (row.Type == TaskType::Battle && row.EventTypeValue == TaskEventType::Explorer) CreatePointEffect(*item);
  MoveCameraToTask(true, item);
  if (!item->MyIcon) return;
  if (row.IsChapterChild() && Common::Instance->ChildboardAutoOpen) {
    OnClickChildIcon(*item->MyIcon, row.ID);
  } else if (row.EventTypeValue == TaskEventType::Transport) {
    const TaskInst* port = item->MyIcon->MyInst;
    const bool is_asking = port && SeaMap::AwaitsNextEvent(*port);  // for the next voyage, and would refuse a tap
    if (!is_asking) item->MyIcon->OnClickIcon();
  }
}

// --- fog ---

void UITaskBoard::ImmediatelyClearFog(Vec2 place) { m_fog_board->ClearFogByPosition(place); }

void UITaskBoard::ClearFogsByParent(int parent_id) {
  for (const TaskData* child : DataBank().GetTasksByParent(parent_id)) {
    if (const std::optional<Vec2> place = PlaceOfTask(child->ID)) ImmediatelyClearFog(*place);
  }
}

void UITaskBoard::UpdateFogByAllTaskItems() {
  ClearFogAroundLargeIsle(SeaMap::PlaceOf(*HomeMarker));
  for (const auto& [id, item] : m_task_items) {
    if (item) ClearFogByItem(*item);
  }
  UpdateMapBoard();
}

void UITaskBoard::ClearFogByItem(const UITaskItem& item) {
  const TaskType type = item.MyData->MyType();
  if (type == TaskType::Island) return ClearFogByRoute(item.MyData->ID);
  if (!item.MyIcon || (type == TaskType::Port && !item.IsEnable())) return;
  const Vec2 place = SeaMap::PlaceOf(item.Object());
  type == TaskType::ChildHost ? ClearFogAroundLargeIsle(place) : ImmediatelyClearFog(place);
}

// For the large isles: that of the home and those of the chapters.
void UITaskBoard::ClearFogAroundLargeIsle(Vec2 place) {
  ImmediatelyClearFog(place);
  for (const Vec2 side : {Vec2{2, 0}, {-2, 0}, {0, 2}, {0, -2}}) ImmediatelyClearFog(place + side * Square);
}

// As far as the boat has come. One that is under way lifts the fog by itself.
void UITaskBoard::ClearFogByRoute(int task_id) {
  const TaskInst* task = SeaMap::MyTask(task_id);
  const TaskInst* port = task ? SeaMap::MyTask(task->MyData()->ParentID) : nullptr;
  if (!port || SeaMap::MyTribe().Grade < port->MyData()->HomeGrade) return;
  for (const Ref<UIBoatRootItem>& point : m_routes[task_id]) {
    if (task->FinishStars > 0 || task->CurRootSpot >= point->Position) ImmediatelyClearFog(point->Place());
  }
}

void UITaskBoard::UpdateMapBoard() {
  const Vec2 least = Screen::Units() * (1 / DragMapControler->MinScale());
  const Rect& opened = m_fog_board->OpenedArea();
  // One square beyond it, and two at the top, where the display is.
  const Rect reach{opened.x - Square, opened.y - Square, opened.width + 2 * Square, opened.height + 3 * Square};
  DragMapControler->UpdateRectBorders(Union(reach, {-least.x / 2, -least.y / 2, least.x, least.y}));
}

UIFogBoard* UITaskBoard::LayFogBoard() {
  DragMapControler->StopBindCamera();
  DragMapControler->StopMove();
  m_fog_board->SetWindow(DragMapControler->View());
  return m_fog_board.Get();
}

void UITaskBoard::LiftFogBoard() {
  m_fog_board->ClearOpened();
  SetShown(SideMenu, true);
}

// --- camera ---

void UITaskBoard::MoveCameraTo(Vec2 place) {
  constexpr float Strength = 3;
  if (m_is_opened && !DragMapControler->IsPanning()) DragMapControler->Switch2Pos(place, Strength);
}

void UITaskBoard::TryMoveCameraTo(Vec2 place, bool move_immediate) {
  if (!m_is_opened) return;
  DragMapControler->StopMove();
  move_immediate ? DragMapControler->MoveTo(place) : MoveCameraTo(place);
}

void UITaskBoard::MoveCameraToTask(bool move_immediate, UITaskItem* target) {
  if (!target) return;
  if (move_immediate && !m_has_shown_fireworks && target->MyInst && IsJustWon(*target->MyInst)) {
    m_has_shown_fireworks = true;
    CreateWinEffect(target->Object());
  }
  TryMoveCameraTo(SeaMap::PlaceOf(target->Object()), move_immediate);
}

void UITaskBoard::MoveCameraToIsland(bool move_immediate, int island_inst_id, bool point) {
  UIIslandItem* item = FindIslandItem(island_inst_id);
  if (!item) return;
  if (move_immediate && item->MyInst()->TargetID == 0) {
    CreateWinEffect(item->Object());
    item->ShowPopInfo();
  }
  TryMoveCameraTo(SeaMap::PlaceOf(item->Object()), move_immediate);
  if (point && item->MySeaStuff) MapGuide::PointAt(*item->MySeaStuff->UIBtnClick);
}

// --- marks ---

void UITaskBoard::TryPointNextChildTask(const TaskInst& task) {
  UITaskItem* item = GetNextChildTask(task);
  if (!item) return;
  CreatePointEffect(*item);
  MoveCameraToTask(false, item);
}

SceneObject* UITaskBoard::CreatePointEffect(UITaskItem& item) {
  constexpr float Pull = 9;
  Ref<SceneObject>& mark = item.MyData->IsChapterChild() ? m_level_pointer : m_map_pointer;
  if (mark && !mark->IsDying()) {
    mark->SetParent(&item.Object(), KeepPlace::InWorld);
    Spring::Begin(*mark, {}, Pull);
  } else {
    mark = PrefabEffectPoint.Create(&item.Object());
  }
  return mark.Get();
}

void UITaskBoard::CreatePointEffectArrow(UITaskItem& item) {
  const bool is_harder = item.MyData->Levels > 0;
  Ref<SceneObject>& arrow = is_harder ? m_hard_chapter_arrow : m_chapter_arrow;
  if (arrow) arrow->Destroy();
  arrow = (is_harder ? PrefabEffectArrowLevel : PrefabEffectArrow).Create(&item.Object());
  if (arrow) arrow->Position = {0, 88, 0};
}

void UITaskBoard::CreateWinEffect(const SceneObject& target) const {
  EffectManager::CreateEffect(PrefabEffectWin, TaskRoot.Get(), target.Position, true);
}
