#include "ui/seamap/map/UITaskBoard.h"

#include "app/network/CommonNetwork.h"
#include "app/scenes/UIFogBoard.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Log.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskDrag.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/seamap/routes/UIBoat.h"
#include "ui/seamap/routes/UIBoatTransport.h"
#include "ui/seamap/routes/UIFalseBoat.h"
#include "ui/seamap/routes/UIIslandItem.h"
#include "ui/seamap/routes/UIRootBoxItem.h"

COMPONENT(UITaskBoard)

namespace {

std::string RoutePointName(int task_id, int position) { return FormatText("PrefabUIBoat{0}_{1}", task_id, position); }
std::string IslandName(int task_id, int position) { return FormatText("PrefabUIIsland{0}_{1}", task_id, position); }

// Returns the position that this template gives its object, or nothing if there is no such template.
std::optional<Vec2> PlaceOfTemplate(ResourceType folder, const std::string& name) {
  const SceneObject* original = CommonNetwork::LoadResource(folder, name);
  return original ? std::optional(SeaMap::PlaceOf(*original)) : std::nullopt;
}

// Creates an object on the map from a template, and returns its component of the type Kind. If there is no such
// template, logs a warning and returns null.
template <class Kind>
Kind* CreateOnMap(ResourceType folder, const std::string& name, SceneObject& root) {
  SceneObject* created = CreateFrom(CommonNetwork::LoadResource(folder, name), &root);
  if (!created) Log::Write(LogLevel::Warning, name + " NOT Found!!!");
  return created ? created->Get<Kind>() : nullptr;
}

// Returns the item with the key, or null if there is none or if it is being destroyed.
template <class Kind>
Kind* FindOnMap(const std::map<int, Ref<Kind>>& items, int key) {
  const auto found = items.find(key);
  return found != items.end() && found->second && !found->second->IsDying() ? found->second.Get() : nullptr;
}

// Returns false for a battle that is hidden until the player explores its island. Its FinishStars is -1.
bool IsOnMap(const TaskInst& task) {
  const TaskType type = task.MyData()->MyType();
  return task.FinishStars >= 0 || type == TaskType::Island || type == TaskType::Tower || type == TaskType::EndLess;
}

// Whether the player can still explore the route to the island with a boat.
bool NeedsBoat(const TaskInst& island) {
  const TaskData& row = *island.MyData();
  return island.FinishStars <= 0 && island.CurRootSpot < row.RootStep &&
         TaskInfo::IsOpen(island.TribeInstID, row.ParentID);
}

// Requests the latest records of all tasks below parent_id. Skips first_id, in case the tasks form a circle.
void RefreshTasksBelow(int parent_id, int first_id) {
  for (const TaskData* row : DataBank().GetTasksByParent(parent_id)) {
    const TaskInst* task = SeaMap::MyTask(row->ID);
    if (!task || row->ID == first_id) continue;
    TaskMessages::SubmitGetTaskInstByID(task->ID);
    RefreshTasksBelow(row->ID, first_id);
  }
}

}  // namespace

// Covers the map with fog, and updates the map when the player's tasks, islands or boxes change.
void UITaskBoard::Created() {
  Instance = this;
  const auto size_of_map = UITaskDrag::PicSizeHalf * 2;
  m_fog_board->CreateOverMap(size_of_map);
  Listen(UITaskDrag::OnTaskBoardOnDrag, &UITaskBoard::ClearAllInfo);
  Listen(UITaskDrag::OnTaskBoardOnClick, &UITaskBoard::ClearAllInfo);
  Listen(TaskInfo::OnTaskInstRemove, [this](int, int task_id) { RemoveTaskItem(task_id); });
  Listen(TaskInst::OnTaskEventAchieved, &UITaskBoard::OnExplorationOver);
  Listen(TaskInst::OnTaskEventFinish, &UITaskBoard::OnExplorationOver);
  Listen(RecordEvents::OnGetTaskInstData, &UITaskBoard::OnGetTaskInstData);
  Listen(TaskMessages::OnGetIslandInstData, &UITaskBoard::CreateIslandItem);
  Listen(RecordEvents::OnGetBoxInstData, &UITaskBoard::CreateBoxItem);
  Listen(TribeInst::OnTribeInstUpgrade, [this](const TribeInst& tribe) {
    // The tribe's new grade may have opened a port. The fog around open ports is cleared.
    if (m_is_opened && &tribe == &SeaMap::MyTribe()) UpdateFogByAllTaskItems();
  });
  // Hides the side menu while fog covers the visible part of the map.
  Listen(UIFogBoard::OnFogFilled, [this](UIFogBoard& fog, bool filled) {
    if (&fog == m_fog_board.Get()) SetShown(SideMenu, !filled);
  });
}

