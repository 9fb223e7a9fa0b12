#include "missions/kinds/MissionTask.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/seamap/tasks/UIChildTaskBoard.h"
#include "ui/seamap/tasks/UITaskTribeInfo.h"

COMPONENT(MissionTask)

// Listens to the panels that lead the player to a battle, and to skipped battles.
void MissionTask::Created() {
  GuidedMission::Created();
  Listen(UITaskBoard::OnTaskBoardOpened, [this] {
    if (IsGuiding() && IsOnMap()) PointOnMap();
  });
  Listen(UIChildTaskBoard::OnUIChildTaskBoardOpened, &MissionTask::OnUIChildTaskBoardOpened);
  Listen(UITaskTribeInfo::OnTaskTribeInfoOpened, &MissionTask::OnTaskTribeInfoOpened);
  Listen(TaskMessages::OnSkipTaskLevelData, &MissionTask::OnSkipTaskLevelData);  // skipped battles count, too
  m_child_board = UITaskBoard::CurChildboard();                                  // may be open already after a battle
}

void MissionTask::Start() {
  GuidedMission::Start();
  if (!MyInst || !m_child_board) return;
  OnUIChildTaskBoardOpened(*m_child_board, /*opened=*/true);
  const bool has_only_to_close_board = m_cur_step == MStep::Finish;
  if (!has_only_to_close_board) return;
  ShowUIPointerDelay(m_child_board->UIBtnClose.Get(), /*point_left=*/true, UsualDelay, /*offset=*/{}, /*mask=*/false);
}

// Connects the mission with its record. Victories from the time before the mission existed count, too.
void MissionTask::Create(MissionInst& inst) {
  GuidedMission::Create(inst);
  m_task_data = DataBank().TaskDB.Find(TargetID());
  if (m_task_data) {
    CheckMissionFinished();
  } else if (TargetID() > 0) {
    DoMissionAction(inst.TotalCount());  // the task no longer exists in the game, so the mission counts as achieved
  } else if (SkipTask) {
    CountUpTo(CountAllVictories());
  }
  UpdateIconByTask(TargetID());
}

TaskInst* MissionTask::TargetTask() const { return MyTribe->FindTaskInstByProtoID(TargetID()); }

// --- counting ---

// How often the player has won tasks of the types Battle and ChildTribe; for a daily mission, only today. The first
// battle of the game does not count.
int MissionTask::CountAllVictories() const {
  int victories = 0;
  for (TaskInst* task : MyTribe->TaskInstList()) {
    const TaskData* row = task->MyData();
    if (!row || row->ID == CommonManager::FirstTaskProtoID) continue;
    if (row->Type != TaskType::Battle && row->Type != TaskType::ChildTribe) continue;
    victories += MyType() == MissionType::Daily ? task->GetFinishCountToday() : task->TotalFinishCount;
  }
  return victories;
}

// Updates the mission's progress from the task's record.
void MissionTask::CheckMissionFinished() {
  TaskInst* task = IsOpen() && m_task_data ? TargetTask() : nullptr;
  if (!task) return;
  const bool is_occupied_by_other_tribe = task->TribeID != m_task_data->TribeID;
  if (task->FinishStars <= 0 && !is_occupied_by_other_tribe) return;
  const bool is_for_today = MyType() == MissionType::Daily || MyType() == MissionType::PortEvent;
  CountUpTo(is_for_today ? task->GetFinishCountToday() : task->TotalFinishCount);
}

// The player has skipped the battle of a task `nums` times. If the mission is about this task, or about skipping any
// battles, each skipped battle counts as a victory.
void MissionTask::OnSkipTaskLevelData(TaskInst& task, int nums) {
  if (IsOpen() && (TargetID() == task.ProtoID || (TargetID() == 0 && SkipTask))) DoMissionAction(nums);
}

// Finishes the mission. But if the board of a chapter is open and WaitsUntilBoardCloses returns true, the mission is
// only finished when the player closes the board (OnChildBoardClosed).
void MissionTask::DoFinishMission() {
  m_wait_to_finish = WaitsUntilBoardCloses() && m_child_board;
  if (!m_wait_to_finish) GuidedMission::DoFinishMission();
}

