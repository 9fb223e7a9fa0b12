#include "data/rows/TaskRows.h"
#include "missions/kinds/MissionTask.h"
#include "model/tasks/TaskInst.h"
#include "net/protocol/messages/TaskMessages.h"

// Goal: finish a number of events in a certain port (TargetID). With OnlyStart, it is enough to start them.
class MissionPort : public MissionTask {
  void Created() override {
    MissionTask::Created();
    Listen(TaskMessages::OnStartPortEventData, [this](int task_inst_id, int, bool ret) {
      const TaskInst* port = TaskInfo::GetInst(task_inst_id);
      if (OnlyStart && ret && port && IsTarget(port->ProtoID)) DoMissionAction(1);
    });
    Listen(TaskInst::OnTaskEventGo, [this](TaskInst& port) {
      if (port.ProtoID == TargetID()) CheckMissionCanAction();
    });
    Listen(TaskInst::OnTaskEventFinish, &MissionPort::OnTaskEventFinish);
  }

  void Create(MissionInst& inst) override {
    MissionTask::Create(inst);
    if (TaskInst* port = TargetTask()) OnTaskEventFinish(*port);
  }

  // How often the port's event was finished today.
  int Reached() const override {
    TaskInst* port = OnlyStart ? nullptr : TargetTask();
    return port ? port->GetFinishCountToday() : 0;
  }

  void OnTaskEventFinish(TaskInst& port) {
    const TaskData* row = port.MyData();
    if (!row || !IsTarget(row->ID) || (row->Type != TaskType::Port && row->Type != TaskType::Island)) return;
    if (!OnlyStart) CountUpTo(port.GetFinishCountToday());
    CheckMissionCanAction();
  }

  // Finds out whether the player can do something in the port now. If he has to wait for some seconds (WaitFor), checks
  // again when they are over.
  void CheckMissionCanAction() override {
    m_next_check.Cancel();
    if (!IsOpen()) return;
    const TaskInst* port = m_task_data ? TargetTask() : nullptr;
    const std::optional<float> wait = port ? WaitFor(*port) : std::nullopt;
    CanAction = wait && *wait <= 0;
    if (wait > 0.0f) m_next_check = After(*wait, [this] { OnUpdateMissionCanAction(); });
    GuidedMission::CheckMissionCanAction();
  }

  // Returns after how many seconds the player can act, or nothing if that is not known.
  std::optional<float> WaitFor(const TaskInst& port) const {
    const bool is_running = port.MyState() == TaskState::Running, is_waiting = port.MyState() == TaskState::Waiting;
    switch (m_task_data->MyEventType()) {
      case TaskEventType::Discover:
        if (is_running || is_waiting) return port.RemainTime();
        if (port.MyState() == TaskState::Achieved) return 0.0f;  // the ship is back, so the player can unload it
        break;
      case TaskEventType::Transport:
        if (is_waiting) return port.RemainTime();
        [[fallthrough]];
      case TaskEventType::Carrier:
      case TaskEventType::Market:
        if (is_running) return 0.0f;
        break;
      default:
        break;
    }
    return std::nullopt;
  }

  bool OnlyStart = false;  // whether the mission counts events when they start, not when they end
  TimedCall m_next_check;

  FIELDS(MissionPort, OnlyStart)
};

COMPONENT(MissionPort)
