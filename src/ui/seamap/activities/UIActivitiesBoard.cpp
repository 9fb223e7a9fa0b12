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

void UIEventTypeItem::Create(TaskEventType event_type, TaskInst* task) {
  constexpr std::size_t LongestInfo = 20;
  m_task_inst = task;
  const TaskData* row = task && event_type != TaskEventType::Boss ? task->MyData() : nullptr;
  const std::string kind(event_type.Name());
  const std::string info = row ? row->Info : Texts::Get(task ? "Info" + kind : "InfoNoBoss");
  SetText(UILabelName, row ? row->Name : Texts::Get("Event" + kind));
  SetText(UILabelInfo, FromUtf16(ToUtf16(info).substr(0, LongestInfo)));
  if (row) ShowPicture(UISpriteIcon, row->Icon);
  SetShown(UIBtnGoto, task != nullptr);
}

void UIEventTypeItem::OnClickBtn() {
  if (m_task_inst && HomeManager::Instance) HomeManager::Instance->ShowMap(MapType::Task, m_task_inst->ProtoID);
}

void UIActivitiesBoard::Start() {
  constexpr float RowTime = 0.1f;
  using Entry = std::pair<TaskEventType, RecordPtr<TaskInst>>;
  std::vector<Entry> entries;
  const auto add = [&entries](TaskEventType type, TaskInst* task) {
    if (std::ranges::none_of(entries, [type](const Entry& each) { return each.first == type; }))
      entries.emplace_back(type, task);
  };
  const bool is_hunt_on = std::ranges::any_of(ActivityInfo::GetActivitiesByType(ActivityType::BossTask),
                                              [](const ActivityInst* hunt) { return SeaMap::IsBossThere(*hunt); });
  TaskInst* hunted = nullptr;
  for (TaskInst* task : SeaMap::MyTribe().TaskInstList()) {
    const TaskData& row = *task->MyData();
    if (row.Type == TaskType::Battle && task->FinishStars <= 0 && task->TribeID != row.TribeID)
      add(TaskEventType::Boss, task);
    if (row.Type == TaskType::EliteHost || row.Type == TaskType::StarHost || row.Type == TaskType::Act)
      add(row.MyEventType(), task);
    if (is_hunt_on && row.EventTypeValue == TaskEventType::Group) hunted = task;
  }
  add(TaskEventType::Boss, hunted);
  m_left_btn_list.RebuildOneByOne(
      *this, RowTime, PrefabItem, ItemRoot, std::move(entries),
      [](UIEventTypeItem& row, const Entry& entry) { row.Create(entry.first, entry.second); });
}