// Clears the map and fills it again. Levels of chapters are left out: they appear in the panel of their chapter.
void UITaskBoard::InitialTaskList() {
  LogLine("Start InitialTaskList");
  TaskRoot->DestroyChildren();
  m_boat_list.clear();
  m_routes.clear();
  m_is_built = true;
  for (TaskInst* task : SeaMap::MyTribe().TaskInstList()) {
    const TaskData& row = *task->MyData();
    if (!row.PrefabName.empty() && !row.IsChapterChild() && IsOnMap(*task)) CreateTaskItem(*task);
  }
  for (IslandInst* island : SeaMap::MyTribe().IslandInstList()) CreateIslandItem(*island);
  UpdateFogByAllTaskItems();
  LogLine("Finish InitialTaskList");
}

// --- tasks ---

UITaskItem* UITaskBoard::FindTaskItem(int task_id) const { return FindOnMap(m_task_items, task_id); }

// Returns the icon of the task of this type whose CurEnermyTribeID is target_id, or null if there is none.
UITaskItem* UITaskBoard::FindTaskItemByEnermyID(TaskType task_type, int target_id) const {
  for (const auto& [id, item] : m_task_items) {
    if (!item || item->IsDying() || item->MyData->MyType() != task_type) continue;
    if (item->MyInst->CurEnermyTribeID == target_id) return item.Get();
  }
  return nullptr;
}

void UITaskBoard::RefreshInstDataByParent(int parent_id) { RefreshTasksBelow(parent_id, parent_id); }

// Returns the icon of the next level to win on an explorer's island, or null if there is none.
UITaskItem* UITaskBoard::GetNextChildTask(const TaskInst& task) const {
  for (const TaskInst* child : task.GetChilds(task.ProtoID, TaskEventType::Explorer)) {
    const bool is_next = child->FinishStars <= 0 && TaskInfo::ValidTaskByParent(child->TribeInstID, child->ProtoID);
    if (is_next) return FindTaskItem(child->ProtoID);
  }
  return nullptr;
}

// Called when the server has sent the record of a task. Updates the map.
void UITaskBoard::OnGetTaskInstData(TaskInst& task) {
  if (!m_is_built || !task.IsMine() || !task.MyData()) return;
  if (task.MyData()->IsChapterChild()) return;  // appears in the panel of its chapter, not on the map
  if (IsOnMap(task)) {
    CreateTaskItem(task);
  } else {
    RemoveTaskItem(task.ProtoID);
  }
  if (const UITaskItem* item = FindTaskItem(task.ProtoID)) {
    ClearFogByItem(*item);
    const bool has_pointer = m_map_pointer && m_map_pointer->Parent() == &item->Object();
    const bool is_won = task.FinishStars > 0;
    if (has_pointer && is_won) PointAtNextLevel(task);
  }
  UpdateMapBoard();
}

// Moves the map's pointer from a level that has been won to the next level of the island. After the last level, removes
// the pointer.
void UITaskBoard::PointAtNextLevel(const TaskInst& won) {
  const TaskInst* island = won.FindParentInst(TaskType::Island);
  if (!island) return;
  if (UITaskItem* next = GetNextChildTask(*island)) {
    CreatePointEffect(*next);
  } else {
    m_map_pointer->Destroy();
  }
}

