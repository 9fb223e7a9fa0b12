#pragma once

#include "data/ProductStack.h"
#include "missions/kinds/GuidedMission.h"

class TaskInst;
class UIChildTaskBoard;
class UITaskBoard;
class UITaskItem;
class UITaskTribeInfo;
struct TaskData;

// Counts how often a task of the sea map is won or skipped, and leads there: to the map, the chapter, the level and its
// battle button. Base of all kinds that are about a task.
class MissionTask : public GuidedMission {
 public:
  void Create(MissionInst& inst) override;
  bool CheckValid(bool show_warning) override;
  void CheckMissionCanAction() override;
  void UpdateIndicator() override;

 protected:
  void Created() override;
  void Start() override;
  void DoFinishMission() override;
  float FinishDelay() const override { return 0.3f; }

  virtual void OnSkipTaskLevelData(TaskInst& task, int nums);
  virtual void CheckMissionFinished();
  virtual void PointTaskItem(UITaskBoard& board, int task_proto_id, bool move_cam);
  virtual void OnUIChildTaskBoardOpened(UIChildTaskBoard& board, bool opened);
  virtual void OnTaskTribeInfoOpened(UITaskTribeInfo& panel, bool opened);

  TaskInst* TargetTask() const;        // the player's record of it
  bool CanPlay(TaskInst& task) const;  // there is power, and a play left today
  void PointAtItem(const UITaskItem* item, float delay = 0.3f);

  bool IndicateClose = true;  // a step of the tutorial finishes only when the chapter's board has been closed
  bool SkipTask = false;      // it is about skipping
  const TaskData* m_task_data = nullptr;
  int m_indicate_target_id = 0;
  int m_wait_point_task_id = 0;  // the level to point at on its chapter's board
  Ref<UIChildTaskBoard> m_child_board;

 private:
  bool WaitsForBoard() const { return IndicateClose && !NoIndicator && MyData()->IsNewbieAce(); }
  int CountAllPlays() const;
  void PointOnMap();
  void PointOnChapter(const UIChildTaskBoard& board);

  FIELDS(MissionTask, IndicateClose, SkipTask)
};
