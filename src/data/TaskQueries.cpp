#include <algorithm>
#include <unordered_set>

#include "data/Indexes.h"

namespace {

LocalData::Rows<TaskData> Where(const LocalData::Rows<TaskData>* tasks, int TaskData::*field, int value) {
  LocalData::Rows<TaskData> chosen;
  if (!tasks) return chosen;
  std::ranges::copy_if(*tasks, std::back_inserter(chosen), [&](const TaskData* task) { return task->*field == value; });
  return chosen;
}

// The value of TaskData::Chapter for tasks of the type ChildTribe that belong to no chapter.
constexpr int NoChapter = 1;

// Whether MainTaskList contains the task. The list contains the tasks of places on the sea map, except the endless
// tower (TaskType::EndLess) and the battles on islands that the player explores (TaskType::Battle).
bool IsOnSeaMap(const TaskData& task) {
  switch (task.MyType()) {
    case TaskType::Port:
    case TaskType::Island:
    case TaskType::PKRank:
    case TaskType::EliteHost:
    case TaskType::Act:
    case TaskType::StarHost:
    case TaskType::ChildHost:
    case TaskType::Tower:
      return true;
    case TaskType::ChildTribe:
      return task.Chapter == NoChapter;  // the levels of a chapter are not on the sea map, but on the chapter's board
    default:
      return false;
  }
}

// Whether the task can be in TasksByItem, which lists for each product the battles that drop it.
bool IsBattleForItems(const TaskData& task) {
  return task.Type == TaskType::Battle || (task.Type == TaskType::ChildTribe && task.Chapter != NoChapter);
}

// Returns for each product the ids of the battles that can drop it more than once.
KeyedTable<std::vector<int>> FindBattlesForItems(const LocalData::Map<TaskData>& tasks) {
  KeyedTable<std::vector<int>> battles;
  for (const auto& [id, task] : tasks) {
    if (!IsBattleForItems(task)) continue;
    for (const ProductStack& drop : task.ProductResources()) {
      if (!drop.FirstDrop) battles.FindOrAdd(drop.ProtoID).push_back(task.ID);
    }
  }
  return battles;
}

}  // namespace

// Returns the nearest task of this type, from parent_id upwards. If there is none, returns the topmost task, which has
// another type.
const TaskData* LocalData::FindTaskParentByType(int parent_id, TaskType task_type) const {
  const TaskData* last = nullptr;
  int id = parent_id;
  // The number of steps is limited, in case a wrong table makes a task its own parent.
  for (std::size_t steps = 0; id > 0 && steps < TaskDB.size(); ++steps) {
    const TaskData* task = TaskDB.Find(id);
    if (!task) break;
    last = task;
    if (task->Type == task_type) break;
    id = task->ParentID;
  }
  return last;
}

// Returns the parent's children with this event, their children with this event, and so on.
LocalData::Rows<TaskData> LocalData::GetChildTaskByEventType(int parent_id, TaskEventType event_type) {
  Rows<TaskData> found;
  std::unordered_set<const TaskData*> visited;  // in case a wrong table makes a task its own parent
  const Rows<TaskData>& first_children = GetTasksByParent(parent_id);
  Rows<TaskData> to_visit(first_children.rbegin(), first_children.rend());  // the next one is at the end
  while (!to_visit.empty()) {
    const TaskData* task = to_visit.back();
    to_visit.pop_back();
    if (task->EventTypeValue != event_type) continue;
    const bool is_first_visit = visited.insert(task).second;
    if (!is_first_visit) continue;
    found.push_back(task);
    const Rows<TaskData>& children = GetTasksByParent(task->ID);
    to_visit.insert(to_visit.end(), children.rbegin(), children.rend());
  }
  return found;
}

const LocalData::Rows<TaskData>& LocalData::GetTasksByParent(int parentid) {
  return IndexBy(m_indexes->TasksByParent, TaskDB, &TaskData::ParentID).FindOrAdd(parentid);
}

LocalData::Rows<TaskData> LocalData::GetTasksByParent(int parentid, TaskType task_type) {
  return Where(&GetTasksByParent(parentid), &TaskData::Type, task_type);
}

// Returns all tasks of a type, or with only_top only those without a parent. The first call builds the index.
const LocalData::Rows<TaskData>& LocalData::GetTasksByType(TaskType ttype, bool only_top) {
  auto& index = only_top ? m_indexes->TopTasksByType : m_indexes->TasksByType;
  if (!index) {
    index.emplace();
    for (const auto& [id, task] : TaskDB) {
      if (!only_top || task.ParentID <= 0) index->FindOrAdd(task.Type).push_back(&task);
    }
  }
  return index->FindOrAdd(ttype);
}

const KeyedTable<LocalData::Rows<TaskData>>& LocalData::TasksByChapter() {
  return IndexBy(m_indexes->TasksByChapter, TaskDB, &TaskData::Chapter);
}

LocalData::Rows<TaskData> LocalData::GetTasksByChapterAndLevel(int chapter, int level) {
  return Where(TasksByChapter().Find(chapter), &TaskData::Levels, level);
}

LocalData::Rows<TaskData> LocalData::GetTasksByBindID(int bind_id, TaskEventType event_type) const {
  Rows<TaskData> tasks;
  for (const auto& [id, task] : TaskDB) {
    if (task.BindID == bind_id && task.EventTypeValue == event_type) tasks.push_back(&task);
  }
  return tasks;
}

// Returns the tasks for which IsOnSeaMap is true, sorted by ID.
const LocalData::Rows<TaskData>& LocalData::MainTaskList() {
  auto& tasks = m_indexes->MainTasks;
  if (tasks) return *tasks;
  tasks.emplace();
  for (const auto& [id, task] : TaskDB) {
    if (IsOnSeaMap(task)) tasks->push_back(&task);
  }
  std::ranges::stable_sort(*tasks, CompareTaskDataByID);
  m_indexes->TasksByItem = FindBattlesForItems(TaskDB);  // built here, because the function TasksByItem only returns it
  return *tasks;
}

const KeyedTable<std::vector<int>>* LocalData::TasksByItem() const {
  return m_indexes->TasksByItem ? &*m_indexes->TasksByItem : nullptr;
}

bool LocalData::CompareTaskDataByID(const TaskData* task0, const TaskData* task1) { return task0->ID < task1->ID; }

// Finds a mission by its ID. Returns null for missions that are marked as Deleted. The first call builds the index.
MissionData* LocalData::GetMissionDataByID(int proto_id) {
  auto& index = m_indexes->MissionsByID;
  if (!index) {
    index.emplace();
    for (MissionData& mission : MissionList) {
      if (!mission.Deleted) index->Add(mission.ID, &mission);
    }
  }
  MissionData** found = index->Find(proto_id);
  return found ? *found : nullptr;
}

// Returns all missions of a type, except those that are marked as Deleted. The first call builds the index.
const std::vector<MissionData*>* LocalData::GetMissionsByType(MissionType ttype) {
  auto& index = m_indexes->MissionsByType;
  if (!index) {
    index.emplace();
    for (MissionData& mission : MissionList) {
      if (!mission.Deleted) index->FindOrAdd(mission.Type).push_back(&mission);
    }
  }
  return index->Find(ttype);
}

std::vector<MissionData*> LocalData::GetMissionsByParent(MissionType ttype, int parent_id) {
  std::vector<MissionData*> children;
  if (const auto* missions = GetMissionsByType(ttype)) {
    std::ranges::copy_if(*missions, std::back_inserter(children),
                         [&](const MissionData* mission) { return mission->ParentID == parent_id; });
  }
  return children;
}
