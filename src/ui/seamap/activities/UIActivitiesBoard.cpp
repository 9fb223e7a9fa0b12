#include "ui/seamap/activities/UIActivitiesBoard.h"

#include "app/widgets/Looks.h"
#include "data/rows/ActivityRows.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/seamap/map/SeaMap.h"
#include "world/HomeManager.h"

COMPONENT(UIEventTypeItem)
COMPONENT(UIActivitiesBoard)

namespace {

// A kind of event, and the task where the player finds it on the map. The task is null if there is no such event now.
using EventWithTask = std::pair<TaskEventType, RecordPtr<TaskInst>>;

void AddIfNew(std::vector<EventWithTask>& events, TaskEventType type, TaskInst* task) {
  const bool is_listed = std::ranges::any_of(events, [type](const EventWithTask& each) { return each.first == type; });
  if (!is_listed) events.emplace_back(type, task);
}

// Whether a boss has taken the place of the task's usual enemy, and the player has not won the task yet.
bool IsOccupiedByBoss(const TaskInst& task) {
  const TaskData& row = *task.MyData();
  return row.Type == TaskType::Battle && task.FinishStars <= 0 && task.TribeID != row.TribeID;
}

bool IsSpecialBattle(const TaskData& row) {
  return row.Type == TaskType::EliteHost || row.Type == TaskType::StarHost || row.Type == TaskType::Act;
}

// Returns the task whose icon on the map leads to the hunts, or null if no hunt is running.
TaskInst* TaskOfHunts() {
  const auto is_running = [](const ActivityInst* hunt) { return SeaMap::IsBossThere(*hunt); };
  if (std::ranges::none_of(ActivityInfo::GetActivitiesByType(ActivityType::BossTask), is_running)) return nullptr;
  TaskInst* found = nullptr;
  for (TaskInst* task : SeaMap::MyTribe().TaskInstList()) {
    if (task->MyData()->EventTypeValue == TaskEventType::Group) found = task;
  }
  return found;
}

}  // namespace

// Shows one kind of event. A button opens the map at `task`. If `task` is null, the button is hidden.
void UIEventTypeItem::Create(TaskEventType event_type, TaskInst* task) {
  m_task_inst = task;
  SetShown(UIBtnGoto, task != nullptr);
  const bool has_texts_of_task = task && event_type != TaskEventType::Boss;
  if (has_texts_of_task) {
    const TaskData& row = *task->MyData();
    ShowTexts(row.Name, row.Info);
    ShowPicture(UISpriteIcon, row.Icon);
  } else {
    const std::string kind(event_type.Name());
    ShowTexts(Texts::Get("Event" + kind), Texts::Get(task ? "Info" + kind : "InfoNoBoss"));
  }
}

void UIEventTypeItem::ShowTexts(const std::string& name, const std::string& info) {
  constexpr std::size_t MaxInfoLength = 20;
  SetText(UILabelName, name);
  SetText(UILabelInfo, FromUtf16(ToUtf16(info).substr(0, MaxInfoLength)));
}

void UIEventTypeItem::OnClickBtn() {
  if (m_task_inst && HomeManager::Instance) HomeManager::Instance->ShowMap(MapType::Task, m_task_inst->ProtoID);
}

// Lists each kind of event once. The button of an entry opens the map at the first task with this kind of event.
void UIActivitiesBoard::Start() {
  constexpr float SecondsPerRow = 0.1f;
  std::vector<EventWithTask> events;
  for (TaskInst* task : SeaMap::MyTribe().TaskInstList()) {
    const TaskData& row = *task->MyData();
    if (IsOccupiedByBoss(*task)) AddIfNew(events, TaskEventType::Boss, task);
    if (IsSpecialBattle(row)) AddIfNew(events, row.MyEventType(), task);
  }
  // There is always an entry for bosses. Without a boss on the map, it leads to the hunts, if there are any.
  AddIfNew(events, TaskEventType::Boss, TaskOfHunts());
  m_left_btn_list.RebuildOneByOne(
      *this, SecondsPerRow, PrefabItem, ItemRoot, std::move(events),
      [](UIEventTypeItem& entry, const EventWithTask& event) { entry.Create(event.first, event.second); });
}
