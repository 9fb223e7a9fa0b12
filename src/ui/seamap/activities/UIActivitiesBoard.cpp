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

// Shows one kind of event. `task` is null if there is no such event now. Most kinds use the texts of the task. Bosses
// have texts of their own, because a boss can occupy one of many tasks.
void UIEventTypeItem::Create(TaskEventType event_type, TaskInst* task) {
  constexpr std::size_t MaxInfoLength = 20;
  m_task_inst = task;
  const TaskData* row = task && event_type != TaskEventType::Boss ? task->MyData() : nullptr;
  const std::string kind(event_type.Name());
  const std::string info = row ? row->Info : Texts::Get(task ? "Info" + kind : "InfoNoBoss");
  SetText(UILabelName, row ? row->Name : Texts::Get("Event" + kind));
  SetText(UILabelInfo, FromUtf16(ToUtf16(info).substr(0, MaxInfoLength)));
  if (row) ShowPicture(UISpriteIcon, row->Icon);
  SetShown(UIBtnGoto, task != nullptr);
}

void UIEventTypeItem::OnClickBtn() {
  if (m_task_inst && HomeManager::Instance) HomeManager::Instance->ShowMap(MapType::Task, m_task_inst->ProtoID);
}

// Lists the first task of each kind of event. The row for bosses is always there: its button leads to a boss who
// occupies a place on the map, or else to the hunt that is running, if any.
void UIActivitiesBoard::Start() {
  constexpr float SecondsPerRow = 0.1f;
  using Entry = std::pair<TaskEventType, RecordPtr<TaskInst>>;
  std::vector<Entry> entries;
  const auto add_if_new = [&entries](TaskEventType type, TaskInst* task) {
    if (std::ranges::none_of(entries, [type](const Entry& each) { return each.first == type; }))
      entries.emplace_back(type, task);
  };
  const bool is_hunt_on = std::ranges::any_of(ActivityInfo::GetActivitiesByType(ActivityType::BossTask),
                                              [](const ActivityInst* hunt) { return SeaMap::IsBossThere(*hunt); });
  TaskInst* hunt_task = nullptr;
  for (TaskInst* task : SeaMap::MyTribe().TaskInstList()) {
    const TaskData& row = *task->MyData();
    // The record names another enemy than the row if a boss with his tribe occupies the place.
    if (row.Type == TaskType::Battle && task->FinishStars <= 0 && task->TribeID != row.TribeID)
      add_if_new(TaskEventType::Boss, task);
    if (row.Type == TaskType::EliteHost || row.Type == TaskType::StarHost || row.Type == TaskType::Act)
      add_if_new(row.MyEventType(), task);
    if (is_hunt_on && row.EventTypeValue == TaskEventType::Group) hunt_task = task;  // its icon leads to the hunts
  }
  add_if_new(TaskEventType::Boss, hunt_task);
  m_left_btn_list.RebuildOneByOne(
      *this, SecondsPerRow, PrefabItem, ItemRoot, std::move(entries),
      [](UIEventTypeItem& row, const Entry& entry) { row.Create(entry.first, entry.second); });
}
