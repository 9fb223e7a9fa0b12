#include "missions/BattleLessons.h"

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "missions/MissionBattleBase.h"
#include "model/account/AccountInfo.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"

COMPONENT(BattleLessons)

namespace {

// Elite levels have no records of their own, and their road starts again each day. So one victory on the road is
// enough.
bool HasWon(const TribeInst& tribe, int task_id) {
  if (const TaskInst* road = tribe.FindTaskInstByEnermyID(TaskType::EliteHost, task_id)) {
    return road->TotalFinishCount > 0;
  }
  const TaskInst* task = tribe.FindTaskInstByProtoID(task_id);
  return task && task->FinishStars > 0;
}

// A lesson about an elite road is given on each level of that road.
bool IsAbout(const MissionData& lesson, int task_id) {
  if (lesson.TaskID == 0 || lesson.TaskID == task_id) return true;
  const TaskData* task = DataBank().TaskDB.Find(task_id);
  return task && task->Type == TaskType::Elite && task->ParentID == lesson.TaskID;
}

}  // namespace

// Makes a record and a live mission for each lesson that the player still needs in this battle.
void BattleLessons::Create(int task_id) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const std::vector<MissionData*>* rows = DataBank().GetMissionsByType(MissionType::Battle);
  if (!tribe || !rows) return;
  const bool is_won = HasWon(*tribe, task_id);
  for (const MissionData* row : *rows) {
    if (!IsAbout(*row, task_id) || (row->TaskID != 0 && is_won)) continue;
    // Target, count and rewards are 0 here, so that they are taken from the row.
    MissionInst* inst = MissionInfo::GenerateMissionInst(tribe->ID, row->ID, MissionType::Battle, 0, 0, {}, 0, 0, 0);
    auto* lesson = dynamic_cast<MissionBattleBase*>(MissionBase::CreateFor(*inst, Object()));
    if (!lesson || lesson->BeforeStart) continue;
    m_cur_mission_item_list.push_back(lesson);
    Listen(lesson->OnTheMissionFinish, [](MissionBase& finished) { finished.Object().Destroy(); });
  }
}

// Starts the next lesson once the present one has been removed.
void BattleLessons::StepLessons() {
  if (m_cur_mission) return;
  std::erase_if(m_cur_mission_item_list, [](const Ref<MissionBase>& each) { return !each; });  // finished
  if (m_cur_mission_item_list.empty() || !m_cur_mission_item_list.front()->IsOpen()) return;
  m_cur_mission = m_cur_mission_item_list.front();
  m_cur_mission->StartIndicator(true, false);
}