// --- whether the player can play the task ---

bool MissionTask::CanPlay(TaskInst& task) const {
  const TaskData* row = task.MyData();
  return row && task.HasPlaysToday() && MyTribe->Power >= row->Power();
}

void MissionTask::CheckMissionCanAction() {
  if (!IsOpen()) return;
  TaskInst* task = m_task_data ? TargetTask() : nullptr;
  CanAction = task && m_task_data->HomeGrade <= MyTribe->Grade && CanPlay(*task);
  GuidedMission::CheckMissionCanAction();
}

// Returns whether the task is unlocked. If it is locked and show_warning is set, tells the player why.
bool MissionTask::CheckValid(bool show_warning) {
  const bool is_about_any_task = TargetID() <= 0;
  const bool is_task_before_won = TaskInfo::ValidTaskByParent(MyTribe->ID, TargetID());
  const bool is_grade_high_enough = TaskInfo::ValidTaskByMasterGrade(MyTribe->ID, TargetID());
  m_valid = is_about_any_task || (is_task_before_won && is_grade_high_enough);

  const bool has_to_warn = !m_valid && show_warning && m_task_data;
  if (!has_to_warn) return GuidedMission::CheckValid(show_warning);
  if (is_task_before_won) {
    Warn("TaskLockedByHomeGrade", Texts::Get("Tribe"), m_task_data->HomeGrade);
  } else {
    CommonNetwork::BeginWarning(m_task_data->Name);
    const TaskData* task_before = DataBank().TaskDB.Find(m_task_data->ParentID);
    if (task_before)
      CommonNetwork::BeginWarning(FormatText(Texts::Get("TaskLockedByParent"), task_before->Name), Color());
  }
  return false;
}

// --- the guidance ---

// Shows the player the way to the battle. Missions with the flag TrySkip start the battle of a level at once instead.
void MissionTask::UpdateIndicator() {
  if (TargetID() > 0) m_indicate_target_id = TargetID();  // the task to which the guide hand leads the player
  GuidedMission::UpdateIndicator();
  // Developers can ask the server for another tribe than their own (FakeTribeID). Then the mission starts no battle.
  const bool shows_other_tribe = TribeMessages::FakeTribeID != 0;
  const bool is_level_of_chapter = m_task_data && m_task_data->IsChapterChild();
  const bool begins_battle_at_once = TrySkip && is_level_of_chapter && !shows_other_tribe;
  if (begins_battle_at_once) {
    UIManager::ClearUIs();
    BattleInfo::Instance().BeginTask(TargetID());
    return;
  }
  if (IsOnMap() && UITaskBoard::Instance) return PointOnMap();
  // When the player taps BtnMap, the map will open at the place of this task.
  Common::Instance->SetCurMapType(MapType::Task, m_indicate_target_id, /*auto_open=*/false);
  TryPoinToTribeButton("BtnMap", /*point_to_left=*/true);
}

void MissionTask::PointOnMap() {
  m_cur_step = MStep::PointTask;
  PointTaskItem(TaskBoard(), m_indicate_target_id, /*move_cam=*/true);
}

void MissionTask::PointAtItem(const UITaskItem* item, float delay) {
  if (item && item->MyIcon) PointAt(item->MyIcon->UIBtnClick, delay);
}

// Points at a task on the sea map. A level is not on the map itself, so the hand points at its chapter first.
void MissionTask::PointTaskItem(UITaskBoard& board, int task_proto_id, bool move_cam) {
  const TaskData* row = DataBank().TaskDB.Find(task_proto_id);
  if (!row || !board.IsOpened()) return;
  const bool is_level = row->IsChapterChild();
  const bool is_chapter = row->Type == TaskType::ChildHost;
  // Stores the level, so that PointOnChapter can point at it when the board of the chapter is open.
  if (is_level) m_wait_point_task_id = task_proto_id;
  // While the board of a chapter is open, PointOnChapter points the hand at levels.
  const bool is_board_open = static_cast<bool>(m_child_board);
  if (is_board_open && (is_level || is_chapter)) return OnUIChildTaskBoardOpened(*m_child_board, /*opened=*/true);
  if (is_level) return PointTaskItem(board, /*task_proto_id=*/row->Chapter, move_cam);  // points at the chapter
  UITaskItem* item = board.FindTaskItem(task_proto_id);
  if (item && move_cam) board.MoveCameraToTask(CameraMove::Glide, item);
  PointAtItem(item);
}

