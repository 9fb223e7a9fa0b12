#pragma once

#include <array>
#include <optional>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/PayWith.h"
#include "model/tasks/BoxInst.h"

class ShareInst;
class TaskInfo;
struct TaskData;
struct TaskEventType;
struct TaskType;

ENUM(TaskState, None = 0, HelpMe = 1, Waiting = 3, Running = 4, Achieved = 5)

// What a tribe has achieved in one task: stars, plays, the step of a boat, and the event of a port or an island.
class TaskInst : public RecordOf<TaskInst, TaskInfo, RecordKind::TaskInst> {
 public:
  int FinishStars = 0;  // of a chapter's child one bit for each objective; -1: reset by a new exploration
  double FinishTimeOA = 0;
  int BindTribeInstID = 0;
  double BindTribeTimeOA = 0;
  int CurEnermyTribeID = 0;     // the target: for an elite host the task drawn, for a discovery its box
  double LastUpdateTimeOA = 0;  // the timer's start
  double LastStartTimeOA = 0;
  int ResetCountToday = 0;
  int CurRootSpot = 0;  // steps made at sea
  int TotalFinishCount = 0;
  int FinishCountToday = 0;
  int Point = 0;  // of a transport
  int Grade = 0;
  int TribeID = 0;  // the opponent's row
  double LastResetTimeOA = 0;
  std::array<int, 3> ResourceRates{};

  static inline Event<TaskInst&> OnTaskEnermyTribeUpdate;
  static inline Event<TaskInst&> OnTaskBoatGoForward;
  static inline Event<TaskInst&> OnTaskEventGo;
  static inline Event<TaskInst&> OnTaskEventAchieved;
  static inline Event<TaskInst&> OnTaskEventFinish;

  const TaskData* MyData() const;
  TaskState MyState() const { return TaskState(State); }
  DateTime LastUpdateTime() const { return ToDate(LastUpdateTimeOA); }
  DateTime LastStartTime() const { return ToDate(LastStartTimeOA); }
  DateTime LastResetTime() const { return ToDate(LastResetTimeOA); }
  DateTime FinishTime() const { return ToDate(FinishTimeOA); }
  std::vector<BoxInst*> BoxInstList() const;

  // Stars
  int GetFinishStars() const;
  bool HasAllStars() const;
  int GetChildTaskCurStars(int level) const;
  int GetChildTaskTotalStars(int level) const;

  // Plays of a day, and buying more
  int GetFinishCountToday(bool update_time);
  void AddFinishCount(bool add_today_count, bool update_time);
  void UpdateStartTime();
  int GetRemainCountToday();
  bool HasPlaysToday();  // or may be played without end
  int GetResetCountToday();
  void AddResetCount();
  int GetRemainResetLevelCountToday();
  ProductStack GetLevelResetPrice();
  ProductStack GetLevelSkipPrice(int times) const;
  bool ResetLevel();
  bool CanBeSkipped() const;  // what costs no power is fought, or its rewards would have no end
  bool SkipLevel(int times, PayWith pay_with);
  bool FinishTask(int stars, bool has_reward, std::optional<ProductStacks>& reward_list);

  // Timer and target
  float TotalTime() const;  // seconds
  float RemainTime() const;
  void SetRemainTime(float seconds);
  bool SetEnermyID(int target_id, bool update_time);
  int GetCurGrade() const;
  bool HasVisitor() const;  // another tribe than the row's own holds this place of the sea map for a while
  bool CheckTaskEventAvalibleNow();

  // The tree of tasks
  TaskInst* FindParentInst(TaskType task_type) const;
  std::vector<TaskInst*> GetChilds(int parent_id, TaskEventType event_type) const;

  // A boat on its way to the task
  ProductStack GetForwardResources() const;
  ProductStacks GetFinishBoatRewards() const;  // all drops but the first
  bool GoForwardBoat(PayWith pay_with);

  // Points and help
  bool ReducePoint(int point);
  std::vector<ShareInst*> GetCurShareInstList() const;
  bool DoHelpMe(bool to_world, bool use_diamond);

  // The event of a port or an island: it waits, runs, is achieved and finishes, and then begins again.
  TaskState CheckPortEventState();  // moves it on by time
  bool StartPortEvent(IfTooEarly if_too_early);
  bool GoPortEvent(int tribe_inst_id, int box_inst_id, PayWith pay_with, std::optional<ProductStacks>& reward_list);
  bool TryAchievePortEvent(bool use_diamond);
  bool TryFinishPortEvent(std::optional<ProductStacks>& reward_list);
  ProductStacks PortEventFinishRewards() const;
  bool GeneratePortEvent();
  int GetPortEventFinishCount() const;
  int GetTotalRootStepsByParentIsland() const;
  BoxInst* FindBoxInst(int box_inst_id) const;
  std::vector<BoxInst*> GetBoxInstListByPosition(int position) const;
  void ClearRootBoxList(BoxType exclude_type);

 private:
  TaskEventType EventType() const;
  void ClosePeriod();  // the next one begins where the timer ends
  void AchieveEvent();
  void EndEvent();
  // The steps of a carrier, a market and a transport
  bool DeliverBox(int tribe_inst_id, int box_inst_id, PayWith pay_with, std::optional<ProductStacks>& reward_list);
  void DeliverAllBoxes();
  bool TakeBox(int box_inst_id, std::optional<ProductStacks>& reward_list);
  bool SailOn();
};

class TaskInfo : public BaseInfo<TaskInst> {
 public:
  static inline Event<int /*inst_id*/, int /*proto_id*/> OnTaskInstRemove;

  static bool UpdateInst(TaskInst& inst);
  static bool RemoveInst(TaskInst& inst, bool delete_db);

  static bool ValidTaskByMasterGrade(int tribe_inst_id, int task_id);
  static bool ValidTaskByParent(int tribe_inst_id, int task_id);
  // By its parent, but a tower stands open whatever has been won before. Its floors are climbed one by one.
  static bool IsReached(int tribe_inst_id, int task_id);
  static bool IsOpen(int tribe_inst_id, int task_id);  // reached, and by the tribe's grade
  // After a battle for the task: the sea map still has it to offer.
  static bool CanFightAgain(const TribeInst& tribe, const TaskData& row);
};