// When the exploration of an explorer's island is over, removes the icons of its levels from the map.
void UITaskBoard::OnExplorationOver(TaskInst& task) {
  const TaskData& row = *task.MyData();
  if (!task.IsMine() || row.Type != TaskType::Island || row.EventTypeValue != TaskEventType::Explorer) return;
  for (const TaskInst* child : task.GetChilds(row.ID, TaskEventType::Explorer)) RemoveTaskItem(child->ProtoID);
}

void UITaskBoard::RemoveTaskItem(int task_id) {
  if (UITaskItem* item = FindTaskItem(task_id)) item->Object().Destroy();
}

// Creates the task's icon, or updates it, together with the route, boxes and boat that belong to the task.
void UITaskBoard::CreateTaskItem(TaskInst& task) {
  const TaskData& row = *task.MyData();
  if (row.PrefabName.empty()) return;
  UITaskItem* item = FindTaskItem(row.ID);
  if (!item) {
    item = CreateOnMap<UITaskItem>(ResourceType::Task, row.PrefabName, *TaskRoot);
    m_task_items[row.ID] = item;
  }
  if (!item) return;  // there is no template with the name row.PrefabName
  const bool is_island = row.Type == TaskType::Island;
  if (is_island) CreateRoute(row);
  item->Create(row, &task, /*first_open=*/true);  // true: the icon appears at once, without fading in
  const bool is_transport = row.Type == TaskType::Port && row.EventTypeValue == TaskEventType::Transport;
  const bool can_have_boxes = is_island || (is_transport && item->IsEnable());
  if (can_have_boxes) UpdateBoxes(task);
  if (is_island && NeedsBoat(task)) CreateBoat(task);
}

// Creates the kind of icon that suits the task.
UITaskIconBase* UITaskBoard::CreateTaskIcon(UITaskItem& item) const {
  const TaskData& row = *item.MyData;
  if (row.Type == TaskType::Island) return PrefabExplorerPortIcon.Create(&item.Object());
  if (row.Type == TaskType::Port) return PrefabPortIcon.Create(&item.Object());
  // For some time, a boss and his tribe may take the place of the task's usual enemy. An icon that is created during
  // this time is a boss's icon.
  const bool has_visitor = item.MyInst && item.MyInst->HasVisitor();
  return (has_visitor ? PrefabBossTaskIcon : item.PrefabIcon).Create(&item.Object());
}

std::optional<Vec2> UITaskBoard::PlaceOfTask(int task_id) {
  const TaskData* row = SeaMap::TaskRow(task_id);
  return row ? PlaceOfTemplate(ResourceType::Task, row->PrefabName) : std::nullopt;
}

// --- routes ---

std::optional<Vec2> UITaskBoard::PlaceOfRoot(int task_id, int position) {
  return PlaceOfTemplate(ResourceType::Root, RoutePointName(task_id, position));
}

// Creates the points of the route to an island. Does nothing if the route exists already.
void UITaskBoard::CreateRoute(const TaskData& row) {
  const auto [route, is_new] = m_routes.try_emplace(row.ID);
  if (!is_new) return;
  for (int position = 0; position <= row.RootStep; ++position) {
    UIBoatRootItem* point =
        CreateOnMap<UIBoatRootItem>(ResourceType::Root, RoutePointName(row.ID, position), *TaskRoot);
    if (!point) continue;
    point->Position = position;
    route->second.push_back(point);
  }
}

// Returns point number `position` on the task's route, or null if the route has no such point. If `position` is
// negative, returns point 0.
UIBoatRootItem* UITaskBoard::FindBoatRootByPosition(int task_id, int position) const {
  const auto route = m_routes.find(task_id);
  if (route == m_routes.end()) return nullptr;
  for (const Ref<UIBoatRootItem>& point : route->second) {
    if (point->Position == std::max(position, 0)) return point.Get();
  }
  return nullptr;
}