// Continues the guidance when the board of a chapter has opened.
void MissionTask::OnUIChildTaskBoardOpened(UIChildTaskBoard& board, bool opened) {
  if (!opened) return OnChildBoardClosed(board);
  m_child_board = board;
  const bool is_level_of_chapter = m_task_data && m_task_data->IsChapterChild();
  const bool is_achieved = MyInst->MyStep() == MissionStep::Achieve;
  if (is_level_of_chapter && is_achieved && WaitsUntilBoardCloses()) {
    // The player has reached the goal, so he only has to close the board now.
    m_cur_step = MStep::Finish;
    board.ClearPointEffect();
  } else if (IsOpen() && IsGuiding()) {
    PointOnChapter(board);
  }
}

void MissionTask::OnChildBoardClosed(const UIChildTaskBoard& board) {
  const bool is_replaced = m_child_board && m_child_board.Get() != &board;
  if (is_replaced) return;
  m_child_board = nullptr;
  if (m_cur_step == MStep::Finish) GuideAgain();
  FinishIfWaiting();
}

// Points at the level that the player has to win, or first at its tab. Does not point at the third and fourth tab.
void MissionTask::PointOnChapter(const UIChildTaskBoard& board) {
  const TaskData* level = DataBank().TaskDB.Find(m_wait_point_task_id);
  if (!level || level->Chapter != board.MyInst->ProtoID) return;
  const int difficulty = level->Levels;
  if (difficulty == board.CurLevel()) return PointAtItem(board.FindTaskItem(level->ID));
  if (difficulty <= 1) PointAt(difficulty == 0 ? board.UIBtnLevel0 : board.UIBtnLevel1);
}

// Continues the guidance when the panel of a task has opened, or that of an exploration level has closed.
void MissionTask::OnTaskTribeInfoOpened(UITaskTribeInfo& panel, bool opened) {
  if (!panel.MyTaskData()) return;
  if (opened && m_cur_step == MStep::PointTask) {
    m_cur_step = MStep::PointStart;
    PointInTaskPanel(panel);
  } else if (!opened && m_cur_step == MStep::PointStart) {
    PointAtNextExploration(panel);
  }
}

// If SkipTask is set and the button that skips the battle is visible, points at that button. Otherwise points at the
// button that starts the battle.
void MissionTask::PointInTaskPanel(const UITaskTribeInfo& panel) {
  const int shown_id = panel.MyTaskData()->ID;
  if (shown_id != m_indicate_target_id && shown_id != m_wait_point_task_id) return;
  const bool can_skip = SkipTask && panel.UIBtnSkipLevel && panel.UIBtnSkipLevel->Object().IsShown();
  PointAt(can_skip ? panel.UIBtnSkipLevel : panel.UIBtnBattle, 0.4f);
}

// When the panel of an exploration level has closed, points the guide hand at a later level that is not won yet.
void MissionTask::PointAtNextExploration(const UITaskTribeInfo& panel) {
  const TaskData* shown = panel.MyTaskData();
  if (shown->MyEventType() != TaskEventType::Explorer || !UITaskBoard::Instance || !panel.MyTaskInst()) return;
  for (const TaskInst* child : panel.MyTaskInst()->GetChilds(shown->ID, TaskEventType::Explorer)) {
    if (child->FinishStars > 0 || child->MyState() == TaskState::HelpMe) continue;
    return PointTaskItem(TaskBoard(), child->ProtoID, false);
  }
}
