#pragma once

#include "data/ProductStack.h"
#include "missions/kinds/GuidedMission.h"

class TaskInst;
class UIChildTaskBoard;
class UITaskBoard;
class UITaskItem;
class UITaskTribeInfo;
struct TaskData;

// Base class of most missions about a "task": a place on the sea map, or a level of a chapter. Counts victories there,
// and guides the player to the battle.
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

  TaskInst* TargetTask() const;        // the player's record of the task that the mission is about; null if he has none
  bool CanPlay(TaskInst& task) const;  // whether the tribe has enough power, and may play the task once more today
  void PointAtItem(const UITaskItem* item, float delay = 0.3f);

  // For a mission of the tutorial: whether it finishes only when the player closes the chapter's board.
  bool IndicateClose = true;
  // True for missions about skipping battles: the guide hand points at the button that skips the battle, if this button
  // is visible.
  bool SkipTask = false;
  const TaskData* m_task_data = nullptr;  // row of the task that the mission is about; null if there is none
  int m_indicate_target_id = 0;           // id of the task to which the guide hand leads the player
  // Id of a level of a chapter. The guide hand points at this level once the player has opened the board of the
  // chapter.
  int m_wait_point_task_id = 0;
  Ref<UIChildTaskBoard> m_child_board;  // the open board of a chapter, if any

 private:
  bool WaitsUntilBoardCloses() const { return IndicateClose && !NoIndicator && MyData()->IsNewbieAce(); }
  void OnChildBoardClosed(const UIChildTaskBoard& board);
  int CountAllVictories() const;
  void PointOnMap();
  void PointOnChapter(const UIChildTaskBoard& board);
  void PointInTaskPanel(const UITaskTribeInfo& panel);
  void PointAtNextExploration(const UITaskTribeInfo& panel);

  FIELDS(MissionTask, IndicateClose, SkipTask)
};
