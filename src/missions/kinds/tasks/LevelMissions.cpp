// Missions about winning the levels of the chapters, and a mission about defeating tribes that have occupied places on
// the sea map.

#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "missions/kinds/MissionTask.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "ui/seamap/tasks/UIChildTaskBoard.h"

// Goal: claim the reward for winning all stars of a chapter at the lowest difficulty.
class MissionTaskFullStar : public MissionTask {
  void Created() override {
    MissionTask::Created();
    Listen(TaskMessages::OnFinshTaskInstData, [this](TaskInst& task) {
      if (task.ProtoID == TargetID()) DoMissionAction(1);
    });
  }

  void Create(MissionInst& inst) override {
    constexpr int RewardTaken = 3;  // value of the chapter's FinishStars after the reward was claimed
    MissionTask::Create(inst);
    const TaskInst* chapter = m_task_data ? TargetTask() : nullptr;
    if (!chapter) return;
    const int level = m_task_data->Levels;
    const bool lacks_stars = chapter->GetChildTaskCurStars(level) < chapter->GetChildTaskTotalStars(level);
    // A mission of the tutorial does not make the player win all stars first.
    if (chapter->FinishStars >= RewardTaken || (lacks_stars && MyData()->IsNewbieAce())) DoMissionAction(1);
  }

  // On the board of the chapter, points at a level in which the player still lacks stars. If he has all stars, points
  // at the reward.
  void OnUIChildTaskBoardOpened(UIChildTaskBoard& board, bool opened) override {
    MissionTask::OnUIChildTaskBoardOpened(board, opened);
    if (!opened || !IsGuiding() || board.MyInst->ProtoID != TargetID()) return;
    if (board.CurLevel() != 0) return PointAt(board.UIBtnLevel0);
    m_wait_point_task_id = LevelThatLacksStars();
    if (m_wait_point_task_id > 0) return PointAtItem(board.FindTaskItem(m_wait_point_task_id));
    PointAt(board.UIBtnFullStar);
  }

  int LevelThatLacksStars() const {
    for (const TaskData* row : DataBank().GetTasksByChapterAndLevel(TargetID(), 0)) {
      const TaskInst* level = MyTribe->FindTaskInstByProtoID(row->ID);
      if (!level || !level->HasAllStars()) return row->ID;
    }
    return 0;
  }
};
COMPONENT(MissionTaskFullStar)

// Goal: win levels of a certain difficulty today, in any chapter.
class MissionTaskLevels : public MissionTask {
  void Create(MissionInst& inst) override {
    MissionTask::Create(inst);
    CountPlays();
  }

  bool IsOfThisDifficulty(const TaskInst& task) const {
    return task.MyData() && task.MyData()->IsChapterChild() && task.MyData()->Levels == Levels;
  }

  std::vector<TaskInst*> LevelsOfThisDifficulty() const {
    std::vector<TaskInst*> tasks = MyTribe->TaskInstList();
    std::erase_if(tasks, [this](const TaskInst* each) { return !IsOfThisDifficulty(*each); });
    return tasks;
  }

  // The levels of this difficulty that the player has unlocked.
  std::vector<TaskInst*> UnlockedLevels() const {
    std::vector<TaskInst*> tasks = LevelsOfThisDifficulty();
    std::erase_if(tasks, [this](const TaskInst* each) { return !TaskInfo::IsOpen(MyTribe->ID, each->ProtoID); });
    return tasks;
  }

  // Counts how often the player has won levels of this difficulty today.
  void CountPlays() {
    int plays = 0;
    for (TaskInst* each : LevelsOfThisDifficulty()) {
      // Adds the victories that paid resets have removed from today's count: TimesDaily for each reset.
      const int before_resets = MultiplySaturating(each->MyData()->TimesDaily(), each->GetResetCountToday());
      plays = AddSaturating(plays, AddSaturating(each->GetFinishCountToday(), before_resets));
    }
    CountUpTo(plays);
  }

  void OnSkipTaskLevelData(TaskInst& task, int) override {
    if (IsOfThisDifficulty(task)) CountPlays();
    if (CanAction) CheckMissionCanAction();
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = std::ranges::any_of(UnlockedLevels(), [this](TaskInst* each) { return CanPlay(*each); });
    GuidedMission::CheckMissionCanAction();
  }

  void UpdateIndicator() override {
    m_indicate_target_id = 0;
    for (const TaskInst* each : UnlockedLevels()) m_indicate_target_id = std::max(m_indicate_target_id, each->ProtoID);
    MissionTask::UpdateIndicator();
  }

  int Levels = 1;  // the difficulty, not a number of levels; 0 is the lowest
  FIELDS(MissionTaskLevels, Levels)
};
COMPONENT(MissionTaskLevels)

// Guides the player to the sea map, where he has to defeat a tribe that has occupied a place.
class MissionTaskBoss : public GuidedMission {
  static bool IsHeldByVisitor(const TaskInst* task) {
    const TaskData* row = task->MyData();
    return row && row->Type == TaskType::Battle && task->FinishStars <= 0 && task->TribeID != row->TribeID;
  }

  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    UIManager::ClearUIs();
    if (std::ranges::none_of(MyTribe->TaskInstList(), IsHeldByVisitor)) {
      Warn("NoBossTask");
    } else if (IsOnMap()) {
      m_cur_step = MStep::WaitUIMain;
    } else {
      TryPoinToTribeButton("BtnMap", /*point_to_left=*/true);
    }
  }
};
COMPONENT(MissionTaskBoss)
