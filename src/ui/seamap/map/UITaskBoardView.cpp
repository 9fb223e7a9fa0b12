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

// The view of the sea map: the place at which it opens, the fog, the camera, and the arrows and fireworks that mark
// tasks.

namespace {

constexpr float FogSquare = UIFogBoard::FogSize;

// Whether the map celebrates this task with fireworks, because the player has won it in his last battle.
bool DeservesFireworks(TaskInst& task) {
  const BattleInfo& last_battle = BattleInfo::Instance();
  if (!last_battle.CurCombatInst || !last_battle.CurCombatInst->AttackWin) return false;
  const TaskData& row = *task.MyData();
  const HomeScreen::MapPlace this_task{MapType::Task, row.ID};
  const bool was_fought_here = HomeScreen::PlaceAfterBattle(last_battle, SeaMap::MyTribe()) == this_task;
  if (!was_fought_here) return false;
  const ActivityInst* activity = last_battle.CurPlayerInst ? last_battle.CurPlayerInst->MyActivityInst() : nullptr;
  const bool was_hunt = row.Type == TaskType::Act && activity && activity->Type == ActivityType::BossTask;
  // Hunts and the fight against the world boss both belong to tasks of the type Act. But only a victory over the world
  // boss is celebrated with fireworks.
  if (was_hunt) return false;
  // The arena, the elite levels, the world boss and the trial of stars
  const bool is_special_battle = row.Type == TaskType::PKRank || row.Type == TaskType::EliteHost ||
                                 row.Type == TaskType::Act || row.Type == TaskType::StarHost;
  if (is_special_battle) return true;
  // An explorers' island gets fireworks when the player has won all of its levels.
  const bool is_exploration = row.EventTypeValue == TaskEventType::Explorer;
  return is_exploration && task.CheckPortEventState() == TaskState::Achieved;
}

// Returns the level of a chapter that the player should win next, or null. Levels of a higher difficulty come first.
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

// Opens the map, and fills it if necessary. It opens at the island or task that was requested with
// Common::SetCurMapType, or else at the next level to win.
void UITaskBoard::ShowTaskList() {
  m_is_opened = true;
  if (m_is_built) {
    UpdateFogByAllTaskItems();
  } else {
    InitialTaskList();
  }
  Common& common = *Common::Instance;
  if (common.CurMapType == MapType::Island) {
    MoveCameraToIsland(CameraMove::Jump, common.CurMapTargetID);
  } else if (const TaskData* row = SeaMap::TaskRow(TaskToFocus())) {
    FocusOn(*row);
  }
  // Forgets the place at which the map was asked to open. Otherwise, the map would open there the next time, too.
  common.SetCurMapType(MapType::None, 0, /*auto_open=*/false);
  OnTaskBoardChangeMode(*this, /*boat_mode=*/false);  // shows the button that leads back to the village
  OnTaskBoardOpened(*this);
}

void UITaskBoard::CloseUI() {
  if (!std::exchange(m_is_opened, false)) return;
  MapGuide::ClosePointer();
  ClearAllInfo();
  DragMapControler->StopMove();
  if (HomeManager::Instance) HomeManager::Instance->SetCamera(/*show_map=*/false);
  OnTaskBoardClosed(*this);
}

// The id of the task at which the map opens: the requested one, or else the next level to win.
int UITaskBoard::TaskToFocus() const {
  const Common& common = *Common::Instance;
  if (common.CurMapType != MapType::None && common.CurMapTargetID != 0) return common.CurMapTargetID;
  const TaskData* next = NextLevel();
  if (!next) return 0;
  const TaskData* parent = SeaMap::TaskRow(next->ParentID);
  const bool is_first_of_chapter = parent && parent->Chapter != next->Chapter;
  // With the chapter's id, the map only moves to the chapter, and does not open the chapter's panel.
  return is_first_of_chapter ? next->Chapter : next->ID;
}

// Moves the view to the task, or to the boat that is on its way to the task.
void UITaskBoard::FocusOn(const TaskData& row) {
  if (const UIBoat* boat = FindBoat(row.ID)) return TryMoveCameraTo(SeaMap::PlaceOf(boat->Object()), CameraMove::Jump);
  const int id_on_map = row.IsChapterChild() ? row.Chapter : row.ID;  // the map shows chapters, but not their levels
  UITaskItem* item = FindTaskItem(id_on_map);
  if (!item) return;
  const bool is_chapter = item->MyData->Type == TaskType::ChildHost;
  const bool is_for_explorers = row.Type == TaskType::Battle && row.EventTypeValue == TaskEventType::Explorer;
  if (is_chapter) CreatePointEffectArrow(*item);   // an arrow
  if (is_for_explorers) CreatePointEffect(*item);  // a ring and an arrow
  MoveCameraToTask(CameraMove::Jump, item);
  if (item->MyIcon) OpenPanelAfterFocus(row, *item->MyIcon);
}

// Opens a panel if the map has opened at a level (with ChildboardAutoOpen) or at a port that transports gold.
void UITaskBoard::OpenPanelAfterFocus(const TaskData& row, UITaskIconBase& icon) {
  if (row.IsChapterChild() && Common::Instance->ChildboardAutoOpen) {
    OnClickChildIcon(icon, row.ID);
  } else if (row.EventTypeValue == TaskEventType::Transport) {
    // Before the port's next event begins, OnClickIcon would only show a warning.
    const TaskInst* port = icon.MyInst;
    const bool has_no_event = port && SeaMap::AwaitsNextEvent(*port);
    if (!has_no_event) icon.OnClickIcon();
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

// Clears the fog around a task, or along the route to an island. Ports stay hidden until they are open.
void UITaskBoard::ClearFogByItem(const UITaskItem& item) {
  const TaskType type = item.MyData->MyType();
  if (type == TaskType::Island) return ClearFogByRoute(item.MyData->ID);
  if (!item.MyIcon || (type == TaskType::Port && !item.IsEnable())) return;
  const Vec2 place = SeaMap::PlaceOf(item.Object());
  type == TaskType::ChildHost ? ClearFogAroundLargeIsle(place) : ImmediatelyClearFog(place);
}

// Clears the fog around the player's home or a chapter, which are on larger isles than other tasks.
void UITaskBoard::ClearFogAroundLargeIsle(Vec2 place) {
  ImmediatelyClearFog(place);
  for (const Vec2 side : {Vec2{2, 0}, {-2, 0}, {0, 2}, {0, -2}}) ImmediatelyClearFog(place + side * FogSquare);
}

// Clears the fog along the route, up to the point that the boat has reached.
void UITaskBoard::ClearFogByRoute(int task_id) {
  const TaskInst* task = SeaMap::MyTask(task_id);
  const TaskInst* port = task ? SeaMap::MyTask(task->MyData()->ParentID) : nullptr;
  if (!port || SeaMap::MyTribe().Grade < port->MyData()->HomeGrade) return;  // the boat cannot sail yet
  for (const Ref<UIBoatRootItem>& point : m_routes[task_id]) {
    if (task->FinishStars > 0 || task->CurRootSpot >= point->Position) ImmediatelyClearFog(point->Place());
  }
}

// Sets the area in which the player can scroll, according to the fog that is left.
void UITaskBoard::UpdateMapBoard() {
  const Rect& opened = m_fog_board->OpenedArea();
  // One square of fog is visible around the open area, and two at the top, where buttons cover the map.
  const Rect visible{opened.x - FogSquare, opened.y - FogSquare, opened.width + 2 * FogSquare,
                     opened.height + 3 * FogSquare};
  // The player can scroll at least over the area that he sees when the map is zoomed out as far as possible.
  const Vec2 size = Screen::Units() * (1 / DragMapControler->MinScale());
  const Rect largest_view{-size.x / 2, -size.y / 2, size.x, size.y};  // around the center of the map
  DragMapControler->UpdateRectBorders(Union(visible, largest_view));
}

// Prepares the fog that covers the map before another scene or village appears.
UIFogBoard* UITaskBoard::PutUpCurtain() {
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

// Lets the view glide to the place, unless it is already gliding somewhere.
void UITaskBoard::MoveCameraTo(Vec2 place) {
  constexpr float Strength = 3;
  if (m_is_opened && !DragMapControler->IsPanning()) DragMapControler->Switch2Pos(place, Strength);
}

void UITaskBoard::TryMoveCameraTo(Vec2 place, CameraMove move) {
  if (!m_is_opened) return;
  DragMapControler->StopMove();
  move == CameraMove::Jump ? DragMapControler->MoveTo(place) : MoveCameraTo(place);
}

// Moves the view to the task. After some victories, also shows fireworks there when the map opens.
void UITaskBoard::MoveCameraToTask(CameraMove move, UITaskItem* target) {
  if (!target) return;
  const bool is_map_opening = move == CameraMove::Jump;  // only ShowTaskList lets the view jump
  if (is_map_opening && !m_has_shown_fireworks && target->MyInst && DeservesFireworks(*target->MyInst)) {
    m_has_shown_fireworks = true;
    CreateWinEffect(target->Object());
  }
  TryMoveCameraTo(SeaMap::PlaceOf(target->Object()), move);
}

// Moves the view to the island. If the player has just won the island in a battle, also shows fireworks there.
void UITaskBoard::MoveCameraToIsland(CameraMove move, int island_inst_id) {
  UIIslandItem* item = FindIslandItem(island_inst_id);
  if (!item) return;
  const bool is_map_opening = move == CameraMove::Jump;  // only ShowTaskList lets the view jump
  // After an attack on an island, the map opens there. TargetID is 0 if the player has won, and now holds the island.
  const bool has_just_won_island = is_map_opening && item->MyInst()->TargetID == 0;
  if (has_just_won_island) {
    CreateWinEffect(item->Object());
    item->ShowPopInfo();
  }
  TryMoveCameraTo(SeaMap::PlaceOf(item->Object()), move);
}

void UITaskBoard::PointAtIsland(int island_inst_id) {
  MoveCameraToIsland(CameraMove::Glide, island_inst_id);
  const UIIslandItem* item = FindIslandItem(island_inst_id);
  if (item && item->MySeaStuff) MapGuide::PointAt(*item->MySeaStuff->UIBtnClick);
}

// --- pointers and fireworks ---

void UITaskBoard::TryPointNextChildTask(const TaskInst& task) {
  UITaskItem* item = GetNextChildTask(task);
  if (!item) return;
  CreatePointEffect(*item);
  MoveCameraToTask(CameraMove::Glide, item);
}

// Marks the task with a pointer. If the pointer marks another task at the moment, it glides from there.
SceneObject* UITaskBoard::CreatePointEffect(UITaskItem& item) {
  constexpr float SpringStrength = 9;
  constexpr Vec3 CenterOfTask;
  Ref<SceneObject>& pointer = item.MyData->IsChapterChild() ? m_level_pointer : m_map_pointer;
  if (pointer && !pointer->IsDying()) {
    pointer->SetParent(&item.Object(), KeepPlace::InWorld);
    Spring::Begin(*pointer, CenterOfTask, SpringStrength);
  } else {
    pointer = PrefabEffectPoint.Create(&item.Object());
  }
  return pointer.Get();
}

// Puts an arrow above a chapter. There is one arrow for normal and one for hard chapters.
void UITaskBoard::CreatePointEffectArrow(UITaskItem& item) {
  const bool is_harder = item.MyData->Levels > 0;
  Ref<SceneObject>& arrow = is_harder ? m_hard_chapter_arrow : m_chapter_arrow;
  if (arrow) arrow->Destroy();
  arrow = (is_harder ? PrefabEffectArrowLevel : PrefabEffectArrow).Create(&item.Object());
  if (arrow) arrow->Position = {0, 88, 0};
}

void UITaskBoard::CreateWinEffect(const SceneObject& target) const {
  EffectManager::CreateEffect(PrefabEffectWin, TaskRoot.Get(), target.Position);
}