// Updates the treasure and pirates on the task's route, which are stored as boxes (BoxInst). Removes the icons of boxes
// that no longer exist, and creates icons for new boxes.
void UITaskBoard::UpdateBoxes(TaskInst& task) {
  for (const auto& [box_id, item] : m_box_items) {
    if (!item || item->MyTaskInst() != &task) continue;
    const bool has_record = task.FindBoxInst(box_id) == item->MyInst;
    if (has_record) {
      item->UpdateStatus();
    } else {
      item->Object().Destroy();
    }
  }
  std::erase_if(m_box_items, [](const auto& entry) { return !entry.second || entry.second->IsDying(); });
  for (BoxInst* box : task.BoxInstList()) CreateBoxItem(*box);  // does nothing if the box has an icon
}

// Puts the icon of a treasure or of pirates on the map. Boxes of other types only appear in panels.
void UITaskBoard::CreateBoxItem(BoxInst& box) {
  TaskInst* task = box.MyTaskInst();
  const bool is_at_sea = box.Position > 0 && (box.Type == BoxType::Treature || box.Type == BoxType::Pirate);
  if (!m_is_built || !is_at_sea || !task || !task->IsMine() || FindOnMap(m_box_items, box.ID)) return;
  UIRootBoxItem* item = PrefabRootBox.Create(TaskRoot.Get());
  if (!item) return;
  m_box_items[box.ID] = item;
  item->Create(*task, box);
}

// Returns the treasure and pirates at one point of the task's route.
std::vector<UIRootBoxItem*> UITaskBoard::GetBoxItems(int task_inst_id, int position) const {
  std::vector<UIRootBoxItem*> found;
  for (const auto& [id, item] : m_box_items) {
    const bool is_at_position = item && !item->IsDying() && item->MyInst->Position == position;
    if (is_at_position && item->MyTaskInst()->ID == task_inst_id) found.push_back(item.Get());
  }
  return found;
}

// --- boats ---

UIBoat* UITaskBoard::FindBoat(int task_id) const {
  for (const Ref<UIBoat>& boat : m_boat_list) {
    if (boat->MyTaskInst()->ProtoID == task_id) return boat.Get();
  }
  return nullptr;
}

// Returns the task's boat, and creates it if there is none. Clears the fog around it.
UIBoat* UITaskBoard::CreateBoat(TaskInst& task) {
  UIBoat* boat = FindBoat(task.ProtoID);
  if (!boat) {
    boat = PrefabBoat.Create(TaskRoot.Get());
    if (!boat) return nullptr;
    m_boat_list.push_back(boat);
  }
  boat->Create(task);  // also updates a boat that exists already
  ImmediatelyClearFog(SeaMap::PlaceOf(boat->Object()));
  return boat;
}

void UITaskBoard::RemoveBoat(UIBoat& boat) {
  std::erase(m_boat_list, Ref<UIBoat>(boat));
  boat.Object().Destroy();
}

UIBoatTransport* UITaskBoard::CreateBoatTransport(TaskInst& port) {
  // Creates the route to the boat's destination, if this route does not exist yet.
  if (const TaskData* island = SeaMap::FirstChildRow(port.ProtoID)) CreateRoute(*island);
  UIBoatTransport* boat = PrefabBoatTransport.Create(TaskRoot.Get());
  if (boat) boat->Create(port);
  return boat;
}

UIFalseBoat* UITaskBoard::CreateFalseBoat() const { return PrefabFalseBoat.Create(TaskRoot.Get()); }

// --- islands ---

std::optional<Vec2> UITaskBoard::PlaceOfIsland(int task_id, int position) {
  return PlaceOfTemplate(ResourceType::Root, IslandName(task_id, position));
}

UIIslandItem* UITaskBoard::FindIslandItem(int island_inst_id) const {
  return FindOnMap(m_island_items, island_inst_id);
}

// Creates the icon of an island that a boat has discovered, in place of its old icon.
void UITaskBoard::CreateIslandItem(IslandInst& island) {
  if (!m_is_built) return;
  if (UIIslandItem* old = FindIslandItem(island.ID)) old->Object().Destroy();
  m_island_items.erase(island.ID);
  auto* item = CreateOnMap<UIIslandItem>(ResourceType::Root, IslandName(island.ProtoID, island.Position), *TaskRoot);
  if (!item) return;
  m_island_items[island.ID] = item;
  item->Create(island);
  ImmediatelyClearFog(SeaMap::PlaceOf(item->Object()));
}
