#include "missions/BattleLessons.h"

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "missions/MissionBattleBase.h"
#include "model/account/AccountInfo.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"

COMPONENT(BattleLessons)

namespace {

// Whether the player has won the level `task_id`. For an elite level, a victory in any elite level counts.
bool HasWon(const TribeInst& tribe, int task_id) {
  if (const TaskInst* elite_host = tribe.FindTaskInstByEnermyID(TaskType::EliteHost, task_id)) {
    return elite_host->TotalFinishCount > 0;
  }
  const TaskInst* task = tribe.FindTaskInstByProtoID(task_id);
  return task && task->FinishStars > 0;
}

// Whether a lesson belongs to the battle for the level `task_id`.
bool IsAbout(const MissionData& lesson, int task_id) {
  if (lesson.TaskID == 0 || lesson.TaskID == task_id) return true;
  const TaskData* task = DataBank().TaskDB.Find(task_id);
  // A lesson for a place on the sea map is given in the first elite level there, which has the place as its parent.
  return task && task->Type == TaskType::Elite && task->ParentID == lesson.TaskID;
}

}  // namespace

// Creates the lessons that the player still needs in this battle. Each lesson is a mission with a temporary record.
void BattleLessons::Create(int task_id) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const std::vector<MissionData*>* rows = DataBank().GetMissionsByType(MissionType::Battle);
  if (!tribe || !rows) return;
  const bool is_won = HasWon(*tribe, task_id);
  for (const MissionData* row : *rows) {
    // A victory ends the lessons for this level, but not the lessons for all battles.
    const bool is_for_all_battles = row->TaskID == 0;
    const bool is_learnt = !is_for_all_battles && is_won;
    if (!IsAbout(*row, task_id) || is_learnt) continue;
    // Target, count and rewards are left out here, so the record takes them from the mission's table row.
    MissionInst* inst = MissionInfo::GenerateMissionInst(tribe->ID, row->ID, MissionType::Battle, /*target_id=*/0,
                                                         /*totalcount=*/0, /*reward_list=*/{}, /*parent_inst_id=*/0,
                                                         /*create_timeoa=*/0, /*expire_timeoa=*/0);
    auto* lesson = dynamic_cast<MissionBattleBase*>(MissionBase::CreateFor(*inst, Object()));
    if (!lesson || lesson->BeforeStart) continue;  // the list is only for lessons during the fight
    m_cur_mission_item_list.push_back(lesson);
    Listen(lesson->OnTheMissionFinish, [](MissionBase& finished) { finished.Object().Destroy(); });
  }
}

// Called in each frame of the fight: starts the next lesson when the one before is finished.
void BattleLessons::StepLessons() {
  if (m_cur_mission) return;
  // Removes finished lessons.
  std::erase_if(m_cur_mission_item_list, [](const Ref<MissionBase>& each) { return !each; });
  if (m_cur_mission_item_list.empty() || !m_cur_mission_item_list.front()->IsOpen()) return;
  m_cur_mission = m_cur_mission_item_list.front();
  m_cur_mission->StartIndicator(/*show_warning=*/true, /*force_indicator=*/false);
}
