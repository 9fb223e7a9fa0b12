// Missions about exploring islands. An exploration is a series of battles on one island. It can be repeated.

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "missions/kinds/MissionTask.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/routes/UIBoat.h"

namespace {

bool IsExplorerIsland(const TaskInst& task) {
  const TaskData* row = task.MyData();
  return row && row->Type == TaskType::Island && row->MyEventType() == TaskEventType::Explorer;
}

bool IsWaitingOrRunning(const TaskInst* task) {
  return task && (task->MyState() == TaskState::Waiting || task->MyState() == TaskState::Running);
}

}  // namespace

// Goal: explore an island. During an exploration, the guide hand points at the next battle.
class MissionExplorer : public MissionTask {
  void Created() override {
    MissionTask::Created();
    Listen(TaskInst::OnTaskEventGo, [this](TaskInst& task) {
      if (IsExplorerIsland(task) && task.CurRootSpot > 0 && IsTarget(task.ProtoID)) DoMissionAction(1);
    });
    Listen(UIBoat::OnBoatFinishRoot, [this](UIBoat&, TaskInst& task) {
      if (IsOpen() && IsExplorerIsland(task) && task.FinishStars > 0) GuideIfPossible();
    });
  }

  void Create(MissionInst& inst) override {
    MissionTask::Create(inst);
    SetIcon("Map", "GodSpot");
    UpdateIconByTask(TargetID());
    // TargetID is 0 if the explorations of all islands count. If only a certain island counts, MissionTask::Create has
    // already counted its explorations.
    if (TargetID() == 0) CountUpTo(AllExplorations());
  }

  int AllExplorations() const {
    int count = 0;
    for (const TaskInst* each : MyTribe->TaskInstList()) {
      if (IsExplorerIsland(*each)) count += each->TotalFinishCount;
    }
    return count;
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    const TaskInst* island = m_task_data ? TargetTask() : nullptr;
    CanAction = island && island->FinishStars > 0 && MyTribe->Grade >= m_task_data->HomeGrade &&
                island->MyState() == TaskState::Waiting;
    GuidedMission::CheckMissionCanAction();
  }

  // If an exploration of the island is running, points at the next battle, otherwise at the island itself.
  void PointTaskItem(UITaskBoard& board, int task_proto_id, bool move_cam) override {
    const TaskInst* task = MyTribe->FindTaskInstByProtoID(task_proto_id);
    if (!task || !IsExplorerIsland(*task) || task->MyState() != TaskState::Running) {
      return MissionTask::PointTaskItem(board, task_proto_id, move_cam);
    }
    UITaskItem* level = board.GetNextChildTask(*task);
    board.MoveCameraToTask(CameraMove::Glide, level);
    PointAtItem(level, 0);
  }
};

// Goal: finish a number of explorations today.
class MissionExplorerDaily : public MissionTask {
  void Created() override {
    MissionTask::Created();
    Listen(TaskInst::OnTaskEventFinish, [this](TaskInst& task) {
      if (IsExplorerIsland(task) && IsTarget(task.ProtoID)) CountToday();
    });
  }

  void Create(MissionInst& inst) override {
    MissionTask::Create(inst);
    SetIcon("Map", "God");
    UpdateIconByTask(TargetID());
    CountToday();
  }

  std::vector<TaskInst*> Islands() const {
    std::vector<TaskInst*> tasks = MyTribe->TaskInstList();
    std::erase_if(tasks, [this](const TaskInst* each) { return !IsExplorerIsland(*each) || !IsTarget(each->ProtoID); });
    return tasks;
  }

  void CountToday() {
    int count = 0;
    for (TaskInst* each : Islands()) count += each->FinishStars > 0 ? each->GetFinishCountToday() : 0;
    CountUpTo(count);
    CheckMissionCanAction();
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = std::ranges::any_of(Islands(), IsWaitingOrRunning);
    GuidedMission::CheckMissionCanAction();
  }

  bool CheckValid(bool show_warning) override {
    m_valid = TargetID() > 0 ? IsWaitingOrRunning(TargetTask()) : ChooseIsland();
    return GuidedMission::CheckValid(show_warning);
  }

  // Chooses an island that can be explored now, for the guide hand to point at. Returns false if there is no such
  // island.
  bool ChooseIsland() {
    for (const TaskData* row : DataBank().GetTasksByType(TaskType::Island, false)) {
      if (!IsWaitingOrRunning(MyTribe->FindTaskInstByProtoID(row->ID))) continue;
      m_indicate_target_id = row->ID;
      return true;
    }
    return false;
  }
};

COMPONENT(MissionExplorer)
COMPONENT(MissionExplorerDaily)
